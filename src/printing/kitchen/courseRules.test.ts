import { expect, test } from 'vitest';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { PrinterConfig } from '../printerStore.ts';
import {
  allItemsRouted,
  heldCoursesOf,
  itemsOfCourse,
  itemsOfCourses,
  planCourseBons,
  selectPrintableItems,
  splitByPrintResult,
} from './courseRules.ts';

const ofCourse = (course?: unknown, categoryId?: string) => ({ course, categoryId }) as OrderLine;
const [none, one, two, three] = [undefined, 1, 2, 3].map((course) => ofCourse(course)) as [
  OrderLine,
  OrderLine,
  OrderLine,
  OrderLine,
];

test.for<[held: number[], candidates: OrderLine[], fired: unknown[], order?: OrderLine[]]>([
  [[2, 3], [three, none, two, one], []],
  [[2], [one, two, three], [3]],
  [[2, 3], [two, three], [], [one, two, three]],
  [[3], [two, three], [], []],
  [[3], [two, three, none], ['x', 2.5, -1]],
  [[], [none], []],
])('courses %j wait', ([held, candidates, fired, order]) => {
  expect(heldCoursesOf(candidates, fired, order)).toEqual(held);
  expect(selectPrintableItems(candidates, fired, order)).toEqual(
    candidates.filter(({ course }) => !held.includes(Number(course))),
  );
});

test('each course has a bon of its own, and only whole courses are known', () => {
  expect(planCourseBons([three, none, one])).toEqual([
    { course: 1, items: [one, none] },
    { course: 3, items: [three] },
  ]);
  expect([planCourseBons([none]), planCourseBons([])]).toEqual([[{ course: null, items: [none] }], []]);
  const lines = [none, ofCourse('2'), ofCourse(2.7), ofCourse(-1), ofCourse('x')];
  expect([itemsOfCourse(lines, 2).length, itemsOfCourse(lines, 0), itemsOfCourse(lines, 1.5)]).toEqual([2, [], []]);
  expect(itemsOfCourses(lines, [])).toEqual([]);
});

test('a line is out when each of its printers has printed it', () => {
  const printers = [
    { id: 'a', categoryIds: ['hot'] },
    { id: 'b', categoryIds: ['hot', 'bar'] },
    { id: 'till' },
  ] as PrinterConfig[];
  const [hot, bar, other, unknown] = ['hot', 'bar', 'retail', undefined].map((category) => ofCourse(1, category));
  const lines = [hot, bar, other, unknown] as OrderLine[];
  expect(splitByPrintResult(lines, printers, ['a'])).toEqual({ ok: [bar, other, unknown], failed: [hot] });
  expect([[], [hot, bar], [hot, other]].map((some) => allItemsRouted(some as OrderLine[], printers))).toEqual([
    false,
    true,
    false,
  ]);
});
