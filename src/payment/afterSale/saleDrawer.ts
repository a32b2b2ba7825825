import { useLanguageStore } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showToast } from '../../platform/notices.ts';
import { openCashDrawer, rememberDrawerSetting, resolveDrawerSetting } from '../../printing/cashDrawer.ts';
import { fetchReceiptSettings, lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** No paper waits longer for the drawer. */
const PRINT_WAIT_MS = 2500;

/** The drawer of one sale. */
export interface SaleDrawer {
  opened: boolean;
  /** The opening right after the booking is over, whether or not it opened. */
  ready: Promise<void>;
  /** The location wants an open drawer with each sale, as far as the service said so since. */
  wanted: boolean;
}

function currentLocation(): string | null {
  const { posLocationId, user } = useAuthStore.getState();
  return posLocationId ?? user?.locationId ?? null;
}

/** Opens the drawer when the location wants that. It is remembered here, so that it also works without the service. */
async function openAfterSale(): Promise<boolean> {
  try {
    const settingOf = async () => (await lastReceiptSettings())?.openDrawerOnPrint;
    if (!(await resolveDrawerSetting(currentLocation(), settingOf))) return false;
    await openCashDrawer();
    return true;
  } catch (error) {
    console.warn('[POS] Kassenschublade nach dem Kassieren:', messageOf(error));
    showToast(useLanguageStore.getState().t('drawer_open_failed'), { error: true });
    return false;
  }
}

export function openSaleDrawer(): SaleDrawer {
  const drawer: SaleDrawer = { opened: false, wanted: false, ready: Promise.resolve() };
  drawer.ready = openAfterSale().then((opened) => {
    drawer.opened = opened;
  });
  return drawer;
}

export const waitForDrawer = ({ ready }: SaleDrawer): Promise<void> => Promise.race([ready, sleep(PRINT_WAIT_MS)]);

/** Asks the service again whether the location wants an open drawer, for the end of this sale and for the next ones. */
export async function refreshDrawerSetting(drawer: SaleDrawer): Promise<void> {
  const settings = await fetchReceiptSettings();
  if (!settings) return;
  drawer.wanted = settings.openDrawerOnPrint === true;
  rememberDrawerSetting(currentLocation(), drawer.wanted);
}

/** The guest wanted no receipt, which would have opened the drawer. */
export async function openDrawerInPlaceOfReceipt(drawer: SaleDrawer): Promise<void> {
  await drawer.ready;
  if (drawer.opened) return;
  await openCashDrawer().catch((error) => console.warn('Cash drawer open failed:', error.message));
}
