import fc from 'fast-check';
import { test } from '../../fixtures/shop.ts';
import type { BusinessCustomer } from '../../src/cart/businessCustomer.ts';
import { useCartStore } from '../../src/cart/cartStore.ts';
import type { CartLine } from '../../src/cart/lines/cartLine.ts';
import { calculateItemPrice, unitBaseCents } from '../../src/cart/lines/linePrices.ts';
import { usePromotionsStore } from '../../src/cart/promotions/promotionsStore.ts';
import { api } from '../../src/service/api.ts';
import { useAuthStore } from '../../src/session/authStore.ts';
import { useFeaturesStore } from '../../src/shop/featuresStore.ts';
import type { SentLine } from '../sales/orderRecord.ts';
import { bookSale } from '../sales/sales.ts';
import type { StaffMember } from '../staff/staff.ts';
import { menu } from './menu.ts';

const goods = menu.flatMap(({ products }) => products).filter(({ openPrice }) => !openPrice);

const aLine = fc.record({
  product: fc.constantFrom(...goods),
  choice: fc.nat(2),
  quantity: fc.integer({ min: 1, max: 7 }),
  measured: fc.integer({ min: 1, max: 3000 }),
  discount: fc.option(
    fc.record({
      type: fc.constantFrom('PERCENTAGE' as const, 'FIXED' as const),
      value: fc.integer({ min: 1, max: 90 }),
    }),
    { freq: 2 },
  ),
});
const aCart = fc.record({
  lines: fc.array(aLine, { minLength: 1, maxLength: 6 }),
  fulfillmentType: fc.constantFrom('DINE_IN', 'PICKUP', 'DELIVERY'),
  businessCustomer: fc.constantFrom(null, null, null, null, null, 0, 1, 2),
  discountCents: fc.option(fc.integer({ min: 1, max: 1500 }), { freq: 2 }),
});

const priced = (names: { name: string; priceCents: number }[]) =>
  names.map(({ name, priceCents }) => `+${name} (+CHF ${(priceCents / 100).toFixed(2)})`);

const sentLine = (line: CartLine): SentLine => ({
  productId: line.product.id,
  variantId: line.variant?.id,
  productName: line.product.name,
  quantity: line.quantity,
  measuredQty: line.measuredQty,
  unitBasePriceCents: unitBaseCents({ ...line, measuredQty: undefined }),
  lineSubtotalCents: calculateItemPrice(line),
  optionsText: priced(line.addons).join(', '),
  promotionId: line.freeItemPromo?.promotionId ?? line.promotionId,
});

test('the register and the shop work out the same amounts for any cart', async ({ service }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await Promise.all([useFeaturesStore.getState().load(), usePromotionsStore.getState().load()]);
  const customers = (await api.get<BusinessCustomer[]>('/pos/business-customers')).data;
  const [staff] = service.shop.staff;
  const caller = { staff: staff as StaffMember, device: '', replay: false };

  await fc.assert(
    fc.asyncProperty(aCart, async ({ lines, fulfillmentType, businessCustomer, discountCents }) => {
      const cart = useCartStore.getState();
      cart.clearCart();
      cart.setFulfillmentType(fulfillmentType);
      for (const { product, choice, quantity, measured, discount } of lines) {
        const variant = product.variants[choice % product.variants.length];
        const addons = product.addons.slice(0, choice);
        const measuredQty = product.unit && measured / 1000;
        cart.addItem(product, {
          variant,
          addons,
          quantity,
          itemDiscount: discount,
          measuredQty,
          fromCatalogue: true,
        });
      }
      if (businessCustomer !== null) cart.setBusinessCustomer(customers[businessCustomer] ?? null);
      else if (discountCents) cart.setDiscount({ type: 'FIXED', value: 0, amountCents: discountCents });
      await cart.awaitCustomerPrices(2000);

      const { items, businessCustomer: customer } = useCartStore.getState();
      const totalCents = cart.getSettleTotalCents();
      bookSale(service.shop, caller, {
        fulfillmentType,
        businessCustomerId: customer?.id,
        items: items.map(sentLine),
        subtotalCents: cart.getSubtotalCents(),
        discountCents: cart.getDiscountCents(),
        taxCents: cart.getTaxCents(),
        totalCents,
        payments: [{ paymentTypeId: 'pay-cash', amountCents: totalCents }],
      });
    }),
    { seed: 1, numRuns: 50 },
  );
});
