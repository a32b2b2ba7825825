/*
 * Checks which differences between two saved tickets the signature ignores and which it shows.
 * Both tables vary the same tea and cheese and compare the result with the signature of the plain
 * ticket. No fixed text is expected, so the format of the signature may change as long as equal
 * tickets stay equal.
 */
import { expect, test } from 'vitest';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { ticketSignature } from './ticketSignature.ts';

const tea = { productId: 'tee', productName: 'Tee', quantity: 3, lineGrossCents: 1350 };
/**
 * Has no whole gross: 975 + 25 gives the 1000 that one row states directly. That row's quantity of
 * 0 counts as one piece, like the 1 here.
 */
const cheese = { productName: 'Käse', quantity: 1, measuredQty: 0.25, lineSubtotalCents: 975, lineTaxCents: 25 };
const signature = (items: (OrderLine | null)[], fields: Partial<OrderRecord> = {}) =>
  ticketSignature({ id: 't', items: items as OrderLine[], ...fields });

test.each<[string, OrderLine[], Partial<OrderRecord>?]>([
  ['lines in another order', [cheese, tea]],
  [
    'a line in two parts',
    [{ ...tea, quantity: 1, lineGrossCents: 450 }, cheese, { ...tea, quantity: 2, lineGrossCents: 900 }],
  ],
  ['another name for the product', [{ ...tea, productId: ' tee ', productName: 'Schwarztee' }, cheese]],
  ['the gross given whole', [tea, { ...cheese, lineGrossCents: 1000, quantity: 0 }]],
  ['an entry that is no real payment', [tea, cheese], { payments: [{ amountCents: 500, _virtual: true }] }],
])('a ticket stays the same with %s', (_, items, fields) => {
  // The null on the plain side also shows that it counts like a discount that is not given.
  expect(signature(items, fields)).toBe(signature([tea, cheese], { discountCents: null }));
});

test.each<[string, OrderLine[], Partial<OrderRecord>?]>([
  ['one piece more', [{ ...tea, quantity: 4 }, cheese]],
  ['another price', [{ ...tea, lineGrossCents: 0 }, cheese]],
  ['another option', [{ ...tea, optionsText: 'Kännchen' }, cheese]],
  ['another weight', [tea, { ...cheese, measuredQty: 0.3 }]],
  ['a discount', [tea, cheese], { discountCents: 100 }],
  ['a payment', [tea, cheese], { payments: [{ amountCents: 500 }] }],
  ['an amount paid', [tea, cheese], { amountPaidCents: 500 }],
])('a ticket changes with %s', (_, items, fields) => {
  expect(signature(items, fields)).not.toBe(signature([tea, cheese]));
});
