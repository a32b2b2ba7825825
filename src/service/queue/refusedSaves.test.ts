import { beforeEach, expect } from 'vitest';
import { closeDay, openDay } from '../../../demo/day/registerDay.ts';
import { HABITS } from '../../../demo/requests/habits.ts';
import type { Order } from '../../../demo/sales/orderRecord.ts';
import { payTicket } from '../../../demo/sales/tickets.ts';
import type { Shop } from '../../../demo/shop.ts';
import { test } from '../../../fixtures/shop.ts';
import { credentials } from '../../platform/credentials.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { api, setApiSession } from '../api.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import { useOfflineQueueStore } from './offlineQueueStore.ts';
import { drainQueue, resendFailed } from './offlineSync.ts';
import { savedLine } from './ticketSaves.ts';

const now = useOfflineQueueStore.getState;
/** What staff are told of refused bookings: how many there are now, and in all. */
const told = () =>
  useNoticeStore.getState().alerts.map(({ text }) => /^(\d+) .*insgesamt (\d+)/.exec(text)?.slice(1).join(' of '));
const lists = () => [now().queue, now().failed].map((entries) => entries.map(({ id }) => id));

beforeEach(() => {
  setApiSession(() => ({ user: { id: 'sandra' }, posLocationId: 'sonnegg', isLoggedIn: true, async logout() {} }));
  useOfflineQueueStore.setState({ queue: [], failed: [] });
  useNoticeStore.setState({ alerts: [] });
});

const beer: OrderLine = {
  productId: 'lagerbier',
  productName: 'Bier',
  quantity: 1,
  unitBasePriceCents: 500,
  lineSubtotalCents: 500,
};

/** In an outage somebody saves a table's ticket, with these goods more, and may take its money. */
async function atTable(shop: Shop, goods: OrderLine[], paid: boolean, takenOff = 0) {
  shop.sessions.t1 = 'sandra';
  await credentials.set('auth_token', 't1');
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  if (!ticket) throw new Error('Nobody sits at a table.');
  const before = (await api.get<OrderRecord>(`/pos/orders/${ticket.id}`)).data;
  // A dish is wanted otherwise than it was ordered, and is paid only once all the same.
  const kept = (before.items ?? []).map((line) => ({ ...savedLine(line, before.items ?? []), note: 'ohne Salz' }));
  shop.failures = [{ kind: 'unreachable' }];
  const { tableNumber } = ticket;
  const save = { orderId: ticket.id, tableNumber, items: [...kept.slice(takenOff), ...goods] };
  await api.post('/pos/orders/save-ticket', save, { headers: { 'Idempotency-Key': 'save' }, ticketBefore: before });
  const amountCents = ticket.totalCents + goods.length * 500;
  if (paid)
    await api.post(
      `/pos/tickets/${ticket.ticketNumber}/pay`,
      { payments: [{ paymentTypeId: 'pay-cash', amountCents }] },
      { headers: { 'Idempotency-Key': 'pay' }, waitsFor: 'save' },
    );
  shop.failures = [];
  return ticket;
}

test('money for just what is open on a ticket does not wait for its refused save', async ({ service: { shop } }) => {
  const ticket = await atTable(shop, [], true);
  closeDay(shop);
  await drainQueue();
  await drainQueue();
  expect([ticket.ticketStatus, lists(), told()]).toEqual(['PAID', [[], []], []]);
});

test('money for more follows the refused save, and both go again in their order', async ({ service: { shop } }) => {
  const ticket = await atTable(shop, [beer], true);
  closeDay(shop);
  await drainQueue();
  expect([lists(), told()]).toEqual([[[], ['save', 'pay']], ['1 of 1']]);
  const [, payment] = now().failed;
  expect(payment && (await resendFailed(payment))).toMatchObject({ ok: false, status: 423 });
  expect([ticket.ticketStatus, lists()]).toEqual(['SAVED', [[], ['save', 'pay']]]);
  openDay(shop, 0);
  expect(payment && (await resendFailed(payment))).toMatchObject({ ok: true });
  expect([ticket.ticketStatus, ticket.items.at(-1)?.productId, lists()]).toEqual(['PAID', 'lagerbier', [[], []]]);
});

/** Another register takes the money for all that the service has on the ticket. */
function payElsewhere(shop: Shop, ticket: Order): void {
  const [staff] = shop.staff;
  const payments = [{ paymentTypeId: 'pay-cash', amountCents: ticket.totalCents }];
  if (staff) payTicket(shop, { staff, device: 'elsewhere', replay: false }, ticket, { payments });
}

test('of goods on a bill that somebody has cashed meanwhile only the unpaid ones are left', async ({ service }) => {
  const { shop } = service;
  payElsewhere(shop, await atTable(shop, [beer], false));
  await drainQueue();
  expect(now().failed).toMatchObject([{ id: 'save', unpaid: [{ productId: 'lagerbier', lineSubtotalCents: 500 }] }]);
  expect(now().failed[0]?.unpaid).toHaveLength(1);
});

test.for(HABITS.closedTicket)(
  'who sends a refused save again, and meets a bill that is closed by now, reads what is unpaid; the service says %s',
  async (word, { service: { shop } }) => {
    shop.habits.closedTicket = word;
    const ticket = await atTable(shop, [beer], false);
    closeDay(shop);
    await drainQueue();
    openDay(shop, 0);
    payElsewhere(shop, ticket);
    const [save] = now().failed;
    expect(save && (await resendFailed(save))).toMatchObject({ ok: false });
    expect(now().failed).toMatchObject([{ id: 'save', unpaid: [{ productId: 'lagerbier' }] }]);
  },
);

test('what was taken off a bill that somebody has cashed meanwhile is to be given back', async ({ service }) => {
  const { shop } = service;
  const ticket = await atTable(shop, [], false, 1);
  payElsewhere(shop, ticket);
  await drainQueue();
  const [first, second] = ticket.items;
  const texts = useNoticeStore.getState().alerts.map(({ text }) => text);
  const paid = `${first?.productName} \\(CHF ${((first?.lineGrossCents ?? 0) / 100).toFixed(2)}\\)`;
  expect([lists(), texts]).toEqual([[[], []], [expect.stringMatching(`× ${paid}\n\n.* zurückgeben`)]]);
  expect(texts[0]).not.toContain(second?.productName);
});

/** In an outage somebody gives a discount on a table's ticket, and perhaps takes the lower price. */
async function discounted(shop: Shop, paid: boolean, payment: object = {}): Promise<Order> {
  const ticket = await atTable(shop, [], false);
  const [save] = now().queue;
  const data = { ...(save?.data as object), discountCents: 270 };
  useOfflineQueueStore.setState({ queue: save ? [{ ...save, data }] : [] });
  shop.failures = [{ kind: 'unreachable' }];
  const payments = [{ paymentTypeId: 'pay-cash', amountCents: ticket.totalCents - 270 }];
  const options = { headers: { 'Idempotency-Key': 'pay' }, waitsFor: 'save' };
  if (paid) await api.post(`/pos/tickets/${ticket.ticketNumber}/pay`, { payments, ...payment }, options);
  shop.failures = [];
  return ticket;
}

test.for<[string, boolean, object, number]>([
  ['nobody has paid here', false, {}, 1],
  ['the lower price was paid here too', true, {}, 1],
  ['the discount is that of a voucher, which still holds', true, { couponCode: 'WELCOME' }, 0],
])(
  'a discount on a bill that somebody has cashed meanwhile without it is to be given back: %s',
  async ([, paid, payment, told], { service: { shop } }) => {
    payElsewhere(shop, await discounted(shop, paid, payment));
    await drainQueue();
    await drainQueue();
    const texts = useNoticeStore.getState().alerts.map(({ text }) => text);
    expect(texts.filter((text) => /CHF 2\.70 Rabatt.* zurückgeben/s.test(text))).toHaveLength(told);
    expect(lists()).toEqual([[], paid ? ['save', 'pay'] : []]);
  },
);
