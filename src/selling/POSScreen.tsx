import clsx from 'clsx';
import { useEffect } from 'react';
import { useCartStore } from '../cart/cartStore.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { voucherRedeemBlockReason, withTicketVoucher } from '../loyalty/vouchers/voucherRules.ts';
import { useAfterSaleStore } from '../payment/afterSale/afterSaleStore.ts';
import { showAlert } from '../platform/notices.ts';
import { handlePrintOrderSlip } from '../printing/cartSlips/cartSlips.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { LockScreensaver } from '../session/screensaver/LockScreensaver.tsx';
import { useScreensaver } from '../session/screensaver/useScreensaver.ts';
import { DayClosedView } from '../shifts/DayClosedView.tsx';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import { useMenuStore } from '../shop/products/menuStore.ts';
import { comesLater, useLaterView } from '../ui/laterViews.ts';
import { Spinner } from '../ui/Spinner.tsx';
import { BreakOverlay } from './BreakOverlay.tsx';
import { useOnBreak } from './CoveredInBreak.tsx';
import { handleCheckout } from './checkoutGate.ts';
import { handleCustomerScan, handleScan, refuseCustomerScan, refuseScan } from './entry/scannedEntry.ts';
import { FirstRunHint } from './FirstRunHint.tsx';
import style from './POSScreen.module.css';
import { CartPanel } from './panel/CartPanel.tsx';
import { ProductArea } from './products/ProductArea.tsx';
import { useBarcodeScanner } from './scanner/useBarcodeScanner.ts';
import { type CartDialog, openDialogs, useSellingStore } from './sellingStore.ts';
import { lockWhenInactive } from './whileOpen/inactivityLock.ts';
import { loadSelling, startSelling } from './whileOpen/startSelling.ts';

const sellingDialogs = comesLater(async () => (await import('./SellingDialogs.tsx')).SellingDialogs);

const afterSalePanel = comesLater(async () => (await import('../payment/afterSale/AfterSalePanel.tsx')).AfterSalePanel);

const openCartDialog = (cartDialog: CartDialog) => () => openDialogs({ cartDialog });

function editLine(index: number): void {
  const edited = useCartStore.getState().items[index];
  if (edited) openDialogs({ optionsTarget: { product: edited.product, edited } });
}

function openVoucher(): void {
  const { t } = useLanguageStore.getState();
  const cart = withTicketVoucher(useCartStore.getState(), useFeaturesStore.getState().features);
  const reason = voucherRedeemBlockReason(cart);
  if (reason) showAlert(t('voucher'), t(reason));
  else openDialogs({ cartDialog: 'voucher' });
}

const cartHandlers = {
  onCheckout: () => void handleCheckout(),
  onBestellticket: handlePrintOrderSlip,
  onEditItem: editLine,
  onVoucher: openVoucher,
  onTip: openCartDialog('tip'),
  onCreateVoucher: openCartDialog('createVoucher'),
  onPunchCardSell: openCartDialog('punchCardSale'),
  onPunchCardRedeem: openCartDialog('punchCardRedeem'),
};

/** Whether the scanner types into the cart: dialogs with fields take scans themselves, and a card is sold by itself. */
const useTakesScans = (): boolean =>
  useSellingStore(
    ({ checkout, optionsTarget, openPriceTarget, cartDialog }) =>
      checkout !== 'paying' && !optionsTarget && !openPriceTarget && (!cartDialog || cartDialog === 'tip'),
  );

/** The register's screen: products at the left, the cart at the right. */
export function POSScreen() {
  const { t, language } = useLanguageStore();
  const SellingDialogs = useLaterView(sellingDialogs);
  const AfterSalePanel = useLaterView(afterSalePanel);
  const isPaid = useAfterSaleStore(({ sale }) => sale !== null);
  const loading = useMenuStore((state) => state.loading);
  const onBreak = useOnBreak();
  const dayClosed = useRegisterStatusStore(isDayCloseLock);
  const inactivityLockSec = useSellingStore((state) => state.inactivityLockSec);
  useEffect(() => lockWhenInactive(inactivityLockSec), [inactivityLockSec]);
  useEffect(startSelling, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: all of it is asked for again in another language
  useEffect(loadSelling, [language]);
  const takesScans = useTakesScans();
  useBarcodeScanner({ onScan: handleScan, onCustomerScan: handleCustomerScan, enabled: takesScans });
  useBarcodeScanner({ onScan: refuseScan, onCustomerScan: refuseCustomerScan, enabled: !takesScans });

  // What is covered stays as it is: the cart's scroll position, a search, a dialog that belongs to it and lies above.
  const covered = loading || dayClosed;
  return (
    <div className={style.screen}>
      <div className={clsx(style.selling, covered && style.covered, isPaid && style.paid)}>
        <ProductArea />
        <CartPanel {...cartHandlers} />
        {AfterSalePanel && isPaid && <AfterSalePanel />}
        {onBreak && <BreakOverlay />}
      </div>
      {covered && (
        <div className={style.cover}>{loading ? <Spinner large label={t('loading')} /> : <ClosedScreen />}</div>
      )}
      {!covered && <FirstRunHint />}
      {SellingDialogs && <SellingDialogs />}
    </div>
  );
}

function ClosedScreen() {
  const orderWaits = useOrdersStore((state) => state.pendingOverlay !== null);
  const isLocked = useAuthStore((state) => state.isLocked);
  const { saverVisible, poke } = useScreensaver(!isLocked, orderWaits); // the lock overlay has its own
  return (
    <>
      <div className={style.closed} onPointerDownCapture={poke}>
        <DayClosedView />
      </div>
      <LockScreensaver visible={saverVisible} onWake={poke} />
    </>
  );
}
