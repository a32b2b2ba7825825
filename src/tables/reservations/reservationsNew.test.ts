/*
 * Follows new reservations from their arrival in the shop to the store and the toasts. Each test
 * signs in, lets reservations arrive, and calls refreshReservationsNew by hand instead of waiting
 * for the polling. The store shows what a look has found, the toasts what it has said. Both
 * outlive a test, so they are emptied before each one.
 */
import { afterEach, beforeEach, expect } from 'vitest';
import { reservationArrives } from '../../../demo/arrivals.ts';
import { toasts } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { refreshReservationsNew, stopReservationsNewPolling } from './reservationsNew.ts';
import { useReservationsStore } from './reservationsStore.ts';

const store = useReservationsStore.getState;
const names = () => store().newReservations.map(({ customerName }) => customerName);

beforeEach(() => {
  // toasts() hands over what was shown since its last call; the result is dropped here so that no
  // earlier toast is counted.
  toasts();
  store().reset();
});
afterEach(async () => {
  stopReservationsNewPolling();
  await useAuthStore.getState().logout();
});

async function signIn() {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // The features have to be loaded before the first look: while they are unknown, a look changes
  // nothing.
  await useFeaturesStore.getState().load();
}

test('what has come in is named once', async ({ service: { shop } }) => {
  await signIn();
  reservationArrives(shop, { customerName: 'Wyss', createdAt: '2026-11-14T12:00:00Z' });
  reservationArrives(shop, { customerName: 'Brunner', createdAt: '2026-11-14T12:01:00Z' });
  await refreshReservationsNew();
  // The one made at 12:01 stands before the one made at 12:00.
  expect([names(), store().newCount, store().newSupported]).toEqual([['Brunner', 'Wyss'], 2, true]);
  expect(toasts()).toEqual(['2 neue Reservierungen']);
  await refreshReservationsNew();
  expect(toasts()).toEqual([]);

  reservationArrives(shop, { customerName: 'Müller', status: 'CONFIRMED' });
  await refreshReservationsNew();
  // Two were announced before, so only one is fresh, and a single one is told with its name and
  // guests instead of a number.
  expect(toasts()).toEqual([expect.stringMatching(/^Neue Reservierung: Müller · 4 Pers\. · /)]);
  // Whoever looks at the list needs no toast, then or later.
  reservationArrives(shop);
  // A silent look still counts what it finds as announced, which is why the next look, free to
  // speak, has nothing to say.
  await refreshReservationsNew({ announce: false });
  await refreshReservationsNew();
  expect(toasts()).toEqual([]);
});

test('however often it is asked for meanwhile, one more look follows, which speaks if any was to', async ({
  service: { shop },
}) => {
  await signIn();
  reservationArrives(shop, { customerName: 'Wyss' });
  // The first look brings nothing, and is not in the shop's list of requests.
  shop.failures = [{ kind: 'refuse', path: '/pos/reservations/new', times: 1 }];
  const first = refreshReservationsNew({ announce: false });
  // These three come while the first look is under way and are not awaited. They share one further
  // look, and the single true among them is enough for a toast.
  for (const announce of [false, true, false]) void refreshReservationsNew({ announce });
  // The first promise settles only after the further look, so the results can be checked at once.
  await first;
  expect(shop.requests.filter(({ url }) => url === '/pos/reservations/new')).toHaveLength(1);
  expect(toasts()).toHaveLength(1);
  expect(names()).toEqual(['Wyss']);
});

test('nothing changes until the register knows whether the location takes reservations, and without them all goes', async ({
  service: { shop },
}) => {
  await signIn();
  reservationArrives(shop);
  await refreshReservationsNew();
  expect(toasts()).toHaveLength(1);
  // Unknown features are not the same as no reservations: the count of 1 stays.
  useFeaturesStore.getState().reset();
  await refreshReservationsNew();
  expect(store().newCount).toBe(1);

  shop.features.reservation = false;
  await useFeaturesStore.getState().load();
  await refreshReservationsNew();
  // Null, not false: whether the service keeps the list is open again.
  expect([store().newCount, store().newSupported]).toEqual([0, null]);
  shop.features.reservation = true;
  await useFeaturesStore.getState().load();
  await refreshReservationsNew();
  // The same reservation is told a second time, since what had been announced was forgotten along
  // with the list.
  expect(toasts()).toHaveLength(1);
});

test('a service without the list is asked for the open requests, and a failed look changes nothing', async ({
  service: { shop },
}) => {
  await signIn();
  reservationArrives(shop, { customerName: 'Wyss' });
  reservationArrives(shop, { customerName: 'Brunner', status: 'CONFIRMED' });
  shop.failures = [{ kind: 'refuse', path: '/pos/reservations/new', status: 404 }];
  await refreshReservationsNew();
  // Without the list, only those with the status PENDING count as new, so the confirmed one is
  // missing.
  expect([names(), store().newSupported]).toEqual([['Wyss'], false]);
  // A 500 says nothing about what the service keeps, so the names of the last good look stay.
  shop.failures = [{ kind: 'refuse', path: '/pos/reservations', status: 500 }];
  await refreshReservationsNew();
  expect(names()).toEqual(['Wyss']);
});
