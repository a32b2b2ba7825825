import { create } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { hasKitchenPrinter } from '../../printing/kitchen/kitchenPrinters.ts';
import {
  printReprintJobs,
  type ReprintChoice,
  type ReprintDependencies,
  type ReprintOutcome,
  runKitchenReprint,
} from '../../printing/kitchen/kitchenReprint.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { withTroubles } from '../../printing/printerTrouble.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { businessOnPaper } from '../../tickets/slips.ts';
import { orderLabelOf } from './kitchenColumns.ts';

/** Prints the kitchen's bons of an order once more, marked as copies. */

interface ReprintState {
  /** The order for which somebody chooses what to print. */
  target: OrderRecord | null;
  reprinting: boolean;
}

export const useReprintStore = create<ReprintState>(() => ({ target: null, reprinting: false }));

export const closeReprint = (): void => useReprintStore.setState({ target: null });

export function askWhatToReprint(order: OrderRecord): void {
  const { t } = useLanguageStore.getState();
  if (hasKitchenPrinter(usePrinterStore.getState().printers)) useReprintStore.setState({ target: order });
  else showAlert(t('kds_reprint_title'), t('kds_reprint_no_printer'));
}

const dependencies: ReprintDependencies = {
  printers: () => usePrinterStore.getState().printers,
  loadOrder: async (orderId) =>
    useOfflineQueueStore.getState().isOnline ? useOrdersStore.getState().fetchOrderFull(orderId) : null,
  printBon: async (printerId, order) => {
    const printer = usePrinterStore.getState().printers.find(({ id }) => id === printerId);
    if (!printer) throw new Error(useLanguageStore.getState().t('no_printer'));
    await PrinterManager.printKitchenBon(printer, order, businessOnPaper().name || 'Restaurant');
  },
  log: (message) => console.warn(`[Nachdruck] ${message}`),
};

/** One reprint at a time, from the tap on. */
async function alone(reprint: () => Promise<void>): Promise<void> {
  if (useReprintStore.getState().reprinting) return;
  useReprintStore.setState({ reprinting: true, target: null });
  try {
    await reprint();
  } catch (error) {
    showAlert(useLanguageStore.getState().t('print_failed'), messageOf(error));
  } finally {
    useReprintStore.setState({ reprinting: false });
  }
}

export const doReprint = (order: OrderRecord, choice: ReprintChoice): Promise<void> =>
  alone(async () => {
    const { outcome, order: printed } = await runKitchenReprint(dependencies, order, choice);
    reportReprint(orderLabelOf(order), printed, outcome);
  });

function reportReprint(orderNo: string, order: OrderRecord, outcome: ReprintOutcome): void {
  const { t } = useLanguageStore.getState();
  const { status, printed, failed, failedPrinters, usedLocalCopy, unroutedCount } = outcome;
  if (status !== 'done') {
    const key = status === 'nothing' ? 'kds_reprint_nothing' : 'kds_reprint_no_printer';
    showAlert(t('kds_reprint_title'), t(key, { orderNo }));
    return;
  }
  const notes = [
    unroutedCount > 0 && t('kds_reprint_unrouted', { count: unroutedCount }),
    usedLocalCopy && t('kds_reprint_local_copy'),
  ].filter((note) => note !== false);
  if (!failed.length) {
    const sent = t('kds_reprint_sent', { printers: printed.join(', ') });
    if (notes.length) showAlert(t('kds_reprint_title'), [sent, ...notes].join('\n\n'));
    else showToast(sent, { long: true });
    return;
  }
  const text = withTroubles(
    t('kds_reprint_failed', { orderNo, printers: failedPrinters.join(', ') || '—' }),
    failedPrinters,
  );
  const retry = () =>
    alone(async () => {
      const again = await printReprintJobs(dependencies, order, failed, { usedLocalCopy, unroutedCount: 0 });
      reportReprint(orderNo, order, again);
    });
  showAlert(t('print_failed'), [text, ...notes].join('\n\n'), [
    { label: t('close'), kind: 'cancel' },
    { label: t('print_retry'), onPress: () => void retry() },
  ]);
}
