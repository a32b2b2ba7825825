import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';

const KEYS: Readonly<Record<string, string>> = {
  email_required: 'repair_email_required',
  invalid_email: 'repair_email_invalid',
  not_paid_yet: 'repair_not_paid_yet',
  invalid_status_transition: 'repair_invalid_transition',
};

/** Why the service refuses something about a repair or special order; a word that nobody here knows stays as it came. */
export function mapRepairError(code: string | undefined): string {
  const { t } = useLanguageStore.getState();
  const key = code && Object.hasOwn(KEYS, code) ? KEYS[code] : undefined;
  return key ? t(key) : code || t('error');
}

/** Tells why a request failed. A service that does not know its path yet has a text of its own. */
export function showJobFailure(error: unknown, unknownPathKey?: string): void {
  const { t } = useLanguageStore.getState();
  const isUnknown = unknownPathKey && statusOf(error) === 404;
  showAlert(t('error'), isUnknown ? t(unknownPathKey) : mapRepairError(errorCodeOf(error)));
}
