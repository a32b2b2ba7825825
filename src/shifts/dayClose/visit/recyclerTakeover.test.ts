import { expect, test as plain } from 'vitest';
import { until } from '../../../../fixtures/checkout.ts';
import { test } from '../../../../fixtures/shop.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { mapDenominations } from '../../../terminals/recycler/recyclerInventory.ts';
import { countedCentsOf } from './cashCount.ts';
import { createDayCloseVisit, sinceDateOf } from './dayCloseVisit.ts';
import { incomeCentsOf, isTakeoverBlocked } from './recyclerTakeover.ts';

type Pieces = Record<string, number>;

const denominationsOf = (pieces: Pieces) =>
  Object.entries(pieces).map(([key, total]) => ({ key, total, amount: (Number(key.split('_')[1]) * total) / 100 }));

/** A machine that held the first pieces in the morning and holds the second now. */
function visitWith(before: Pieces, now: Pieces) {
  const { visit } = createDayCloseVisit();
  const baselineDenominations = denominationsOf(before);
  visit.setState({
    recyclerNow: mapDenominations({ note: { denominations: denominationsOf(now) } }),
    baselineDenominations,
    baselineCents: baselineDenominations.reduce((sum, { amount }) => sum + amount * 100, 0),
  });
  return visit.getState;
}

const morning = { CHF_2000: 2, CHF_1000: 1 };

plain.each<[string, Pieces, Pieces, object]>([
  [
    'the pieces that came in',
    morning,
    { CHF_2000: 3, CHF_1000: 1, CHF_50: 1 },
    { countMode: 'count', noteCounts: { 20: 1 }, coinCounts: { 0.5: 1 }, takeoverCents: 2050 },
  ],
  [
    'the sum, where change went out',
    { ...morning, CHF_200: 3 },
    { CHF_2000: 3, CHF_1000: 1, CHF_200: 1 },
    { countMode: 'manual', manualTotal: '16.00', takeoverCents: 1600 },
  ],
  ['nothing, where more went out than in', morning, { CHF_2000: 2 }, { manualTotal: '0.00', takeoverCents: 0 }],
  [
    'the sum, where the morning held something unknown',
    { EUR_2000: 1 },
    { CHF_2000: 2 },
    { countMode: 'manual', manualTotal: '20.00' },
  ],
])('the count takes %s', (_name, before, now, taken) => {
  const state = visitWith(before, now);
  state().applyRecyclerTakeover();
  expect(state()).toMatchObject({ ...taken, takeoverAdjusted: false });
  state().openManualModal();
  state().typeCount(String(state().takeoverCents / 100));
  state().applyManual();
  expect(state().takeoverAdjusted).toBe(false);
  state().openManualModal();
  state().typeCount('999');
  state().applyManual();
  expect([state().takeoverAdjusted, countedCentsOf(state())]).toEqual([true, 99900]);
});

plain('what the register does not know is taken by nobody', () => {
  const state = visitWith(morning, { ...morning, CHF_100000: 1 });
  expect([incomeCentsOf(state()), isTakeoverBlocked(state())]).toEqual([100000, true]);
  state().applyRecyclerTakeover();
  expect(state().countMode).toBeNull();
});

test('what the day began with is known while the machine is off, and stays while it is busy', async ({
  service: { shop },
}) => {
  shop.recycler.isOn = true;
  const { recycler } = shop.terminals;
  const baselineCents = recycler.cashCents - 2000;
  shop.recyclerCounts.push({ capturedAt: '2020', totalCents: baselineCents });
  recycler.troubles.add('refusing');
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const { visit, begin } = createDayCloseVisit();
  const state = visit.getState;
  const leave = begin();
  await until(() =>
    expect(state()).toMatchObject({ recyclerError: 'cashrecycler_close_offline', recyclerNow: null, baselineCents }),
  );

  const read = async () => {
    const { recyclerConfig, loadRecyclerInventory } = state();
    if (recyclerConfig) await loadRecyclerInventory(recyclerConfig, sinceDateOf(state()));
  };
  recycler.troubles.clear();
  await read();
  expect(incomeCentsOf(state())).toBe(2000);
  await until(() => expect(shop.recyclerCounts).toHaveLength(2));

  const payment = { seqNo: '01', kind: 'transaction' as const, amountCents: 500, inserted: [], outCents: 0 };
  shop.recycler.transactions.push({ ...payment, status: [-1, 'Waiting'] });
  await read();
  expect(state()).toMatchObject({ recyclerError: 'cashrecycler_not_ready', recyclerNow: null, baselineCents });
  leave();
});
