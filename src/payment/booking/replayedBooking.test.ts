import { beforeEach, expect } from 'vitest';
import { closeDay } from '../../../demo/day/registerDay.ts';
import { lineOf } from '../../../demo/goods/prices.ts';
import { payTicket, takeTicket } from '../../../demo/sales/tickets.ts';
import { sampleSale } from '../../../demo/sampleSale.ts';
import { cart } from '../../../fixtures/cart.ts';
import { alert, openDialog, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { tellUnread } from '../../platform/unreadNotices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { drainQueue, setAfterReplay } from '../../service/queue/offlineSync.ts';
import { handlePay } from '../paying/handlePay.ts';
import { typeAmount } from '../paying/paymentEntry.ts';
import { followReplayedBooking } from './replayedBooking.ts';

beforeEach(startPayments);

test('cash that was too much for a bill is told of also when it is booked later', async ({ service: { shop } }) => {
  setAfterReplay((entry, answer) => void followReplayedBooking(entry, answer));
  await signIn(shop);
  const [staff] = shop.staff;
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  if (!ticket || !staff) throw new Error('Nobody sits at a table.');
  cart().loadFromTicket((await api.get<OrderRecord>(`/pos/orders/${ticket.id}`)).data);
  await openDialog();
  ticket.savedByDevice = 'a third one';
  payTicket(shop, { staff, device: 'elsewhere', replay: false }, ticket, {
    payments: [{ paymentTypeId: 'pay-cash', amountCents: 520 }],
  });
  shop.failures = [{ kind: 'unreachable' }];
  typeAmount('200');
  await handlePay();
  expect([cart().items, alert()]).toEqual([[], undefined]);

  shop.failures = [];
  await drainQueue();
  await until(() => expect(alert()?.title).toContain(` · ${ticket.ticketNumber}`));
  expect(alert()?.text).toContain('5.20');
  // The register ended before anybody had read it.
  useNoticeStore.setState({ alerts: [] });
  await tellUnread();
  expect(alert()?.text).toContain('5.20');
});

test('what others did to a bill that was cashed without a connection is told once it is booked', async ({
  service: { shop },
}) => {
  setAfterReplay((entry, answer) => void followReplayedBooking(entry, answer));
  await signIn(shop);
  const [staff] = shop.staff;
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  if (!ticket || !staff) throw new Error('Nobody sits at a table.');
  const [first, ...others] = ticket.items.map((line) => ({ ...line, lineSubtotalCents: line.lineGrossCents }));
  cart().loadFromTicket((await api.get<OrderRecord>(`/pos/orders/${ticket.id}`)).data);
  await openDialog();
  shop.failures = [{ kind: 'unreachable' }];
  typeAmount('200');
  await handlePay();
  const { tableNumber } = ticket;
  const items = [...others, lineOf(shop, 'lagerbier')];
  takeTicket(shop, { staff, device: 'elsewhere', replay: false }, { orderId: ticket.id, tableNumber, items });

  shop.failures = [];
  await drainQueue();
  const texts = () => useNoticeStore.getState().alerts.map(({ text }) => text);
  await until(() => expect(texts()).toHaveLength(2));
  expect(texts()[0]).toContain('Lagerbier');
  expect(texts()[1]).toMatch(new RegExp(`${first?.productName}.*zurückgeben`, 's'));
});

test('an evening of sales that arrive after the day was closed elsewhere is told of once', async ({
  service: { shop },
}) => {
  setAfterReplay(followReplayedBooking);
  await signIn(shop);
  shop.failures = [{ kind: 'unreachable' }];
  for (const clientId of ['a', 'b', 'c', 'd']) await api.post('/pos/orders', sampleSale(shop, undefined, { clientId }));
  closeDay(shop);
  shop.failures = [];
  await drainQueue();
  const texts = useNoticeStore.getState().alerts.map(({ text }) => text);
  expect(texts).toEqual([expect.stringContaining('stehen sie im nächsten Tagesabschluss')]);
});
