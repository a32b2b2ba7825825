/*
 * Runs the router monitor against a played router and checks which calls reach the shop, how the
 * connection comes back after a failure, and that switching off is final. Each test starts the
 * monitor, waits for its status and then acts on the router. Status, connection and remembered
 * calls belong to the module, so a test stops the monitor before it ends.
 */
import { expect } from 'vitest';
import { signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import {
  FRITZ_ENABLED_KEY,
  FRITZ_IP_KEY,
  getFritzStatus,
  startFritzMonitor,
  startFritzMonitorFromStorage,
  stopFritzMonitor,
} from './fritzMonitor.ts';

const is = (status: string) => until(() => expect(getFritzStatus()).toBe(status));

test('the router tells who calls, in pieces or at once, each call one time', async ({ service }) => {
  const { shop, router } = service;
  startPayments();
  await signIn(shop);
  startFritzMonitor(` ${router.address} `);
  await is('connected');
  const called = () => shop.callerEvents.map(({ phone }) => phone).sort();

  router.cutLines(7);
  // A call without a number shows nobody.
  router.ring('');
  router.dial('0795553745');
  const first = router.ring('0795552114');
  // The same connection and number make the same key, which is dropped for 15 seconds.
  router.repeat(first, '0795552114');
  router.ring('0525557031');
  router.answer(first, '0795552114');
  router.hangUp(first);
  await until(() => expect(called()).toEqual(['+41 79 555 21 14', '0525557031']));
  // The number alone does not make a repeat: the key holds the connection's number too.
  router.ring('0525557031');
  await until(() => expect(called()).toHaveLength(3));
  stopFritzMonitor();
  await until(() => expect(router.listeners()).toBe(0));
});

test('a line without an end is cut off, and the next call shows', async ({ service: { shop, router } }) => {
  startPayments();
  await signIn(shop);
  startFritzMonitor(router.address);
  await is('connected');
  router.ring('7'.repeat(1_000_000));
  // Waiting for the error first matters, as the old "connected" would satisfy the next line at
  // once.
  await is('error');
  await is('connected');
  router.ring('0795552114');
  await until(() => expect(shop.callerEvents.map(({ phone }) => phone)).toEqual(['+41 79 555 21 14']));
  stopFritzMonitor();
});

test('the monitor finds its router again, and stays off once it is switched off', async ({ service: { router } }) => {
  // A new attempt waits 5,000 ms on this clock.
  setClock(quickClock(20));
  startFritzMonitor(router.address);
  await is('connected');
  router.restart();
  await is('error');
  await is('connected');
  // Another start, as at each sign-in, takes the place of the connection.
  await startFritzMonitorFromStorage();
  await is('connected');
  // A start closes the connection before it, so the router is left with one.
  await until(() => expect(router.listeners()).toBe(1));

  router.restart();
  await is('error');
  stopFritzMonitor();
  // This pause runs in real time and gives a reconnection that was not called off the chance to
  // show.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect([getFritzStatus(), router.listeners()]).toEqual(['off', 0]);
  expect([await storage.get(FRITZ_ENABLED_KEY), await storage.get(FRITZ_IP_KEY)]).toEqual(['0', router.address]);
  await startFritzMonitorFromStorage();
  expect(getFritzStatus()).toBe('off');

  startFritzMonitor(router.address);
  // The connection is still being opened here, so it can be closed only once it is there.
  stopFritzMonitor();
  await until(() => expect([getFritzStatus(), router.listeners()]).toEqual(['off', 0]));
  setClock();
});
