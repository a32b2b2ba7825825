import type { Translate } from '../../../i18n/languageStore.ts';
import { formatFrancs } from '../../../money.ts';

const REASON_KEYS: Readonly<Record<string, string>> = {
  paid: 'split_reason_paid',
  payment_authorized: 'split_reason_paid',
  order_closed: 'split_reason_paid',
  partly_paid: 'split_reason_partly_paid',
  vpoints_redeemed: 'split_reason_voucher',
  voucher_redeemed: 'split_reason_voucher',
  online_payment_pending: 'split_reason_online_pending',
  part_exceeds_total: 'split_reason_exceeds',
  line_not_found: 'split_reason_changed',
  qty_exceeds: 'split_reason_changed',
  line_changed: 'split_reason_changed',
  offline: 'split_reason_offline',
};

/** Text key for why a part of a ticket cannot be paid apart. */
export const splitReasonKey = (reason: string | null | undefined): string =>
  REASON_KEYS[reason ?? ''] ?? 'split_reason_other';

const REASON_KEYS_AFTER_CHARGE: Readonly<Record<string, string>> = {
  paid: 'split_after_paid',
  payment_authorized: 'split_after_paid',
  order_closed: 'split_after_paid',
  partly_paid: 'split_after_partly_paid',
  vpoints_redeemed: 'split_after_voucher',
  voucher_redeemed: 'split_after_voucher',
  online_payment_pending: 'split_after_online_pending',
  part_exceeds_total: 'split_after_exceeds',
  line_not_found: 'split_after_changed',
  qty_exceeds: 'split_after_changed',
  line_changed: 'split_after_changed',
  order_not_found: 'split_after_not_found',
};

/** Text key for why a part that the guest has paid could not be taken off its ticket. */
export const splitReasonKeyAfterCharge = (reason: string | null | undefined): string =>
  REASON_KEYS_AFTER_CHARGE[reason ?? ''] ?? 'split_after_other';

/** A ticket's label stands above what is said of it. */
const labelled = (label: string | null | undefined, text: string): string => (label ? `${label}\n\n${text}` : text);

export const splitRefusedText = (t: Translate, label: string | null | undefined, reason: string | null): string =>
  labelled(label, t('split_not_reduced_message', { reason: t(splitReasonKeyAfterCharge(reason)) }));

export const splitOverpaidText = (t: Translate, label: string | null | undefined, cents: number): string =>
  labelled(label, t('split_overpaid_message', { amount: formatFrancs(cents) }));
