/*
 * Turns the code with which the service refused a refund or its plan into a text to show.
 * refundRejectionKey is asked first, then the card balance errors, then CHANGED, and the first key
 * found wins. A code without a key gets the text of refusalTextOf, or is shown as it is.
 */
import { cardBalanceErrorKey } from '../../loyalty/cardBalanceErrors.ts';
import { vave3ErrorKey } from '../../loyalty/vouchers/voucherErrors.ts';
import { formatFrancs } from '../../money.ts';
import type { Fields } from '../../platform/outsideData.ts';
import { refusalTextOf } from '../../service/refusalText.ts';
import { refundCentsOf } from './refundLegs.ts';
import { text } from './refundTalk.ts';

const KEYS: Readonly<Record<string, string>> = {
  giftcard_sale_not_refundable: 'giftcard_sale_not_refundable',
  no_permission: 'refund_no_permission',
  customer_card_topup_not_refundable: 'refund_topup_blocked',
};

/** The key of the text for what the service refused; null for any other code. */
export function refundRejectionKey(code: unknown): string | null {
  const word = typeof code === 'string' ? code.trim() : '';
  // Object.hasOwn keeps a code such as "constructor" from finding something every object inherits.
  return vave3ErrorKey(word) ?? (Object.hasOwn(KEYS, word) ? (KEYS[word] ?? null) : null);
}

/** Another register was faster. */
const CHANGED = ['order_not_refundable', 'quantity_exceeds_refundable'];

/** Why the service refused a refund or its plan. */
export function refundRefusalText(code: string | undefined, answer: Fields): string {
  if (!code) return text('error');
  const changedKey = CHANGED.includes(code) ? 'refund_order_changed' : null;
  const key = refundRejectionKey(code) ?? cardBalanceErrorKey(code) ?? changedKey;
  const francs = (cents: unknown) => formatFrancs(refundCentsOf(cents));
  // Both amounts go along with whichever key was found.
  const amounts = { card: francs(answer.cardRefundableCents), other: francs(answer.otherRefundableCents) };
  return key ? text(key, amounts) : (refusalTextOf(code) ?? code);
}
