import { expect, test } from 'vitest';
import type { CartLine } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { orderLinesOf } from './orderLines.ts';

const small = { id: 'v1', name: 'klein', priceCents: 400 };
const large = { id: 'v2', name: 'gross', priceCents: 600 };
const soup: MenuProduct = {
  id: 'soup',
  name: 'Suppe',
  categoryId: 'warm',
  basePriceCents: 500,
  posPriceCents: 450,
  variants: [small, large],
  unit: 'kg',
};
const line = (more: Partial<CartLine> = {}): CartLine => ({
  product: soup,
  addons: [],
  selectedOptions: [],
  quantity: 1,
  ...more,
});
const rate = { id: ' r1 ', locationId: '', name: '', rate: 8.1, isDefault: true, isActive: true };
const cheese = { groupId: 'g', groupName: '', optionName: 'Käse', priceCents: 150 };
const bacon = { id: 'a', name: 'Speck', priceCents: 200 };

test.each<[string, Partial<CartLine>, Partial<OrderLine>]>([
  [
    'the cheapest variant sells at the register price',
    { variant: small },
    { unitBasePriceCents: 450, variantId: 'v1' },
  ],
  ['any other at its own', { variant: large, quantity: 2 }, { unitBasePriceCents: 600, lineSubtotalCents: 1200 }],
  [
    'what was chosen is written out with its price',
    { variant: large, selectedOptions: [cheese, { ...cheese, optionName: 'scharf', priceCents: 0 }], addons: [bacon] },
    { unitBasePriceCents: 950, optionsText: 'gross, Käse (+CHF 1.50), scharf, +Speck (+CHF 2.00)' },
  ],
  [
    'a discount in percent',
    { variant: large, quantity: 2, itemDiscount: { type: 'PERCENTAGE', value: 10 } },
    { lineSubtotalCents: 1080, optionsText: 'gross, Rabatt -10%' },
  ],
  [
    'a fixed discount',
    { quantity: 2, itemDiscount: { type: 'FIXED', value: 250 } },
    { lineSubtotalCents: 650, optionsText: 'Rabatt -CHF 2.50' },
  ],
  [
    'a deduction that a ticket was stored with is no news',
    { itemDiscount: { type: 'FIXED', value: 50 }, storedDeduction: true, optionsText: 'gross', loadedVariantId: 'v2' },
    { lineSubtotalCents: 400, optionsText: 'gross', variantId: 'v2' },
  ],
  [
    'a measured line',
    { measuredQty: 0.35 },
    { unitBasePriceCents: 450, lineSubtotalCents: 160, measuredQty: 0.35, unit: 'kg' },
  ],
  [
    'a loaded line without product brings its tax along',
    { product: { ...soup, id: 'loaded-7', taxRate: rate } },
    { productId: null, taxRateId: 'r1', taxRatePercent: 8.1 },
  ],
  ['a top-up is no goods', { product: { ...soup, id: 'giftcard-topup-1' } }, { isGiftCardSale: true }],
  [
    'free items name their promotion',
    { quantity: 2, freeItemPromo: { promotionId: 'p', promotionName: 'Apéro', freeQuantity: 1, discountCents: 450 } },
    { promotionId: 'p', unitPriceCents: 450, lineSubtotalCents: 450, optionsText: '1x gratis (Aktion Apéro)' },
  ],
])('%s', (_name, fields, expected) => {
  expect(orderLinesOf([line(fields)], useLanguageStore.getState().t)).toMatchObject([expected]);
});

test('fields without value are left out, but for those that the service wants as null', () => {
  const [sent] = JSON.parse(JSON.stringify(orderLinesOf([line()], useLanguageStore.getState().t)));
  expect(sent).toEqual({
    productId: 'soup',
    categoryId: 'warm',
    productName: 'Suppe',
    quantity: 1,
    unitBasePriceCents: 450,
    lineSubtotalCents: 450,
    note: null,
    optionsText: null,
    course: null,
  });
});
