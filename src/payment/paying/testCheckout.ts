import { expect, vi } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, startCart } from '../../cart/store/testCart.ts';
import { credentials } from '../../platform/credentials.ts';
import { pressAlertButton, useNoticeStore } from '../../platform/notices.ts';
import { setApiSession } from '../../session/api.ts';
import { useOfflineStore } from '../../session/offlineStore.ts';
import { openPayment } from './openPayment.ts';
import { choosePaymentType } from './paymentEntry.ts';
import { usePaymentStore } from './paymentStore.ts';

/*
 * The payment dialog without its screen, for tests against the demonstration shop.
 */

export const payment = usePaymentStore.getState;
export const onSuccess = vi.fn();

/** Before each test: nothing is in the cart, and no dialog was ever open. */
export function startPayments(): void {
  const user = { id: 'aylin', locationId: 'sonnegg' };
  setApiSession(() => ({ user, posLocationId: null, isLoggedIn: true, async logout() {} }));
  useOfflineStore.setState({ isOnline: true });
  usePaymentStore.setState(usePaymentStore.getInitialState());
  startCart();
  onSuccess.mockClear();
}

export async function signIn(shop: Shop): Promise<void> {
  shop.sessions.token = 'aylin';
  await credentials.set('auth_token', 'token');
}

/** Opens the dialog and waits for its payment types. The answer closes it. */
export async function openDialog(): Promise<() => void> {
  const close = openPayment({ onClose: () => close(), onSuccess });
  await vi.waitFor(() => expect(payment().paymentTypes).not.toEqual([]));
  return close;
}

/** A loaf of bread goes to the checkout. */
export async function checkout(shop: Shop): Promise<() => void> {
  await signIn(shop);
  const bread = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'ruchbrot');
  if (bread) add(bread, { variant: bread.variants[0] });
  return openDialog();
}

export function choose(name: string): void {
  const type = payment().paymentTypes.find((each) => each.name === name);
  if (type) choosePaymentType(type);
}

export const alert = () => useNoticeStore.getState().alerts[0];

export function press(label: string): void {
  const shown = alert();
  const button = shown?.buttons.find((each) => each.label === label);
  if (shown && button) pressAlertButton(shown.id, button);
}

/** "CASH 500+0": how the last sale was paid, each payment with its tip. */
export const lastPayments = ({ orders }: Shop): string[] | undefined =>
  orders
    .at(-1)
    ?.payments.map(({ paymentType, amountCents, tipCents }) => `${paymentType.code} ${amountCents}+${tipCents}`);
