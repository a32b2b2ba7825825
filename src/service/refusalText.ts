import { knownName } from '../i18n/knownName.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { isRecord } from '../platform/outsideData.ts';
import { type ApiFailure, errorCodeOf, isNetworkFailure } from './apiFailure.ts';

/** The texts for codes that can answer to many requests. */
const KEYS: Readonly<Record<string, string>> = {
  ticket_closed: 'loaded_ticket_closed_msg',
  ticket_not_found: 'loaded_ticket_closed_msg',
  order_closed: 'loaded_ticket_closed_msg',
  order_not_found: 'loaded_ticket_closed_msg',
  ticket_changed: 'loaded_ticket_changed_msg',
  already_paid: 'loaded_order_already_paid',
  price_mismatch: 'promotion_invalid',
  line_total_mismatch: 'promotion_invalid',
  amounts_mismatch: 'promotion_invalid',
  register_locked: 'register_locked',
  day_closed: 'day_closed_title',
  pos_access_denied: 'login_no_access',
  rate_limited: 'handover_err_rate_limited',
  email_not_configured: 'email_not_configured',
};

/** Sentences of the service that the register has too: staff read them in their own language. */
const SHARED_SENTENCES = ['pin_invalid', 'handover_code_expired'];

/** What the service's word for a refusal says to staff: its other sentences as they are, and nothing for an unknown code. */
export function refusalTextOf(word: string | null | undefined): string | undefined {
  const { t } = useLanguageStore.getState();
  if (!word) return undefined;
  if (word.includes(' ')) return knownName(word, SHARED_SENTENCES, t);
  const key = Object.hasOwn(KEYS, word) ? KEYS[word] : undefined;
  return key && t(key);
}

/** What a register with other prices, or a voucher that no longer holds, is told in the shop: to collect the amount anew. */
const ASKS_FOR_MONEY = [
  'promotion_invalid',
  'price_mismatch',
  'line_total_mismatch',
  'amounts_mismatch',
  'voucher_ticket_rejected',
];

/** Somebody else has seen to the bill. */
const IS_SEEN_TO = ['ticket_closed', 'ticket_not_found', 'order_closed', 'order_not_found', 'already_paid'];

/**
 * The same for a sale whose money is in the drawer or off the card: nobody is asked to take it again, and who has paid twice
 * gets it back.
 */
export function paidRefusalText(word: string | null | undefined): string | undefined {
  const { t } = useLanguageStore.getState();
  if (!word) return undefined;
  if (ASKS_FOR_MONEY.includes(word)) return t('paid_sale_refused');
  return IS_SEEN_TO.includes(word) ? t('paid_ticket_closed') : undefined;
}

/** Why a request failed, and what to do. The text of `failedKey` says what did not work, where nothing more is known. */
export function failureText(error: unknown, failedKey = 'save_failed'): string {
  const { t } = useLanguageStore.getState();
  // What a provider shows in its place says as little of the service as silence does.
  if (isNetworkFailure(error) && !isRecord((error as ApiFailure).response?.data)) return t('tuvo_call_err_network');
  const known = refusalTextOf(errorCodeOf(error));
  return known ?? `${t(failedKey).replace(/\.?$/, '.')} ${t('ccb_err_retry')}`;
}
