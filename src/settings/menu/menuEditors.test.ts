/*
 * Tests the editors of products, option groups and categories, the order of the categories and the
 * loading of the menu lists against the demo shop, without rendering anything. Each test opens the
 * manager with `openManager`, acts on an editor or a store, and then looks at what the shop holds,
 * which requests it got or what this register offers. The `onChanged` of the host ties the sides
 * together, as it loads the manager's lists as well as the register's menu. Failures are set with
 * `fail` ahead of the request that they are meant to hit.
 */
import { beforeEach, expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { HABITS } from '../../../demo/requests/habits.ts';
import type { Shop } from '../../../demo/shop.ts';
import { alert, done, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { deleteRecord } from '../../service/newRecord.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { createCategoryEditor } from './categories/categoryEditor.ts';
import { inOrder, useCategoryOrder } from './categories/categoryOrder.ts';
import { useMenuData } from './menuData.ts';
import { createOptionGroupEditor } from './optionGroups/optionGroupEditor.ts';
import { createProductEditor } from './products/productEditor.ts';

const onStored = vi.fn();
const onDeleted = vi.fn();

beforeEach(() => {
  startPayments();
  // The notice store outlives a test, so an alert or toast of the one before could otherwise pass
  // for an answer in this one.
  useNoticeStore.setState(useNoticeStore.getInitialState());
  onStored.mockClear();
  onDeleted.mockClear();
  // Vitest runs a function that `beforeEach` returns as the cleanup after the test.
  return () => useMenuStore.getState().reset();
});

/** The owner has the manager open. */
async function openManager(shop: Shop) {
  await signIn(shop);
  shop.sessions.token = 'sandra';
  const menu = useMenuData;
  const load = () => menu.getState().loadMenuData(false);
  await load();
  // Looks the product up anew at each call, so after a reload it gives the product as loaded last.
  // A variable that keeps the result stays at the older state, which some tests do on purpose.
  const product = (wanted: string) => {
    const found = menu
      .getState()
      .categories.flatMap(({ products }) => products)
      .find(({ id }) => id === wanted);
    if (!found) throw new Error(`no ${wanted}`);
    return found;
  };
  // Settles only when both loads have ended, so whoever waits for it finds `product` and
  // `priceHere` up to date.
  const onChanged = async () => void (await Promise.all([load(), useMenuStore.getState().load()]));
  return { menu, product, host: { onChanged, onStored, onDeleted } };
}

/**
 * Method and address of each request that is not a GET, in the order of the shop's list. Loading
 * leaves no trace here, so a test can demand that nothing was written.
 */
const writes = ({ requests }: Shop) =>
  requests.flatMap(({ method, url }) => (method === 'GET' ? [] : [`${method} ${url}`]));

/** What the next guest pays for it at this register; undefined where it is not offered. */
const priceHere = (wanted: string) =>
  useMenuStore
    .getState()
    .categories.flatMap(({ products }) => products ?? [])
    .find(({ id }) => id === wanted)?.basePriceCents;

test('a new price counts for the next guest, and nothing else is sent', async ({ service: { shop } }) => {
  const { product, host } = await openManager(shop);
  const editor = createProductEditor(product('espresso'));
  // A decimal comma and a single digit after it have to arrive as 470 cents, and a blank in the
  // other price must not stop the save.
  editor.type({ basePrice: '4,7', posPrice: ' ' });
  // Both saves start before either has an answer, as with a double press, and a single PUT may
  // come of it.
  await Promise.all([editor.handleSave(product('espresso'), host), editor.handleSave(product('espresso'), host)]);
  expect(writes(shop)).toEqual(['PUT /owner/products/espresso']);
  expect([priceHere('espresso'), done()]).toEqual([470, 'Gespeichert']);
  // Saving does not tidy up the text: it stays '4,7' and does not become '4.70'.
  expect(editor.store.getState().draft.basePrice).toBe('4,7');

  // `priceHere` reads the base price in the register's menu, and that goes from 470 to 400 with
  // the sale price. Disabling takes the product off the menu, and enabling brings it back at 400.
  editor.type({ salePrice: '4' });
  await editor.handleSave(product('espresso'), host);
  expect(priceHere('espresso')).toBe(400);
  await editor.handleDisable(product('espresso'), '1h', host);
  expect(priceHere('espresso')).toBeUndefined();
  await editor.handleEnable(product('espresso'), host);
  expect(priceHere('espresso')).toBe(400);
});

test('what others have changed since the editor opened stays so; only what was typed here goes over it', async ({
  service: { shop },
}) => {
  const { menu, product, host } = await openManager(shop);
  const [espresso, [group], [category]] = [
    product('espresso'),
    menu.getState().optionGroups,
    menu.getState().categories,
  ];
  // This is the shop's own record, so changing it stands for a change made elsewhere that the
  // editor has not seen. `espresso` remains as it was when the editor opened.
  const sold = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'espresso');
  const [storedGroup, storedCategory] = [shop.optionGroups[0], shop.menu[0]];
  if (!sold || !group || !category || !storedGroup || !storedCategory) throw new Error('no menu');
  const editor = createProductEditor(espresso);

  sold.basePriceCents = 480;
  editor.type({ name: 'Kurzer' });
  await editor.handleSave(espresso, host);
  expect(sold).toMatchObject({ name: 'Kurzer', basePriceCents: 480 });
  sold.name = 'Ristretto';
  editor.type({ basePrice: '5' });
  // The draft still has the name 'Kurzer' from the save before, and `espresso` an even older one.
  // Only the price was typed since, so 'Ristretto' has to survive while the price becomes 500.
  await editor.handleSave(espresso, host);
  expect(sold).toMatchObject({ name: 'Ristretto', basePriceCents: 500 });

  const [groupEditor, categoryEditor] = [createOptionGroupEditor(group), createCategoryEditor(category)];
  const [option] = storedGroup.options;
  // A group is sent together with its options. If the editor sent them as it opened them, the 90
  // set here would be overwritten by a save that is only about the name.
  if (option) option.priceCents = 90;
  groupEditor.type({ name: 'Dazu' });
  await groupEditor.handleSave(group, host);
  expect([storedGroup.name, storedGroup.options[0]?.priceCents]).toEqual(['Dazu', 90]);
  storedCategory.name = 'Warmes';
  categoryEditor.type({ isDrink: !category.isDrink });
  await categoryEditor.handleSave(category, host);
  expect(storedCategory).toMatchObject({ name: 'Warmes', isDrink: !category.isDrink });
});

test('a schedule that is refused leaves the product saved: the next guest pays its new price', async ({ service }) => {
  const { shop } = service;
  const { product, host } = await openManager(shop);
  const editor = createProductEditor(product('weggli'));
  editor.type({ basePrice: '1.30', hasSchedule: true });
  await editor.handleSave(product('weggli'), host);
  // A schedule without an active day is caught before anything is sent, so the new price is not
  // written either.
  expect([alert()?.text, writes(shop)]).toEqual(['Bitte mindestens einen Tag aktivieren', []]);
  press('OK');

  editor.type({ scheduleRows: [{ day: 1, enabled: true, from: '', to: '' }] });
  fail(shop, { kind: 'refuse', path: 'availability-schedule', status: 400, error: 'invalid_schedule' });
  await editor.handleSave(product('weggli'), host);
  expect(alert()?.text).toMatch(/^Ungültige Zeitangabe/);
  // The price of 1.30 has to count although the schedule was refused. It is polled, so the reload
  // may end later than the save.
  await until(() => expect(priceHere('weggli')).toBe(130));
});

test.for(HABITS.knownKey)(
  'a new product whose answer got lost is on the menu once, as it was typed last, where a known key %s',
  async (knownKey, { service: { shop } }) => {
    // The test runs once for each habit that the demo service can have when it meets a key again,
    // and the outcome has to be the same.
    shop.habits.knownKey = knownKey;
    const { host } = await openManager(shop);
    const bakery = shop.menu.find(({ id }) => id === 'backwaren');
    // Counted first, so that `slice(before)` below holds just what this test has added.
    const before = bakery?.products.length;
    const editor = createProductEditor(null);
    editor.type({ name: 'Birnbrot', basePrice: '8.50' });
    await editor.handleSave(null, host);
    expect(alert()?.text).toBe('Bitte eine Kategorie wählen');
    press('OK');

    editor.type({ categoryId: 'backwaren' });
    // The shop creates the product but the answer does not arrive, so the editor has to call the
    // save failed without knowing that there is something to go on with.
    fail(shop, { kind: 'lost', path: 'POST /owner/products', times: 1 });
    await editor.handleSave(null, host);
    expect(alert()?.text).toBe('Speichern fehlgeschlagen');
    editor.type({ basePrice: '8.90' });
    // The second press has to find the product made at 8.50 and change it to 8.90 with a PUT. As
    // this is refused too, `onStored` must wait for the third press.
    fail(shop, { kind: 'refuse', path: 'PUT', status: 500, times: 1 });
    await editor.handleSave(null, host);
    expect(onStored).not.toHaveBeenCalled();
    await editor.handleSave(null, host);
    expect(bakery?.products.slice(before)).toMatchObject([{ name: 'Birnbrot', basePriceCents: 890, taxRate: null }]);
    expect(onStored).toHaveBeenCalledExactlyOnceWith(bakery?.products.at(-1)?.id);
  },
);

// Each row has an ending for the title and a function that gets the id of the product just made
// and gives the id to delete before the second try, or undefined for none.
test.for([
  ['', () => undefined],
  [', also when another one was deleted since', () => 'espresso'],
  [', or a new one when it was deleted since', (made: string) => made],
] as const)(
  'whoever leaves a new product before the answer, and types it again, means the same%s',
  async ([, deletedOf], { service: { shop } }) => {
    const { host } = await openManager(shop);
    const made = () => shop.menu.flatMap(({ products }) => products).filter(({ name }) => name === 'Birnbrot');
    const enter = async () => {
      // Each entry has an editor of its own, as when somebody leaves and comes back. What links
      // the second try to the first therefore has to outlast the editor.
      const editor = createProductEditor(null);
      editor.type({ name: 'Birnbrot', basePrice: '8.50', categoryId: 'backwaren' });
      await editor.handleSave(null, host);
    };
    fail(shop, { kind: 'lost', path: 'POST /owner/products', times: 1 });
    await enter();
    expect(onStored).not.toHaveBeenCalled();
    const deleted = deletedOf(made()[0]?.id ?? '');
    if (deleted) await deleteRecord(`/owner/products/${deleted}`);
    await enter();
    // One product is left in each case: the second try finds the first product, or makes another
    // where that one was deleted. `onStored` is called once, with the id of the product that
    // exists.
    expect([made().length, onStored.mock.calls]).toEqual([1, [[made()[0]?.id]]]);
    // After a confirmed save the same words mean a further product. Entered twice at the same time
    // they add only one, so 1 becomes 2 and not 3.
    await Promise.all([enter(), enter()]);
    expect(made()).toHaveLength(2);
  },
);

test('a schedule that was switched off again is off, also when nobody knew that it was on', async ({
  service: { shop },
}) => {
  const { product, host } = await openManager(shop);
  const editor = createProductEditor(product('weggli'));
  const save = () => editor.handleSave(product('weggli'), host);
  editor.type({ hasSchedule: true, scheduleRows: [{ day: 1, enabled: true, from: '', to: '' }] });
  // The schedule is stored but its answer is lost, so the editor must switch it off below without
  // having heard that it was ever on.
  fail(shop, { kind: 'lost', path: 'availability-schedule', times: 1 });
  await save();
  editor.type({ hasSchedule: false });
  await save();
  expect(product('weggli').availabilitySchedule).toBeNull();

  // The owner sets one at his desk, and here only the name changes.
  const atDesk = { rules: [{ day: 6 }] };
  const stored = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'weggli');
  // Written straight into the shop's record, without a reload, so the manager does not know of
  // this schedule at the first of the two saves.
  Object.assign(stored ?? {}, { availabilitySchedule: atDesk });
  // The second name comes after a save that has reloaded the lists. The schedule has to stay both
  // while it is unknown and once it is loaded.
  for (const name of ['Mutschli', 'Weggli']) {
    editor.type({ name });
    await save();
  }
  expect(product('weggli')).toMatchObject({ name: 'Weggli', availabilitySchedule: atDesk });
});

test('choices are given to a product once; one that is deleted is gone, whatever became of the answer', async ({
  service: { shop },
}) => {
  const { product, host } = await openManager(shop);
  const editor = createProductEditor(product('espresso'));
  fail(shop, { kind: 'lost', path: 'option-groups', times: 1 });
  // The string has two characters, so the group is assigned twice. The answer to the first is
  // lost, and the second must not add it once more.
  for (const _ of 'ab') await editor.handleAssignGroup(product('espresso'), 'group-milch', host);
  expect(product('espresso').groupIds).toEqual(['group-milch']);
  await editor.handleUnassignGroup(product('espresso'), 'group-milch', host);
  expect(product('espresso').groupIds).toEqual([]);
  press('OK');

  // Kept in a variable, because `product` throws as soon as the espresso is gone from the lists.
  const espresso = product('espresso');
  const remove = async () => {
    editor.handleDelete(espresso, host);
    expect(alert()?.text).toBe('«Espresso» wirklich löschen?');
    press('Löschen');
    // `handleDelete` returns no promise, so the end of the work can only be seen by `busy` turning
    // false.
    await until(() => expect(editor.work.getState().busy).toBe(false));
  };
  // A delete that ends in a fault must not be reported as done. The next press has to report it,
  // and just once.
  fail(shop, { kind: 'fault', path: 'DELETE', times: 1 });
  await remove();
  press('OK');
  expect(onDeleted).not.toHaveBeenCalled();
  await remove();
  expect(onDeleted).toHaveBeenCalledOnce();
  expect(priceHere('espresso')).toBeUndefined();
});

test('an option group is sent in francs, and its options keep their ids', async ({ service: { shop } }) => {
  const { menu, host } = await openManager(shop);
  const milk = menu.getState().optionGroups.find(({ name }) => name === 'Milch');
  if (!milk) throw new Error('no milk');
  const editor = createOptionGroupEditor(milk);
  const texts: string[] = [];
  const save = async () => {
    await editor.handleSave(milk, host);
    texts.push(alert()?.text ?? done() ?? '');
    press('OK');
  };
  editor.addOption();
  const added = editor.draft.getState().options.at(-1)?.key ?? '';
  // The new option has neither a name nor a valid price now. The name is checked first, so the
  // price is complained about only at the second save.
  editor.typeOption(added, { priceStr: '-1' });
  await save();
  editor.typeOption(added, { name: ' Mandelmilch ' });
  await save();
  editor.typeOption(added, { priceStr: '0,85' });
  // Read as a decimal number, '007' is sent as 7. The '0,85' above is 85 cents and is sent as 0.85
  // francs.
  editor.type({ includedChoices: '007' });
  await save();
  expect(texts).toEqual(['Bitte alle Optionsnamen ausfüllen', 'Ungültiger Preis', 'Gespeichert']);
  expect(shop.requests.findLast(({ method }) => method === 'PUT')?.body).toMatchObject({
    type: 'SINGLE_SELECT',
    includedChoices: 7,
    options: [{ price: 0 }, { price: 0.5 }, { price: 0.5 }, { name: 'Mandelmilch', price: 0.85 }],
  });
  const stored = menu.getState().optionGroups.find(({ id }) => id === milk.id)?.options;
  // The body has names and prices but no row keys, yet the three older options must come back
  // equal, ids included.
  expect(stored?.slice(0, 3)).toEqual(milk.options);
  expect(stored?.at(-1)).toMatchObject({ name: 'Mandelmilch', priceCents: 85 });

  // Each removal puts a new array into the draft, so the loop goes on undisturbed over the one it
  // started with.
  for (const { key } of editor.draft.getState().options) editor.removeOption(key);
  await save();
  expect(texts.at(-1)).toBe('Mindestens eine Option anlegen');
});

test('of the options of a group each keeps what was changed last, at whichever register', async ({
  service: { shop },
}) => {
  const { menu, host } = await openManager(shop);
  const milk = menu.getState().optionGroups.find(({ name }) => name === 'Milch');
  const stored = shop.optionGroups.find(({ name }) => name === 'Milch');
  if (!milk || !stored) throw new Error('no milk');
  const [first, second, third] = milk.options.map(({ name }) => name);
  const editor = createOptionGroupEditor(milk);
  const keyOf = (wanted = '') => editor.draft.getState().options.find(({ name }) => name === wanted)?.key ?? '';

  // Elsewhere the first option is deleted, one is added and the second gets a new price, while the
  // editor still has the three options as they were.
  stored.options = stored.options.filter(({ name }) => name !== first);
  stored.options.push({ id: 'elsewhere', name: 'Reismilch', priceCents: 60 });
  for (const option of stored.options) if (option.name === second) option.priceCents = 75;
  editor.typeOption(keyOf(third), { priceStr: '0.95' });
  await editor.handleSave(milk, host);
  const options = () => stored.options.map(({ name, priceCents }) => `${name} ${priceCents}`);
  // Only the third price was typed here, 0.95 to 95 cents. The deleted option must not return, and
  // the other two keep what was set elsewhere.
  expect(options()).toEqual([`${second} 75`, `${third} 95`, 'Reismilch 60']);

  editor.removeOption(keyOf(third));
  await editor.handleSave(milk, host);
  expect(options()).toEqual([`${second} 75`, 'Reismilch 60']);
});

test('a category moves at once, and back when the service refuses', async ({ service: { shop } }) => {
  const { menu, host } = await openManager(shop);
  const { move } = useCategoryOrder.getState();
  // The order as it is shown: the loaded categories, rearranged by what has been asked for and may
  // not be stored yet.
  const order = () => inOrder(menu.getState().categories, useCategoryOrder.getState().asked).map(({ id }) => id);
  const [first, second, ...others] = order();
  const moveUp = () => move(menu.getState().categories, second ?? '', -1, host.onChanged);

  fail(shop, { kind: 'refuse', path: 'reorder', times: 1 });
  const refused = moveUp();
  // Checked before the answer is awaited, as the move has to show at once and not only after the
  // service agrees.
  expect(order()).toEqual([second, first, ...others]);
  await refused;
  expect([order(), alert()?.text]).toEqual([[first, second, ...others], 'Reihenfolge konnte nicht gespeichert werden']);
  // A second tap comes too early.
  await Promise.all([moveUp(), moveUp()]);
  expect(shop.menu.map(({ id }) => id)).toEqual([second, first, ...others]);
  expect(order()).toEqual([second, first, ...others]);

  // Another register puts the last one first; that stays.
  const last = shop.menu.pop();
  if (last) shop.menu.unshift(last);
  // The categories passed here still have the last one at the end. The service's newer order has
  // to be the base for the step, which swaps only the first two.
  await move(menu.getState().categories, second ?? '', 1, host.onChanged);
  expect(order()).toEqual([last?.id, first, second, ...others.slice(0, -1)]);
});

test('whoever deletes a category is told what goes with it; staff change nothing', async ({ service: { shop } }) => {
  const { menu, host } = await openManager(shop);
  // The lists were loaded as the owner; only the delete goes out under the other session. The
  // question is still asked, and it is the service that refuses.
  shop.sessions.token = 'aylin';
  const gifts = menu.getState().categories.at(-1);
  if (!gifts) throw new Error('nothing');
  const editor = createCategoryEditor(gifts);
  editor.handleDelete(gifts, host);
  expect(alert()?.text).toMatch(/^«Geschenke» .* 5 Produkte/);
  press('Löschen');
  await until(() => expect(alert()?.text).toBe('forbidden'));
  expect(shop.menu.at(-1)?.name).toBe('Geschenke');
});

test('of several loads the newest counts, and one that fails in part changes no list', async ({
  service: { shop },
}) => {
  const { menu } = await openManager(shop);
  const { loadMenuData } = menu.getState();
  const names = () => menu.getState().categories.map(({ name }) => name);
  fail(shop, { kind: 'slow', path: '/owner/menu', ms: 300, times: 1 });
  const older = loadMenuData(true);
  // The slow failure leaves the list once a request has taken it. Waiting for that makes sure it
  // slows the older load and not the newer one.
  await until(() => expect(shop.failures).toEqual([]));
  const [first] = shop.menu;
  const call = (name: string) => Object.assign(first ?? {}, { name });
  call('Kaffee');
  await loadMenuData(false);
  // Renamed after the newer load has read 'Kaffee'. Whatever the late answer holds is dropped, and
  // `older` settles with the state of the newer load.
  call('Tee');
  await older;
  // The older load has switched the spinner on; the newer one ends it, although it was started
  // without one.
  expect([names()[0], menu.getState().loading]).toEqual(['Kaffee', false]);

  // The menu itself would now load as empty, but one refused request fails all three, so 'Kaffee'
  // stays until the full load below.
  fail(shop, { kind: 'refuse', path: '/pos/tax-rates', times: 1 });
  shop.menu = [];
  await loadMenuData(false);
  expect([names()[0], menu.getState().loadFailed]).toEqual(['Kaffee', true]);
  await loadMenuData(true);
  expect([names(), menu.getState().loadFailed]).toEqual([[], false]);
});
