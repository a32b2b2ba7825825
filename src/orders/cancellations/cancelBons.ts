import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { sideBySide } from '../../printing/sideBySide.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { type CustomerCancelEntry, noticeView } from './cancelNotice.ts';
import { bonOrderNumber, newerOrder } from './cancelRules.ts';

/*
 * Each printer that printed a cancelled order here gets a bon that calls it off.
 */

export interface CancelPrinter {
  id: string;
  name: string;
  categoryIds: readonly string[];
}

export interface CancelBonJob {
  printerId: string;
  printerName: string;
  items: OrderLine[];
}

export interface CancelBonSteps {
  kitchenPrintedHere: (orderId: string) => Promise<boolean>;
  receiptPrintedHere: (orderId: string) => Promise<boolean>;
  /** Completes once no automatic print of the order runs, or after a while. */
  waitForAutoPrint: (orderId: string) => Promise<void>;
  /** The order as the service has it now. */
  loadOrder: (orderId: string) => Promise<OrderRecord | null>;
  /** False when the notice is gone. */
  updateNotice: (orderId: string, patch: Partial<CustomerCancelEntry>) => boolean;
  printers: () => CancelPrinter[];
  receiptPrinter: () => CancelPrinter | null;
  /** Rejects when the printer did not take it. */
  printCancelBon: (printerId: string, order: OrderRecord, items: OrderLine[]) => Promise<void>;
  /** Tells of bons that failed after somebody had acknowledged the notice. */
  alertPrintFailed: (failure: { orderId: string; number: string; printers: string[] }) => void;
  log: (message: string, details?: unknown) => void;
}

const categoryOf = (item: OrderLine): string =>
  String(item.categoryId || fieldsOf(fieldsOf(item).product).categoryId || '');

interface PrintedOrder {
  kitchenPrinted: boolean;
  receiptPrinted: boolean;
  printers: readonly CancelPrinter[];
  receiptPrinter: CancelPrinter | null;
  items: OrderLine[];
}

/** One job for each printer that has printed the order. */
export function planCancelBons(printed: PrintedOrder): CancelBonJob[] {
  const { kitchenPrinted, receiptPrinted, printers, receiptPrinter, items } = printed;
  const hasCategories = items.some(categoryOf);
  const linesFor = ({ categoryIds }: CancelPrinter) =>
    hasCategories ? items.filter((item) => categoryIds.includes(categoryOf(item))) : items;
  const jobFor = ({ id, name }: CancelPrinter, lines: OrderLine[]) => ({
    printerId: id,
    printerName: name,
    items: lines,
  });
  const kitchen = kitchenPrinted ? printers.filter(({ categoryIds }) => categoryIds.length) : [];
  const jobs = kitchen.map((printer) => jobFor(printer, linesFor(printer))).filter((job) => job.items.length);
  if (!receiptPrinted || !receiptPrinter) return jobs;
  // The receipt had all lines on it.
  const whole = jobFor(receiptPrinter, items);
  const at = jobs.findIndex(({ printerId }) => printerId === receiptPrinter.id);
  return at < 0 ? [...jobs, whole] : jobs.with(at, whole);
}

/** The bons of cancelled orders, and those of them that can be tried again. */
export function createCancelBons(steps: CancelBonSteps) {
  const failedJobs = new Map<string, { order: OrderRecord; number: string; jobs: CancelBonJob[] }>();

  /** The notice tells it; when somebody has closed that, an alert does. */
  function fail(orderId: string, number: string, patch: Partial<CustomerCancelEntry>, printers: string[] = []): void {
    if (!steps.updateNotice(orderId, { ...patch, print: 'failed' }))
      steps.alertPrintFailed({ orderId, number, printers });
  }

  async function runJobs(orderId: string, number: string, order: OrderRecord, jobs: CancelBonJob[]): Promise<void> {
    steps.updateNotice(orderId, { print: 'printing' });
    const isPrinted = async ({ printerId, printerName, items }: CancelBonJob) => {
      try {
        await steps.printCancelBon(printerId, order, items);
        return true;
      } catch (error) {
        steps.log('Storno-Bon gescheitert', { orderId, printer: printerName, error: messageOf(error) });
        return false;
      }
    };
    const outcomes = await sideBySide(jobs, ({ printerId }) => printerId, isPrinted);
    const printedPrinters = jobs.flatMap(({ printerName }, at) => (outcomes[at] ? printerName : []));
    const failed = jobs.filter((_, at) => !outcomes[at]);
    const failedPrinters = failed.map(({ printerName }) => printerName);
    if (failed.length) {
      failedJobs.set(orderId, { order, number, jobs: failed });
      fail(orderId, number, { printedPrinters, failedPrinters }, failedPrinters);
    } else {
      failedJobs.delete(orderId);
      steps.updateNotice(orderId, { print: 'printed', printedPrinters, failedPrinters });
    }
  }

  async function reload(order: OrderRecord): Promise<OrderRecord> {
    const { id: orderId } = order;
    try {
      const loaded = await steps.loadOrder(orderId);
      if (loaded?.id !== orderId) return order;
      const merged = newerOrder(order, loaded) ?? order;
      if (loaded.items?.length) steps.updateNotice(orderId, { view: noticeView(merged) });
      return merged;
    } catch (error) {
      steps.log('Bestellung nicht nachladbar — Storno-Bon mit dem vorhandenen Stand', {
        orderId,
        error: messageOf(error),
      });
      return order;
    }
  }

  async function printBons(order: OrderRecord): Promise<void> {
    const { id: orderId } = order;
    await steps.waitForAutoPrint(orderId);
    const [kitchenPrinted, receiptPrinted] = await Promise.all([
      steps.kitchenPrintedHere(orderId),
      steps.receiptPrintedHere(orderId),
    ]);
    const isPrinted = kitchenPrinted || receiptPrinted;
    const current = isPrinted || !order.items?.length ? await reload(order) : order;
    if (!isPrinted) {
      steps.updateNotice(orderId, { print: 'none' });
      return;
    }
    const [printers, receiptPrinter] = [steps.printers(), steps.receiptPrinter()];
    const items = current.items ?? [];
    const jobs = planCancelBons({ kitchenPrinted, receiptPrinted, printers, receiptPrinter, items });
    const number = bonOrderNumber(current);
    if (jobs.length) return runJobs(orderId, number, current, jobs);
    steps.log('Storno-Bon: kein passender Drucker mehr eingerichtet', { orderId });
    fail(orderId, number, { failedPrinters: [] });
  }

  return {
    /** Never fails. */
    print: async (order: OrderRecord): Promise<void> => {
      const number = bonOrderNumber(order);
      try {
        await printBons(order);
      } catch (error) {
        steps.log('Storno-Bon: Ablauf gescheitert', { orderId: order.id, error: messageOf(error) });
        fail(order.id, number, { failedPrinters: [] });
      }
    },
    /** Tries the failed ones again. Never fails. */
    retry: async (orderId: string): Promise<void> => {
      const held = failedJobs.get(orderId);
      if (!held) return;
      const { order, number, jobs } = held;
      try {
        await runJobs(orderId, number, order, jobs);
      } catch (error) {
        steps.log('Storno-Bon: Nachdruck gescheitert', { orderId, error: messageOf(error) });
        const names = jobs.map(({ printerName }) => printerName);
        fail(orderId, number, {}, names);
      }
    },
    hasFailed: (orderId: string): boolean => failedJobs.has(orderId),
    reset: () => failedJobs.clear(),
  };
}
