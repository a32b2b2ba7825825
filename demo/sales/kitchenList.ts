// What the kitchen display shows, and the courses that the kitchen waits with until somebody calls for them.
import type { FastifyInstance } from 'fastify';
import { groups } from '../day/dayFigures.ts';
import { findProduct } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { Order, OrderLine } from './orderRecord.ts';
import { findOrder, linesIn, orderFor } from './orders.ts';

const isInKitchen = ({ status }: Order): boolean =>
  !['COMPLETED', 'CANCELLED', 'REJECTED', 'REFUNDED', 'PARTIALLY_REFUNDED'].includes(status);
const isToCook = ({ status }: Order): boolean => ['SUBMITTED', 'ACCEPTED', 'CONFIRMED', 'PREPARING'].includes(status);

/** All but the first course wait until they are called for. */
export function holdCourses({ habits }: Shop, order: Order): void {
  const courses = [...new Set(order.items.map(({ course }) => course ?? 0))].filter(Boolean).sort();
  const { heldCourses: waited, firedCourses } = order;
  const [first] = courses;
  if (habits.heldCourses === 'namesFirst' && first && !waited.includes(first) && !firedCourses.includes(first))
    order.firedCourses = [...firedCourses, first];
  order.heldCourses = courses.filter(
    (course) =>
      !order.firedCourses.includes(course) &&
      (course !== first || (habits.heldCourses !== 'dropped' && waited.includes(course))),
  );
}

/** What waits goes on waiting until it is called for, also when the course before it has left the bill. */
export function keepCoursesHeld(order: Order): void {
  const { firedCourses, items } = order;
  order.heldCourses = order.heldCourses.filter(
    (course) => !firedCourses.includes(course) && items.some((line) => line.course === course),
  );
}

/** The same dish of all orders is cooked at once; what one guest wants otherwise stands below it. */
function summaryOf(shop: Shop, language?: string) {
  const orders = shop.orders.filter(isToCook);
  const lines = orders.flatMap(({ items, heldCourses }) =>
    linesIn(shop, language, items).map((line) => ({ line, isHeld: heldCourses.includes(line.course ?? 0) })),
  );
  const pieces = (of: { quantity: number }[]) => of.reduce((total, { quantity }) => total + quantity, 0);
  const variantOf = ({ productId, variantId }: OrderLine) =>
    findProduct(shop, productId)?.variants.find(({ id }) => id === variantId)?.name ?? null;
  const dishes = groups(
    lines.flatMap(({ line, isHeld }) => (isHeld ? [] : line)),
    (line) => `${line.productName}|${variantOf(line) ?? ''}`,
  );
  const rows = dishes.flatMap(([, same]) => {
    const [first] = same;
    if (!first) return [];
    const variant = variantOf(first);
    const details = same.flatMap(({ quantity, optionsText, note }) => {
      const text = [optionsText === variant ? null : optionsText, note].filter(Boolean).join(', ');
      return text ? { quantity, text } : [];
    });
    return { productName: first.productName, variant, total: pieces(same), details };
  });
  return {
    orderCount: orders.length,
    totalQuantity: pieces(rows.map(({ total }) => ({ quantity: total }))),
    heldQuantity: pieces(lines.flatMap(({ line, isHeld }) => (isHeld ? line : []))),
    rows: rows.sort((one, other) => other.total - one.total),
  };
}

export function serveKitchenList(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { lang?: string } }>('/owner/orders/kds', ({ staff, query }) =>
    shop.orders.filter(isInKitchen).map((order) => orderFor(shop, staff, order, query.lang)),
  );
  app.get<{ Querystring: { lang?: string } }>('/owner/kds/summary', ({ query }) => summaryOf(shop, query.lang));

  app.post<{ Params: { id: string; course: string }; Body: { printedLocally?: boolean; deviceId?: string } }>(
    '/owner/kds/orders/:id/course/:course/fire',
    ({ params, body }) => {
      const order = findOrder(shop, params.id);
      const course = Number(params.course);
      if (!order.items.some((line) => line.course === course)) throw new Refusal(404, 'course_not_found');
      order.firedCourses = [...new Set([...order.firedCourses, course])].sort();
      keepCoursesHeld(order);
      order.updatedAt = new Date(shop.now()).toISOString();
      shop.events.emit('kds:changed', { ...body, reason: 'course_fired', orderId: order.id, course });
      return { firedCourses: order.firedCourses, heldCourses: order.heldCourses };
    },
  );
}
