import { useLanguageStore } from '../i18n/languageStore.ts';
import { after, now } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { showAlert } from '../platform/notices.ts';
import { hasKitchenPrinter } from '../printing/kitchen/kitchenPrinters.ts';
import { type KitchenRun, kitchenRun } from '../printing/kitchen/kitchenRun.ts';
import { printOrderedElsewhere } from '../printing/kitchen/lackingLines.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { getPrintedSnapshot } from '../printing/kitchen/printedLines.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { markTicketHandledLocally, noteRemoteChange, releaseOrder, tryClaimOrder } from '../printing/printMemories.ts';
import { getAutoPrintChannelEnabled } from '../printing/printSwitches.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { useAuthStore } from '../session/authStore.ts';
import { ownSaveEndsIn } from '../tickets/localTicketSaves.ts';
import { isCancelled } from './autoPrint.ts';

const LOAD_AGAIN_MS = 15000;

/** Tickets that are looked at once more in a while. */
const later = new Set<string>();

function lookLater(orderId: string, ms: number): void {
  if (later.has(orderId)) return;
  later.add(orderId);
  after(ms, () => {
    later.delete(orderId);
    if (useAuthStore.getState().isLoggedIn) void maybeAutoPrintRemoteTicketDelta(orderId);
  });
}

/** Answers whether anything was printed. */
async function printDelta(run: KitchenRun): Promise<boolean> {
  // Whoever has printed the ticket so far prints what is new of it.
  if (!(await getPrintedSnapshot(run)) || !hasKitchenPrinter(usePrinterStore.getState().printers)) return false;
  if (!(await getAutoPrintChannelEnabled('quindle'))) return false;
  const readAt = now();
  let order: OrderRecord | null;
  try {
    order = await loadKitchenOrder(run);
  } catch (error) {
    console.warn('[autoPrint] remote delta: order load failed:', messageOf(error));
    lookLater(run, LOAD_AGAIN_MS);
    return false;
  }
  if (!order || isCancelled(order)) return false;
  return printOrderedElsewhere({ ...order, run }, readAt);
}

/** Prints what another device added to a ticket that this register prints for, or what its payment sets free. Never fails. */
export async function maybeAutoPrintRemoteTicketDelta(orderId: string): Promise<void> {
  if (!orderId) return;
  // The change may be this register's own. But a handheld may have added something right after it.
  const ownSaveMs = ownSaveEndsIn(orderId);
  if (ownSaveMs > 0) return lookLater(orderId, ownSaveMs);
  if (!tryClaimOrder(orderId)) return noteRemoteChange(orderId);
  let hasPrinted = false;
  try {
    hasPrinted = await kitchenRun(orderId, printDelta);
  } catch (error) {
    console.warn('[autoPrint] remote ticket delta failed:', messageOf(error));
    showAlert(useLanguageStore.getState().t('print_failed'), messageOf(error));
  } finally {
    if (hasPrinted) markTicketHandledLocally(orderId);
    releaseOrder(orderId);
  }
}
