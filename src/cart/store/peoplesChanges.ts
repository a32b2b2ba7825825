import type { CartStore } from './cartActions.ts';
import { mayChangeCart } from './salePhase.ts';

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

type PeoplesChanges = Pick<CartStore, (typeof PEOPLES_CHANGES)[number]>;

/** The same actions, each of which first asks whether the cart may be changed. Refused, it does nothing and answers false. */
export function askingFirst(actions: PeoplesChanges): PeoplesChanges {
  const asking = PEOPLES_CHANGES.map((name) => {
    const change = actions[name] as (...given: unknown[]) => unknown;
    return [name, (...given: unknown[]) => mayChangeCart() && change(...given)];
  });
  return Object.fromEntries(asking);
}
