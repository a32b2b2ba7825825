import { useLanguageStore } from '../../i18n/languageStore.ts';
import { askAnybody } from '../../platform/notices.ts';
import { orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { type PrinterConfig, printerLabel } from '../printerStore.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';

/** A printer has the bon and gave no answer: only staff can see whether it is there. Nothing prints it again unasked. */
export function askAboutBon(printer: PrinterConfig, order: KitchenOrder, printAgain: () => void): void {
  const { t } = useLanguageStore.getState();
  askAnybody(
    t('kitchen_print_unclear_title'),
    t('kitchen_print_unclear_msg', { ticket: orderDisplayNumber(order) || '—', printer: printerLabel(printer) }),
    [
      { label: t('yes'), kind: 'cancel' },
      { label: t('print_retry'), onPress: printAgain },
    ],
  );
}
