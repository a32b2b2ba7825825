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
