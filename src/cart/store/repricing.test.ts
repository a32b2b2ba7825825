import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  add,
  alerts,
  cart,
  lines,
  offer,
  onOrder,
  onPart,
  onTicket,
  product,
  promotion,
  startCart,
  toasts,
} from '../../../fixtures/cart.ts';
import { sleep } from '../../platform/clock.ts';
import { noteServiceTime } from '../../service/serviceClock.ts';
import type { TaxRate } from '../../shop/taxRates.ts';
import { acquireTerminalLock } from '../../terminals/terminalLock.ts';
import { useCartStore } from '../cartStore.ts';
import type { CartDiscount, CartLine, ItemDiscount } from '../lines/cartLine.ts';
import { calculateItemPrice } from '../lines/linePrices.ts';
import { promotionClock } from '../promotions/promotionClock.ts';
import { usePromotionsStore } from '../promotions/promotionsStore.ts';

const systemNow = promotionClock.now;
beforeEach(startCart);
afterEach(() => {
  promotionClock.now = systemNow;
});

const coffee = product('coffee', 450);
const cola = product('cola', 400);
const freeCola = promotion({
  id: 'free',
  discountType: 'FREE_ITEM',
  discountValue: 1,
  minOrderCents: 3000,
  scope: 'PRODUCT',
  productIds: ['cola'],
});
const voucher = (amountCents = 500): CartDiscount => ({ type: 'FIXED', value: amountCents, amountCents });
const notStackable = 'Aktion nicht mit Rabatt/Gutschein kombinierbar — regulärer Preis verwendet.';
/** The toasts once the current task has ended. */
const news = async () => {
  await sleep(1);
  return toasts();
};

test('an unchanged cart keeps its records and tells nobody', () => {
  offer(promotion(), freeCola);
  add(coffee, { quantity: 3 });
  add(cola);
  add(product('stool', 4000));
  const { items, freeItemPromoInfo } = cart();
  const watch = vi.fn();
  const stop = useCartStore.subscribe(watch);
  expect(cart().recomputePromotions()).toBe(false);
  offer(promotion({}), { ...freeCola });
  stop();
  expect(watch).not.toHaveBeenCalled();
  expect(cart().items).toBe(items);
  expect(cart().freeItemPromoInfo).toBe(freeItemPromoInfo);
});

test('a change and its prices are one change, and lines that it does not concern keep their records', () => {
  offer(promotion({ scope: 'PRODUCT', productIds: ['coffee'] }));
  add(cola);
  const [untouched] = cart().items;
  const watch = vi.fn();
  const stop = useCartStore.subscribe(watch);
  add(coffee);
  stop();
  expect(watch).toHaveBeenCalledOnce();
  expect(lines()).toEqual(['1 cola 400', '1 coffee 405']);
  expect(cart().items[0]).toBe(untouched);
});

test('a discount takes the promotions away and says so once; without it they come back', async () => {
  offer(promotion(), promotion({ id: 'second', scope: 'PRODUCT', productIds: ['cola'], discountValue: 20 }));
  add(coffee);
  add(cola);
  expect(lines()).toEqual(['1 coffee 405', '1 cola 320']);
  cart().setDiscount(voucher());
  expect(lines()).toEqual(['1 coffee 450', '1 cola 400']);
  expect(await news()).toEqual([notStackable]);
  cart().setDiscount(null);
  expect(lines()).toEqual(['1 coffee 405', '1 cola 320']);
  expect(await news()).toEqual([]);
});

test('free items go with a voucher, not with a discount given by hand', async () => {
  offer(freeCola);
  add(product('stool', 3000));
  add(cola);
  expect(lines()).toEqual(['1 stool 3000', '1 cola 0']);
  cart().setDiscount(voucher());
  cart().setVoucherCode('GS-1');
  expect(lines()).toEqual(['1 stool 3000', '1 cola 0']);
  expect(await news()).toEqual([]);
  cart().setDiscount(voucher());
  expect(lines()).toEqual(['1 stool 3000', '1 cola 400']);
  expect(await news()).toEqual([notStackable]);
});

test('a discount that is set and removed in one go is no news', async () => {
  offer(promotion());
  add(coffee);
  cart().setDiscount(voucher());
  cart().setDiscount(null);
  expect(await news()).toEqual([]);
});

test('promotions of which nothing was heard for 15 minutes no longer count', async () => {
  offer(promotion());
  add(coffee);
  const { loadedAt } = usePromotionsStore.getState();
  promotionClock.now = () => loadedAt + 900_000;
  expect(cart().recomputePromotions()).toBe(false);
  promotionClock.now = () => loadedAt + 900_001;
  expect(cart().recomputePromotions()).toBe(true);
  expect(lines()).toEqual(['1 coffee 450']);
  expect(await news()).toEqual([expect.stringContaining('Die Aktionen sind nicht mehr aktuell')]);
  expect(cart().promotionCheckNeeded()).toBe(true);
});

test('a promotion begins by the clock of the service, also where that of the device is behind', () => {
  noteServiceTime(new Date(Date.now() + 3600_000).toUTCString());
  offer(promotion({ validFrom: new Date(Date.now() + 1800_000).toISOString() }));
  add(product('stool', 4000));
  noteServiceTime(new Date().toUTCString());
  expect(lines()).toEqual(['1 stool 3600']);
});

test('while a payment runs nothing changes the prices, and afterwards they follow', () => {
  offer(promotion());
  add(coffee);
  const stopTerminal = acquireTerminalLock('nexi');
  offer();
  expect(cart().recomputePromotions({ force: true })).toBe(false);
  stopTerminal();
  cart().setPromotionsFrozen(true);
  expect(cart().recomputePromotions()).toBe(false);
  expect(lines()).toEqual(['1 coffee 405']);
  expect(cart().recomputePromotions({ force: true })).toBe(true);
  expect(lines()).toEqual(['1 coffee 450']);
  offer(promotion());
  expect(lines()).toEqual(['1 coffee 450']);
  cart().setPromotionsFrozen(false);
  expect(lines()).toEqual(['1 coffee 405']);
});

const ticketLine: CartLine = {
  product: coffee,
  addons: [],
  selectedOptions: [],
  quantity: 2,
  orderedPieces: 1,
  ticketPromoEligible: true,
};

test('a promotion holds for each piece of a ticket, also for one that is wanted otherwise', () => {
  offer(promotion());
  useCartStore.setState({ items: [ticketLine], ...onTicket });
  cart().updateItemNote(0, 'heiss');
  expect(lines()).toEqual(['1 coffee 405', '1 coffee 405']);
});

test('a promotion on a line of a ticket leaves its stored price alone', async () => {
  offer(promotion());
  useCartStore.setState({ items: [ticketLine], ...onTicket });
  expect(cart().items[0]).toMatchObject({ ticketPromo: { promotionId: 'promotion', discountCents: 90 } });
  expect([cart().items[0]?.itemDiscount, lines()]).toEqual([undefined, ['2 coffee 810']]);
  cart().setDiscount(voucher());
  expect(lines()).toEqual(['2 coffee 900']);
  expect(await news()).toEqual([expect.stringContaining('bereits bestellten Positionen entfallen'), notStackable]);
});

test.each([
  ['a locked order', onOrder],
  ['a split part', onPart],
])('%s takes no promotion', (_, loaded) => {
  offer(promotion(), freeCola);
  const ticketPromo = { promotionId: 'promotion', promotionName: null, discountCents: 90 };
  useCartStore.setState({ items: [{ ...ticketLine, ticketPromo }], ...loaded });
  expect([lines(), cart().freeItemPromoInfo, cart().promotionCheckNeeded()]).toEqual([['2 coffee 900'], null, false]);
});

test('the preview tells what a discount costs, and changes nothing', () => {
  offer(promotion());
  cart().setDiscount(voucher());
  const { items } = cart();
  expect(cart().previewPromotion({ product: coffee })?.id).toBe('promotion');
  expect(cart().items).toBe(items);
  expect(alerts()).toEqual([]);
});

test('random carts add up, and pricing them twice changes nothing', () => {
  const cents = fc.nat(20_000);
  const discount = fc.record<ItemDiscount>({
    type: fc.constantFrom('PERCENTAGE', 'FIXED'),
    value: fc.integer({ min: 1, max: 5000 }),
  });
  const soldLine = fc.record({
    sold: fc
      .record({
        id: fc.constantFrom('coffee', 'cola', 'giftcard-1', 'manual-1', 'stool'),
        basePriceCents: cents,
        rate: fc.constantFrom(0, 2.6, 3.8, 8.1),
        isAlcoholic: fc.boolean(),
        marginScheme: fc.boolean(),
        purchaseCostCents: cents,
      })
      .map(({ id, basePriceCents, rate, ...fields }) =>
        product(id, basePriceCents, { ...fields, taxRate: { rate } as TaxRate }),
      ),
    quantity: fc.integer({ min: 1, max: 9 }),
    measuredQty: fc.option(fc.double({ min: 0.001, max: 20, noNaN: true }), { freq: 5 }),
    itemDiscount: fc.option(discount, { freq: 4 }),
  });
  const sale = fc.record({
    soldLines: fc.array(soldLine, { maxLength: 8 }),
    cartDiscount: fc.option(
      fc.oneof(
        cents.map(voucher),
        fc.integer({ min: 1, max: 100 }).map((value) => ({ type: 'PERCENTAGE' as const, value, amountCents: 0 })),
      ),
    ),
    fulfillmentType: fc.constantFrom('DINE_IN' as const, 'PICKUP' as const),
  });
  fc.assert(
    fc.property(sale, ({ soldLines, cartDiscount, fulfillmentType }) => {
      startCart();
      offer(
        promotion({ discountValue: 12.5, minOrderCents: 2000 }),
        promotion({ id: 'three', discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 }),
        freeCola,
      );
      cart().setFulfillmentType(fulfillmentType);
      for (const { sold, ...fields } of soldLines)
        add(sold, {
          ...fields,
          measuredQty: fields.measuredQty ?? undefined,
          itemDiscount: fields.itemDiscount ?? undefined,
        });
      cart().setDiscount(cartDiscount);

      const { items } = cart();
      expect(cart().recomputePromotions()).toBe(false);
      expect(cart().items).toBe(items);

      const total = cart().getTotalCents();
      expect(total % 5).toBe(0);
      expect(total).toBeGreaterThanOrEqual(0);
      expect(cart().getNetSubtotalCents() + cart().getTaxCents() + cart().getRoundingDiffCents()).toBe(total);

      const goodsCents = cart().getSubtotalCents();
      const factor = goodsCents > 0 ? (goodsCents - cart().getDiscountCents()) / goodsCents : 1;
      const grosses = new Map<number, number>();
      for (const line of items) {
        const { id, isAlcoholic, taxRate } = line.product;
        const isStandard = fulfillmentType === 'DINE_IN' || isAlcoholic;
        const rate = Math.max(taxRate?.rate ?? 0, isStandard ? 8.1 : 0);
        if (rate && !id.startsWith('giftcard-'))
          grosses.set(rate, (grosses.get(rate) ?? 0) + Math.round(calculateItemPrice(line) * factor));
      }
      const rows = cart().getTaxBreakdown();
      expect(rows.map(({ rate, netCents, taxCents }) => [rate, netCents + taxCents])).toEqual(
        [...grosses].toSorted(([a], [b]) => b - a),
      );
    }),
    { numRuns: 200 },
  );
});
