import { expect, vi } from 'vitest';
import type { Failure } from '../../../demo/requests/failures.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { createCoupon, readVoucherValue, type VoucherKind } from './newVoucher.ts';
import { monthsAfter } from './validity.ts';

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

test.for<Failure['kind']>(['lost', 'fault'])(
  'pressed again after an answer that was %s, it is one coupon',
  async (kind, { service: { shop } }) => {
    await useAuthStore.getState().loginWithPin('sandra', '1111');
    const before = shop.vouchers.length;
    const create = (text: string) => createCoupon({ text, expiryMonths: 6, description: '' });
    shop.failures = [{ kind, path: 'POST /pos/vouchers', times: 1 }];
    expect(await create('10')).toBeTypeOf('string');
    expect(await create('10')).toMatchObject({ code: shop.vouchers[before]?.code });
    expect(shop.vouchers).toHaveLength(before + 1);
    // The next one is another.
    await create('10');
    expect(shop.vouchers).toHaveLength(before + 2);
  },
);

test('where the service only says that it knows the coupon, staff are sent to the list', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const before = shop.vouchers.length;
  shop.habits.knownKey = 'refuses';
  shop.failures = [{ kind: 'lost', path: 'POST /pos/vouchers', times: 1 }];
  const create = () => createCoupon({ text: '10', expiryMonths: 6, description: '' });
  await create();
  expect(await create()).toBe('Vielleicht ist das schon erledigt: Bitte in der Liste prüfen.');
  expect(shop.vouchers).toHaveLength(before + 1);
});

test('a register whose clock stands two years back makes no coupon that has expired', async ({ service: { shop } }) => {
  const { now: right } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => right() - 2 * 365 * 86_400_000);
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await createCoupon({ text: '10', expiryMonths: 6, description: '' });
  clock.mockRestore();
  expect(shop.vouchers.at(-1)?.expiresAt?.slice(0, 10)).toBe(monthsAfter(right(), 6).slice(0, 10));
});
