/*
 * Takes drafts from their start through changes to the composed line and checks price, discount,
 * note and signature on the way. One helper makes the source for a new line, the other for an
 * edited one, whose stored discount and allowed price the draft takes over. Many cases turn on
 * whether the discount text is still the one the line or the allowed price produced, since that
 * decides between working the discount out again and reading it as typed.
 */
import { expect, test } from 'vitest';
import type { CartLine, ItemDiscount } from '../../cart/lines/cartLine.ts';
import { itemDiscountOffCents } from '../../cart/lines/linePrices.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import {
  allowPrice,
  basePriceOf,
  changeDraft,
  composeLine,
  type DraftSource,
  discountOf,
  type LineDraft,
  parseItemDiscount,
  signatureOf,
  startDraft,
} from './lineDraft.ts';

const product = (fields: Partial<MenuProduct> = {}): MenuProduct => ({
  id: 'p',
  name: 'P',
  basePriceCents: 500,
  ...fields,
});
const adding = (fields?: Partial<MenuProduct>): DraftSource => ({ product: product(fields), discountAllowed: true });
/**
 * The given fields come last and replace the defaults; quantity is 1 unless a test sets it.
 */
const editing = (line: Partial<CartLine>, fields?: Partial<MenuProduct>): DraftSource => {
  const sold = product(fields);
  const editItem = { product: sold, addons: [], selectedOptions: [], quantity: 1, ...line };
  return { product: sold, editItem, discountAllowed: true };
};

/** What the line will cost. */
function priceOf(source: DraftSource, draft: LineDraft): number {
  const { quantity, itemDiscount } = composeLine(source, draft);
  // Priced at the composed quantity, because a serial number can bring the draft's own quantity
  // down to 1.
  const baseCents = basePriceOf(source, { ...draft, quantity });
  return baseCents - itemDiscountOffCents(baseCents, itemDiscount);
}

// Percentages are rounded and kept within 1 to 100, so 0.3 becomes 1 and not 0. An amount is
// rounded to whole Rappen, and 0.004 francs leaves 0, which is no discount.
test.each<[ItemDiscount['type'], string, number | null]>([
  ['PERCENTAGE', '12,6', 13],
  ['PERCENTAGE', '150', 100],
  ['PERCENTAGE', '0.3', 1],
  ['PERCENTAGE', '0', null],
  ['PERCENTAGE', '-5', null],
  ['PERCENTAGE', '5%', null],
  ['FIXED', ' 2,50 ', 250],
  ['FIXED', '0.004', null],
  ['FIXED', '', null],
  ['FIXED', 'Infinity', null],
])('a typed discount %s "%s" is %s', (type, text, value) => {
  expect(parseItemDiscount(type, text)).toEqual(value === null ? null : { type, value });
});

// At 500 a piece and 400 allowed, each piece takes 100 off: 2.00 francs for two, 3.00 for three.
// The text is worked out again with each new quantity.
test('an allowed price holds for whatever number of pieces is sold in the end', () => {
  const source = adding();
  let draft = changeDraft(source, startDraft(source), { quantity: 2 });
  expect(allowPrice(source, draft, 600)).toBeUndefined();
  expect(allowPrice(source, draft, 500)).toBeUndefined();
  draft = allowPrice(source, draft, 400) ?? draft;
  expect(draft).toMatchObject({ discountType: 'FIXED', discountText: '2.00' });

  const three = changeDraft(source, draft, { quantity: 3 });
  expect(composeLine(source, three)).toMatchObject({
    itemDiscount: { type: 'FIXED', value: 300 },
    overrideUnitCents: 400,
  });
  expect(priceOf(source, three)).toBe(1200);
  // A serial number makes it one piece.
  const numbered = changeDraft(source, three, { serialNumber: ' SN1 ' });
  expect(composeLine(source, numbered)).toMatchObject({
    quantity: 1,
    serialNumber: 'SN1',
    itemDiscount: { type: 'FIXED', value: 100 },
  });
  // Another discount takes its place.
  const typed = changeDraft(source, three, { discountText: '1' });
  // For one piece both the typed franc and the allowed price take 100 off, so only the missing
  // unit price shows that the typed discount has won.
  expect(composeLine(source, changeDraft(source, typed, { quantity: 1 }))).toMatchObject({
    itemDiscount: { type: 'FIXED', value: 100 },
    overrideUnitCents: undefined,
  });
});

// At 300 the allowed 400 takes nothing off, so the composed line has neither discount nor allowed
// price. The draft still holds the 400, which is why going back to the large variant gives 400
// again.
test('an allowed price that is no reduction any more leaves the line at its own', () => {
  const variants = [
    { id: 'l', name: 'L', priceCents: 900 },
    { id: 's', name: 'S', priceCents: 300 },
  ];
  const source = adding({ variants });
  const large = allowPrice(source, startDraft(source), 400) ?? startDraft(source);
  const small = changeDraft(source, large, { variant: variants[1] });
  expect(composeLine(source, small)).toMatchObject({ itemDiscount: null, overrideUnitCents: undefined });
  expect(priceOf(source, small)).toBe(300);
  expect(priceOf(source, changeDraft(source, small, { variant: variants[0] }))).toBe(400);
});

// The expected amounts are multiples of 5 Rappen: 0.347 × 2490 = 864.03 gives 865, and 0.347 ×
// 2000 = 694 gives 695. The draft starts with a percentage, so the typed 10 means 10 percent.
test('the measured amount of a line is what its price, discount and allowed price are about', () => {
  const source = editing({ measuredQty: 0.347 }, { basePriceCents: 2490, unit: 'kg' });
  const draft = startDraft(source);
  expect(priceOf(source, draft)).toBe(865);
  expect(priceOf(source, allowPrice(source, draft, 2000) ?? draft)).toBe(695);
  expect(priceOf(source, changeDraft(source, draft, { discountText: '10' }))).toBe(780);
});

// An untouched discount is passed on without being parsed, which would turn 12.5 into 13. A fixed
// one is shared out by pieces: 150 for six leaves 25 for one. With an allowed 400 the discount
// comes from the price instead, 3 × (500 - 400) = 300.
test.each<[string, Partial<CartLine>, Partial<LineDraft>, ItemDiscount | null, number | undefined]>([
  [
    'a percentage that nobody could type stays as it is',
    { itemDiscount: { type: 'PERCENTAGE', value: 12.5 } },
    { quantity: 3 },
    { type: 'PERCENTAGE', value: 12.5 },
    undefined,
  ],
  [
    'an amount stays as it is',
    { itemDiscount: { type: 'FIXED', value: 504 } },
    { note: 'x' },
    { type: 'FIXED', value: 504 },
    undefined,
  ],
  [
    'an amount was given for all pieces',
    { itemDiscount: { type: 'FIXED', value: 150 }, quantity: 6 },
    { quantity: 1 },
    { type: 'FIXED', value: 25 },
    undefined,
  ],
  [
    'an allowed price is worked out again',
    { itemDiscount: { type: 'FIXED', value: 100 }, overrideUnitCents: 400 },
    { quantity: 3 },
    { type: 'FIXED', value: 300 },
    400,
  ],
  ['an emptied discount goes', { itemDiscount: { type: 'FIXED', value: 100 } }, { discountText: '' }, null, undefined],
])('editing a line: %s', (_, line, change, itemDiscount, overrideUnitCents) => {
  const source = editing(line);
  const draft = changeDraft(source, startDraft(source), change);
  expect(composeLine(source, draft)).toMatchObject({ itemDiscount, overrideUnitCents });
});

// Compares identity, not content: as long as type and text match the line's own discount, its
// record is returned even where discounts are not allowed. The text 2.00 no longer matches 1.00,
// so it counts as a new discount and is refused.
test('an untouched line has the very same discount record, also where no new one is allowed', () => {
  const itemDiscount: ItemDiscount = { type: 'FIXED', value: 100 };
  const source = editing({ itemDiscount, overrideUnitCents: 400 });
  expect(discountOf(source, startDraft(source))).toBe(itemDiscount);
  const loaded = { ...source, discountAllowed: false };
  expect(discountOf(loaded, startDraft(loaded))).toBe(itemDiscount);
  expect(discountOf(loaded, { ...startDraft(loaded), discountText: '2.00' })).toBeNull();
});

// Half a kilogram at 1000 makes 500; taking the first variant at 900 would change the price of a
// line merely by opening it.
test('editing begins with the line as it was sold, not with the first variant', () => {
  const variants = [{ id: 'a', name: 'A', priceCents: 900 }];
  const source = editing({ measuredQty: 0.5 }, { basePriceCents: 1000, unit: 'kg', variants });
  expect(priceOf(source, startDraft(source))).toBe(500);
  expect(startDraft(adding({ variants })).variant).toBe(variants[0]);
});

// The values are keyed by the position of their field, and the empty second one is left out.
// Reading back stops where the labelled details end, so the separator inside the note survives. A
// label without a value at the start makes the whole text a plain note.
test('service details stand before the note and are read back from there', () => {
  const serviceFields = [{ label: 'Abholung', required: true }, { label: 'Personen' }, { label: 'Aufschrift' }];
  const source = adding({ serviceFields });
  const serviceValues = { f1: 'Samstag', f3: ' Anna ' };
  const { note } = composeLine(source, { ...startDraft(source, ' bitte · anrufen '), serviceValues });
  expect(note).toBe('Abholung: Samstag · Aufschrift: Anna · bitte · anrufen');

  const edited = startDraft(editing({ note }, { serviceFields }));
  expect(edited).toMatchObject({ serviceValues: { f1: 'Samstag', f3: 'Anna' }, note: 'bitte · anrufen' });
  expect(composeLine(editing({ note }, { serviceFields }), edited).note).toBe(note);
  const foreign = startDraft(editing({ note: 'Personen: · Abholung: Samstag' }, { serviceFields }));
  expect(foreign).toMatchObject({ serviceValues: {}, note: 'Personen: · Abholung: Samstag' });
});

// Discount text and allowed price are part of the signature, so going from 2 pieces to 3 and back
// must restore 2.00 exactly. A changed course does not count as a change.
test('a change that is taken back leaves nothing to save', () => {
  const source = editing({ quantity: 2, itemDiscount: { type: 'FIXED', value: 200 }, overrideUnitCents: 400 });
  const draft = startDraft(source);
  const more = changeDraft(source, draft, { quantity: 3 });
  expect(signatureOf(more)).not.toBe(signatureOf(draft));
  expect(signatureOf(changeDraft(source, more, { quantity: 2 }))).toBe(signatureOf(draft));
  expect(signatureOf({ ...draft, course: 2 })).toBe(signatureOf(draft));
});
