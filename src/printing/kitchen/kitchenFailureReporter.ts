import type { Translate } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { AlertButton } from '../../platform/notices.ts';
import type { KitchenPrintResult } from '../orderPrintJobs.ts';
import { withTroubles } from '../printerTrouble.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';

interface ReporterDependencies {
  alert: (title: string, text: string, buttons: AlertButton[]) => void;
  t: Translate;
  /** Prints the order's bons again on these printers. */
  reprint: (order: KitchenOrder, businessName: string, printerIds: string[]) => Promise<KitchenPrintResult>;
  /** Key of what staff read, with `ticket` and `printers`. */
  message?: string | undefined;
  /** Staff see to it themselves. */
  onClose?: () => void;
}

/**
 * Tells staff which printers did not print a bon, and offers to print it again on these, as often as they fail. The
 * report answers whether there was anything to tell.
 */
export function createKitchenFailureReporter({
  alert,
  t,
  reprint,
  message = 'kitchen_print_failed_pay_msg',
  onClose = () => {},
}: ReporterDependencies) {
  return function report(order: KitchenOrder, businessName: string, result?: Partial<KitchenPrintResult>): boolean {
    if (!result?.failed?.length) return false;
    const { failed } = result;
    const printerIds = (result.failedPrinterIds ?? []).filter(Boolean);
    const retry = async () => {
      try {
        report(order, businessName, await reprint(order, businessName, printerIds));
      } catch (error) {
        console.warn('[Küchenbon] Nachdruck gescheitert:', messageOf(error));
        report(order, businessName, { failed, failedPrinterIds: printerIds });
      }
    };
    const ticket = order.ticketNumber || order.referenceNumber || order.orderNumber || '—';
    const printers = failed.filter(Boolean).join(', ') || '—';
    alert(t('print_failed'), withTroubles(t(message, { ticket, printers }), failed), [
      { label: t('close'), kind: 'cancel', onPress: onClose },
      { label: t('print_retry'), onPress: () => void retry() },
    ]);
    return true;
  };
}
