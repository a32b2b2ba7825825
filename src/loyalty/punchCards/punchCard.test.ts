import { expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { findPunchCard, type PunchCard, stampPunchCard } from './punchCard.ts';

/** Ten coffees, paid ahead. */
async function sold(shop: Shop, fields: object = {}): Promise<PunchCard> {
  await signIn(shop);
  const about = { label: 'Kaffee', customerName: null, phone: '079 412 55 08', totalUses: 10, usedCount: 0 };
  const id = shop.id();
  const rest = { priceCents: 4500, status: 'ACTIVE', uses: {} } as const;
  shop.punchCards.push({ id, code: `PC-${shop.punchCards.length}`, ...about, ...rest, ...fields });
  return (await findPunchCard(`PC-${shop.punchCards.length - 1}`)) as PunchCard;
}
const seen = () => true;
const used = ({ punchCards }: Shop) => punchCards[0]?.usedCount;

test('each press takes a unit off, until none is left', async ({ service: { shop } }) => {
  const card = await sold(shop, { usedCount: 8 });
  const answers = [
    await stampPunchCard(card, seen),
    await stampPunchCard(card, seen),
    await stampPunchCard(card, seen),
  ];
  expect(answers).toEqual([1, 0, 'punch_card_used_up']);
  expect(await findPunchCard('PC-GIBTS9')).toBe('punch_card_not_found');
});

test('a visit whose stamp nobody saw through costs one unit', async ({ service: { shop } }) => {
  const card = await sold(shop);
  shop.failures = [{ kind: 'lost', path: '/use', times: 1 }];
  expect(await stampPunchCard(card, seen)).toBe('tuvo_call_err_network');
  // The dialog was closed before the answer came.
  expect(await stampPunchCard(card, () => false)).toBe(9);
  expect([await stampPunchCard(card, seen), used(shop)]).toEqual([9, 1]);
  expect([await stampPunchCard(card, seen), used(shop)]).toEqual([8, 2]);
});

test('two registers at once: the press is sent once more, and counts once', async ({ service: { shop } }) => {
  const card = await sold(shop);
  shop.failures = [{ kind: 'refuse', status: 409, error: 'concurrent_use_retry', path: '/use', times: 1 }];
  expect([await stampPunchCard(card, seen), used(shop)]).toEqual([9, 1]);
});
