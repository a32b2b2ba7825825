import type { CartStore } from './cartActions.ts';
import { mayChangeCart } from './cartHold.ts';

/** What people do to the sale. The other actions are the register's own, such as noting a charged card. */
const PEOPLES_CHANGES = [
  'addItem',
  'replaceItem',
  'removeItem',
  'updateQuantity',
  'updateItemNote',
  'updateItemCourse',
  'setItemDiscount',
  'setFulfillmentType',
  'setTableNumber',
  'setCustomer',
  'setNote',
  'setStampEmail',
  'setPhoneCustomer',
  'setVPointsRedeem',
  'setDiscount',
  'setVoucherCode',
  'setTipCents',
  'clearCart',
  'setBusinessCustomer',
  'loadFromTicket',
  'tagAppointmentLine',
] as const satisfies (keyof CartStore)[];

/** They change what the sale costs, or how it is taxed. */
const OF_AMOUNT: readonly string[] = [
  'addItem',
  'replaceItem',
  'removeItem',
  'updateQuantity',
  'setItemDiscount',
  'setFulfillmentType',
  'setDiscount',
  'setVoucherCode',
  'setVPointsRedeem',
  'setBusinessCustomer',
];

let refusesOtherAmount = (): boolean => false;

/** Sets who knows that the sale has to stay as it was tried, and says so. */
export function setAmountGuard(refuses: () => boolean): void {
  refusesOtherAmount = refuses;
}

/** Whether goods may come to the sale, or leave it; a no is said. */
export const mayChangeAmount = (): boolean => !refusesOtherAmount();

type PeoplesChanges = Pick<CartStore, (typeof PEOPLES_CHANGES)[number]>;

/** The same actions, each of which first asks whether the cart may be changed. Refused, it does nothing and answers false. */
export function askingFirst(actions: PeoplesChanges): PeoplesChanges {
  const asking = PEOPLES_CHANGES.map((name) => {
    const change = actions[name] as (...given: unknown[]) => unknown;
    const isRefused = () => !mayChangeCart() || (OF_AMOUNT.includes(name) && !mayChangeAmount());
    return [name, (...given: unknown[]) => !isRefused() && change(...given)];
  });
  return Object.fromEntries(asking);
}
