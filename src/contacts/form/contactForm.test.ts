import { beforeEach, expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { HABITS } from '../../../demo/requests/habits.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { type ContactFormOptions, createContactForm } from './contactForm.ts';

const onSaved = vi.fn();
const onDeleted = vi.fn();
const onOpenExisting = vi.fn();

beforeEach(() => {
  startPayments();
  useNoticeStore.setState(useNoticeStore.getInitialState());
  for (const callback of [onSaved, onDeleted, onOpenExisting]) callback.mockClear();
});

function openForm(options: Partial<ContactFormOptions>, typed: Record<string, string> = {}) {
  const form = createContactForm({ phone: '', onCancel: () => {}, onSaved, ...options });
  const close = form.open();
  for (const [name, text] of Object.entries(typed)) form.type(name as 'phone', text);
  return { ...form, close };
}

const isNew = { editablePhone: true, onOpenExisting };

test('a caller is saved under the number as it came, without empty fields', async ({ service: { shop } }) => {
  await signIn(shop);
  const form = openForm({ phone: '052 555 70 31' }, { lastName: ' Huber ', postalCode: '8400', email: ' ' });
  await Promise.all([form.handleSave(), form.handleSave()]);
  const sent = shop.requests.filter(({ method }) => method === 'POST');
  expect(sent.map(({ body }) => body)).toEqual([{ phone: '052 555 70 31', lastName: 'Huber', postalCode: '8400' }]);
  expect(onSaved).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ id: expect.any(String), lastName: 'Huber' }),
    true,
  );
  expect(shop.requests.some(({ url }) => url.includes('search'))).toBe(false);
});

test('what was typed of a caller is there again after the next call has closed the form, and for nobody else', () => {
  const typedOf = (phone: string) => openForm({ phone }).store.getState().fields.lastName;
  openForm({ phone: '052 555 70 31' }, { lastName: 'Huber' }).close();
  expect([typedOf('+41 76 555 80 02'), typedOf('+41525557031')]).toEqual(['', 'Huber']);
  openForm({ phone: '052 555 70 31' }).cancel();
  expect(typedOf('052 555 70 31')).toBe('');
});

test('a typed number is sent in its one form, unless somebody has it', async ({ service: { shop } }) => {
  await signIn(shop);
  await openForm(isNew, { phone: '052/555 70 31', lastName: 'Huber' }).handleSave();
  expect(onSaved.mock.lastCall?.[0]).toMatchObject({ phone: '+41525557031' });

  const before = shop.contacts.length;
  await openForm(isNew, { phone: '079 555 21 14', lastName: 'Baumann' }).handleSave();
  expect(alert()?.text).toContain('+41795552114 gehört schon zu Nina Baumann');
  press('Kunden öffnen');
  expect(onOpenExisting.mock.lastCall?.[0]).toMatchObject({ id: 'kontakt-baumann' });
  expect(shop.contacts).toHaveLength(before);
});

test.for([
  ['no name', { lastName: ' ' }, {}, 'Bitte Nachname erfassen.'],
  ['no number', { phone: 'Huber' }, {}, 'Bitte eine gültige Telefonnummer eingeben (z. B. 079 123 45 67).'],
  ['an e-mail address without host', { email: 'huber' }, {}, 'Die E-Mail-Adresse ist ungültig.'],
  [
    'a number that nobody could check',
    {},
    { kind: 'refuse', path: 'GET /pos/contacts' },
    /konnte nicht geprüft werden/,
  ],
  ['a service without contacts', {}, { kind: 'refuse', status: 404 }, 'Benötigt Server-Update.'],
  ['a word of the service', {}, { kind: 'refuse', path: 'POST', status: 400, error: 'quota' }, 'quota'],
  ['no connection', {}, { kind: 'unreachable', path: 'POST' }, 'Kunde konnte nicht gespeichert werden.'],
] as const)(
  '%s: nothing is saved, and what was typed stays',
  async ([, typed, failure, text], { service: { shop } }) => {
    await signIn(shop);
    if ('kind' in failure) fail(shop, failure);
    const fields = { phone: '052 555 70 31', lastName: 'Huber', ...typed };
    const form = openForm(isNew, fields);
    await form.handleSave();
    expect(alert()?.text).toMatch(text);
    expect([onSaved.mock.calls, form.store.getState()]).toMatchObject([[], { saving: false, fields }]);
  },
);

test.for(HABITS.knownKey)(
  'a save whose answer got lost is repeated as it was, and what was typed since follows, where a known key %s',
  async (knownKey, { service }) => {
    const { shop } = service;
    shop.habits.knownKey = knownKey;
    await signIn(shop);
    const before = shop.contacts.length;
    fail(shop, { kind: 'lost', path: 'POST /pos/contacts', times: 1 });
    const form = openForm(isNew, { phone: '052 555 70 31', lastName: 'Huber' });
    await form.handleSave();
    expect(onSaved).not.toHaveBeenCalled();
    form.type('city', 'Seuzach');
    await form.handleSave();
    expect(shop.contacts.slice(before)).toMatchObject([{ lastName: 'Huber', city: 'Seuzach' }]);
    expect(onSaved).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ city: 'Seuzach' }), true);
  },
);

test('what another register has noted of the customer since stays there', async ({ service: { shop } }) => {
  await signIn(shop);
  const [stored] = shop.contacts;
  const contact = { ...stored };
  const form = openForm({ phone: contact.phone ?? '', contact }, { city: 'Seuzach' });
  const news = { notes: 'Allergisch auf Nüsse', phone: '079 555 99 99', phoneE164: '+41795559999' };
  Object.assign(stored ?? {}, news);
  await form.handleSave();
  expect(stored).toMatchObject({ ...news, city: 'Seuzach' });
});

test('a customer whom another register has deleted cannot be changed, and leaves the list', async ({
  service: { shop },
}) => {
  await signIn(shop);
  shop.sessions.token = 'sandra';
  const [contact] = shop.contacts.splice(0, 1);
  const form = openForm({ phone: contact?.phone ?? '', contact, onDeleted }, { city: 'Seuzach' });
  await form.handleSave();
  expect(alert()?.text).toBe('Kartei-Kunde nicht gefunden. Bitte Kunden neu wählen.');
  press('OK');
  form.handleDelete();
  press('Löschen');
  await until(() => expect(onDeleted).toHaveBeenCalledExactlyOnceWith(contact?.id, true));
});

test('editing empties what was emptied; an answer after closing says so', async ({ service: { shop } }) => {
  await signIn(shop);
  const [contact] = shop.contacts;
  const form = openForm({ phone: contact?.phone ?? '', contact }, { email: '' });
  const saving = form.handleSave();
  form.close();
  await saving;
  expect(onSaved).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: contact?.id, email: null }), false);
  expect(shop.contacts[0]).toMatchObject({ email: null, city: 'Winterthur' });
});

test('only the owner deletes a contact, also when the first answer got lost', async ({ service: { shop } }) => {
  await signIn(shop);
  const [contact] = shop.contacts;
  const pressDelete = async () => {
    const form = openForm({ phone: '', contact, onDeleted });
    form.handleDelete();
    press('Löschen');
    await until(() => expect(form.store.getState().deleting).toBe(false));
  };
  await pressDelete();
  expect(alert()?.text).toBe('Nur Inhaber oder Manager dürfen Kartei-Kunden löschen.');
  press('OK');
  shop.sessions.token = 'sandra';
  fail(shop, { kind: 'lost', path: 'DELETE', times: 1 });
  await pressDelete();
  press('OK');
  expect(onDeleted).not.toHaveBeenCalled();
  await pressDelete();
  expect(onDeleted).toHaveBeenCalledExactlyOnceWith('kontakt-baumann', true);
});
