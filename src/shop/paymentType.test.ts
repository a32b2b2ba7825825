/*
 * Checks the names staff read for ways to pay, on the register and in reports, and that codes
 * which are not text become text or null on reading.
 */
import { expect, test } from 'vitest';
import { getTranslation } from '../i18n/texts.ts';
import {
  isCustomerCardPaymentType,
  type PaymentType,
  paidWithName,
  paymentTypeName,
  readPaymentTypes,
} from './paymentType.ts';

const type = (name: string, more: Partial<PaymentType> = {}): PaymentType => ({
  id: name,
  name,
  isCash: false,
  isDigital: true,
  isActive: true,
  ...more,
});

test('staff read cash and card in their language, and tell apart what the shop tells apart', () => {
  const t = (key: string) => getTranslation('de', key);
  const read = (types: PaymentType[]) => types.map((one) => paymentTypeName(one, types, t));
  const cash = type('Espèces', { isCash: true });
  // Both cards have the code CARD in some case, but "extern" in a name marks a separate terminal,
  // so that one keeps its own name.
  const shop = [cash, type('Carte', { code: 'card' }), type('Karte extern', { code: 'CARD' }), type('TWINT')];
  expect(read(shop)).toEqual(['Bargeld', 'Karte', 'Karte extern', 'TWINT']);
  // With two kinds of cash neither is the cash, so both keep their names.
  expect(read([cash, type('Reka', { isCash: true })])).toEqual(['Espèces', 'Reka']);
});

test('a report names cash and card in the language of whoever reads it, whichever it was written in', () => {
  const names = ['Bargeld', 'Carte', 'Müşteri kartı', 'Karte extern', 'TWINT'];
  const read = names.map((name) => paidWithName(name, (key) => getTranslation('fr', key)));
  expect(read).toEqual(['Espèces', 'Carte', 'Carte client', 'Karte extern', 'TWINT']);
});

test('a way to pay with a number or a record for its code keeps nobody from paying', () => {
  const sent = [null, type('Bargeld'), { ...type('Karte'), code: 42 }, { ...type('TWINT'), code: {} }, { id: 'x' }];
  const types = readPaymentTypes(sent);
  expect(types.map(({ name, code }) => [name, code])).toEqual([
    ['Bargeld', undefined],
    ['Karte', '42'],
    ['TWINT', null],
  ]);
  // The check calls toUpperCase on the code, which would throw on the number 42 had reading not
  // made it text.
  expect(types.some(isCustomerCardPaymentType)).toBe(false);
});
