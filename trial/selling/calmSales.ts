import type { Order } from '../../demo/sales/orderRecord.ts';
import type { CartState } from '../../src/cart/store/cartState.ts';
import { EMPTY_CART } from '../../src/cart/store/cartState.ts';
import { agreeing, printReceipt } from '../people/cashier.ts';
import { changeCart, enterProduct, pickOf, readNotices } from '../people/counter.ts';
import { loadBill, moveLine } from '../people/waiter.ts';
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

/** Some guests leave a tip or have a coupon, or buy a gift card, which goes with no discount. */
async function beforePaying(till: Till): Promise<void> {
  const { register, world } = till;
  const cart = register.useCartStore.getState;
  const isNew = !cart().loadedTicketId && !cart().splitOriginalTicketId;
  if (isNew && world.chance(0.15)) {
    const voucher = await register.validateVoucher('SOMMER10');
    if (typeof voucher === 'string') throw new Error(`The coupon is refused: ${voucher}`);
    const redeemed = { lockReason: undefined, isWanted: () => true, onApplied: () => world.note('has a coupon') };
    await agreeing(till, register.redeemVoucher(voucher, redeemed), readNotices);
  }
  if (isNew && world.chance(0.1)) register.sellGiftCard(2000, { expiryMonths: 6, description: null });
  if (world.chance(0.3)) cart().setTipCents(world.between(1, 50) * 10);
  await agreeing(till, register.handleCheckout(), readNotices);
  const card = cart().items.findIndex(({ product }) => product.id.startsWith('giftcard-'));
  if (register.useSellingStore.getState().checkout === 'paying' || card < 0) return;
  cart().removeItem(card);
  await agreeing(till, register.handleCheckout(), readNotices);
}

/** Each payment is brought to 5 Rappen by itself. */
const exactly = ({ totalCents, roundingCents = 0 }: Order): number => totalCents - roundingCents;

/** What the dialog shows, the books hold and the paper says is what the cart has charged. Answers what the goods came to. */
async function pay(till: Till): Promise<number> {
  const { register, shop, pause, world } = till;
  const cart = register.useCartStore.getState;
  await beforePaying(till);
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
  await agreeing(till, register.handlePay(), readNotices);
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
  return exactly(order);
}

/** A ticket that somebody has left to whoever works at the other register. */
interface Left {
  table: string;
  cents: number;
}

/**
 * An ordinary day on which nothing goes wrong: everything that is sold meets everything that staff do with it. The same goods cost
 * the same, whatever became of them on the way.
 */
export function calmSales(world: World): Story {
  const { between, chance } = world;
  let left = between(3, 8);
  const free = ['1', '2', '4', '6', '11', '7', '8'];
  const passedOn: Left[] = [];

  /** A company may have prices and a discount of its own, as long as it is the one that buys. */
  async function sellToCompany({ register, shop }: Till): Promise<void> {
    const cart = register.useCartStore.getState;
    const { discount, voucherCode, businessCustomer, setBusinessCustomer } = cart();
    if (discount || voucherCode || businessCustomer) return;
    const beforeCents = cart().getTotalCents();
    const company = shop.businessCustomers[between(0, shop.businessCustomers.length - 1)];
    if (!company) return;
    world.note(`for ${company.companyName}`);
    setBusinessCustomer(company);
    await cart().awaitCustomerPrices(5000);
    if (chance(0.5)) return;
    setBusinessCustomer(null);
    const cents = cart().getTotalCents();
    if (cents !== beforeCents) throw new Error(`Without the company it costs ${cents}, and before ${beforeCents}.`);
  }

  async function fill(till: Till): Promise<void> {
    const { items, loadedTicketId } = till.register.useCartStore.getState();
    for (let steps = between(2, 12); steps > 0; steps -= 1) {
      const hadLines = till.register.useCartStore.getState().items.length > 0;
      if (hadLines && !loadedTicketId && chance(0.05)) await sellToCompany(till);
      else if (chance(0.45)) enterProduct(till);
      else changeCart(till);
      if (hadLines && !till.register.useCartStore.getState().items.length) checkEmpty(till);
      await till.pause(100, 3000);
    }
    if (!items.length) checkTypedAnew(till);
  }

  const ticketAt = ({ shop }: Till, table: string) => {
    const found = shop.orders.find(
      ({ tableNumber, ticketStatus }) => tableNumber === table && ticketStatus === 'SAVED',
    );
    if (!found) throw new Error(`There is no ticket at ${table}.`);
    return found;
  };

  /** What is free, and promotions on what was ordered before, count only once a ticket is paid. */
  const isAsParked = ({ register }: Till): boolean =>
    !register.useCartStore.getState().items.some(({ freeItemPromo, ticketPromo }) => freeItemPromo || ticketPromo);

  /** Answers what the goods cost before. */
  async function park(till: Till, table: string): Promise<number> {
    const { register } = till;
    const cart = register.useCartStore.getState;
    cart().setFulfillmentType('DINE_IN');
    cart().setTableNumber(table);
    const cents = cart().getTotalCents();
    const isSame = isAsParked(till);
    world.note(`parks ${cents} at ${table}`);
    await agreeing(till, register.handleSaveAsTicket(), readNotices);
    checkEmpty(till);
    const { totalCents } = ticketAt(till, table);
    if (isSame && totalCents !== cents) throw new Error(`Parked at ${cents}, the ticket is at ${totalCents}.`);
    await till.pause(500, 5000);
    return cents;
  }

  /**
   * Whoever serves the table has to come, and a part that was paid has to be off. Where a discount leaves less than a part costs,
   * all of it is paid.
   */
  async function load(till: Till, table: string, isPart: boolean): Promise<void> {
    for (let tries = 0; !(await loadBill(till, ticketAt(till, table), isPart && tries < 5)); tries += 1) {
      readNotices(till);
      if (tries > 30) throw new Error('The ticket does not load.');
      await till.pause(1000, 10_000);
      await till.signedIn();
    }
  }

  /** A ticket costs what it did before it was parked, whoever takes it up, and where. */
  async function takeUp(till: Till, { table, cents }: Left): Promise<void> {
    await load(till, table, false);
    const loadedCents = till.register.useCartStore.getState().getTotalCents();
    if (loadedCents !== cents) throw new Error(`Parked at ${cents}, and loaded at ${loadedCents}.`);
  }

  /** The parts that guests pay come to the whole. */
  async function payApart(till: Till, table: string): Promise<void> {
    const ticket = ticketAt(till, table);
    const totalCents = exactly(ticket);
    let paidCents = 0;
    while (ticket.ticketStatus === 'SAVED') {
      await load(till, table, chance(0.7));
      paidCents += await pay(till);
      await till.pause(2000, 5000);
    }
    // Where a discount leaves less than a part costs, the last Rappen are a matter of rounding.
    if (Math.abs(paidCents - totalCents) > 2)
      throw new Error(`The parts came to ${paidCents}, the ticket to ${totalCents}.`);
  }

  /** One guest, or one table. */
  async function serve(till: Till): Promise<void> {
    const { register } = till;
    const hasGoods = () => register.useCartStore.getState().items.length > 0;
    register.useCartStore.getState().setFulfillmentType(pickOf(till, ['DINE_IN', 'PICKUP'] as const) ?? 'PICKUP');
    while (!hasGoods()) await fill(till);
    let table = free.shift();
    for (let visits = between(0, 2); table && visits > 0 && hasGoods(); visits -= 1) {
      const isSame = isAsParked(till);
      const cents = await park(till, table);
      const target = chance(0.2) && free.shift();
      if (target) {
        await agreeing(till, moveLine(till, ticketAt(till, table), target, false), readNotices);
        free.push(table);
        table = target;
      }
      if (chance(0.2)) return void passedOn.push({ table, cents });
      if (isSame && chance(0.2)) {
        await payApart(till, table);
        break;
      }
      await takeUp(till, { table, cents });
      if (chance(0.5)) await fill(till);
    }
    if (hasGoods()) await pay(till);
    if (table) free.push(table);
  }

  async function begin({ register, signedIn }: Till): Promise<void> {
    await signedIn();
    const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'till', isReceiptPrinter: true };
    register.usePrinterStore.setState({ printers: [printer] });
    await register.useOfflineQueueStore.getState().load();
    const { load } = register.useFeaturesStore.getState();
    await Promise.all([load(), register.useMenuStore.getState().load(), register.usePromotionsStore.getState().load()]);
    register.openSelling();
  }

  return {
    isCalm: true,
    needsRoom: true,
    async live(till) {
      await begin(till);
      for (; left > 0; left -= 1) {
        await till.pause(1000, 60_000);
        await till.signedIn();
        readNotices(till);
        await serve(till);
      }
    },
    async liveBeside(till) {
      await begin(till);
      while (left > 0 || passedOn.length) {
        await till.pause(1000, 20_000);
        await till.signedIn();
        readNotices(till);
        const ticket = passedOn.shift();
        if (!ticket) continue;
        world.note(`the other register takes up ${ticket.table}`);
        await takeUp(till, ticket);
        if (chance(0.5)) await fill(till);
        if (till.register.useCartStore.getState().items.length) await pay(till);
        free.push(ticket.table);
      }
    },
    check() {},
  };
}
