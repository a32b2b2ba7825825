import { expect, test } from 'vitest';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { PrinterConfig } from '../printerStore.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import {
  planKitchenReprint,
  printReprintJobs,
  type ReprintChoice,
  type ReprintDependencies,
  reprintableItems,
  reprintChoices,
  runKitchenReprint,
} from './kitchenReprint.ts';

const printer = (id: string, ...categoryIds: string[]): PrinterConfig => ({
  id,
  type: 'network',
  name: id,
  address: '',
  categoryIds,
});
const kitchen = printer('Küche', 'food');
const bar = printer('Bar', 'drinks');

const line = (productName: string, categoryId: string, course?: number): OrderLine => ({
  productName,
  categoryId,
  quantity: 1,
  ...(course && { course }),
});
const meal = [line('Suppe', 'food', 1), line('Braten', 'food', 2), line('Cola', 'drinks'), line('Tasche', 'shop')];

test('what is left of a line is printed again', () => {
  const left = (quantity: unknown, refundedQuantity = 0) =>
    reprintableItems({ id: '1', items: [{ quantity, refundedQuantity } as OrderLine] }).map((item) => item.quantity);
  // A quantity of zero or one that is no number counts as 1. Fractions are rounded down, so 2.5
  // gives 2, while 0.5 gives 0 and the line drops out.
  expect([left(3, 1), left(2, 2), left(0), left('x'), left(2.5), left(0.5)]).toEqual([[2], [], [1], [1], [2], []]);
});

test('each printer that takes something of a bon gets the bon with all its lines', () => {
  const plan = (choice: ReprintChoice, lines = meal) => {
    const { jobs, unroutedCount } = planKitchenReprint(lines, choice, [kitchen, bar]);
    const bons = jobs.map(
      ({ printerId, course, items }) => `${printerId} ${course}: ${items.map((item) => item.productName).join()}`,
    );
    return [...bons, unroutedCount];
  };
  // Lines without a course go along with the first course, and Tasche is on the bon though no
  // printer takes its category.
  const first = '1: Suppe,Cola,Tasche';
  expect(reprintChoices(meal)).toEqual({ courses: [1, 2], hasWithoutCourse: true });
  expect(plan('all')).toEqual([`Küche ${first}`, `Bar ${first}`, 'Küche 2: Braten', 1]);
  expect(plan('2')).toEqual(['Küche 2: Braten', 0]);
  expect(plan('none')).toEqual(['Bar null: Cola,Tasche', 1]);
  // No line has course 3, so there is neither a bon nor an unrouted line.
  expect(plan(3)).toEqual([0]);
  // Without courses in the order the choice is ignored, and its one bon has no course.
  expect(plan(2, [line('Suppe', 'food')])).toEqual(['Küche null: Suppe', 0]);
});

test('a printer that fails can be tried again alone, with the order as it was then', async () => {
  const papers: KitchenOrder[] = [];
  let broken = true;
  const dependencies: ReprintDependencies = {
    printers: () => [kitchen, bar],
    loadOrder: async () => {
      throw new Error('no network');
    },
    printBon: async (printerId, order) => {
      // Only the kitchen's bon of course 1 fails; its bon of course 2 still prints.
      if (broken && printerId === 'Küche' && order.coursePrint?.course === 1) throw new Error('no paper');
      papers.push(order);
    },
    log: () => {},
  };
  const shown: OrderRecord = { id: '1', items: meal };
  const { outcome, order } = await runKitchenReprint(dependencies, shown, 'all');
  // Two bons came out, but Küche is not among the printed because one of its own failed.
  expect(outcome).toMatchObject({ printed: ['Bar'], failedPrinters: ['Küche'], bonCount: 2, usedLocalCopy: true });
  expect(papers.every(({ reprintBon }) => reprintBon)).toBe(true);

  broken = false;
  const again = await printReprintJobs(dependencies, order, outcome.failed, { usedLocalCopy: true, unroutedCount: 0 });
  // Two papers from the first run and the one repeated make three.
  expect([again.printed, again.failed, papers.length]).toEqual([['Küche'], [], 3]);

  const none = await runKitchenReprint({ ...dependencies, printers: () => [printer('Kasse')] }, shown, 'all');
  expect(none.outcome.status).toBe('no_printer');
});
