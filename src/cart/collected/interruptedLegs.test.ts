import { expect } from 'vitest';
import { orderArrives } from '../../../demo/arrivals.ts';
import { startCart } from '../../../fixtures/cart.ts';
import { signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import { offerInterruptedLegs } from './interruptedLegs.ts';
import { holdsLegs } from './legsOfOrder.ts';
import { OPEN_SPLIT_LEGS_KEY, type OpenSplitLegsRecord } from './openSplitLegs.ts';
import { areBooked } from './unseenBooking.ts';

const cash = { paymentTypeId: 'pay-cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 500 };
const card = { ...cash, paymentTypeId: 'pay-card', terminalRef: '7', terminalTipCents: 50 };

test('money that is booked is not offered to the next guest', async ({ service: { shop } }) => {
  startCart();
  await signIn(shop);
  const { id, totalCents } = orderArrives(shop, { paymentMethod: 'at_store' }, { ruchbrot: 2 });
  const fromMachine = { terminalProvider: 'cashrecycler', terminalRef: '00000000007' };
  const legs = [cash, { ...cash, ...fromMachine, amountCents: totalCents - 500 }];
  await storage.set('cashrecycler_unbooked', JSON.stringify([{ seqNo: fromMachine.terminalRef }, { seqNo: '8' }]));
  await storage.set(OPEN_SPLIT_LEGS_KEY, JSON.stringify({ legs, orderId: id, bookingKey: 'sent' }));
  await api.post(`/pos/orders/${id}/pay`, { payments: legs });
  // The register does this once in its life.
  await offerInterruptedLegs();
  expect(useNoticeStore.getState().alerts).toEqual([]);
  await expect.poll(() => storage.get(OPEN_SPLIT_LEGS_KEY)).toBeNull();
  await expect.poll(() => storage.get('cashrecycler_unbooked')).toBe('[{"seqNo":"8"}]');
});

test('what another register has taken for the same ticket is no booking of the money that waits here', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const { id, totalCents } = orderArrives(shop, { paymentMethod: 'at_store' }, { ruchbrot: 2 });
  await api.post(`/pos/orders/${id}/pay`, { payments: [cash, { ...cash, amountCents: totalCents - 500 }] });
  const record = { legs: [cash], orderId: id } as OpenSplitLegsRecord;
  expect([await areBooked(record), await areBooked({ ...record, bookingKey: 'sent' })]).toEqual([false, true]);
});

test.for<[string, object[], boolean]>([
  ['each has a payment', [{ ...cash }, { ...card, amountCents: 400, tipCents: 150 }], true],
  ['one has none', [{ ...cash }], false],
  ['another charge of the card', [{ ...cash }, { ...card, amountCents: 550, terminalRef: '8' }], false],
  [
    'one is not real',
    [
      { ...cash, _virtual: true },
      { ...card, amountCents: 550 },
    ],
    false,
  ],
  ['it was paid otherwise', [{ ...cash, amountCents: 1000 }], false],
])('legs are booked when an order holds a payment for each: %s', ([, payments, isBooked]) => {
  expect(holdsLegs({ id: 'o', payments }, [cash, card])).toBe(isBooked);
});
