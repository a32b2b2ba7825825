import type { Shop } from '../../demo/shop.ts';
import { cart } from '../cart/store/testCart.ts';
import { credentials } from '../platform/credentials.ts';
import { type PaymentOwner, usePaymentStore } from './paying/paymentStore.ts';

/** For tests: somebody is signed in, has these goods in the cart, and the guest pays in cash. */
export async function beginSale(
  shop: Shop,
  { goods = ['weggli', 'ruchbrot'], onSuccess }: { goods?: string[]; onSuccess: PaymentOwner['onSuccess'] },
): Promise<void> {
  shop.sessions.token = 'aylin';
  await credentials.set('auth_token', 'token');
  const menu = shop.menu.flatMap(({ products }) => products);
  for (const id of goods) {
    const product = menu.find((each) => each.id === id);
    if (product) cart().addItem(product, product.variants[0], [], [], 1, null, null, null, null, true);
  }
  usePaymentStore.setState({
    selectedType: shop.paymentTypes.find(({ isCash }) => isCash) ?? null,
    enteredText: '100',
    isSplitMode: false,
    paidSplitLegs: [],
    bookingKey: null,
    owner: { onClose: () => {}, onSuccess },
    visible: true,
  });
}
