/*
 * Runs the menu store against a simulated service and real copies in the storage. A load shows its
 * answer and returns, while keepMenu goes on writing in the background for at least half a second.
 * Tests that look at the copies therefore wait for the marker that is written last. Resetting the
 * store stands for a page that opens anew, but it does not stop a copy that is under way.
 */
import { afterEach, expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { setClock } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { declarationFor, rememberProductDeclarations } from './declarations.ts';
import { useMenuStore } from './menuStore.ts';

/**
 * A snapshot: its methods stay good, but its categories are those of the start. Current ones have
 * to be read with getState again, as names does.
 */
const menu = useMenuStore.getState();
const names = () => useMenuStore.getState().categories.map(({ name }) => name);
const signIn = () => useAuthStore.getState().loginWithPin('sandra', '1111');

/** The device has every copy of the menu. */
const copied = () =>
  vi.waitFor(async () => expect(await storage.get('pos_menu_copied')).toMatch(/^de ./), { timeout: 10_000 });

afterEach(() => {
  setClock();
  // This also raises the number of the newest load, so one that still runs can't show its menu in
  // the next test.
  menu.reset();
  useLanguageStore.getState().setLanguage('de');
});

test('without the service the stored menu of the same language is sold from', async ({ service: { shop } }) => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  await signIn();
  expect(await menu.load()).toBe(true);
  const german = names();
  expect(german).toContain('Backwaren');
  await copied();

  shop.failures = [{ kind: 'unreachable', path: '/pos/menu' }];
  menu.reset();
  rememberProductDeclarations([]); // the page has opened anew
  // False tells that the service did not answer, though the stored menu is on the screen.
  expect([await menu.load(), names()]).toEqual([false, german]);
  // Nobody calls loadDeclarationState here, so this declaration can only have come with the stored
  // menu when it was shown.
  expect(declarationFor('buttergipfel')?.allergens).toContain('gluten');

  useLanguageStore.getState().setLanguage('fr');
  menu.reset();
  expect([await menu.load(), names(), useMenuStore.getState().loading]).toEqual([false, [], false]);
  expect(logged).toHaveBeenCalledWith('Failed to load menu (no cache):', expect.anything());

  // A text that can't be read gives another message than a missing one. What gets logged with it
  // is still the failure of the service.
  await storage.set('pos_menu_cache_fr', '{half');
  await menu.load();
  expect(logged).toHaveBeenLastCalledWith('Failed to load menu:', expect.anything());
});

test('nobody sells from the stored menu of another location', async ({ service: { shop } }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await signIn();
  const standAt = (posLocationId: string | null) => useAuthStore.setState({ posLocationId });
  const openAt = async (location: string, isAway = false) => {
    // Without the reset a failed load would leave the menu that is held in place, and names would
    // tell nothing about the stored one.
    menu.reset();
    standAt(location);
    shop.failures = isAway ? [{ kind: 'unreachable', path: '/pos/menu' }] : [];
    await menu.load();
    return names().length > 0;
  };
  // The order counts. The new location is written in the same change that clears the marker, so a
  // marker seen after it belongs to the new copy. Asked first, the marker could be the old one.
  const copiedFor = (location: string) =>
    vi
      .waitFor(async () => expect(await storage.get('pos_menu_location')).toBe(location), { timeout: 10_000 })
      .then(copied);
  await openAt('sonnegg');
  await copiedFor('sonnegg');
  // A missing location does not count as another one, yet the digest is no longer taken as known.
  // So the next load copies the same menu again and writes the location down.
  await storage.remove('pos_menu_location'); // an earlier version has copied it
  await openAt('sonnegg');
  await copiedFor('sonnegg');
  // Stands for a copy in a second language, which has to go when the device changes to another
  // location.
  await storage.set('pos_menu_cache_fr', '[]');
  expect([await openAt('thun', true), await openAt('sonnegg', true)]).toEqual([false, true]);

  // It has the very same menu.
  await openAt('thun');
  await copiedFor('thun');
  // The device holds the menus of one location at a time, so those of thun have taken the place of
  // sonnegg's.
  expect([await openAt('thun', true), await openAt('sonnegg', true)]).toEqual([true, false]);
  expect(await storage.get('pos_menu_cache_fr')).toBeNull();
  standAt('sonnegg');
});

test('a slow service holds nobody up who has a stored menu, and its answer still counts', async ({
  service: { shop },
}) => {
  await signIn();
  const patience: (() => void)[] = [];
  setClock({
    now: Date.now,
    random: Math.random,
    after: (ms, run) => {
      // 1500 is PATIENCE_MS of the store and has to change with it. Other timers given to this
      // clock never run.
      if (ms === 1500) patience.push(run);
      return () => {};
    },
  });
  await storage.set('pos_menu_cache_de', JSON.stringify([{ id: 'old', name: 'Gestern', products: [{ id: 'half' }] }]));
  let answer = () => {};
  // The service hangs until answer is called, which does nothing before a request has got this
  // far.
  shop.sleep = () => new Promise<void>((resolve) => (answer = resolve));
  shop.failures = [{ kind: 'slow', path: '/pos/menu' }];

  const load = menu.load();
  // The store sets its timer before it first waits for anything, so the callback is here as soon
  // as load has returned.
  for (const run of patience) run();
  await vi.waitFor(() => expect(names()).toEqual(['Gestern']));
  expect(useMenuStore.getState()).toMatchObject({ loading: false, categories: [{ products: [] }] });
  // Only a request that has reached the service can be released by answer.
  await vi.waitFor(() => expect(shop.requests.some(({ url }) => url.startsWith('/pos/menu'))).toBe(true));
  answer();
  expect(await load).toBe(true);
  expect(names()).toContain('Backwaren');
});

test('a menu that is there goes on selling while it is loaded again, and stays when it is still the same', async ({
  service: { shop },
}) => {
  await signIn();
  await menu.load();
  const held = useMenuStore.getState().categories;
  const again = menu.load();
  expect(useMenuStore.getState()).toMatchObject({ loading: false, categories: held });
  await again;
  // The very same array, not just an equal one: with an equal digest the load ends before it sets
  // any categories.
  expect(useMenuStore.getState().categories).toBe(held);

  const [first] = shop.menu;
  if (first) first.name = 'Kaffee';
  // Asked for, the load shows as loading although a menu is there. Unasked, it would not.
  const refresh = menu.load({ asked: true });
  expect(useMenuStore.getState().loading).toBe(true);
  expect([await refresh, names()[0], useMenuStore.getState().loading]).toEqual([true, 'Kaffee', false]);
});

test('the device keeps what has changed, and what printouts need of it', async ({ service: { shop } }) => {
  await signIn();
  await menu.load();
  // The last test's menu may still have been on its way to the disk.
  await vi.waitFor(async () => expect(await storage.get('pos_menu_cache_de')).toContain('Heissgetränke'), 10_000);
  await copied();
  const keys = ['pos_menu_cache_de', 'product_declaration_cache_v1', 'product_option_groups_cache_v1'];
  const copies = () => Promise.all(keys.map(storage.get));
  for (const text of await copies()) expect(text).toMatch(/"(allergens|addons)":\[/);

  // The marker stays as it is, so the device still counts as having every copy. Any new copying
  // would overwrite these words.
  await storage.change(Object.fromEntries(keys.map((key) => [key, 'untouched'])));
  // Makes the store forget the digest too. Otherwise the load would end before keepMenu, and the
  // test would prove nothing about the copies.
  menu.reset();
  await menu.load();
  // Longer than the 500 ms that keepMenu waits before it compares the digests.
  await new Promise((resolve) => setTimeout(resolve, 800));
  expect(await copied().then(copies)).toEqual(keys.map(() => 'untouched'));

  const [product] = shop.menu[0]?.products ?? [];
  Object.assign(product ?? {}, { name: 'Ristretto', allergens: ['Neuheit'] });
  await menu.load();
  await vi.waitFor(async () => expect(await storage.get('pos_menu_cache_de')).toContain('Ristretto'), 10_000);
  // No waiting is needed: the declarations are written before the menu, which is there by now.
  expect(await storage.get('product_declaration_cache_v1')).toContain('Neuheit');
});

test('of two loads the newer one counts', async ({ service: _ }) => {
  await signIn();
  const german = menu.load();
  // A load joins the running one only in the same language, so the French one starts its own and
  // the German answer no longer counts.
  useLanguageStore.getState().setLanguage('fr');
  await Promise.all([german, menu.load()]);
  expect(names()).toContain('Boulangerie');
});
