import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, alerts, cart, product, startCart } from '../../../fixtures/cart.ts';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { getPendingAppointmentCheckout, resetAppointmentLinkMemory } from '../../cart/appointmentLinks.ts';
import { setClock } from '../../platform/clock.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { checkOutAppointment, putIntoCart } from './appointmentCheckout.ts';
import { type AppointmentsVisit, createAppointmentsVisit, dayAfter } from './appointmentsVisit.ts';

let visit: AppointmentsVisit;
let leave = () => {};
let wentToSelling = 0;
const toSelling = () => void wentToSelling++;

beforeEach(() => {
  startCart();
  resetAppointmentLinkMemory();
  useOrdersStore.setState({ posOrders: [] });
  wentToSelling = 0;
});
afterEach(async () => {
  leave();
  setClock();
  await useAuthStore.getState().logout();
});

const shown = () => visit.store.getState();
const isLoaded = () => vi.waitFor(() => expect(shown().loading).toBe(false), { timeout: 5000 });

async function enter(shop: Shop) {
  shop.features.businessMode = 'service';
  const noon = new Date().setHours(12, 0, 0, 0); // today, wherever the test runs
  for (const appointment of shop.appointments) appointment.at = noon;
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  visit = createAppointmentsVisit();
  leave = visit.open();
  await isLoaded();
}

function listed(number: string) {
  const found = shown().appointments.find(({ appointmentNumber }) => appointmentNumber === number);
  if (!found) throw new Error(`${number} is not listed`);
  return found;
}

test('an appointment is charged once, for what is still due', async ({ service: { shop } }) => {
  await enter(shop);
  const appointment = listed('T-1019');
  await Promise.all([
    checkOutAppointment(appointment, visit, toSelling),
    checkOutAppointment(appointment, visit, toSelling),
  ]);
  expect(cart().items).toMatchObject([
    {
      product: { name: 'Termin T-1019 — Balayage mit Schnitt und Pflege', basePriceCents: 16000 },
      note: 'Gesamt CHF 240.00, online bezahlt CHF 80.00',
      appointmentRef: { id: appointment.id, number: 'T-1019' },
    },
  ]);
  expect(getPendingAppointmentCheckout()?.id).toBe(appointment.id);
  await checkOutAppointment(appointment, visit, toSelling);
  expect([cart().items.length, alerts(), wentToSelling]).toEqual([1, ['Termine'], 2]);
});

test('a record with strange fields is listed and charged like any other', async ({ service: { shop } }) => {
  Object.assign(shop.appointments[2] ?? {}, { appointmentNumber: 1020, customerName: { last: 'Graf' }, staff: [1] });
  await enter(shop);
  const odd = listed('1020');
  expect([odd.customerName, odd.staffMember?.name]).toEqual([undefined, undefined]);
  await checkOutAppointment(odd, visit, toSelling);
  expect(cart().items[0]?.appointmentRef).toEqual({ id: odd.id, number: '1020' });
});

test('what was paid online since the list came is not charged; without an answer the list counts', async ({
  service: { shop },
}) => {
  await enter(shop);
  const [, , graf] = shop.appointments;
  const appointment = listed('T-1020');
  if (graf) graf.onlineAmountCents = graf.totalCents;
  await checkOutAppointment(appointment, visit, toSelling);
  expect([cart().items, alerts()]).toEqual([[], ['Termine']]);
  expect(listed('T-1020').onlineAmountCents).toBe(4800);

  shop.failures = [{ kind: 'refuse', path: '/pos/appointments', status: 500 }];
  await checkOutAppointment(listed('T-1019'), visit, toSelling);
  expect(cart().items).toHaveLength(1);
});

test('whoever goes on to another day finds nothing in the cart, and no old list under the new date', async ({
  service: { shop },
}) => {
  await enter(shop);
  const late = checkOutAppointment(listed('T-1019'), visit, toSelling);
  shop.failures = [{ kind: 'refuse', path: 'date=', status: 500 }];
  visit.showDay(dayAfter(shown().day, 1));
  await late;
  await isLoaded();
  expect([cart().items, wentToSelling, shown().appointments, shown().failed]).toEqual([[], 0, [], true]);
});

test('whoever left the appointments open overnight finds those of the new day', async ({ service: { shop } }) => {
  let time = Date.now();
  const timers = holdTimers(() => time);
  await enter(shop);
  const tomorrow = dayAfter(shown().day, 1);
  time += 86_400_000;
  for (const { ms, run } of [...timers]) if (ms === 20_000) run();
  await isLoaded();
  expect([shown().today, shown().day, shown().appointments]).toEqual([tomorrow, tomorrow, []]);
});

test('an appointment whose sale waits for the service is paid', async ({ service: { shop } }) => {
  await enter(shop);
  const appointment = listed('T-1019');
  const data = { appointmentIds: [appointment.id] };
  useOfflineQueueStore.getState().enqueue({ method: 'POST', url: '/pos/orders', data });
  await checkOutAppointment(appointment, visit, toSelling);
  await putIntoCart(appointment, null, visit, toSelling);
  expect(cart().items).toEqual([]);
  useOfflineQueueStore.setState({ queue: [] });
});

test('a line with a longer number is another appointment', async ({ service: { shop } }) => {
  await enter(shop);
  add(product('other', 100, { name: 'Termin T-10199' }));
  await putIntoCart(listed('T-1019'), null, visit, toSelling);
  expect(cart().items.map(({ product: { name } }) => name.split(' — ')[0])).toEqual([
    'Termin T-10199',
    'Termin T-1019',
  ]);
});

test('the sale of an appointment that was not linked is offered, a parked or older one never', async ({
  service: { shop },
}) => {
  await enter(shop);
  await putIntoCart(listed('T-1020'), null, visit, toSelling);
  const booked = (id: string, more: object) =>
    ({
      id,
      orderNumber: id,
      createdAt: new Date(Date.now() + 1000).toISOString(),
      items: [{ productName: 'Termin T-1020' }],
      ...more,
    }) as OrderRecord;
  const others = [
    booked('parked', { ticketStatus: 'SAVED' }),
    booked('older', { createdAt: '2026-01-01T10:00:00Z' }),
    booked('cancelled', { status: 'CANCELLED' }),
    booked('longer', { items: [{ productName: 'Termin T-10201' }] }),
  ];
  useOrdersStore.setState({ posOrders: others });
  expect(shown().proposal).toBeNull();
  useOrdersStore.setState({ posOrders: [...others, booked('POS-7', {})] });
  expect(shown().proposal).toMatchObject({ appointmentNumber: 'T-1020', orderLabel: '#POS-7' });
});
