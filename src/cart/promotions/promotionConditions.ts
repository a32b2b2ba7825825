import { POS_CHANNEL, PROMO_FULFILLMENT_CHANNELS, type Promotion } from './promotion.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** 01:00 UTC on the last Sunday of a month that has 31 days. */
function clockChange(year: number, month: number): number {
  const lastDay = new Date(Date.UTC(year, month, 31, 1));
  return lastDay.getTime() - lastDay.getUTCDay() * DAY;
}

/** 2 in Swiss summer time, else 1. */
export function zurichOffsetHours(now: number): 1 | 2 {
  const year = new Date(now).getUTCFullYear();
  return now >= clockChange(year, 2) && now < clockChange(year, 9) ? 2 : 1;
}

/** Weekday (0 = Sunday) and "HH:MM" in Zurich. */
export function zurichDayTime(now: number): { day: number; hhmm: string } {
  const local = new Date(now + zurichOffsetHours(now) * HOUR);
  return { day: local.getUTCDay(), hhmm: local.toISOString().slice(11, 16) };
}

/** The last millisecond of the day "YYYY-MM-DD" in Zurich; null for an unreadable date. */
export function promoValidUntilEndOfDay(date: string): number | null {
  const noon = Date.parse(`${date}T12:00:00.000Z`);
  return Number.isNaN(noon) ? null : noon + 12 * HOUR - 1 - zurichOffsetHours(noon) * HOUR;
}

function lastInstant(validUntil: string): number {
  const day = validUntil.endsWith('T00:00:00.000Z') ? promoValidUntilEndOfDay(validUntil.slice(0, 10)) : null;
  return day ?? Date.parse(validUntil);
}

/** Whether validity, weekday and daily window hold. The weekday is that of the instant, after midnight too. */
export function promotionWindowMatches(promotion: Promotion, now: number): boolean {
  const { validFrom, validUntil, weekdays, startTime, endTime } = promotion;
  if (validFrom && now < Date.parse(validFrom)) return false;
  if (validUntil && now > lastInstant(validUntil)) return false;
  const daily = startTime && endTime && startTime !== endTime;
  if (!weekdays.length && !daily) return true;
  const { day, hhmm } = zurichDayTime(now);
  if (weekdays.length && !weekdays.includes(day)) return false;
  if (!daily) return true;
  return startTime < endTime ? hhmm >= startTime && hhmm < endTime : hhmm >= startTime || hhmm < endTime;
}

export const promotionChannelsHavePos = ({ channels }: Promotion): boolean =>
  channels === null || channels.includes(POS_CHANNEL);

/** The fulfilment types to which the promotion is limited; none = it holds for all. */
export const promotionFulfillmentTypes = ({ channels }: Promotion): string[] =>
  (channels ?? []).filter((channel) => PROMO_FULFILLMENT_CHANNELS.includes(channel));

export function promotionFulfillmentAllows(promotion: Promotion, fulfillmentType: string | null | undefined): boolean {
  const types = promotionFulfillmentTypes(promotion);
  return !types.length || types.includes((fulfillmentType ?? '').toUpperCase());
}

export const promotionMinOrderMet = ({ minOrderCents }: Promotion, orderGrossCents: number): boolean =>
  orderGrossCents >= minOrderCents;

/** Whether it holds at the register at this time, whatever the cart. */
export const promotionRuns = (promotion: Promotion, now: number): boolean =>
  promotionChannelsHavePos(promotion) && promotionWindowMatches(promotion, now);

/** Whether it may be booked at the register now. */
export const promotionBookableAtTill = (
  promotion: Promotion | null | undefined,
  cart: { fulfillmentType: string | null | undefined; now: number; orderGrossCents: number },
): boolean =>
  !!promotion &&
  promotionRuns(promotion, cart.now) &&
  promotionFulfillmentAllows(promotion, cart.fulfillmentType) &&
  promotionMinOrderMet(promotion, cart.orderGrossCents);
