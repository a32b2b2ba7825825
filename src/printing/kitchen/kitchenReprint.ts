import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { PrinterConfig } from '../printerStore.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';

/** "all", the lines without a course ("none"), or a course. */
export type ReprintChoice = 'all' | 'none' | number;

export interface ReprintDependencies {
  printers: () => PrinterConfig[];
  /** Nothing when the service cannot be asked. */
  loadOrder: (orderId: string) => Promise<OrderRecord | null>;
  printBon: (printerId: string, order: KitchenOrder) => Promise<void>;
  log: (message: string) => void;
}

/** One bon for one printer. */
export interface ReprintJob {
  printerId: string;
  printerName: string;
  course: number | null;
  split: boolean;
  items: OrderLine[];
}

export interface ReprintOutcome {
  status: 'no_printer' | 'nothing' | 'done';
  printed: string[];
  failed: ReprintJob[];
  failedPrinters: string[];
  bonCount: number;
  usedLocalCopy: boolean;
  unroutedCount: number;
}

const nothing: ReprintOutcome = {
  status: 'nothing',
  printed: [],
  failed: [],
  failedPrinters: [],
  bonCount: 0,
  usedLocalCopy: false,
  unroutedCount: 0,
};

export const reprintableItems = (order: OrderRecord): OrderLine[] => order.items ?? [];

export const reprintChoices = (lines: readonly OrderLine[]): { courses: number[]; hasWithoutCourse: boolean } => {
  const courses = [...new Set(lines.map(({ course }) => course || 0))].sort();
  return { courses: courses.filter(Boolean), hasWithoutCourse: courses.length > 1 && courses[0] === 0 };
};

/** Nothing is printed yet. */
export const runKitchenReprint = async (
  _dependencies: ReprintDependencies,
  order: OrderRecord,
  _choice: ReprintChoice,
): Promise<{ outcome: ReprintOutcome; order: OrderRecord }> => ({ outcome: nothing, order });

/** Nothing is printed yet. */
export const printReprintJobs = async (
  _dependencies: ReprintDependencies,
  _order: OrderRecord,
  _jobs: readonly ReprintJob[],
  known: Pick<ReprintOutcome, 'usedLocalCopy' | 'unroutedCount'>,
): Promise<ReprintOutcome> => ({ ...nothing, ...known });
