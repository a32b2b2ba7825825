/*
 * Drives a repairs visit against a simulated shop and checks what staff would notice: the rows of
 * the list, alerts, cart lines and paper. A test first calls enter, which signs in, creates the
 * visit and loads the list; show then opens a repair from those loaded rows, so it has to come
 * later. Faults go into shop.failures just before the call that is to meet them. The visit, its
 * leave function and the count of moves to selling are variables of the module, set anew or closed
 * around each test.
 */
import { afterEach, beforeEach, expect } from 'vitest';
import { HABITS } from '../../../demo/requests/habits.ts';
import type { Shop } from '../../../demo/shop.ts';
import { alerts, cart, lines, onOrder, startCart } from '../../../fixtures/cart.ts';
import { alert, press, signIn, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { jobCharges } from '../orderLink/jobCharges.ts';
import { createRepairsVisit, type RepairsVisit } from './repairsVisit.ts';

let visit: RepairsVisit;
/**
 * Does nothing until enter has run, so afterEach can call it even when signing in failed.
 */
let leave = () => {};
let wentToSelling = 0;

beforeEach(() => {
  startCart();
  wentToSelling = 0;
});
// Closes the visit and goes back to German, because one test switches to English and the alerts
// are matched by their German texts.
afterEach(() => {
  leave();
  useLanguageStore.getState().setLanguage('de');
});

/**
 * The load is awaited, so the rows are there when show looks for one.
 */
async function enter(shop: Shop): Promise<void> {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  visit = createRepairsVisit(() => void wentToSelling++);
  leave = visit.jobs.open();
  await visit.jobs.load();
}

/**
 * Undefined while items is null, which keeps a failed load apart from an empty list.
 */
const numbers = () => visit.jobs.list.getState().items?.map(({ repairNumber }) => repairNumber);
const shown = () => visit.jobs.store.getState().shown;
const priced = () => visit.store.getState().priced;
const asked = ({ requests }: Shop) => requests.filter(({ url }) => url.startsWith('/pos/repairs'));

/**
 * Throws when the row is missing, so a test stops at the number it wanted and not later at an
 * undefined repair.
 */
function show(number: string) {
  const repair = visit.jobs.list.getState().items?.find(({ repairNumber }) => repairNumber === number);
  if (!repair) throw new Error(`${number} is not listed`);
  visit.jobs.show(repair);
  return repair;
}

test('a slip is found as a scanner types it, and only the newest search counts', async ({ service: { shop } }) => {
  await enter(shop);
  expect(asked(shop).map(({ url }) => url)).toEqual(['/pos/repairs']);
  // Holds the answer for wyss back by 600 ms, so the search typed after it is answered first.
  shop.failures = [{ kind: 'slow', ms: 600, path: 'search=wyss', times: 1 }];
  visit.jobs.onSearchChange(' wyss ');
  const late = visit.jobs.load();
  // The typed text is put right at once: the leading T goes, the letters become capitals and the
  // slash a hyphen.
  visit.jobs.onSearchChange('Trep/1042');
  expect(visit.jobs.store.getState().search).toBe('REP-1042');
  await until(() => expect(numbers()).toEqual(['REP-1042']));
  // Only when the overtaken load has ended does the next check prove that its rows were dropped.
  await late;
  expect(numbers()).toEqual(['REP-1042']);
  // Choosing a filter loads by itself and keeps the search, so the last request carries both.
  visit.jobs.chooseFilter('READY');
  await until(() => expect(asked(shop).at(-1)?.url).toBe('/pos/repairs?status=READY&search=REP-1042'));
});

test('rows stay when a load fails; an empty list then says that it failed', async ({ service: { shop } }) => {
  await enter(shop);
  // The nine rows loaded before are still right for the same search, so a refusal leaves them
  // standing.
  shop.failures = [{ kind: 'refuse', path: '/pos/repairs' }];
  await visit.jobs.load();
  expect(numbers()).toHaveLength(9);
  shop.failures = [];
  visit.jobs.onSearchChange('niemand');
  await visit.jobs.load();
  expect(numbers()).toEqual([]);
  // With no rows to keep, items becomes null: an empty array would read as if nobody had been
  // found.
  shop.failures = [{ kind: 'unreachable', path: '/pos/repairs' }];
  await visit.jobs.load();
  expect(visit.jobs.list.getState()).toEqual({ items: null, failed: true });
  shop.failures = [{ kind: 'refuse', status: 404, path: '/pos/repairs' }];
  await visit.jobs.load();
  expect(visit.jobs.store.getState()).toMatchObject({ unavailable: true, loading: false });
});

test('a slip that cannot be looked up shows nobody else’s piece', async ({ service: { shop } }) => {
  await enter(shop);
  visit.jobs.onSearchChange('REP-1042');
  await visit.jobs.load();
  expect(numbers()).toEqual(['REP-1042']);
  shop.failures = [{ kind: 'unreachable', path: '/pos/repairs' }];
  // Unlike a plain reload, the row at hand belongs to another search. Keeping REP-1042 under the
  // text REP-1050 would show the wrong piece, so the list is emptied and marked as failed.
  visit.jobs.onSearchChange('REP-1050');
  await visit.jobs.load();
  expect(visit.jobs.list.getState()).toEqual({ items: null, failed: true });
  shop.failures = [];
  await visit.jobs.load();
  expect(numbers()).toEqual(['REP-1050']);
});

test('what a repair has cost is charged once, and no longer after a change of language', async ({
  service: { shop },
}) => {
  await enter(shop);
  const repair = show('REP-1042');
  visit.checkOut(repair);
  // Nothing is in the cart yet, so the second call just sets the same repair as priced again.
  visit.checkOut(repair);
  visit.confirmPickupAmount(31000); // more than its estimate
  // The first confirmation has already cleared priced, so this one finds null and opens no second
  // dialog.
  visit.confirmPickupAmount(31000);
  press('Abholen & kassieren');
  await until(() => expect(wentToSelling).toBe(1));
  expect([
    cart().items.map(({ product }) => [product.name, product.basePriceCents, product.taxRate?.rate]),
    alert(),
  ]).toEqual([[['Reparatur REP-1042', 31000, 8.1]], undefined]);
  expect([jobCharges.current().at(-1), shown()]).toMatchObject([{ pays: 'repair', jobId: repair.id }, null]);
  // Somebody has come back to look something up.
  useLanguageStore.getState().setLanguage('en');
  // The cart line still has its German name, yet the repair is found by its number: no price is
  // asked, the cart keeps its one line and the count of moves to selling goes from 1 to 2.
  visit.checkOut(repair);
  expect([priced(), lines().length, wentToSelling]).toEqual([null, 1, 2]);
  startCart();
  visit.addRepairToCart(repair, 0, { warranty: true });
  // A warranty charge over 0 does not count as being charged, so checkOut asks for a price instead
  // of going to selling.
  visit.checkOut(repair);
  expect(priced()).toBe(repair); // it is no warranty after all
  visit.addRepairToCart(repair, 5000);
  // The charge over 5000 takes the place of the warranty one for the same repair.
  expect(jobCharges.current().filter(({ warranty }) => warranty)).toEqual([]);
});

test('while the cart takes nothing, the repair stays open and nothing waits for a sale', async ({
  service: { shop },
}) => {
  await enter(shop);
  // Starts from no charges, so the empty list at the end cannot be blurred by those of an earlier
  // test.
  await jobCharges.change(() => []);
  useCartStore.setState(onOrder);
  const repair = show('REP-1045');
  visit.checkOut(repair);
  visit.confirmPickupAmount(4500);
  press('Abholen & kassieren');
  await until(() => expect(alert()?.title).toBe('Online-Auftrag'));
  // The cart refused, so addRepairToCart returned before it closed the repair or moved to selling.
  expect([lines(), jobCharges.current(), shown()?.id, wentToSelling]).toEqual([[], [], repair.id, 0]);
});

// Runs once for each way in which the server may answer a key it has seen before.
test.for(HABITS.knownKey)(
  'a pickup whose answer got lost is repeated, not made twice, where a known key %s',
  async (knownKey, { service: { shop, printer } }) => {
    shop.habits.knownKey = knownKey;
    await enter(shop);
    const repair = show('REP-1041');
    // The pickup is booked, but its answer does not arrive, so the screen has to learn the status
    // from the list.
    shop.failures = [{ kind: 'lost', path: '/pickup', times: 1 }];
    void visit.askToCloseUnpaid(repair);
    // Comes while the first call still waits for its dialog; one press and one alert show that it
    // started nothing of its own.
    void visit.askToCloseUnpaid(repair);
    press('Bestätigen');
    await until(() => expect(alerts()).toEqual(['Fehler']));
    // The list knows more than the lost answer.
    await until(() => expect(shown()?.status).toBe('PICKED_UP'));
    await visit.jobs.putPickup(repair, { warranty: true });
    expect(
      shop.repairs.find(({ id }) => id === repair.id)?.statusLog.filter(({ status }) => status === 'PICKED_UP'),
    ).toHaveLength(1);
    // No paper, because the slip is printed by pickUp after a successful answer, and putPickup is
    // called directly here.
    expect([alerts(), printer.sheets.length]).toEqual([[], 0]);
  },
);

test('a late answer changes the list, but not the repair that is shown meanwhile', async ({ service: { shop } }) => {
  await enter(shop);
  const ring = show('REP-1048');
  // The answer waits 300 ms, long enough for the clock to be opened before the ring's change is
  // done.
  shop.failures = [{ kind: 'slow', ms: 300, path: '/status', times: 1 }];
  const change = visit.changeStatus(ring, 'READY');
  const clock = show('REP-1051');
  await change;
  expect(shown()?.id).toBe(clock.id);
  expect(visit.jobs.list.getState().items?.find(({ id }) => id === ring.id)?.status).toBe('READY');
  await visit.changeStatus(clock, 'PICKED_UP');
  expect(alert()?.text).toBe('Dieser Statuswechsel ist nicht möglich.');
});

test('the slip at the end names what the repair has cost, not the strap that was sold with it', async ({
  service: { shop, printer },
}) => {
  await enter(shop);
  const [sale] = shop.orders;
  const [strap] = sale?.items ?? [];
  if (!sale || !strap) throw new Error('nothing was sold');
  // The repair becomes a second line of the same sale. It has no product, so its name with the
  // repair number is what tells it from the strap.
  sale.items.push({
    ...strap,
    id: 'repaired',
    productId: null,
    productName: 'Reparatur REP-1042',
    lineGrossCents: 28500,
  });
  // The orders are fetched again after the line was added; otherwise the store would not know it
  // when the slip asks for the amount.
  await useOrdersStore.getState().fetchPosOrders();
  await visit.markPickedUp({ ...show('REP-1042'), orderId: sale.id });
  await until(() => expect(printer.sheets).toHaveLength(1));
  const paper = printer.sheets[0]?.lines.join('\n');
  expect(paper).toContain('REPARATUR-ABSCHLUSS');
  // 28500 cents give CHF 285.00, the repair's line alone and not the total of the sale.
  expect(paper).toMatch(/Betrag: +CHF 285\.00/);
});
