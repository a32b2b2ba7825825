import { beforeEach, expect } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { add, cart, offer, product, promotion } from '../../../fixtures/cart.ts';
import { alert, done, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { readBusinessCustomers } from './businessCustomers.ts';
import { type CompaniesVisit, createCompaniesVisit, sellToCompany } from './companiesVisit.ts';
import type { CompanyFields } from './companyForm.ts';

let visit: CompaniesVisit;

beforeEach(() => {
  startPayments();
  visit = createCompaniesVisit();
});

const listed = () => visit.list.getState().items?.map(({ companyName }) => companyName);
const shown = () => visit.store.getState().shown;

function type(fields: Partial<CompanyFields>): void {
  for (const [name, text] of Object.entries(fields))
    visit.store.getState().form?.type(name as keyof CompanyFields, text);
}

test('a company is saved as it was typed, and shown', async ({ service: { shop } }) => {
  await signIn(shop);
  visit.search('Muster');
  visit.edit();
  type({ companyName: ' ' });
  await visit.saveBc();
  expect(alert()?.text).toBe('Firmenname erforderlich');
  press('OK');
  type({ companyName: ' Muster AG ', customerDiscountPct: '100,5' });
  await visit.saveBc();
  expect(alert()?.text).toBe('Bitte einen Rabatt zwischen 1 und 100 % eingeben');
  press('OK');

  type({ customerDiscountPct: '7,5', country: '' });
  await Promise.all([visit.saveBc(), visit.saveBc()]);
  const posted = shop.requests.filter(({ method }) => method === 'POST').map(({ body }) => body);
  expect(posted).toEqual([
    expect.objectContaining({ companyName: ' Muster AG ', email: null, country: 'CH', customerDiscountPct: 7.5 }),
  ]);
  expect([listed(), shown()?.id, visit.store.getState().form]).toEqual([
    [' Muster AG '],
    shop.businessCustomers.at(-1)?.id,
    null,
  ]);
});

test('a company is read whatever its fields came as', () => {
  const sent = { id: 'a', companyName: 1291, vatId: {}, postalCode: 8400, customerDiscountPct: '7.5' };
  const whole = { id: 'a', companyName: '1291', vatId: null, postalCode: '8400', customerDiscountPct: 7.5 };
  expect(readBusinessCustomers([sent, null, { id: 'b' }])).toEqual([whole, { id: 'b', companyName: '' }]);
});

test('a company whose saving got no answer exists once, with what was typed since', async ({ service: { shop } }) => {
  await signIn(shop);
  const before = shop.businessCustomers.length;
  fail(shop, { kind: 'lost', path: 'POST /pos/business-customers', times: 1 });
  visit.edit();
  type({ companyName: 'Muster AG' });
  await visit.saveBc();
  press('OK');
  type({ city: 'Seuzach' });
  await visit.saveBc();
  expect(shop.businessCustomers.slice(before)).toMatchObject([{ companyName: 'Muster AG', city: 'Seuzach' }]);
  expect(shown()).toMatchObject({ city: 'Seuzach' });
});

test('whoever leaves the form without an answer and fills it in once more gets one company', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const before = shop.businessCustomers.length;
  fail(shop, { kind: 'lost', path: 'POST /pos/business-customers', times: 1 });
  visit.edit();
  type({ companyName: 'Muster AG' });
  await visit.saveBc();
  expect(alert()?.title).toBe('Fehler');
  press('OK');
  visit.cancelForm();
  visit.edit();
  type({ companyName: 'Muster AG' });
  await visit.saveBc();
  expect([shop.businessCustomers.length - before, shown()?.companyName]).toEqual([1, 'Muster AG']);
});

test('a discount that another register has changed since stays, whatever else is saved here', async ({
  service: { shop },
}) => {
  await signIn(shop);
  await visit.loadBusinessCustomers();
  const stored = shop.businessCustomers.find(({ customerDiscountPct }) => customerDiscountPct === 10);
  visit.edit(visit.list.getState().items?.find(({ id }) => id === stored?.id));
  Object.assign(stored ?? {}, { customerDiscountPct: 5 });
  type({ city: 'Seuzach' });
  await visit.saveBc();
  expect(stored).toMatchObject({ city: 'Seuzach', customerDiscountPct: 5 });
  expect(shown()).toMatchObject({ customerDiscountPct: 5 });
});

test('what comes late from a form that was closed opens nothing', async ({ service: { shop } }) => {
  await signIn(shop);
  visit.edit();
  type({ companyName: 'Muster AG' });
  const saving = visit.saveBc();
  visit.cancelForm();
  visit.edit();
  const { form } = visit.store.getState();
  await saving;
  expect([visit.store.getState().form, shown(), listed()?.at(-1)]).toEqual([form, null, 'Muster AG']);
});

test('a company is deleted also when the first answer got lost', async ({ service: { shop } }) => {
  await signIn(shop);
  await visit.loadBusinessCustomers();
  const [hotel] = visit.list.getState().items ?? [];
  if (!hotel) throw new Error('no company');
  visit.show(hotel);
  fail(shop, { kind: 'lost', path: 'DELETE', times: 1 });
  visit.askToDelete(hotel);
  press('Löschen');
  await until(() =>
    expect(alert()).toMatchObject({ title: 'Fehler', text: expect.stringMatching(/^Keine Internetverbindung/) }),
  );
  press('OK');
  expect(shown()).toBe(hotel);
  visit.askToDelete(hotel);
  press('Löschen');
  await until(() => expect([shown(), listed()]).toEqual([null, ['Schreinerei Wyss AG', 'Quartierverein Altstadt']]));
});

test('only a discount that the sale gives is promised', async ({ service: { shop } }) => {
  await signIn(shop);
  await visit.loadBusinessCustomers();
  const joinery = visit.list.getState().items?.find(({ companyName }) => companyName.startsWith('Schreinerei'));
  if (!joinery) throw new Error('no joinery');
  sellToCompany(joinery, () => {});
  expect(done()).toBe('Schreinerei Wyss AG in die Kasse übernommen (-10%)');
  startPayments();
  offer(promotion());
  add(product('bread', 500));
  sellToCompany(joinery, () => {});
  expect(cart().businessCustomer?.id).toBe(joinery.id);
  // Promotions and discounts do not go together.
  expect(done()).toBe('Schreinerei Wyss AG in die Kasse übernommen');
});
