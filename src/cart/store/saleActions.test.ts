import { beforeEach, expect } from 'vitest';
import { add, cart, product, startCart } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { sleep } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { useCartStore } from '../cartStore.ts';

const isBusiness = (businessMode: string) =>
  useFeaturesStore.setState(({ features }) => ({ ok: true, features: { ...features, businessMode } }));
/** Once all that was asked of the device before has been read and taken in. */
async function settled(): Promise<void> {
  await storage.get('pos_default_fulfillment');
  await sleep(0);
}

beforeEach(() => {
  useCartStore.setState(useCartStore.getInitialState());
  isBusiness('retail');
});

test('a cleared cart is served as the device says, else as the business does', async ({ service: _ }) => {
  cart().clearCart();
  await settled();
  expect(cart().fulfillmentType).toBe('PICKUP');
  await cart().setDefaultFulfillment('DELIVERY');
  cart().clearCart();
  await settled();
  expect(cart().fulfillmentType).toBe('DELIVERY');
  await storage.set('pos_default_fulfillment', 'SHIPPING');
  isBusiness('food');
  cart().clearCart();
  await settled();
  expect(cart().fulfillmentType).toBe('DINE_IN');
});

test('a choice made right after clearing holds, also when it is the old one', async ({ service: _ }) => {
  cart().setFulfillmentType('DINE_IN');
  cart().clearCart();
  cart().setFulfillmentType('DINE_IN');
  await settled();
  expect(cart().fulfillmentType).toBe('DINE_IN');
  cart().clearCart();
  cart().loadFromTicket({ id: 't', ticketNumber: '1', fulfillmentType: 'DINE_IN', items: [] });
  await settled();
  expect(cart().fulfillmentType).toBe('DINE_IN');
});

test('the first sale after a start follows the business once it is known', async ({ service: _ }) => {
  cart().clearCart();
  isBusiness('food');
  await cart().loadDefaultFulfillment();
  expect(cart().fulfillmentType).toBe('DINE_IN');
  isBusiness('retail');
  await cart().loadDefaultFulfillment();
  expect(cart().fulfillmentType).toBe('PICKUP');
  isBusiness('food');
  add(product('coffee', 450));
  await cart().loadDefaultFulfillment();
  expect(cart().fulfillmentType).toBe('PICKUP');
});

test('clearing leaves nothing of the sale', async ({ service: _ }) => {
  startCart();
  const fresh = { ...cart() };
  add(product('coffee', 450));
  cart().setDiscount({ type: 'FIXED', value: 0, amountCents: 100 });
  cart().setVoucherCode('GS-1');
  cart().setTipCents(100);
  cart().setAgeConfirmed(18);
  cart().setAgeConfirmed(16);
  expect(cart().ageConfirmed).toBe(18);
  cart().setVPointsRedeem({ userId: 'u', userNumber: '1', amountCents: 0 });
  expect(cart().vPointsRedeem).toBeNull();
  cart().setPaidSplitLegs([]);
  expect(cart().paidSplitLegs).toBeNull();
  cart().setNote('Note');
  cart().clearCart();
  await settled();
  expect({ ...cart() }).toEqual(fresh);
});
