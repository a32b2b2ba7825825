import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { CartLine } from '../lines/cartLine.ts';
import {
  freeItemPromoGrantedLabel,
  freeItemPromoHintText,
  freeItemPromoLabel,
  freeItemPromoReceiptText,
  freeItemPromoSummary,
} from './freeItemTexts.ts';
import { type Promotion, sanitizePromotion } from './promotion.ts';
import { lineDiscountBadge } from './promotionTexts.ts';

const { t } = useLanguageStore.getState();
const make = (fields: object): Promotion =>
  sanitizePromotion({ id: 'p', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL', ...fields }) as Promotion;
const bundle = make({ discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 });
const product = { id: 'cola', name: 'Cola', basePriceCents: 400 };
const line = (fields: Partial<CartLine>): CartLine => ({
  product,
  addons: [],
  selectedOptions: [],
  quantity: 2,
  ...fields,
});
const marker = { promotionId: 'p', promotionName: 'Apéro', discountCents: 400 };
const percent = { type: 'PERCENTAGE', value: 10 } as const;

test.each<[Partial<CartLine>, number, string | null]>([
  [{ freeItemPromo: { ...marker, promotionName: null, freeQuantity: 2 } }, 800, 'Aktion 2× gratis'],
  [{ ticketPromo: marker }, 150, 'Apéro -CHF 1.50'],
  [{ promotionHint: { promotion: bundle, reason: 'bundle', missingCents: 0 } }, 0, 'Aktion 3/2'],
  [{ promotionHint: { promotion: bundle, reason: 'min_order', missingCents: 0 } }, 0, null],
  [{ itemDiscount: percent }, 80, '-10%'],
  [{ itemDiscount: percent }, 0, null],
  [{ itemDiscount: { type: 'FIXED', value: 80 }, promotionId: 'p', promotionName: 'Apéro' }, 80, 'Apéro -CHF 0.80'],
  [{ itemDiscount: percent, storedDeductionName: 'Treue' }, 80, 'Treue -10%'],
])('%j shows the badge %3$s', (fields, discountCents, badge) => {
  expect(lineDiscountBadge(line(fields), discountCents, t)).toBe(badge);
});

const names: Record<string, string> = { cola: ' Cola ', water: 'Wasser', tea: 'Tee', coffee: 'Kaffee', zero: 'Cola' };
const nameOf = (id: string) => names[id];

test.each<[number, string[], string]>([
  [1, ['cola'], '1× Cola'],
  [0, ['gone'], '1× Artikel der Aktion «Aktion»'],
  [2, ['cola', 'zero'], '2× Artikel nach Wahl (Cola, …)'],
  [1, ['cola', 'water', 'tea'], '1× Artikel nach Wahl (Cola, Wasser, Tee)'],
  [1, ['cola', 'water', 'tea', 'coffee'], '1× Artikel nach Wahl (Cola, Wasser, Tee, …)'],
])('%i of %j is "%s"', (quantity, productIds, label) => {
  expect(freeItemPromoLabel(quantity, productIds, nameOf, '', t)).toBe(label);
});

const free = make({
  name: 'Apéro',
  discountType: 'FREE_ITEM',
  discountValue: 2,
  minOrderCents: 3000,
  scope: 'PRODUCT',
  productIds: ['cola'],
});
const missing = 'Noch CHF 10.00 bis 2× Cola gratis. Der Gratisartikel zählt nicht zum Mindestbetrag.';

test.each<[object, string | null]>([
  [{ missingCents: 1000 }, missing],
  [{ productInCart: true }, null],
  [{}, '2× Cola gratis zugut — in den Warenkorb legen.'],
  [{ grantedQuantity: 2, productInCart: true }, '2× Cola gratis — wird abgezogen.'],
  [{ grantedQuantity: 1, missingCents: 1000 }, `1× Cola gratis — wird abgezogen. ${missing}`],
])('the hint of %j is %s', (fields, text) => {
  const info = {
    promotion: free,
    minOrderCents: 3000,
    freeQuantity: 2,
    restCents: 0,
    missingCents: 0,
    grantedQuantity: 0,
    productInCart: false,
    ...fields,
  };
  expect(freeItemPromoHintText(info, { nameOf }, t)).toBe(text);
});

test('free items on receipts, in the cart and in the list of promotions', () => {
  const freeItemPromo = { ...marker, freeQuantity: 2 };
  expect(freeItemPromoReceiptText(line({ freeItemPromo }), t)).toBe('Gratis (Aktion Apéro)');
  expect(freeItemPromoReceiptText(line({ freeItemPromo, quantity: 3 }), t)).toBe('2x gratis (Aktion Apéro)');
  expect(freeItemPromoReceiptText(line({}), t)).toBeNull();
  const entries = [
    { name: 'Cola ', freeQuantity: 1 },
    { name: 'Wasser', freeQuantity: 1 },
    { name: 'Cola', freeQuantity: 1 },
    { name: '', freeQuantity: 4 },
  ];
  expect(freeItemPromoGrantedLabel(entries)).toBe('2× Cola, 1× Wasser');
  expect(
    freeItemPromoSummary(
      { discountValue: 25, minOrderCents: 3000, freeProductIds: ['cola'], productIds: ['tea'] },
      nameOf,
      t,
    ),
  ).toBe('Ab CHF 30.00: 10× Cola gratis');
});
