import type { Order } from '../../demo/sales/orderRecord.ts';
import type { Shop } from '../../demo/shop.ts';
import type { World } from '../register/world.ts';

/** What a colleague brings: it is no part of the sale. */
export const BEER = 'lagerbier';

export type Way = 'pay-cash' | 'pay-card';

/** A part of what a guest pays; without an amount, all that is left. */
export interface Part {
  way: Way;
  cents?: number | undefined;
}

/** What each way of paying brings in when the guest pays so; a last part in cash makes up what is missing. */
export function moneyOf(parts: Part[], dueCents: number): Record<Way, number> {
  const money = { 'pay-cash': 0, 'pay-card': 0 };
  let left = dueCents;
  for (const { way, cents = left } of [...parts, { way: 'pay-cash' as const }]) {
    const taken = Math.min(cents, left);
    money[way] += taken;
    left -= taken;
  }
  return money;
}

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
  /** Another register takes the money as well: before the guest pays here, or right when the booking is sent. */
  paysElsewhere: 'never' | 'before' | 'meanwhile';
  /** It has, so nothing that was taken here may be booked. */
  paidElsewhere?: true;
  /** What had gone wrong with requests before the guest paid. */
  troublesBefore?: number;
  /** The register has said that the service booked the sale, and each of its requests had an answer. */
  isConfirmed?: true;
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
  const paysElsewhere = chance(0.3) ? pick(['before' as const, 'meanwhile' as const]) : 'never';
  // Then both registers book just the same.
  const paysAtOnce = paysElsewhere === 'meanwhile';
  return {
    goods: several(world, 1, 4, () => pick(['espresso', 'weggli', 'ruchbrot', 'butterzopf', 'tee'])),
    tipCents: !paysAtOnce && chance(0.4) ? between(1, 60) * 10 : 0,
    parts: several(world, 0, paysAtOnce ? 0 : 3, () => ({
      way: pick(['pay-cash', 'pay-card']),
      cents: between(1, 120) * 5,
    })),
    ordered,
    isOnline: !!ordered && chance(0.3),
    getsBeer: chance(0.3),
    beers: 0,
    paysElsewhere,
    keys: new Set(),
  };
}

/** Throws unless the sale is in the books once, with what was sold and what was paid. */
export function checkBooked(shop: Shop, sale: Sale): void {
  const { keys, goods, ordered, isOnline, parts, tipCents } = sale;
  const [order, ...more] = bookedAs(shop, sale);
  if (!order || more.length) throw new Error(`${[...keys]} is ${order ? more.length + 1 : 0} times in the books.`);
  if (sale.paidElsewhere) {
    if (sale.isConfirmed || order.payments.length > 1) throw new Error(`Two registers have sold ${order.orderNumber}.`);
    return;
  }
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
