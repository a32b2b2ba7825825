import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { errorCodeOf } from '../service/apiFailure.ts';

/** An alert with this text, or with the service's own word where it has one. */
export function tellError(key: string, error?: unknown): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('error'), errorCodeOf(error) ?? t(key));
}
