import { aggregate, goodsOfKey, lineKey, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { itemsOfCourses, planCourseBons } from './courseRules.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { isCoursePrintEffective } from './kitchenCourses.ts';
import type { KitchenNews } from './kitchenNews.ts';

interface Wanted {
  got: readonly OrderLine[];
  after: readonly OrderLine[];
  /** The courses that the kitchen goes on waiting with. */
  waits: readonly number[];
}

/** One bon for all that is new, or one a course where the kitchen gets them one by one. */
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

interface NewsBon {
  bon: KitchenOrder;
  /** What the printer has got of the order once this is out. */
  got: OrderLine[];
}

/** The bons that tell one printer what is new, from what it has `got`. What is off comes first: nobody begins with it. */
export function bonsOf(order: KitchenOrder, news: KitchenNews, { got, after, waits }: Wanted): NewsBon[] {
  const { ordered, changed, cancelled } = news;
  const kept = linesBeyond(aggregate(ordered), after);
  const courses = orderedBons(order, ordered, got, waits);
  const bons: [Partial<KitchenOrder>, OrderLine[]][] = [
    [{ items: cancelled, cancelBon: 'staff' }, linesBeyond(aggregate(cancelled), got)],
    [{ items: changed.map((dish) => asListed(order, dish)), changeBon: true }, kept],
    ...courses.map((bon, at): [Partial<KitchenOrder>, OrderLine[]] => [
      bon,
      [...kept, ...courses.slice(0, at + 1).flatMap(({ items }) => items)],
    ]),
  ];
  return bons.flatMap(([bon, then]) => (bon.items?.length ? { bon: { ...order, ...bon }, got: then } : []));
}
