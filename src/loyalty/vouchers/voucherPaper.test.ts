import { expect, test } from 'vitest';
import { readVoucher } from './voucherPaper.ts';

const asked = { type: 'FIXED_AMOUNT', discountValue: 5000, expiresAt: '2028-01-01' } as const;

test.each<[sent: unknown, read: object | undefined]>([
  [{ code: 'AB' }, { ...asked, code: 'AB' }],
  [
    { code: 12, discountValue: '4000', expiresAt: null },
    { ...asked, code: '12', discountValue: 4000, expiresAt: null },
  ],
  [
    { code: 'AB', type: 'PERCENTAGE', discountValue: 10 },
    { ...asked, code: 'AB', type: 'PERCENTAGE', discountValue: 10 },
  ],
  [
    { code: 'AB', discountValue: 'x' },
    { ...asked, code: 'AB' },
  ],
  [{ discountValue: 4000 }, undefined],
  [null, undefined],
])('of a voucher sent as %j, the paper tells what was asked for where the service says nothing', (sent, read) => {
  expect(readVoucher(sent, asked)).toEqual(read);
});

test('nobody is handed a voucher of which nobody knows the worth', () => {
  expect(readVoucher({ code: 'AB' })).toBeUndefined();
  expect(readVoucher({ code: 'AB', discountValue: 500 })).toMatchObject({ type: 'FIXED_AMOUNT', discountValue: 500 });
});
