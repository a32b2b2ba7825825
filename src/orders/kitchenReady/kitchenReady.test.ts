import { afterEach, beforeEach, expect, test } from 'vitest';
import { getTranslation } from '../../i18n/texts.ts';
import { setClock } from '../../platform/clock.ts';
import type { KitchenReadyEvent } from '../../service/realtime.ts';
import { KITCHEN_READY_TTL_MS, useKitchenReadyStore } from './kitchenReadyStore.ts';
import { kitchenReadyLines, kitchenReadyTitle } from './kitchenReadyTexts.ts';

let time = 0;
const store = useKitchenReadyStore.getState;
const kept = () => store().entries.map(({ payload }) => `${payload.orderId} ${payload.stationLabel ?? 'all'}`);

beforeEach(() => {
  time = 0;
  setClock({ now: () => time, random: Math.random, after: () => () => {} });
  store().reset();
});
afterEach(() => setClock());

test('a newer notice takes the place of what it makes old', () => {
  const push = (orderId: string, stationLabel?: string) =>
    store().push({ orderId, stationLabel: stationLabel ?? null, complete: !stationLabel });
  push('1', 'Grill');
  push('1', 'Bar');
  push('2', 'Grill');
  push('1', 'Grill');
  expect(kept()).toEqual(['1 Grill', '2 Grill', '1 Bar']);
  push('1');
  push('1', 'Grill');
  expect(kept()).toEqual(['1 Grill', '1 all', '2 Grill']);
});

test('twenty notices are kept, each for a minute and a half', () => {
  for (let order = 1; order <= 25; order++) store().push({ orderId: String(order) });
  expect([store().entries.length, store().entries[0]?.payload.orderId]).toEqual([20, '25']);
  const { entries } = store();
  store().clearExpired(KITCHEN_READY_TTL_MS - 1);
  expect(store().entries).toBe(entries);
  time = KITCHEN_READY_TTL_MS;
  store().clearExpired();
  expect(store().entries).toEqual([]);
});

test('a notice says what is ready, and where it goes', () => {
  const t = (key: string, values?: Record<string, string | number>) => getTranslation('de', key, values);
  const titles: [Partial<KitchenReadyEvent>, string][] = [
    [{ tableNumber: '7', referenceNumber: '42', complete: true }, 'Tisch 7 — fertig zum Abholen'],
    [{ tableNumber: 'P07', complete: true }, 'P07 — fertig zum Abholen'],
    [{ tableNumber: '-', referenceNumber: '42', stationLabel: 'Pizza' }, '#42 · Pizza fertig'],
    [{}, 'teilweise fertig'],
  ];
  expect(titles.map(([event]) => [event, kitchenReadyTitle({ orderId: '1', ...event }, t)])).toEqual(titles);
  const items = [{ productName: 'Rösti', quantity: 2 }, { quantity: 3 }, { productName: 'Salat' }];
  expect(kitchenReadyLines({ orderId: '1', items }, (_id, booked) => booked)).toBe('2× Rösti, 1× Salat');
});
