import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { customerNotFound, emailOfCustomer } from './loyaltyCustomer.ts';
import { findPunchCard } from './punchCards/punchCard.ts';
import { validateVoucher } from './vouchers/redeemVoucher.ts';

test('without an answer nobody says that a card, voucher or customer is unknown', async ({ service: { shop } }) => {
  shop.failures = [{ kind: 'unreachable' }];
  const customer = await emailOfCustomer('4711').catch((error) => customerNotFound('4711', error));
  expect([await findPunchCard('PC-1'), await validateVoucher('GS-1'), customer]).toEqual([
    'tuvo_call_err_network',
    'tuvo_call_err_network',
    expect.stringContaining('Keine Internetverbindung'),
  ]);
});
