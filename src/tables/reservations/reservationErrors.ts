import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { titleWith } from '../../platform/unreadNotices.ts';
import { ApiFailure, errorCodeOf, isNetworkFailure } from '../../service/apiFailure.ts';
import { failureText, refusalTextOf } from '../../service/refusalText.ts';
import { handleTableAccessError } from '../../session/serveRules.ts';

const KNOWN_ERRORS = [
  'invalid_status_transition',
  'not_found',
  'table_taken',
  'guest_blocked',
  'missing_required_fields',
  'rate_limited',
  'no_availability',
  'party_too_large',
];

/** What the service says about a reservation request that failed. */
export function reservationErrorMessage(t: Translate, error: unknown): string {
  const code = errorCodeOf(error);
  if (code && KNOWN_ERRORS.includes(code)) return t(`reservations_err_${code}`);
  const { message } = fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined);
  const own = error instanceof Error ? error.message : '';
  return filledText(message) ?? code ?? (own || t('error'));
}

/** The same in staff's words, also where the service cannot be reached or the register is locked. */
export function reservationFailureText(error: unknown): string {
  if (isNetworkFailure(error)) return failureText(error);
  const said = reservationErrorMessage(useLanguageStore.getState().t, error);
  return refusalTextOf(said) ?? said;
}

/**
 * Tells why a reservation could not be changed, and `about` whom that is. True when somebody else has changed it, or its
 * table, meanwhile.
 */
export function tellReservationError(error: unknown, tableNumber?: string | null, about = ''): boolean {
  const { t } = useLanguageStore.getState();
  if (handleTableAccessError(t, error, { tableNumber: tableNumber ?? null })) return true;
  showAlert(titleWith(t('error'), about), reservationFailureText(error));
  return ['invalid_status_transition', 'not_found'].includes(errorCodeOf(error) ?? '');
}
