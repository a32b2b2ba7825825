import { goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { itemsOfCourses, planCourseBons } from './courseRules.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { isCoursePrintEffective } from './kitchenCourses.ts';
import type { KitchenNews } from './kitchenNews.ts';

/** One bon for all that is new, or one a course where the kitchen gets them one by one. `got` is what it has already. */
function orderedBons(order: KitchenOrder, ordered: OrderLine[], got: readonly OrderLine[], waits: readonly number[]) {
  if (!isCoursePrintEffective(order.items)) return [{ items: ordered, followUpBon: got.length > 0 }];
  const waitingItems = itemsOfCourses(order.items, waits);
  return planCourseBons(ordered).map(({ course, items }) => ({
    items,
    coursePrint: { course, waitingItems },
    followUpBon: got.some((line) => !course || courseOf(line) === course),
  }));
}

const goodsAndNote = (line: OrderLine): string => `${goodsOfKey(lineKey(line))}|${line.note ?? ''}`;

/** With what a colleague may have chosen for it meanwhile. */
const asListed = ({ items }: KitchenOrder, dish: OrderLine): OrderLine => {
  const listed = items?.find((line) => goodsAndNote(line) === goodsAndNote(dish));
  return listed ? { ...dish, optionsText: listed.optionsText ?? null } : dish;
};

/** The bons that tell one printer what is new. What is off comes first: nobody begins with it. */
export function bonsOf(
  order: KitchenOrder,
  { ordered, changed, cancelled }: KitchenNews,
  got: readonly OrderLine[],
  waits: readonly number[],
): KitchenOrder[] {
  const bons: Partial<KitchenOrder>[] = [
    { items: cancelled, cancelBon: 'staff' },
    { items: changed.map((dish) => asListed(order, dish)), changeBon: true },
    ...orderedBons(order, ordered, got, waits),
  ];
  return bons.filter(({ items }) => items?.length).map((bon) => ({ ...order, ...bon }));
}
