/*
 * Drives the repair intake from typing to the printed slip against a demo shop, and checks the
 * receipt search and the customer form beside it. Most tests call enter first, which signs in,
 * opens a visit with its form and loads the list; fill then types a complete piece. Requests,
 * failures and printed sheets are read from or set on the fixture. Tests declared with plain need
 * no shop.
 */
import { afterEach, beforeEach, expect, test as plain } from 'vitest';
import { HABITS } from '../../../../demo/requests/habits.ts';
import type { Shop } from '../../../../demo/shop.ts';
import { alerts, startCart } from '../../../../fixtures/cart.ts';
import { alert, signIn, until } from '../../../../fixtures/checkout.ts';
import { test } from '../../../../fixtures/shop.ts';
import type { CallerContact } from '../../../contacts/callers/callerRecord.ts';
import { usePrinterStore } from '../../../printing/printerStore.ts';
import { createCustomerForm, isValidEmail } from '../../jobs/intake/customerForm.ts';
import { createRepairsVisit, type RepairsVisit } from '../repairsVisit.ts';
import { cleanReceiptNo, createReceiptSearch } from './receiptSearch.ts';
import { createRepairIntake, type RepairIntake } from './repairIntake.ts';

let visit: RepairsVisit;
let piece: RepairIntake;
/**
 * Filled by enter and run after each test, so that an open visit or form does not reach into the
 * next one.
 */
let stops: (() => void)[] = [];

beforeEach(startCart);
afterEach(() => {
  for (const stop of stops) stop();
});

async function enter(shop: Shop): Promise<void> {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  visit = createRepairsVisit(() => {});
  // The intake wants its closing function before open() has given one. The arrow below reads the
  // variable at call time, so the later assignment still counts.
  let closeForm = () => {};
  piece = createRepairIntake(visit.jobs, () => closeForm());
  closeForm = piece.intake.open();
  stops = [visit.jobs.open(), closeForm];
  // Awaited so that the list is there before a test looks for the new piece at its top.
  await visit.jobs.load();
}

function fill(): void {
  // Spaces, capitals and the decimal comma are typed on purpose: the sent body must hold the
  // trimmed name, the address in small letters and 1250 cents.
  piece.intake.customer.type('customerName', ' Nina Baumann ');
  piece.intake.customer.type('email', 'Nina@Example.ch ');
  piece.type('objectLabel', 'Ring');
  piece.type('defect', 'Enger machen');
  piece.type('estimate', '12,50');
}

const customer = () => piece.intake.customer.store.getState();
const posted = ({ requests }: Shop) => requests.filter(({ method, url }) => `${method} ${url}` === 'POST /pos/repairs');

test('what is missing is listed, and nothing is sent', async ({ service: { shop } }) => {
  await enter(shop);
  piece.intake.customer.type('email', 'nina@example.c');
  await piece.intake.submit();
  // Customer and address come first, then the keys from missing() in their order: object before
  // defect.
  expect(alert()?.text).toBe('Bitte ergänzen:\n• Kunde\n• E-Mail\n• Objekt/Gerät\n• Mangel/Auftrag');
  expect(posted(shop)).toEqual([]);
});

test.for(HABITS.knownKey)(
  'a piece is taken in once, also when the answer gets lost, and gets its slip, where a known key %s',
  async (knownKey, { service: { shop, printer } }) => {
    shop.habits.knownKey = knownKey;
    await enter(shop);
    fill();
    // The first answer is lost once, so the form cannot know whether the piece was booked.
    shop.failures = [{ kind: 'lost', path: 'POST /pos/repairs', times: 1 }];
    await piece.intake.submit();
    expect([alerts(), visit.jobs.store.getState().shown]).toEqual([['Fehler'], null]);
    // What was typed since would be a second piece.
    piece.type('defect', 'Enger machen und polieren');
    await piece.intake.submit();
    // Two submits, one piece: a second booking would push the count past 10.
    expect(shop.repairs).toHaveLength(10);
    // Fields left empty are absent, because body() turns them into undefined. The defect is the
    // one from before the lost answer, without the polishing added later.
    expect(posted(shop)[0]?.body).toEqual({
      customerName: 'Nina Baumann',
      customerEmail: 'nina@example.ch',
      objectLabel: 'Ring',
      defect: 'Enger machen',
      estimateCents: 1250,
    });
    expect(visit.jobs.store.getState().shown?.repairNumber).toBe('REP-1052');
    expect(visit.jobs.list.getState().items?.[0]?.repairNumber).toBe('REP-1052');
    // Repeated until it holds, since the slip may come out after submit has settled.
    await until(() => expect(printer.sheets.map(({ lines }) => lines.join(' ')).join()).toContain('GESCHAEFTS-KOPIE'));
  },
);

test('a form that was left opens nothing any more, but the customer gets the slip', async ({
  service: { shop, printer },
}) => {
  await enter(shop);
  fill();
  // The delay of 300 ms keeps the request under way while the form is cancelled.
  shop.failures = [{ kind: 'slow', ms: 300, path: 'POST /pos/repairs' }];
  const sent = piece.intake.submit();
  piece.intake.cancel();
  await sent;
  // Leaving the form suppresses only the opening of the repair. The piece is still booked, heads
  // the list and gets its slip.
  expect(visit.jobs.store.getState().shown).toBeNull();
  expect(visit.jobs.list.getState().items?.[0]?.objectLabel).toBe('Ring');
  await until(() => expect(printer.sheets.length).toBeGreaterThan(0));
});

test('a known number brings the customer along, unless it has changed meanwhile', async ({ service: { shop } }) => {
  await enter(shop);
  piece.intake.customer.typePhone('079 555 21');
  piece.intake.customer.typePhone('079 555 21 14');
  await until(() => expect(customer().known?.lastName).toBe('Baumann'));
  // Two typings, one lookup: the unfinished number must not cause a request of its own.
  expect(shop.requests.filter(({ url }) => url.includes('/caller/resolve'))).toHaveLength(1);
  piece.intake.customer.applyKnown();
  expect(customer()).toMatchObject({
    fields: { customerName: 'Nina Baumann', phone: '079 555 21 14', city: 'Winterthur', postalCode: '8400' },
    known: null,
  });
});

plain('the next customer gets neither mail nor street of the one before, but keeps what was typed', () => {
  const form = createCustomerForm();
  // Puts the known caller straight into the store, so that no phone lookup is needed.
  const choose = (known: object) => {
    form.store.setState({ known: known as CallerContact });
    form.applyKnown();
  };
  form.type('city', 'Wil');
  choose({ lastName: 'Baumann', email: 'nina@example.ch', street: 'Seeweg 4' });
  // Keller has neither mail nor street, so both are emptied, having come from Baumann. The city
  // was typed by hand and stays.
  choose({ lastName: 'Keller' });
  expect(form.store.getState().fields).toMatchObject({ customerName: 'Keller', email: '', street: '', city: 'Wil' });
});

test('a code fills in an empty piece, and only suggests another name for one that was typed', async ({
  service: { shop },
}) => {
  await enter(shop);
  const [cup, other] = shop.menu.flatMap(({ products }) => products).filter(({ ean }) => ean);
  // The letter in front imitates a scanner prefix; the code must arrive in the field without it.
  piece.onEanChange(`T${cup?.ean}`);
  await until(() => expect(piece.store.getState().fields).toMatchObject({ objectLabel: cup?.name, ean: cup?.ean }));
  // The piece now has the name of the first product, so the second code may only suggest. lookUp
  // does not ask whether a name was typed or filled in.
  piece.onEanChange(other?.ean ?? '');
  await until(() => expect(piece.store.getState().suggested).toBe(other?.name));
  piece.applySuggested();
  expect(piece.store.getState()).toMatchObject({ fields: { objectLabel: other?.name }, suggested: null });
});

test('another article of the receipt comes without the serial number of the one before', async ({
  service: { shop },
}) => {
  await enter(shop);
  const take = (article: object) =>
    piece.takeOver({ productName: '', quantity: '1', serialNumber: '', ean: '', ...article });
  piece.type('serialNumber', 'typed');
  take({ productName: 'Kette' });
  // Nothing was brought along before, so the empty serial number of the first article leaves the
  // typed one alone.
  expect(piece.store.getState().fields).toMatchObject({ objectLabel: 'Kette', serialNumber: 'typed' });
  take({ productName: 'Damenuhr', serialNumber: 'T035210', ean: '7640123450073' });
  // The serial number and code in the form now come from the watch, so they go when the next
  // article has none.
  take({ productName: 'Wecker' });
  expect(piece.store.getState().fields).toMatchObject({ objectLabel: 'Wecker', serialNumber: '', ean: '' });
});

test('a receipt is found by its number, and says when there is none', async ({ service: { shop } }) => {
  await signIn(shop);
  const search = createReceiptSearch();
  // The slash is sent as a hyphen, POS-1001.
  search.type('POS/1001');
  await search.searchReceipt();
  expect(search.store.getState().found?.items[0]?.productName).toBe(shop.orders[0]?.items[0]?.productName);
  search.type('9999');
  expect(search.store.getState().found).toBeNull(); // its goods are not those of the number that stands there now
  await search.searchReceipt();
  expect(search.store.getState()).toMatchObject({ found: null, error: 'Bon nicht gefunden', searching: false });
});

// Covers trimming before the letter is dropped, a number too short to lose its letter, and
// slashes.
plain.each([
  [' T1042 ', '1042'],
  ['T104', 'T104'],
  ['2026/1042', '2026-1042'],
])('the receipt "%s" is searched as "%s"', (typed, number) => {
  expect(cleanReceiptNo(typed)).toBe(number);
});

plain.each([
  ['a@b.ch', true],
  [' nina@shop.example.ch ', true],
  ['a@b.c', false],
  ['a@b.co.x', true],
  ['a@@b.ch', false],
  ['a b@c.ch', false],
  ['a@ch', false],
])('"%s" can be written to: %s', (email, valid) => {
  expect(isValidEmail(email)).toBe(valid);
});
