import { useLanguageStore } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showToast } from '../../platform/notices.ts';
import { openCashDrawer, rememberDrawerSetting, resolveDrawerSetting } from '../../printing/cashDrawer.ts';
import { PRINTER_FAILURE, PrinterTrouble } from '../../printing/printerTrouble.ts';
import { fetchReceiptSettings, lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { currentLocation } from '../../session/authStore.ts';

/** No paper waits longer for the drawer. */
const PRINT_WAIT_MS = 2500;

/** The drawer of one sale. */
export interface SaleDrawer {
  /** Right after the booking. */
  opened: boolean;
  /** That opening is over, whether or not it opened. */
  isReady: boolean;
  ready: Promise<void>;
  /** A receipt came out that was to open it. */
  leftToReceipt: boolean;
  /** Receipts that are being printed. */
  printing: Promise<unknown>;
  /** The location wants an open drawer with each sale, as far as the service said so since. */
  wanted: boolean;
}

/** Opens the drawer when the location wants that. It is remembered here, so that it also works without the service. */
async function openDrawerAfterSale(): Promise<boolean> {
  try {
    const settingOf = async () => (await lastReceiptSettings())?.openDrawerOnPrint;
    if (!(await resolveDrawerSetting(currentLocation(), settingOf))) return false;
    await openCashDrawer();
    return true;
  } catch (error) {
    console.warn('[POS] Kassenschublade nach dem Kassieren:', messageOf(error));
    const { t } = useLanguageStore.getState();
    // Nobody has asked for paper: without the first sentence, the sale itself would seem to have failed.
    const text =
      error instanceof PrinterTrouble ? `${t('drawer_still_closed')}\n${t(error.textKey)}` : t('drawer_open_failed');
    showToast(text, { error: true, subject: PRINTER_FAILURE });
    return false;
  }
}

export function openSaleDrawer(): SaleDrawer {
  const ready = openDrawerAfterSale().then((opened) => {
    Object.assign(drawer, { opened, isReady: true });
  });
  const drawer: SaleDrawer = {
    opened: false,
    isReady: false,
    ready,
    leftToReceipt: false,
    printing: Promise.resolve(),
    wanted: false,
  };
  return drawer;
}

export const waitForDrawerJob = ({ ready }: SaleDrawer): Promise<void> => Promise.race([ready, sleep(PRINT_WAIT_MS)]);

/** Asks the service again whether the location wants an open drawer, for the end of this sale and for the next ones. */
export async function refreshDrawerSetting(drawer: SaleDrawer): Promise<void> {
  const settings = await fetchReceiptSettings();
  if (!settings) return;
  drawer.wanted = settings.openDrawerOnPrint === true;
  rememberDrawerSetting(currentLocation(), drawer.wanted);
}

/** At the end of the sale: opens a drawer that is wanted open and that neither the booking nor a receipt has opened. */
export async function openDrawerAtLast(drawer: SaleDrawer): Promise<void> {
  if (!drawer.wanted) return;
  await Promise.all([drawer.ready, drawer.printing]);
  if (drawer.opened || drawer.leftToReceipt) return;
  await openCashDrawer().catch((error) => console.warn('Cash drawer open failed:', error.message));
}
