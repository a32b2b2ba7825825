import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { askAnybody } from '../../platform/notices.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { uuid } from '../../platform/uuid.ts';
import { orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { printerLabel, usePrinterStore } from '../printerStore.ts';
import { printKitchenBon } from './kitchenBon.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';

/*
 * Bons that a printer has got, but not answered for. Only staff can see whether they are there, and nothing prints them again
 * unasked. The question outlives a power cut.
 */

interface UnansweredBon {
  key: string;
  printerId: string;
  order: KitchenOrder;
  businessName?: string | undefined;
}

const MOST_KEPT = 50;

const unanswered = storedList('unanswered_bons_v1', (value) =>
  isRecord(value) && typeof value.key === 'string' && isRecord(value.order)
    ? (value as unknown as UnansweredBon)
    : undefined,
);

/** In this run of the register. */
const asked = new Set<string>();

const forget = (key: string): Promise<boolean> => unanswered.change((bons) => bons.filter((bon) => bon.key !== key));

function ask(bon: UnansweredBon): void {
  const { key, printerId, order, businessName } = bon;
  const printer = usePrinterStore.getState().printers.find(({ id }) => id === printerId);
  // Without its printer there is nothing to look at, and nothing to print with.
  if (!printer) return void forget(key);
  asked.add(key);
  const printCopy = () =>
    printKitchenBon(printer, { ...order, reprintBon: true }, businessName).then(
      () => void forget(key),
      (error) => {
        console.warn('[Küchenbon] Nachdruck gescheitert:', messageOf(error));
        ask(bon);
      },
    );
  const { t } = useLanguageStore.getState();
  askAnybody(
    t('kitchen_print_unclear_title'),
    t('kitchen_print_unclear_msg', { ticket: orderDisplayNumber(order) || '—', printer: printerLabel(printer) }),
    [
      { label: t('yes'), kind: 'cancel', onPress: () => void forget(key) },
      { label: t('print_retry'), onPress: () => void printCopy() },
    ],
  );
}

export async function askAboutBon(bon: Omit<UnansweredBon, 'key'>): Promise<void> {
  const noted = { ...bon, key: uuid() };
  await unanswered.change((bons) => [...bons, noted].slice(-MOST_KEPT));
  ask(noted);
}

/** Asks once more what nobody had answered when the register ended. */
export async function askAgainAboutBons(): Promise<void> {
  await surely(unanswered.read);
  // They may still be loading.
  if (!usePrinterStore.getState().printers.length) return;
  for (const bon of unanswered.current()) if (!asked.has(bon.key)) ask(bon);
}
