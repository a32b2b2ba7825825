import { useCartStore } from '../../cart/cartStore.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import { CustomerDisplay } from '../../customerDisplay/customerDisplay.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { customerNotFound, emailOfCustomer } from '../../loyalty/loyaltyCustomer.ts';
import { formatChf } from '../../money.ts';
import { showToast, withdrawToast } from '../../platform/notices.ts';
import { getPosReceiptAutoPrintEnabled } from '../../printing/printSwitches.ts';
import { api } from '../../service/api.ts';
import { sendChoice } from '../../service/openChoices.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useCashStatusStore } from '../../shifts/cashSkim/cashStatusStore.ts';
import { getBusinessMode } from '../../shop/businessMode.ts';
import { askNextGuest } from '../../tickets/split/splitRound.ts';
import { isDialogOpen } from '../../ui/dialogs/dialogStack.ts';
import { pendingChangeForTicket } from '../../unsent/pendingChange.ts';
import type { SaleSuccessInfo } from '../saleSuccess.ts';
import { type AfterSale, useAfterSaleStore } from './afterSaleStore.ts';
import { openDrawerAtLast, openSaleDrawer, refreshDrawerSetting } from './saleDrawer.ts';
import { triggerKitchenPrint } from './saleKitchenPrint.ts';
import { handleReceiptPrint } from './saleReceipt.ts';

/*
 * What follows a booked sale. Its drawer, its kitchen bons and its automatic receipt need nobody. Stamps, pager and the
 * receipt in other forms are offered in the place of the cart, until the next sale begins there.
 */

const current = useAfterSaleStore.getState;
const toast = (key: string, error = false) => showToast(useLanguageStore.getState().t(key), { error });

/** Takes over when the payment dialog has closed on a booked sale. */
export function handlePaymentSuccess(orderId: string, info: SaleSuccessInfo): void {
  endSale();
  withdrawToast(LAST_CHANGE);
  const { businessCustomerName, pagerApplies, pagerEnabled, splitParentId, loyaltyActive } = current();
  let endPager = () => {};
  const pager = new Promise<void>((resolve) => {
    endPager = resolve;
  });
  const note = { businessCustomerName, pagerApplies, pagerEnabled, splitParentId };
  const sale: AfterSale = { ...info, ...note, orderId, drawer: openSaleDrawer(), pager, endPager };
  const asksForStamps = getBusinessMode() === 'food' && loyaltyActive && !info.stampGiven;
  useAfterSaleStore.setState({ sale, step: 'stamps', receiptPrinted: false, isPrinting: false, splitParentId: null });
  if (!asksForStamps) askForPager(sale);
  void CustomerDisplay.thankyou();
  void useCashStatusStore.getState().refresh();
  void triggerKitchenPrint(sale);
  void refreshDrawerSetting(sale.drawer);
  sale.drawer.printing = printReceiptIfWanted(sale);
  awaitNextSale(sale);
}

function askForPager(sale: AfterSale): void {
  const asks = sale.pagerEnabled && sale.pagerApplies;
  useAfterSaleStore.setState({ step: asks ? 'pager' : 'receipt' });
  if (!asks) sale.endPager();
}

/** Where each sale has its receipt, nobody has to press the key for the first. */
async function printReceiptIfWanted(sale: AfterSale): Promise<void> {
  if (await getPosReceiptAutoPrintEnabled()) await handleReceiptPrint(sale);
}

/** Somebody has bought something, or is known already: the cart has to be seen. */
const hasBegun = (cart: CartState): boolean =>
  cart.items.length > 0 ||
  !!(cart.stampEmail || cart.phoneCustomer || cart.customer || cart.businessCustomer || cart.paidSplitLegs);

const LAST_CHANGE = 'change of the last sale';
/** Somebody may still be counting it. */
const LAST_CHANGE_MS = 10_000;

/** The next sale says "Fertig" for whatever still stands in its place. */
function awaitNextSale(sale: AfterSale): void {
  const stopWaiting = useCartStore.subscribe((cart) => {
    const isOver = current().sale !== sale;
    if (!isOver && !hasBegun(cart)) return;
    stopWaiting();
    if (isOver) return;
    endSale();
    if (!sale.changeCents) return;
    const text = `${useLanguageStore.getState().t('change')} ${formatChf(sale.changeCents)}`;
    showToast(text, { subject: LAST_CHANGE, ms: LAST_CHANGE_MS });
  });
}

/** Goes on without a stamp, or after it. A request that still runs then has nothing more to end. */
export function finishStampPrompt(sale = current().sale): void {
  if (sale && sale === current().sale && current().step === 'stamps') askForPager(sale);
}

/** Whose stamps are on their way: a code that is read twice gives them once. */
let giving: AfterSale | null = null;

/** Gives the stamps of the sale to a customer, named by number, address or QR code. */
export async function handleGiveStamp(customer: string): Promise<void> {
  const { sale, step } = current();
  const name = customer.trim();
  if (!sale || step !== 'stamps' || !name || giving === sale) return;
  giving = sale;
  try {
    let failure: unknown;
    const email = await emailOfCustomer(name).catch((error) => {
      failure = error;
    });
    if (!email) return showToast(customerNotFound(name, failure));
    const stamp = { email: email.toLowerCase(), items: sale.stampItems };
    await sendChoice(`stamps ${sale.orderId}`, stamp, (headers) => api.post('/pos/loyalty/stamp', stamp, { headers }));
    toast('stamp_given');
    finishStampPrompt(sale);
  } catch {
    toast('stamp_give_failed', true);
  } finally {
    if (giving === sale) giving = null;
  }
}

export function closePagerPrompt(sale = current().sale): void {
  sale?.endPager();
  if (sale && sale === current().sale && current().step === 'pager') useAfterSaleStore.setState({ step: 'receipt' });
}

/** Notes the pager that the guest takes along; its leading zeros belong to it. */
export async function handlePagerConfirm(pagerNumber: string): Promise<void> {
  const { sale, step } = current();
  if (!sale || step !== 'pager' || !(Number(pagerNumber) > 0)) return;
  const { orderId, sold } = sale;
  const path = `/pos/orders/${encodeURIComponent(orderId)}/pager`;
  try {
    await api.put(path, { pagerNumber }, { waitsFor: sold.queuedAs });
    // For the bons, where the service cannot be asked.
    sold.order = { ...sold.order, tableNumber: `P${pagerNumber.padStart(2, '0')}` };
  } catch {
    toast('pager_save_failed', true);
  }
  closePagerPrompt(sale);
}

/** Gives its place back to the cart. What is on its way to a printer comes out all the same. */
function endSale(): void {
  const { sale } = current();
  if (!sale) return;
  useAfterSaleStore.setState({ sale: null });
  sale.endPager();
  void openDrawerAtLast(sale.drawer);
}

/** The sale is over, and whoever shares its bill pays next. */
export function handleReceiptDone(): void {
  const sharedTicketId = current().sale?.splitParentId;
  endSale();
  if (!sharedTicketId) return;
  const hasGoneOn = () => useCartStore.getState().items.length > 0 || isDialogOpen();
  // As long as the part has yet to come off the ticket, nobody else can pay there: staff were told so with the payment.
  const isReduced = () => {
    const { queue, failed } = useOfflineQueueStore.getState();
    return !pendingChangeForTicket(queue, failed, { id: sharedTicketId });
  };
  void askNextGuest(sharedTicketId, () => !hasGoneOn() && isReduced());
}
