import { create } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { type Fields, isRecord, textOf } from '../../platform/outsideData.ts';
import { archiveReceipt } from '../../printing/receiptArchive.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { getBusinessMode } from '../../shop/businessMode.ts';
import { businessOnPaper, printStorno } from '../slips.ts';
import { tellTicketsChanged } from '../ticketsChanged.ts';
import { askStornoCustomer } from './stornoCustomer.ts';
import { voidFailureText, voidOrder } from './voidOrder.ts';

interface VoidState {
  /** The unpaid receipt whose dialog is open. */
  order: OrderRecord | null;
  reason: string;
  busy: boolean;
}

export const useVoidStore = create<VoidState>(() => ({ order: null, reason: '', busy: false }));

export const openVoid = (order: OrderRecord): void => {
  if (!useVoidStore.getState().busy) useVoidStore.setState({ order, reason: '' });
};
export const closeVoid = (): void => useVoidStore.setState({ order: null, reason: '' });

/** Prints the service's document and has it kept there, printed or not. */
export async function printAndArchiveStorno(orderId: string, storno: Fields): Promise<void> {
  await printStorno(storno).catch((error) => console.warn('Storno print failed:', messageOf(error)));
  void archiveReceipt({
    orderId,
    receiptType: 'STORNO',
    receiptNumber: textOf(storno.stornoNumber),
    content: storno,
    staffName: businessOnPaper().staffName || useLanguageStore.getState().t('unknown'),
  });
}

async function cancel({ id }: OrderRecord, reason: string): Promise<void> {
  const asked = getBusinessMode() === 'retail' ? await askStornoCustomer() : { cancelled: false };
  if (asked.cancelled) return;
  const { t } = useLanguageStore.getState();
  try {
    const { stornoBeleg } = await voidOrder(id, { reason, ...(asked.customer && { customer: asked.customer }) });
    if (isRecord(stornoBeleg)) await printAndArchiveStorno(id, stornoBeleg);
    if (useVoidStore.getState().order?.id === id) closeVoid();
    showToast(t('order_voided'));
    tellTicketsChanged();
  } catch (error) {
    showAlert(t('error'), voidFailureText(error, 'void_failed'));
  }
}

/** Cancels the receipt whose dialog is open. Nothing was paid, so no money goes back. */
export async function doStorno(): Promise<void> {
  const { order, reason, busy } = useVoidStore.getState();
  if (busy || !order || !reason.trim()) return;
  useVoidStore.setState({ busy: true });
  await cancel(order, reason.trim());
  useVoidStore.setState({ busy: false });
}
