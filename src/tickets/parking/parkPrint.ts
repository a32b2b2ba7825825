import { showAlert } from '../../platform/notices.ts';
import { businessName, firedCoursesFor, isCoursePrintEffective } from '../../printing/kitchen/coursePrint.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { printLacking } from '../../printing/kitchen/lackingLines.ts';
import type { LoadedTicket } from '../../printing/kitchen/loadedTicket.ts';
import { unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { printOrderToAllPrinters } from '../../printing/orderPrintJobs.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { receiptFailure, tellPrintFailure } from '../../printing/printerTrouble.ts';
import { getParkReceiptEnabled } from '../../printing/printSwitches.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { aggregate, goodsOfKey, lineKey } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useAuthStore } from '../../session/authStore.ts';

export interface ParkedTicket {
  saved: OrderRecord;
  /** Under which the lines are noted that the save brought. */
  saveKey: string;
  /** What the ticket was before; null for a new one. */
  loaded: LoadedTicket | null;
  /** What staff had before them, when they saved it. */
  before?: LoadedTicket | undefined;
  /** The lines as they were saved here. */
  sent?: readonly OrderLine[] | undefined;
  /** When it was saved. */
  readAt: number;
}

const goodsOf = (line: OrderLine): string => goodsOfKey(lineKey(line));

/**
 * The ticket without what a save has brought: the rest was on it before, or came from others meanwhile, who have printed it. On a
 * dish that was changed here others may have changed something too: as it is now, nobody has printed it.
 */
export function ticketWithout(
  lines: readonly OrderLine[],
  saved: OrderRecord,
  before: Partial<LoadedTicket> | undefined,
): LoadedTicket {
  const rest = unprintedAgainst(aggregate(lines), saved.items);
  const changedGoods = unprintedAgainst(aggregate(saved.items), lines).map(goodsOf);
  const news = unprintedAgainst(aggregate(before?.items), rest).filter((line) => changedGoods.includes(goodsOf(line)));
  return { ...saved, items: unprintedAgainst(aggregate(news), rest) };
}

/** Which courses of the ticket the kitchen was told to prepare; null when nobody knows. Nobody calls those of a new one. */
export async function firedCoursesOfPark({
  saved,
  loaded,
}: Pick<ParkedTicket, 'saved' | 'loaded'>): Promise<readonly number[] | null> {
  return loaded && isCoursePrintEffective(saved.items) ? firedCoursesFor(saved, saved.items) : [];
}

/** The guest of a new ticket gets a receipt where the shop wants one. */
async function printReceipt(ticket: OrderRecord): Promise<void> {
  if (!(await getParkReceiptEnabled())) return;
  const { printers, selectedPrinter } = usePrinterStore.getState();
  const { user } = useAuthStore.getState();
  const request = {
    businessName: businessName(),
    receiptSettings: await lastReceiptSettings(),
    staffName: user?.name ?? null,
    address: user?.location?.address ?? '',
    phone: user?.location?.phone ?? '',
  };
  if (printers.length) {
    const { failed } = await printOrderToAllPrinters(ticket, { ...request, skipKitchen: true });
    if (failed.length) showAlert(...receiptFailure(failed, () => void printReceipt(ticket).catch(tellPrintFailure)));
  } else if (selectedPrinter) await PrinterManager.printReceipt(selectedPrinter, ticket, request);
}

/** Prints what was parked. Never fails. */
export async function printParkedTicket(
  { saved, saveKey, loaded, before, sent, readAt }: ParkedTicket,
  fired: readonly number[] | null,
): Promise<void> {
  try {
    const staffName = saved.staffName || useAuthStore.getState().user?.name || null;
    const news = { by: 'park', loaded, before, sent, fired, dueKey: saveKey, readAt } as const;
    const printBons = () => kitchenRun(saved.id, (run) => printLacking({ ...saved, run, staffName }, news));
    // The guest does not wait for the kitchen's printer.
    await Promise.all([usePrinterStore.getState().printers.length && printBons(), !loaded && printReceipt(saved)]);
  } catch (error) {
    tellPrintFailure(error);
  }
}
