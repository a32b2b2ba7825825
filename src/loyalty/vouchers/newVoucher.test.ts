import { expect, test } from 'vitest';
import { readVoucherValue, type VoucherKind } from './newVoucher.ts';

const [percent, zero, range] = [
  'voucher_value_invalid_percent',
  'voucher_value_invalid_amount',
  'giftcard_amount_range',
];

test.each<[kind: VoucherKind, read: Record<string, number | string | undefined>]>([
  ['PERCENTAGE', { '99,5': 100, '1,4': 1, '12abc': 12, '0.99': percent, '100.4': percent, '': percent }],
  ['FIXED_AMOUNT', { 1: 100, 1000: 100000, '0.995': 100, '0.99': range, '1000.01': range, 0: zero, x: zero }],
])('what is typed for %s', (kind, read) => {
  expect(Object.fromEntries(Object.keys(read).map((text) => [text, readVoucherValue(kind, text)]))).toEqual(read);
});
