/*
 * Drives the reservation client against the shop of the fixtures, signed in as a register would
 * be. A test sets shop.failures to have requests refused or their answers lost, then compares what
 * the client returns with the shop's own reservations, orders and list of requests. Error texts
 * are compared by their translation keys through the same t, not by wording.
 */
import { afterEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { reservationErrorMessage } from './reservationErrors.ts';
import {
  createWalkIn,
  fetchNewReservations,
  fetchReservations,
  fetchWaitlist,
  openOrderFromReservation,
  resetReservationRouteProbe,
  seatReservation,
  setReservationStatus,
} from './reservationService.ts';

const { t } = useLanguageStore.getState();
const signIn = () => useAuthStore.getState().loginWithPin('sandra', '1111');
const everything = { startDate: '2000-01-01', endDate: '2100-01-01' };
/**
 * Work that succeeds gives its result as a string, so a test that expects a refusal fails on the
 * comparison instead of passing unnoticed.
 */
const messageOf = (work: Promise<unknown>) => work.then(String, (error) => reservationErrorMessage(t, error));

afterEach(() => {
  // Which address answers is remembered in the module, not in the store. Without this, the 404 of
  // one test would send the next ones to the owner's address.
  resetReservationRouteProbe();
  return useAuthStore.getState().logout();
});

test("a service without the register's addresses is asked at the owner's from then on", async ({
  service: { shop },
}) => {
  await signIn();
  shop.failures = [{ kind: 'refuse', path: '/pos/reservations', status: 404 }];
  expect(await fetchReservations(everything)).toHaveLength(shop.reservations.length);
  await fetchWaitlist();
  const asked = shop.requests.map(({ url }) => url).filter((url) => url.includes('reservations'));
  expect(asked.map((url) => url.split('?')[0])).toEqual(['/owner/reservations', '/owner/reservations/waitlist']);
  // This list is asked for only at the register's address, with no turn to the owner's, so its 404
  // comes out as null.
  expect(await fetchNewReservations()).toBeNull();

  // The shorter path fits both addresses, so the owner's refuses as well; for the waitlist that
  // means an empty list, not an error.
  shop.failures = [{ kind: 'refuse', path: 'reservations', status: 404 }];
  expect(await fetchWaitlist()).toEqual([]);
});

test('guests without a reservation sit down or wait, and a lost answer seats nobody twice', async ({
  service: { shop },
}) => {
  await signIn();
  const before = shop.reservations.length;
  shop.failures = [{ kind: 'lost', path: 'walk-in', times: 1 }];
  const party = { guestCount: 2, customerName: '', tableNumber: null };
  await expect(createWalkIn(party, 'form 1')).rejects.toThrow();
  expect(await createWalkIn(party, 'form 1')).toMatchObject({ status: 'SEATED' });
  // createWalkIn leaves out empty details: the name '' and the table null are not sent at all.
  expect(shop.requests.findLast(({ url }) => url.endsWith('walk-in'))?.body).toEqual({ guestCount: 2 });
  expect(shop.reservations).toHaveLength(before + 1);

  // The name of the form alone does not bring back the earlier answer. 40 guests under "form 1"
  // get one of their own, a place on the waitlist.
  expect(await createWalkIn({ guestCount: 40 }, 'form 1')).toMatchObject({ status: 'WAITLIST' });
  expect(await messageOf(createWalkIn({ guestCount: 2, tableNumber: '5' }))).toBe(t('reservations_err_table_taken'));
});

test('a party gets one ticket with its deposit, however often it is asked for', async ({ service: { shop } }) => {
  await signIn();
  const [booked] = shop.reservations;
  if (!booked) throw new Error('nobody has booked');
  // The first request opens the ticket and only its answer is lost. The second call has the same
  // id and table, so it goes out under the same key and learns of that ticket.
  shop.failures = [{ kind: 'lost', path: 'open-order', times: 1 }];
  await expect(openOrderFromReservation(booked.id, '6')).rejects.toThrow();
  const { orderId, deposit } = await openOrderFromReservation(booked.id, '6');
  expect(deposit).toMatchObject({ reservationId: booked.id, availableCents: 5000 });
  const tickets = shop.orders.filter(({ reservationId }) => reservationId === booked.id);
  // An array is matched with its length, so a second ticket for the party would fail here.
  expect(tickets).toMatchObject([{ id: orderId, tableNumber: '6', items: [] }]);
  // The shop had no reason to look at the table again: the answer was the first one's.
  const keys = shop.requests.filter(({ url }) => url.endsWith('open-order')).map(({ key }) => key);
  // Two requests were sent, with one key between them.
  expect([keys.length, new Set(keys).size]).toEqual([2, 1]);
});

test('a refusal says what is wrong', async ({ service: { shop } }) => {
  await signIn();
  const [booked] = shop.reservations;
  const id = booked?.id ?? '';
  expect(await messageOf(seatReservation(id, '5'))).toBe(t('reservations_err_table_taken'));
  expect(await messageOf(setReservationStatus(id, 'COMPLETED'))).toBe(t('reservations_err_invalid_status_transition'));
  // This code is not among KNOWN_ERRORS and has no translation. As the answer brings no message
  // either, the code itself is shown.
  shop.failures = [{ kind: 'refuse', path: '/status', status: 409, error: 'kitchen_closed' }];
  expect(await messageOf(setReservationStatus(id, 'CANCELLED'))).toBe('kitchen_closed');
  // An error that did not come from the service has no code, so its own message is used.
  expect(reservationErrorMessage(t, new Error('no way there'))).toBe('no way there');
});

test('a record with nonsense in it is read as far as it makes sense', async ({ service: { shop } }) => {
  await signIn();
  const [booked] = shop.reservations;
  const nonsense = { notes: { text: 'Kerzen' }, guest: 'VIP', customerPhone: null, tableNumber: 7, guestCount: '4' };
  // Changed in the shop's own record, so the nonsense takes the whole way through the answer and
  // wholeReservation.
  Object.assign(booked ?? {}, nonsense, { depositCents: 'x' });
  const read = (await fetchReservations(everything)).find(({ id }) => id === booked?.id);
  // What can be converted is kept, 7 as '7' and '4' as 4. An object for a text or 'x' for a number
  // becomes null, and a guest that is no record becomes an empty one.
  const whole = { notes: null, guest: {}, customerPhone: null, tableNumber: '7', guestCount: 4, depositCents: null };
  expect(read).toMatchObject({ customerName: 'Familie Huber', ...whole });
});
