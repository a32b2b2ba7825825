import { CustomerDisplay } from '../../customerDisplay/customerDisplay.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { emailOfCustomer } from '../../loyalty/loyaltyCustomer.ts';
import { showToast } from '../../platform/notices.ts';
import { triggerKitchenPrint } from '../../printing/kitchen/saleKitchenPrint.ts';
import { api } from '../../service/api.ts';
import { useCashStatusStore } from '../../shifts/cashStatusStore.ts';
import { getBusinessMode } from '../../shop/businessMode.ts';
import type { SaleSuccessInfo } from '../saleSuccess.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { openDrawerInPlaceOfReceipt, openSaleDrawer, refreshDrawerSetting } from './saleDrawer.ts';

/*
 * What follows a booked sale: the drawer opens, then come the loyalty stamp and the pager, where they apply, and at last
 * the receipt. The kitchen hears of the sale with that last step, so that its bon carries the pager's number.
 */

const current = useAfterSaleStore.getState;
const toast = (key: string, error = false) => showToast(useLanguageStore.getState().t(key), { error });

/** Takes over when the payment dialog has closed on a booked sale. */
export function handlePaymentSuccess(orderId: string, info: SaleSuccessInfo): void {
  useAfterSaleStore.setState({ sale: info, drawer: openSaleDrawer(), receiptPrinted: false });
  void CustomerDisplay.thankyou();
  void useCashStatusStore.getState().refresh();
  if (getBusinessMode() === 'food' && current().loyaltyActive && !info.stampGiven)
    useAfterSaleStore.setState({ stampPrompt: { orderId, items: info.stampItems } });
  else askForPager(orderId);
}

function askForPager(orderId: string): void {
  const { pagerEnabled, pagerApplies } = current();
  if (pagerEnabled && pagerApplies) useAfterSaleStore.setState({ pagerPrompt: { orderId } });
  else offerReceipt(orderId);
}

function offerReceipt(orderId: string): void {
  const { drawer } = current();
  useAfterSaleStore.setState({ receiptOrderId: orderId });
  triggerKitchenPrint(orderId);
  if (drawer) void refreshDrawerSetting(drawer);
}

/** Goes on without a stamp, or after it. A request that still runs then has nothing more to end. */
export function finishStampPrompt(prompt = current().stampPrompt): void {
  if (!prompt || prompt !== current().stampPrompt) return;
  useAfterSaleStore.setState({ stampPrompt: null });
  askForPager(prompt.orderId);
}

/** Gives the stamps of the sale to a customer, named by number or address. */
export async function handleGiveStamp(customer: string): Promise<void> {
  const prompt = current().stampPrompt;
  const name = customer.trim();
  if (!prompt || !name) return;
  try {
    const email = await emailOfCustomer(name);
    if (!email) throw new Error('the customer has no address');
    await api.post('/pos/loyalty/stamp', { email: email.toLowerCase(), items: prompt.items });
    toast('stamp_given');
    finishStampPrompt(prompt);
  } catch {
    toast('stamp_give_failed', true);
  }
}

export function closePagerPrompt(prompt = current().pagerPrompt): void {
  if (!prompt || prompt !== current().pagerPrompt) return;
  useAfterSaleStore.setState({ pagerPrompt: null });
  offerReceipt(prompt.orderId);
}

/** Notes the pager that the guest takes along; its leading zeros belong to it. */
export async function handlePagerConfirm(pagerNumber: string): Promise<void> {
  const prompt = current().pagerPrompt;
  if (!prompt || !(Number(pagerNumber) > 0)) return;
  const path = `/pos/orders/${encodeURIComponent(prompt.orderId)}/pager`;
  const waitsFor = current().sale?.sold.queuedAs;
  await api.put(path, { pagerNumber }, { waitsFor }).catch(() => toast('pager_save_failed', true));
  closePagerPrompt(prompt);
}

/** The sale is over. Where the drawer waits for the receipt, it opens now if none was printed. */
export function handleReceiptDone(): void {
  const { drawer, receiptPrinted } = current();
  if (drawer?.wanted && !receiptPrinted) void openDrawerInPlaceOfReceipt(drawer);
  useAfterSaleStore.setState({ receiptOrderId: null, sale: null });
}
