import { Temporal } from 'temporal-polyfill';
import type { Shop } from '../shop.ts';
import { pricesOnSale } from './prices.ts';
import type { Product, Schedule } from './product.ts';

/** Whether a time lies in the schedule. Hours that end before they begin go on after midnight. */
export function isScheduled({ rules }: Schedule, at: number): boolean {
  const local = Temporal.Instant.fromEpochMilliseconds(at).toZonedDateTimeISO('Europe/Zurich');
  const time = local.toPlainTime().toString().slice(0, 5);
  const today = local.dayOfWeek % 7;
  const yesterday = (today + 6) % 7;
  return rules.some(({ day, from = '00:00', to = '24:00' }) => {
    if (from < to) return day === today && from <= time && time < to;
    return (day === today && from <= time) || (day === yesterday && time < to);
  });
}

function isOnSale({ isTemporarilyDisabled, disabledUntil, availabilitySchedule }: Product, at: number): boolean {
  const isPaused = isTemporarilyDisabled && (!disabledUntil || Date.parse(disabledUntil) > at);
  return !isPaused && (!availabilitySchedule || isScheduled(availabilitySchedule, at));
}

/** The catalogue as registers get it: what can be sold now, at its price of today, with its choices. */
export function menuOnSale(shop: Shop) {
  const at = shop.now();
  const groups = new Map(shop.optionGroups.map((group) => [group.id, group]));
  const soldProduct = ({ groupIds, ...product }: Product) => ({
    ...product,
    ...pricesOnSale(product),
    optionGroups: groupIds.flatMap((id, sortOrder) => {
      const optionGroup = groups.get(id);
      return optionGroup ? [{ sortOrder, optionGroup }] : [];
    }),
  });
  return shop.menu.map((category) => ({
    ...category,
    products: category.products.filter((product) => isOnSale(product, at)).map(soldProduct),
  }));
}
