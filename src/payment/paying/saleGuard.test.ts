import { beforeEach, expect, test } from 'vitest';
import { add, onOrder, onTicket, product, startCart } from '../../../fixtures/cart.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import type { ChargedCard } from '../../cart/collected/paymentLegs.ts';
import type { CartState, ChangeOf } from '../../cart/store/cartState.ts';
import { saleRefusal } from './saleGuard.ts';

const vPointsRedeem = { userId: 'u', userNumber: '1', amountCents: 100 };
const cancelled = { ...onOrder, loadedSettle: { orderId: 'o', blockReason: 'order_closed' } as never };
const chargedCard = { chargedAmountCents: 100 } as ChargedCard;
const discount = { type: 'FIXED', value: 0, amountCents: 100 } as const;

beforeEach(startCart);

type Case = ChangeOf<CartState> & {
  sells?: string;
  terminalWorks?: boolean;
  amountIsChecked?: boolean;
};

test.each<[string, Case, string | undefined]>([
  ['an ordinary sale', {}, undefined],
  ['a terminal at work comes before all', { terminalWorks: true, ...cancelled }, 'terminal_payment_running_message'],
  ['a cancelled order', { amountIsChecked: true, ...cancelled }, 'loaded_order_closed'],
  ['an amount that is being checked', { amountIsChecked: true, vPointsRedeem }, 'loaded_order_checking'],
  ['a charged card is booked in spite of both', { amountIsChecked: true, chargedCard, ...cancelled }, undefined],
  ['but not in spite of the rest', { chargedCard, vPointsRedeem, voucherCode: 'A' }, 'vpoints_no_combo'],
  ['points for a gift card', { sells: 'giftcard-1', vPointsRedeem, ...onTicket }, 'vpoints_no_combo'],
  ['a gift card on a ticket', { sells: 'giftcard-1', discount, ...onTicket }, 'voucher_not_on_loaded_ticket'],
  ['a punch card with a discount', { sells: 'punchcard-1', discount }, 'giftcard_no_discount_combo'],
  ['a gift card alone', { sells: 'giftcard-1' }, undefined],
])('%s', (_name, { sells = 'a', terminalWorks = false, amountIsChecked = false, ...fields }, text) => {
  add(product(sells, 5000));
  useCartStore.setState(fields);
  expect(saleRefusal(useCartStore.getState(), { terminalWorks, amountIsChecked })?.text).toBe(text);
});
