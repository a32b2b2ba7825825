// The months before the shop's books begin. What was sold on a day follows from its date and is kept nowhere.
import { Temporal } from 'temporal-polyfill';
import type { Sale } from '../day/dayFigures.ts';
import { features } from '../features.ts';
import { menu } from '../goods/menu.ts';
import { lineOf, priceLine, totalOrder } from '../goods/prices.ts';
import { location } from '../location.ts';
import type { Order } from '../sales/orderRecord.ts';
import { emptyOrder } from '../sales/orders.ts';
import { type PaymentType, paymentTypes } from '../sales/paymentTypes.ts';
import type { Shop } from '../shop.ts';

/** A sale with the time that the shop's clock showed: "2026-12-24T09:41". */
export interface DatedSale extends Sale {
  /**
   * Reports cut the day and the hour out of this text by position, so its form must not change.
   */
  when: string;
  /** Who bought, where the shop knows it, and whether for the first time. */
  customer?: string | undefined;
  isNewCustomer?: boolean;
}

type Meal = 'morning' | 'noon' | 'afternoon';

/**
 * Product ids with their quantities. A basket is drawn by its position, so adding or moving one
 * changes what the earlier days have sold.
 */
const baskets: Record<Meal, Record<string, number>[]> = {
  morning: [
    { 'cafe-creme': 1, buttergipfel: 1 },
    { 'cafe-creme': 2, buttergipfel: 2 },
    { cappuccino: 1, nussgipfel: 1 },
    { buttergipfel: 4, weggli: 4 },
    { butterzopf: 1, buerli: 3 },
    { schale: 1, laugenbrezel: 1 },
    { ruchbrot: 1, weggli: 2 },
    { 'zmorge-teller': 2, orangensaft: 2, 'cafe-creme': 2 },
  ],
  noon: [
    { schinkensandwich: 1, mineralwasser: 1 },
    { tagessuppe: 1, mineralwasser: 1 },
    { tagessuppe: 2, kaesewaehe: 2, 'cafe-creme': 2 },
    { aelplermagronen: 2, suessmost: 2 },
    { 'pizza-margherita': 1, eistee: 1, espresso: 1 },
    { pouletwrap: 1, apfelschorle: 1 },
  ],
  afternoon: [
    { cappuccino: 2, rueeblitorte: 1 },
    { 'latte-macchiato': 1, cremeschnitte: 1 },
    { espresso: 1 },
    { tee: 1, apfelwaehe: 1 },
    { 'engadiner-nusstorte': 1 },
    { ruchbrot: 1, 'honig-aus-der-region': 1 },
    { lagerbier: 2 },
    { buttergipfel: 3 },
  ],
};

/** What stands more than once happens more often. */
const hours = [6, 7, 7, 7, 8, 8, 8, 9, 9, 9, 9, 10, 10, 11, 11, 12, 12, 12, 12, 13, 13, 14, 14, 15, 15, 15, 16, 16, 17];
/**
 * Repeats act as weights here too: CARD takes 6 of the 15 places and so pays about 40 percent of
 * the sales.
 */
const ways = 'CARD CARD CARD CARD CARD CARD CASH CASH CASH CASH CASH TWINT TWINT EXT_TERMINAL CUSTOMER_CARD'.split(' ');
const staffOf: Record<string, string[]> = {
  [location.id]: ['Aylin Demir', 'Aylin Demir', 'Noah Favre', 'Noah Favre', 'Luca Brunner', 'Sandra Keller'],
};
/**
 * For each branch that staffOf does not list.
 */
const otherStaff = ['Elif Kaya', 'Elif Kaya', 'Reto Ammann', 'Reto Ammann', 'Chiara Rossi'];

/** Sales of a day, from Monday to Sunday. */
const bons = [92, 88, 96, 101, 124, 158, 131];
/**
 * The number of regulars from whom a returning customer is drawn.
 */
const CUSTOMERS = 240;

/**
 * Hours up to 10 are morning, 11 to 13 noon, and from 14 on afternoon.
 */
const mealAt = (hour: number): Meal => (hour < 11 ? 'morning' : hour < 14 ? 'noon' : 'afternoon');

/** Numbers from 0 to 1 that are the same each time for the same text. */
function chanceOf(text: string): () => number {
  // Folds the letters into one number as a starting point. Math.imul keeps each product within 32
  // bits, where plain multiplication would lose the low digits.
  let state = [...text].reduce((hash, letter) => Math.imul(hash ^ letter.charCodeAt(0), 16_777_619), 2_166_136_261);
  return () => {
    // Each call moves the state on, and the bitwise or wraps it to 32 bits. The results therefore
    // depend on how many calls came before.
    state = (state + 0x6d2b79f5) | 0;
    const mixed = Math.imul(state ^ (state >>> 15), state | 1);
    const again = mixed ^ (mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61));
    // The shift by zero makes the number unsigned, and the division brings it to at least 0 and
    // below 1. So a product with a list's length, rounded down, stays a valid index.
    return ((again ^ (again >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Each basket once, eaten here and taken away, at the prices with which the shop begins. */
function priceBaskets(shop: Shop): (meal: Meal, basket: number, fulfillmentType: string) => Order {
  const known = new Map<string, Order>();
  // A copy of the shop with the menu and features from the modules, which must come after the
  // spread to replace the current ones. Prices changed in the running shop thus do not alter past
  // sales.
  const then: Shop = { ...shop, menu, features, id: () => '' };
  return (meal, basket, fulfillmentType) => {
    const name = `${meal} ${basket} ${fulfillmentType}`;
    const found = known.get(name);
    if (found) return found;
    const items = Object.entries(baskets[meal][basket] ?? {}).map(([productId, quantity]) =>
      priceLine(then, lineOf(then, productId, quantity), { fulfillmentType }),
    );
    const order = {
      ...emptyOrder(then, 'POS_WALKIN'),
      status: 'COMPLETED',
      fulfillmentType,
      ...totalOrder(then, { items, discountCents: 0 }),
    };
    // The same order object is handed out for each later sale of this basket, so callers must copy
    // it before they change anything.
    known.set(name, order);
    return order;
  };
}

/** Answers what a branch has sold on a day such as "2026-12-24". */
export function earlierDays(shop: Shop): (branchId: string, date: string) => DatedSale[] {
  const orderOf = priceBaskets(shop);
  return (branchId, date) => {
    // Branch and date are the whole seed: asking for the same day again gives the same sales, and
    // no other day has to be worked out first.
    const chance = chanceOf(`${branchId} ${date}`);
    const oneOf = <Item>(items: Item[]): Item => items[Math.floor(chance() * items.length)] as Item;
    const { dayOfWeek, month } = Temporal.PlainDate.from(date);
    // The day's usual number, 15 percent more in December, times a factor from 0.85 to just under
    // 1.15. A Tuesday outside December has 88 as its base and so gets between 75 and 101 sales.
    const count = Math.round((bons[dayOfWeek - 1] ?? 0) * (month === 12 ? 1.15 : 1) * (0.85 + 0.3 * chance()));
    // All sales of the day draw from one sequence. Adding, dropping or moving a call of chance
    // changes the rest of this sale and those after it.
    return Array.from({ length: count }, (_, at): DatedSale => {
      const hour = oneOf(hours);
      const meal = mealAt(hour);
      const isEatenHere = chance() < 0.45;
      const basket = Math.floor(chance() * baskets[meal].length);
      const way = oneOf(ways);
      const paymentType = paymentTypes.find(({ code }) => code === way) as PaymentType;
      const when = `${date}T${String(hour).padStart(2, '0')}:${String(Math.floor(chance() * 60)).padStart(2, '0')}`;
      // The spread copies the shared order before it gets its own id. The first six sales form
      // three split bills: 0 and 1 share split 0, 2 and 3 split 1, 4 and 5 split 2.
      const order: Order = {
        ...orderOf(meal, basket, isEatenHere ? 'DINE_IN' : 'PICKUP'),
        id: `${branchId} ${date} ${at}`,
        // Two friends each, who paid apart.
        ...(at < 6 && { fromSplitTicketId: `${branchId} ${date} split ${Math.floor(at / 2)}` }),
      };
      // Being new goes before being a regular. About 2 percent are new, with the order's id as
      // their own customer, about 20 percent are one of the regulars, and the others stay unknown.
      const isNewCustomer = chance() < 0.02;
      const isRegular = chance() < 0.2;
      // Spread into both the payment and the sale, so the two cannot differ. Only guests who eat
      // here can leave a tip, 100 cents in about three of ten cases.
      const money = { amountCents: order.totalCents, tipCents: isEatenHere && chance() < 0.3 ? 100 : 0 };
      return {
        order,
        payment: {
          ...money,
          id: order.id,
          createdAt: when,
          cashierUserId: '',
          paymentTypeId: paymentType.id,
          paymentType,
        },
        name: paymentType.name,
        ...money,
        staffName: oneOf(staffOf[branchId] ?? otherStaff),
        createdAt: when,
        when,
        customer: isNewCustomer ? order.id : isRegular ? `regular ${Math.floor(chance() * CUSTOMERS)}` : undefined,
        isNewCustomer,
      };
    });
  };
}
