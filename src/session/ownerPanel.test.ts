/*
 * Checks which address a new tab gets from openOwnerPanel, for owners with and without a path, for
 * staff, and when the service refuses the token. The helper fakes the browser window, taps twice
 * and reads the page behind the address from the test service. The cases run in one test and share
 * its shop, so the refusal set up near the end must come last.
 */
import { afterEach, expect, vi } from 'vitest';
import { fail } from '../../demo/requests/failures.ts';
import { signIn } from '../../fixtures/checkout.ts';
import { quickClock } from '../../fixtures/quickClock.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock, sleep } from '../platform/clock.ts';
import { SETTLE_MS } from '../ui/dialogs/useSettled.ts';
import { useAuthStore } from './authStore.ts';
import { openOwnerPanel } from './ownerPanel.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  setClock();
  useAuthStore.setState({ user: null });
});

/** Opens the panel as this person, and answers the address that the new tab got, and what it says there. */
async function openAs(role: string, path?: string) {
  const addresses: string[] = [];
  // Stands in for the browser's tab: it records each address it is sent to, and starts with an
  // opener so that the test can see it removed.
  const tab = { opener: 'the register', location: { replace: (url: string) => addresses.push(url) } };
  vi.stubGlobal('window', { open: () => tab });
  useAuthStore.setState({ user: { id: 'somebody', role } });
  // The first call notes its time before it waits for anything, so the second one already finds it
  // and returns without opening a tab.
  await Promise.all([openOwnerPanel(path), openOwnerPanel(path)]); // a double tap
  expect([addresses.length, tab.opener]).toEqual([1, null]);
  // Without this wait the next call of the helper would fall within SETTLE_MS of this one and be
  // dropped as a double tap.
  await sleep(2 * SETTLE_MS); // a timer may be a moment early
  const [url = ''] = addresses;
  return { url, read: () => fetch(url).then((answer) => answer.text()) };
}

test('owners land signed in where they wanted to go; all others at the door', async ({ service: { shop, url } }) => {
  setClock(quickClock(10));
  await signIn(shop);
  shop.sessions.token = 'sandra';
  const { read } = await openAs('RESTAURANT_OWNER', '/owner/cashrecycler');
  expect(await read()).toMatch(/Angemeldet: Sandra Keller.*Seite: \/owner\/cashrecycler/);
  // The same address read again: its token was used up by the first read, so the page now asks for
  // a sign-in.
  expect(await read()).toContain('Bitte anmelden');
  expect((await openAs('RESTAURANT_OWNER')).url).not.toContain('next');

  const asked = () => shop.requests.filter(({ url: path }) => path.includes('/sso/')).length;
  const before = asked();
  // Staff get the bare address, and the unchanged count proves that no token was even asked for.
  expect((await openAs('RESTAURANT_STAFF')).url).toBe(url);
  expect(asked()).toBe(before);
  fail(shop, { kind: 'refuse', status: 404, path: '/sso/' });
  expect((await openAs('RESTAURANT_OWNER', '/owner/cashrecycler')).url).toBe(`${url}/owner/cashrecycler`);
});
