import type { Order } from '../demo/sales/orderRecord.ts';
import type { Shop } from '../demo/shop.ts';
import { moneyOf, type Part } from './cashier.ts';
import type { World } from './world.ts';

/** What a colleague brings: it is no part of the sale. */
export const BEER = 'lagerbier';

/** What a guest buys, and how it is paid. */
export interface Sale {
  goods: string[];
  tipCents: number;
  /** Nothing when all is paid at once, in cash. */
  parts: Part[];
  /** What was ordered before: on a ticket, or online. */
  ordered: Record<string, number> | undefined;
  isOnline: boolean;
  /** A colleague with another register brings a beer to the table while the guest pays. */
  getsBeer: boolean;
  beers: number;
  orderId?: string;
  /** Of all bookings that were tried. */
  keys: Set<string>;
  doneAt?: number;
}

/** What the books have of a sale. */
export const bookedAs = ({ orders }: Shop, { keys, orderId }: Sale): Order[] =>
  orders.filter(({ id, clientId = '', paymentStatus }) =>
    orderId ? id === orderId && paymentStatus === 'BEZAHLT' : keys.has(clientId),
  );

export const sumOf = (numbers: number[]): number => numbers.reduce((sum, number) => sum + number, 0);
export const piecesIn = (ordered: Sale['ordered']): number => sumOf(Object.values(ordered ?? {}));

type Line = Pick<Order['items'][number], 'productId'> & { quantity?: number | undefined };

export const piecesOf = (items: Line[], isCounted = (id: unknown) => id !== BEER): number =>
  sumOf(items.filter(({ productId }) => isCounted(productId)).map(({ quantity = 1 }) => quantity));

export const several = <Thing>({ between }: World, least: number, most: number, make: () => Thing): Thing[] =>
  Array.from({ length: between(least, most) }, make);

export function planSale(world: World): Sale {
  const { between, chance } = world;
  const pick = <Choice>(choices: Choice[]): Choice => choices[between(0, choices.length - 1)] as Choice;
  const ordered = chance(0.4) ? { tagessuppe: 1, mineralwasser: 2 } : undefined;
  return {
    goods: several(world, 1, 4, () => pick(['espresso', 'weggli', 'ruchbrot', 'butterzopf', 'tee'])),
    tipCents: chance(0.4) ? between(1, 60) * 10 : 0,
    parts: several(world, 0, 3, () => ({ way: pick(['pay-cash', 'pay-card']), cents: between(1, 120) * 5 })),
    ordered,
    isOnline: !!ordered && chance(0.3),
    getsBeer: chance(0.3),
    beers: 0,
    keys: new Set(),
  };
}

/** Throws unless the sale is in the books once, with what was sold and what was paid. */
export function checkBooked(shop: Shop, sale: Sale): void {
  const { keys, goods, ordered, isOnline, parts, tipCents } = sale;
  const [order, ...more] = bookedAs(shop, sale);
  if (!order || more.length) throw new Error(`${[...keys]} is ${order ? more.length + 1 : 0} times in the books.`);
  const byWay = (way: string) =>
    sumOf(
      order.payments
        .filter(({ paymentTypeId }) => paymentTypeId === way)
        .map((payment) => payment.amountCents + payment.tipCents),
    );
  const booked = {
    pieces: piecesOf(order.items),
    tipCents: order.tipCents,
    money: { 'pay-cash': byWay('pay-cash'), 'pay-card': byWay('pay-card') },
  };
  const sold = {
    pieces: (isOnline ? 0 : goods.length) + piecesIn(ordered),
    tipCents,
    money: moneyOf(parts, order.totalCents + tipCents),
  };
  if (JSON.stringify(booked) !== JSON.stringify(sold))
    throw new Error(`${order.orderNumber} is ${JSON.stringify(booked)}, and was ${JSON.stringify(sold)}.`);
}
