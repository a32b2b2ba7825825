import type { CartState } from '../../src/cart/store/cartState.ts';
import { EMPTY_CART } from '../../src/cart/store/cartState.ts';
import { agreeing, printReceipt } from '../people/cashier.ts';
import { changeCart, enterProduct, pickOf, readNotices } from '../people/counter.ts';
import { loadBill } from '../people/waiter.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** Where the order goes may have been said before anything was ordered. */
const MAY_STAY: (keyof CartState)[] = ['fulfillmentType', 'tableNumber', 'separateAt', 'phoneCustomer'];

/** The next guest begins with nothing of the last one. */
function checkEmpty({ register }: Till): void {
  const cart = register.useCartStore.getState();
  for (const [field, empty] of Object.entries(EMPTY_CART)) {
    const left = cart[field as keyof CartState];
    if (!MAY_STAY.includes(field as keyof CartState) && JSON.stringify(left) !== JSON.stringify(empty))
      throw new Error(`The next guest begins with ${field} ${JSON.stringify(left)}.`);
  }
}

/** Whichever way goods came into the cart, they cost what they would cost if they were typed as they stand there. */
function checkTypedAnew({ register }: Till): void {
  const before = register.useCartStore.getState();
  const { items, loadedTicketId, businessCustomer, clearCart, addItem } = before;
  // Whoever takes a promotion away means it.
  const isOpen = items.every(({ promoEligible, catalogLine }) => promoEligible || !catalogLine);
  if (loadedTicketId || businessCustomer || !isOpen) return;
  const cents = before.getSubtotalCents();
  clearCart();
  register.useCartStore.setState({ fulfillmentType: before.fulfillmentType });
  items.forEach(({ product, promotionId, itemDiscount, ...line }, index) => {
    const given = promotionId ? undefined : itemDiscount;
    addItem(product, { ...line, itemDiscount: given, note: `${index}`, fromCatalogue: line.catalogLine });
  });
  register.useCartStore.setState({ discount: before.discount, voucherCode: before.voucherCode });
  const typedCents = register.useCartStore.getState().getSubtotalCents();
  if (typedCents !== cents) throw new Error(`Goods for ${cents} cost ${typedCents} when they are typed anew.`);
  register.useCartStore.setState(before);
}

/** What the dialog shows, the books hold and the paper says is what the cart has charged. */
async function pay(till: Till): Promise<number> {
  const { register, shop, pause, world } = till;
  const cart = register.useCartStore.getState;
  await agreeing(till, register.handleCheckout(), readNotices);
  if (register.useSellingStore.getState().checkout !== 'paying') throw new Error('The sale cannot be paid.');
  const goodsCents = cart().getSettleTotalCents();
  const dueCents = cart().getGrandTotalCents();
  let orderId = '';
  const close = register.openPayment({
    onClose: () => {},
    onSuccess: (id, info) => {
      orderId = id;
      register.handlePaymentSuccess(id, info);
    },
  });
  await pause(500, 3000);
  const payment = register.usePaymentStore.getState;
  const { openCents } = register.currentAmounts();
  const selectedType = payment().paymentTypes.find(({ id }) => id === 'pay-cash') ?? null;
  register.usePaymentStore.setState({ enteredText: '20000', selectedType });
  await register.handlePay();
  close();
  register.endCheckout();
  const order = shop.orders.find(({ id }) => id === orderId);
  world.note(`pays ${dueCents}`);
  if (!order) throw new Error(`Not paid: ${payment().errorText}`);
  const booked = order.totalCents + order.tipCents;
  if (openCents !== dueCents || order.totalCents !== goodsCents || booked !== dueCents)
    throw new Error(`The cart charges ${dueCents}, the dialog ${openCents}, and the books have ${booked}.`);
  await printReceipt(till);
  checkEmpty(till);
  return order.totalCents;
}

/**
 * An ordinary day on which nothing goes wrong: everything that is sold meets everything that staff do with it. The same goods cost
 * the same, whatever became of them on the way.
 */
export function calmSales(world: World): Story {
  const { between, chance } = world;
  let left = between(3, 8);

  async function fill(till: Till): Promise<void> {
    const { items } = till.register.useCartStore.getState();
    for (let steps = between(2, 12); steps > 0; steps -= 1) {
      const hadLines = till.register.useCartStore.getState().items.length > 0;
      if (chance(0.45)) enterProduct(till);
      else changeCart(till);
      if (hadLines && !till.register.useCartStore.getState().items.length) checkEmpty(till);
      await till.pause(100, 3000);
    }
    if (!items.length) checkTypedAnew(till);
  }

  /** Parks the cart and takes it up again, as if it had never been away. */
  async function parkAndLoad(till: Till, table: string): Promise<void> {
    const { register, shop } = till;
    const cart = register.useCartStore.getState;
    cart().setFulfillmentType('DINE_IN');
    cart().setTableNumber(table);
    const cents = cart().getTotalCents();
    world.note(`parks ${cents} at ${table}`);
    await agreeing(till, register.handleSaveAsTicket(), readNotices);
    const ticket = shop.orders.find((order) => order.tableNumber === table && order.ticketStatus === 'SAVED');
    if (!ticket) throw new Error('The ticket was not parked.');
    checkEmpty(till);
    await till.pause(500, 5000);
    if (!(await loadBill(till, ticket, false))) throw new Error('The ticket does not load.');
    const loadedCents = cart().getTotalCents();
    // What is free, and promotions on what was ordered before, count only once the ticket is paid.
    const isAsPaid = !cart().items.some(({ freeItemPromo, ticketPromo }) => freeItemPromo || ticketPromo);
    if ((isAsPaid && ticket.totalCents !== cents) || loadedCents !== cents)
      throw new Error(`Parked at ${cents}, the ticket is at ${ticket.totalCents}, and loaded at ${loadedCents}.`);
  }

  return {
    isCalm: true,
    needsRoom: true,
    async live(till) {
      const { register, signedIn, pause } = till;
      await signedIn();
      const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'till', isReceiptPrinter: true };
      register.usePrinterStore.setState({ printers: [printer] });
      await register.useOfflineQueueStore.getState().load();
      const { load } = register.useFeaturesStore.getState();
      await Promise.all([
        load(),
        register.useMenuStore.getState().load(),
        register.usePromotionsStore.getState().load(),
      ]);
      register.openSelling();
      for (; left > 0; left -= 1) {
        await pause(1000, 60_000);
        await signedIn();
        readNotices(till);
        register.useCartStore.getState().setFulfillmentType(pickOf(till, ['DINE_IN', 'PICKUP'] as const) ?? 'PICKUP');
        while (!register.useCartStore.getState().items.length) await fill(till);
        for (let visits = between(0, 2); visits > 0; visits -= 1) {
          await parkAndLoad(till, `calm-${left}`);
          if (chance(0.5)) await fill(till);
          if (!register.useCartStore.getState().items.length) break;
        }
        if (register.useCartStore.getState().items.length) await pay(till);
      }
    },
    check() {},
  };
}
