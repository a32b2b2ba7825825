import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import type { Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api, currentLocationId } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { soldAt } from '../../service/orders/soldAt.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import type { ChargedLine } from '../orderLink/chargedLine.ts';
import { linesOf } from '../orderLink/soldLines.ts';
import { type DepositNote, depositNotes } from './depositNotes.ts';
import { paidDeposits } from './paidDeposits.ts';
import type { SpecialOrder } from './specialOrder.ts';

/*
 * A deposit is paid in the cart like anything else. It counts for the special order once its sale is booked, however many
 * others are served before, and also when it was parked, or the register was started again meanwhile.
 */

const UNSOLD_MS = 30 * 24 * 60 * 60 * 1000;

/** Remembers which special order a line pays that was just put into the cart. */
export const noteDeposit = (
  order: Pick<SpecialOrder, 'id' | 'specialNumber'>,
  line: ChargedLine,
  amountCents: number,
): Promise<boolean> => {
  const { id: specialOrderId, specialNumber: number } = order;
  const locationId = currentLocationId() ?? '';
  const note = { locationId, specialOrderId, number, amountCents, ...line, at: serviceNow(), notIn: [] };
  return depositNotes.change((notes) => [...notes, note]);
};

const listeners = new Set<() => void>();

/** Hears when a deposit was credited; answers with what ends that. */
export function onDepositCredited(listener: () => void): Stop {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Those of which an alert has told that they could not be credited, until it is closed. */
const refused = new Set<string>();

const keyOf = (orderId: string, specialOrderId: string): string => `deposit-${orderId}-${specialOrderId}`;

/** Paid deposits need no note any more. The others wait for another sale: theirs may stand on a parked ticket. */
const settle = (paid: readonly DepositNote[], orderId: string): Promise<boolean> =>
  depositNotes.change((notes) =>
    notes
      .filter(({ productId }) => !paid.some((note) => note.productId === productId))
      .map((note) =>
        note.specialOrderId === paid[0]?.specialOrderId ? { ...note, notIn: [...note.notIn, orderId] } : note,
      ),
  );

async function credit(orderId: string, paid: readonly DepositNote[], depositCents: number): Promise<void> {
  const [{ specialOrderId, number } = { specialOrderId: '', number: '' }] = paid;
  const { t } = useLanguageStore.getState();
  const key = keyOf(orderId, specialOrderId);
  try {
    if (depositCents > 0) {
      const path = `/pos/special-orders/${encodeURIComponent(specialOrderId)}/deposit`;
      await api.put(path, { orderId, depositCents }, { headers: { 'Idempotency-Key': key } });
      showToast(t('so_deposit_booked', { amount: formatFrancs(depositCents) }), { long: true });
    }
    await settle(paid, orderId);
  } catch (error) {
    console.warn('[Sonderbestellung] Anzahlung nicht verknüpft:', messageOf(error));
    refused.add(key);
    const onPress = () => void settle(paid, orderId).then(() => refused.delete(key));
    showAlert(t('error'), `${t('so_deposit_link_failed')} (${number})`, [{ label: 'OK', onPress }]);
  }
  for (const listener of listeners) listener();
}

/** What waits at this location. */
function waiting(): DepositNote[] {
  const locationId = currentLocationId() ?? '';
  return depositNotes.current().filter((note) => note.locationId === locationId);
}

async function creditFrom(order: OrderRecord): Promise<void> {
  const time = soldAt(order);
  const open = waiting().filter(
    ({ at, notIn, specialOrderId }) =>
      at <= time && !notIn.includes(order.id) && !refused.has(keyOf(order.id, specialOrderId)),
  );
  if (!open.length) return;
  const lines = await linesOf(order);
  // Guests have paid each part of this bill apart: nothing is left on it, and it has paid nothing.
  if (!lines && order.totalCents === 0) return;
  for (const wanted of new Set(open.map(({ specialOrderId }) => specialOrderId))) {
    const { paid, cents } = paidDeposits(
      open.filter(({ specialOrderId }) => specialOrderId === wanted),
      lines,
    );
    if (paid.length) await credit(order.id, paid, cents);
  }
}

async function look(): Promise<void> {
  const isOld = ({ at }: DepositNote) => at < serviceNow() - UNSOLD_MS;
  if ((await depositNotes.read()).some(isOld))
    void depositNotes.change((notes) => notes.filter((note) => !isOld(note)));
  if (!waiting().length) return;
  for (const order of useOrdersStore.getState().posOrders.toReversed()) {
    try {
      await creditFrom(order);
    } catch (error) {
      // The next change of the list asks again.
      console.warn('[Sonderbestellung] Verkauf nicht lesbar:', messageOf(error));
    }
  }
}

let looking = Promise.resolve();

/** Credits the deposits that the listed sales have paid, each once. Never fails. */
export function creditDeposits(): Promise<void> {
  looking = looking
    .then(look)
    .catch((error) => console.warn('[Sonderbestellung] Anzahlungen nicht lesbar:', messageOf(error)));
  return looking;
}

/** Asks for the sales that this register has missed, if a deposit waits for one. */
export async function findMissedDeposits(): Promise<void> {
  await depositNotes.read().catch(() => {});
  if (waiting().length) await useOrdersStore.getState().fetchPosOrders();
}
