import { afterEach, expect, vi } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { markPinOfferSeen, shouldOfferPin } from './pinOffer.ts';

afterEach(() => setClock());

test('a PIN is offered once, and a service that does not answer holds no lock up', async ({ service: { shop } }) => {
  const sandra = shop.staff.find(({ id }) => id === 'sandra');
  delete sandra?.pin;
  await useAuthStore.getState().login(sandra?.email ?? '', sandra?.password ?? '');
  expect(await shouldOfferPin()).toBe(true);

  const timers = holdTimers();
  const { fetchStaffList } = useAuthStore.getState();
  useAuthStore.setState({ fetchStaffList: () => new Promise(() => {}) });
  const offered = shouldOfferPin();
  await vi.waitFor(() => expect(timers.size).toBe(1));
  for (const { run } of timers) run();
  expect(await offered).toBe(false);

  useAuthStore.setState({ fetchStaffList });
  await markPinOfferSeen();
  expect(await shouldOfferPin()).toBe(false);
});
