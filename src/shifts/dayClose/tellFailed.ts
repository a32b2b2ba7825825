import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { refusalTextOf } from '../../service/refusalText.ts';

/** The service's word for it where there is one, else the text of the key. */
export function tellFailed(error?: unknown, failedKey = 'dayclose_failed'): void {
  const { t } = useLanguageStore.getState();
  const code = errorCodeOf(error);
  showAlert(t('error'), refusalTextOf(code) ?? code ?? t(failedKey));
}
