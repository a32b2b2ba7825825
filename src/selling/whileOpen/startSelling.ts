import { useCartStore } from '../../cart/cartStore.ts';
import { CustomerDisplay } from '../../customerDisplay/customerDisplay.ts';
import { followCustomerDisplay } from '../../customerDisplay/followCustomerDisplay.ts';
import { amountOf } from '../../money.ts';
import { useAfterSaleStore } from '../../payment/afterSale/afterSaleStore.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { fetchReceiptSettings } from '../../printing/receiptSettings.ts';
import { api } from '../../service/api.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { unlockForStaff } from '../../session/registerLock.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { useShiftStore } from '../../shifts/shiftStore.ts';
import { refreshTaxRates } from '../../shop/taxRateList.ts';
import { isResting } from '../isResting.ts';
import { announceSaleDialogs } from '../saleDialogs.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { keepMenuFresh } from './freshMenu.ts';
import { warnOfUnbookedCash } from './recyclerAlert.ts';

const STATUS_POLL_MS = 3000;

/** What runs while the selling screen is open; the answer ends it. */
export function startSelling(): Stop {
  const { setPromotionsFrozen } = useCartStore.getState();
  const stops = [openSelling(), announceSaleDialogs(), announceReopening(), followCustomerDisplay()];
  setPromotionsFrozen(false);
  void warnOfUnbookedCash();
  refreshTaxRates().catch(() => {});
  return () => {
    for (const stop of stops) stop();
    setPromotionsFrozen(false);
  };
}

/** What the screen asks for when it opens, and again in another language. None waits for another. */
export function loadSelling(): Stop {
  const pollStatus = () => void followStatus().catch(() => {});
  const stopRefreshing = keepMenuFresh();
  pollStatus();
  void loadViewMode();
  void useOrdersStore.getState().fetchPosOrders();
  void useShiftStore.getState().loadCurrent();
  void loadLoyalty();
  void loadInactivityLock();
  void showCustomerDisplay();
  const stopPolling = every(STATUS_POLL_MS, pollStatus);
  return () => {
    stopRefreshing();
    stopPolling();
  };
}

/** Locked by another register, the service would tell staff of every card sale that it came while the register was locked. */
async function followStatus(): Promise<void> {
  const { locked } = await useRegisterStatusStore.getState().check();
  if (locked && !isResting()) await unlockForStaff();
}

/** While the register waits to be opened after a day close, no shift may start by itself. */
function announceReopening(): Stop {
  const { setOpenScreenVisible } = useRegisterStatusStore.getState();
  const announce = () => setOpenScreenVisible('pos-screen', isDayCloseLock(useRegisterStatusStore.getState()));
  announce();
  const stopWatching = useRegisterStatusStore.subscribe(announce);
  return () => {
    stopWatching();
    setOpenScreenVisible('pos-screen', false);
  };
}

async function showCustomerDisplay(): Promise<void> {
  const { available } = await CustomerDisplay.detect();
  if (available) await CustomerDisplay.idle();
}

async function loadViewMode(): Promise<void> {
  const stored = await storage.get('pos_view_mode').catch(() => null);
  if (stored === 'grid' || stored === 'squares') useSellingStore.setState({ viewMode: stored });
}

async function loadLoyalty(): Promise<void> {
  const { data } = await api.get<{ active?: boolean } | null>('/pos/loyalty/status').catch(() => ({ data: null }));
  useAfterSaleStore.setState({ loyaltyActive: data?.active === true });
}

async function loadInactivityLock(): Promise<void> {
  const settings = await fetchReceiptSettings();
  useSellingStore.setState({ inactivityLockSec: Math.max(0, amountOf(settings?.inactivityLockSec)) });
}
