import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { KitchenPrintResult } from '../orderPrintJobs.ts';
import type { PrinterConfig } from '../printerStore.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import type { InRun, KitchenRun } from './kitchenRun.ts';
import type { LineCounts, Lines } from './printedUnits.ts';

/** Which courses of a ticket the kitchen was told to prepare, and which still wait. */
export interface CourseState {
  fired: number[];
  held: number[];
}

/** Why staff read that something did not come out, and how to try again. */
export interface CoursePrintFailure {
  orderId: string;
  /** How staff know the order. */
  label: string;
  course: number | null;
  printers: string[];
  /** The order could not be read: nothing was printed. */
  isUnread?: boolean;
  retry: () => void;
  /** Staff leave it at that. */
  close?: () => void;
}

export interface CoursePrintDependencies {
  isSplitActive: () => boolean;
  getPrinters: () => PrinterConfig[];
  isQuindleChannelEnabled: () => Promise<boolean>;
  getDeviceId: () => Promise<string>;
  loadOrder: (orderId: string) => Promise<OrderRecord | null>;
  /** Null when nobody knows. */
  loadCourseState: (ticketNumber: string) => Promise<CourseState | null>;
  loadOpenTickets: () => Promise<OrderRecord[]>;
  tracker: {
    hasAny: () => Promise<boolean>;
    getSnapshot: (orderId: string) => Promise<LineCounts | null>;
    /** `ownKey` is that of the note that the print is to settle. */
    getLacking: (orderId: string, lines: Lines, ownKey?: string) => Promise<OrderLine[]>;
    markExcept: (run: KitchenRun, lines: Lines, excepted: Lines, readAt?: number) => Promise<unknown>;
    markSubset: (run: KitchenRun, printed: Lines, cap: Lines) => Promise<unknown>;
  };
  printBons: (order: InRun<KitchenOrder>, businessName: string, printerIds: string[]) => Promise<KitchenPrintResult>;
  restaurantName: () => string;
  alertPrintFailed: (failure: CoursePrintFailure) => void;
  tryClaimOrder: (orderId: string) => boolean;
  releaseOrder: (orderId: string) => void;
  log: (text: string) => void;
  now: () => number;
  sleep: (ms: number) => Promise<void>;
}
