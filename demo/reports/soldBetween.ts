import { Temporal } from 'temporal-polyfill';
import { salesOf } from '../day/dayFigures.ts';
import { location } from '../location.ts';
import type { Shop } from '../shop.ts';
import { type DatedSale, earlierDays } from './earlierDays.ts';

const MONTHS_BEFORE = 13;

/** What the shop's clock showed then. */
export const clockAt = (time: number | string): Temporal.PlainDateTime =>
  Temporal.Instant.fromEpochMilliseconds(Number(new Date(time)))
    .toZonedDateTimeISO('Europe/Zurich')
    .toPlainDateTime();

const minuteOf = (time: Temporal.PlainDateTime): string => time.toString({ smallestUnit: 'minute' });

/** From the beginning to right before the end. */
export interface Span {
  from: Temporal.PlainDateTime;
  until: Temporal.PlainDateTime;
}

/** The day on which the shop's own books begin. */
export const firstDay = (shop: Shop): Temporal.PlainDate => clockAt(shop.cashBook[0]?.at ?? shop.now()).toPlainDate();

/** The days of a span of which the shop knows anything, up to today. */
export function daysOf(shop: Shop, { from, until }: Span): string[] {
  const oldest = firstDay(shop).subtract({ months: MONTHS_BEFORE });
  const today = clockAt(shop.now()).toPlainDate();
  const days: string[] = [];
  let day = from.toPlainDate();
  if (Temporal.PlainDate.compare(day, oldest) < 0) day = oldest;
  for (; Temporal.PlainDate.compare(day, today) <= 0; day = day.add({ days: 1 })) {
    if (Temporal.PlainDateTime.compare(day.toPlainDateTime(), until) >= 0) break;
    days.push(day.toString());
  }
  return days;
}

/** The sales of the shop's own books. */
function bookedSales(shop: Shop): DatedSale[] {
  const boughtBefore = ({ customerPhone, createdAt }: DatedSale['order']) =>
    shop.orders.some((order) => order.customerPhone === customerPhone && order.createdAt < createdAt);
  return salesOf(shop, () => true).map((sale) => ({
    ...sale,
    when: minuteOf(clockAt(sale.createdAt)),
    ...(sale.order.customerPhone && {
      customer: sale.order.customerPhone,
      isNewCustomer: !boughtBefore(sale.order),
    }),
  }));
}

/** What some branches have sold in a span of time: what is booked, and the months before that. */
export function soldBetween(shop: Shop, branchIds: string[], span: Span): DatedSale[] {
  const [from, until, now] = [span.from, span.until, clockAt(shop.now())].map(minuteOf) as [string, string, string];
  const soldOn = earlierDays(shop);
  const booksBegin = firstDay(shop).toString();
  const days = daysOf(shop, span);
  return branchIds
    .flatMap((id) => {
      // The other branch has a register of its own, whose books nobody sees here.
      const isHere = id === location.id;
      const earlier = days.filter((day) => !isHere || day < booksBegin).flatMap((day) => soldOn(id, day));
      return isHere ? [...earlier, ...bookedSales(shop)] : earlier.filter(({ when }) => when <= now);
    })
    .filter(({ when }) => when >= from && when < until);
}
