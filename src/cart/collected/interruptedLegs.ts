import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type AlertButton, showAlert } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isWaiting, useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { reportTimTxEvent } from '../../terminals/terminalEvents.ts';
import { useCartStore } from '../cartStore.ts';
import { useOpenDialogsStore } from '../openDialogsStore.ts';
import { mayChangeCart } from '../store/cartHold.ts';
import { releaseCardHold, releaseCardLegHolds } from './cardHolds.ts';
import { collectedMoneyEvents } from './collectedMoney.ts';
import { holdsLegs } from './legsOfOrder.ts';
import {
  forgetOpenSplitLegs,
  interruptedLegsMessage,
  keepOpenSplitLegsOf,
  keepRecordOf,
  type OpenSplitLegsRecord,
  readOpenSplitLegs,
  watchOpenSplitLegs,
} from './openSplitLegs.ts';
import { collectedMoneyOf } from './paymentLegs.ts';
import { forgetBookedCash } from './unbookedCash.ts';

const ORDER_READ_TIMEOUT_MS = 5000;

/**
 * Reads what an earlier run left, and only then begins to follow the cart: the first leg of this run would overwrite it.
 * Money whose booking still waits in the queue is not open, and is forgotten before that booking is sent.
 */
async function readAndWatch(): Promise<OpenSplitLegsRecord | null> {
  await useOfflineQueueStore.getState().load();
  const record = await readOpenSplitLegs();
  const isBooked = !!record?.bookingKey && isWaiting(record.bookingKey);
  if (isBooked) await forgetOpenSplitLegs();
  watchOpenSplitLegs(useCartStore.subscribe);
  return isBooked ? null : record;
}

let earlier: Promise<OpenSplitLegsRecord | null> | undefined;

/** The collected money that an earlier run left open. Read once, whoever asks first. */
export function openLegsOfEarlierRun(): Promise<OpenSplitLegsRecord | null> {
  earlier ??= readAndWatch();
  return earlier;
}

const forgetEarlierLegs = () => void keepOpenSplitLegsOf(useCartStore.getState());

/** Whether the booking of these legs went through before the register ended, and only its answer was lost. */
export async function areBooked({ legs, orderId, bookingKey }: OpenSplitLegsRecord): Promise<boolean> {
  // No booking was sent: the like that the order holds is what somebody else has paid.
  if (!bookingKey) return false;
  // The service knows a new sale by the key of its booking.
  const path = `/pos/orders/${encodeURIComponent(orderId ?? bookingKey)}`;
  const order = await api.get<OrderRecord>(path, { timeout: ORDER_READ_TIMEOUT_MS }).then(
    ({ data }) => data,
    () => null,
  );
  return holdsLegs(order, legs);
}

/** The question waits for the end of a sale that began meanwhile: the money of two sales must not mix. */
function betweenSales(): Promise<void> {
  const isFree = () =>
    !collectedMoneyOf(useCartStore.getState()) && !Object.keys(useOpenDialogsStore.getState().openDialogs).length;
  return new Promise((resolve) => {
    const look = () => {
      if (!isFree()) return;
      for (const stop of stops) stop();
      resolve();
    };
    const stops = [useCartStore.subscribe(look), useOpenDialogsStore.subscribe(look)];
    look();
  });
}

/** Tells the back office of each leg. */
function reportOpenSplitLegs({ legs }: OpenSplitLegsRecord, type: string, note: string): void {
  for (const event of collectedMoneyEvents({ legs, charged: null }, type, note)) reportTimTxEvent(event);
}

/** The money was given back or booked otherwise: nobody is asked about it again. */
async function declareDone(record: OpenSplitLegsRecord): Promise<void> {
  const { t } = useLanguageStore.getState();
  const note = 'open split payment after restart marked done (cancelled at terminal / booked otherwise)';
  reportOpenSplitLegs(record, 'COLLECTED_PAYMENT_DISCARDED', note);
  forgetEarlierLegs();
  const release = (holdId: string) => releaseCardHold(holdId, 'nach Neustart als erledigt markiert');
  const standing = await releaseCardLegHolds(record.legs, release);
  if (standing.length) showAlert(t('ccb_pay_title'), t('ccb_release_failed'));
}

function confirmDone(record: OpenSplitLegsRecord): void {
  const { t } = useLanguageStore.getState();
  const buttons: AlertButton[] = [
    { label: t('back'), kind: 'cancel', onPress: () => showInterruptedSplitLegs(record) },
    { label: t('split_interrupted_done_yes'), kind: 'destructive', onPress: () => void declareDone(record) },
  ];
  showAlert(t('split_interrupted_title'), t('split_interrupted_done_confirm'), buttons, false);
}

/** Asks what became of money that was collected before the register ended. */
function showInterruptedSplitLegs(record: OpenSplitLegsRecord): void {
  const { t } = useLanguageStore.getState();
  const takeOver = () => {
    // Another sale is being booked: this money belongs to none that it could join yet.
    if (!mayChangeCart()) return showInterruptedSplitLegs(record);
    keepRecordOf(record.legs);
    useCartStore.getState().setPaidSplitLegs(record.legs);
  };
  const buttons: AlertButton[] = [
    { label: t('split_interrupted_done'), kind: 'destructive', onPress: () => confirmDone(record) },
    { label: t('split_interrupted_take'), onPress: takeOver },
  ];
  showAlert(`⚠️ ${t('split_interrupted_title')}`, interruptedLegsMessage(record, t), buttons, false);
}

let offered = false;

/** Offers what an earlier run left open, once in the life of the register. */
export async function offerInterruptedLegs(): Promise<void> {
  const record = await openLegsOfEarlierRun();
  if (offered || !record) return;
  offered = true;
  if (await areBooked(record)) {
    void forgetBookedCash({ payments: record.legs });
    return forgetEarlierLegs();
  }
  await betweenSales();
  reportOpenSplitLegs(record, 'COLLECTED_PAYMENT_INTERRUPTED', 'open split payment found after app restart');
  showInterruptedSplitLegs(record);
}
