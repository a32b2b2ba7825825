import { useLanguageStore } from '../../i18n/languageStore.ts';
import { askAnybody } from '../../platform/notices.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { type KitchenPrintResult, printKitchenBonsOnly } from '../orderPrintJobs.ts';
import { usePrinterStore } from '../printerStore.ts';
import { splitByPrintResult } from './courseRules.ts';
import { closeDue, dueOf, letGoOfDue, noteOutcome, notePrint } from './dueLines.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { createKitchenFailureReporter } from './kitchenFailureReporter.ts';
import { recordOf } from './kitchenRecords.ts';
import { type InRun, kitchenRun } from './kitchenRun.ts';
import { loadKitchenOrder } from './loadKitchenOrder.ts';
import { markSubsetPrinted } from './printedLines.ts';
import { linesWithin } from './printedUnits.ts';

export interface KitchenPrint {
  /** With the lines to print, and why. */
  order: InRun<KitchenOrder>;
  businessName: string;
  /** Under which the lines are noted as due. */
  dueKey: string;
  /** Notes what the kitchen has got now. */
  record?: (printed: OrderLine[]) => Promise<unknown>;
  /** Tells staff which printers failed. */
  report?: typeof reportFailedBons;
}

/** What staff can do about a bon that did not print. */
export interface FailureAnswers {
  reprint: (printerIds: string[]) => Promise<KitchenPrintResult>;
  close: () => void;
}

const NOTHING: KitchenPrintResult = { printed: [], failed: [], failedPrinterIds: [] };

export function reportFailedBons(
  order: KitchenOrder,
  businessName: string,
  result: KitchenPrintResult,
  { reprint, close }: FailureAnswers,
  message?: string,
): void {
  const report = createKitchenFailureReporter({
    alert: (title, text, buttons) =>
      askAnybody(
        title,
        text,
        buttons?.map((button) => (button.kind === 'cancel' ? { ...button, onPress: close } : button)),
      ),
    t: useLanguageStore.getState().t,
    reprint: (_order, _businessName, printerIds) => reprint(printerIds),
    ...(message && { message }),
  });
  report(order, businessName, result);
}

/**
 * Prints lines for the kitchen. What a printer owes stays due until it is out or staff have closed the alert about it; the
 * alert prints it again on the printers that failed.
 */
export async function printForKitchen({
  order,
  businessName,
  dueKey,
  record = async () => {},
  report = reportFailedBons,
}: KitchenPrint): Promise<KitchenPrintResult> {
  const { run } = order;
  const noteOf = async () => (await dueOf(run)).find(({ key }) => key === dueKey);
  const print = async (bon: InRun<KitchenOrder>, note: typeof record, printerIds?: string[]) => {
    const result = bon.items?.length ? await printKitchenBonsOnly(bon, businessName, printerIds) : NOTHING;
    const { ok: printed, failed } = splitByPrintResult(
      bon.items,
      usePrinterStore.getState().printers,
      result.failedPrinterIds,
    );
    // In one step on the disk: what failed is due, and all else the kitchen has got.
    await Promise.all([noteOutcome(run, dueKey, { printed, failed }), note(printed)]);
    return result;
  };
  /** What has left the order since, or has come out, is not due any more. */
  const reprint = (printerIds: string[]) =>
    kitchenRun(run, async (again) => {
      const note = await noteOf();
      if (!note) return NOTHING;
      // A sale that waits for the service has no other copy.
      const { items } = (await loadKitchenOrder(run).catch(() => null)) ?? {};
      const due = linesWithin(aggregate(items ?? note.lines), note.lines);
      // Of a sale that was no ticket nothing else is on record.
      const add = async (printed: OrderLine[]) => recordOf(run).printed && markSubsetPrinted(again, printed, items);
      if (due.length) return print({ ...order, run: again, items: due }, add, printerIds);
      // Guests may have taken them to another table: the news of it finds them here.
      letGoOfDue(run, dueKey);
      return NOTHING;
    });
  await notePrint(run, dueKey, order.items ?? []);
  const result = await print(order, record);
  report(order, businessName, result, { reprint, close: () => void closeDue(run, dueKey, 'told') });
  return result;
}
