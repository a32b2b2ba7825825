import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { namedByKey, type OrderRecord } from '../../service/orders/orderRecord.ts';
import { ticketPayNumberOf } from '../../service/queue/lostTicketPayment.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../../service/queue/offlineSync.ts';
import { hasPendingSplitSettle } from '../../unsent/split/pendingSettles.ts';
import { printerLabel, usePrinterStore } from '../printerStore.ts';
import { businessName, knowKitchen } from './coursePrint.ts';
import { routedPrinterIds, toCourseSet } from './courseRules.ts';
import { openDueLines, printDueCopies } from './dueCopies.ts';
import { abandonedDue, closeDue, dropDue, settleDue, takeInHand } from './dueLines.ts';
import { createKitchenFailureReporter } from './kitchenFailureReporter.ts';
import { kitchenPaidStatus } from './kitchenPaidStatus.ts';
import { hasKitchenPrinter } from './kitchenPrinters.ts';
import { type DueNote, withLeft } from './kitchenRecord.ts';
import { changeRecord } from './kitchenRecords.ts';
import { kitchenRun } from './kitchenRun.ts';
import { loadOwing } from './othersPrint.ts';
import { followTakenAlong } from './takenAlong.ts';

/*
 * Dishes that may never have reached the kitchen: the power went, an answer was lost, a payment was given up after its
 * ticket had been saved. Staff are asked whether to print them.
 */

/** So long after it was due an automatic print runs again by itself. */
const AUTOMATIC_MS = 7200000;

let printAutomatically: ((orderId: string) => void) | undefined;

/** Sets what repeats an automatic print that the register did not finish before it ended. */
export function setAutomaticReprint(print: (orderId: string) => void): void {
  printAutomatically = print;
}

/** The write that brings the lines, while it waits for the service. */
function waitingWrite(notes: readonly DueNote[]): OfflineQueueEntry | undefined {
  const { queue, failed } = useOfflineQueueStore.getState();
  return [...queue, ...failed].find(({ id }) => notes.some(({ key }) => key === id));
}

/** The order as far as this register knows it: it was sold, whatever the service has heard of it. */
const orderOfWrite = (orderId: string, entry: OfflineQueueEntry, notes: readonly DueNote[]): OrderRecord => ({
  ...(fieldsOf(entry.data) as Partial<OrderRecord>),
  id: orderId,
  ticketNumber: ticketPayNumberOf(entry),
  items: notes.flatMap(({ lines }) => lines),
});

const isCancelled = ({ status }: OrderRecord): boolean => status === 'CANCELLED' || status === 'CANCELED';

/** Whether the service has carried out what brings the lines. */
function hasTakenEffect(order: OrderRecord, { by, lines }: DueNote): boolean {
  if (by === 'accept') return order.status !== 'SUBMITTED';
  if (by === 'payment') return kitchenPaidStatus(order).paid;
  if (by === 'fire') return toCourseSet(order.firedCourses).has(Number(lines[0]?.course));
  return true;
}

function tell(order: OrderRecord, notes: readonly DueNote[]): void {
  const keys = notes.map(({ key }) => key);
  const { printers } = usePrinterStore.getState();
  const ids = new Set(notes.flatMap(({ lines }) => lines.flatMap((line) => routedPrinterIds(line, printers))));
  const owed = printers.filter(({ id }) => ids.has(id));
  const write = waitingWrite(notes);
  const named = (owing: OrderRecord) => (write && !order.ticketNumber ? namedByKey(owing, write.id) : owing);
  for (const key of keys) takeInHand(order.id, key);
  const report = createKitchenFailureReporter({
    alert: (title, text, buttons) =>
      showAlert(
        title,
        text,
        buttons?.map((button) =>
          button.kind === 'cancel'
            ? { ...button, onPress: () => void Promise.all(keys.map((key) => closeDue(order.id, key, 'told'))) }
            : button,
        ),
      ),
    t: useLanguageStore.getState().t,
    // Another run may have printed some of it by then; a printer that fails again has an alert of its own.
    reprint: async () => {
      const current = (await loadOwing(order.id).catch(() => null)) ?? order;
      // While its payment waits for the service, nobody calls the ticket's later courses any more.
      const owing = waitingWrite(notes) ? { ...current, ticketStatus: 'PAID' } : current;
      await kitchenRun(owing.id, (run) => printDueCopies({ ...named(owing), run }, keys));
      void offerDueLines(owing.id);
      return { printed: [], failed: [], failedPrinterIds: [] };
    },
  });
  // A sale that waits for the service has no number yet: staff know it by its dishes.
  const dishes = notes.flatMap(({ lines }) => lines.map(({ quantity, productName }) => `${quantity}× ${productName}`));
  report({ ...order, orderNumber: order.orderNumber || dishes.join(', ') }, businessName(), {
    failed: owed.map(printerLabel),
    failedPrinterIds: [...ids],
  });
}

const abandonedOf = async (orderId: string): Promise<readonly DueNote[]> =>
  (await abandonedDue()).find(([owing]) => owing === orderId)?.[1] ?? [];

async function offer(orderId: string, notes: readonly DueNote[]): Promise<void> {
  const entry = waitingWrite(notes);
  // A ticket's lines print by themselves once their save has arrived.
  if (entry && notes.some(({ key, by }) => key === entry.id && by === 'save')) return;
  let order: OrderRecord | null;
  try {
    order = entry ? orderOfWrite(orderId, entry, notes) : await loadOwing(orderId);
  } catch (error) {
    // Nobody knows what became of it; the next connection tells.
    if (statusOf(error) !== 404) return;
    order = null;
  }
  if (!order) return dropDue(orderId);
  const { id, items } = order;
  const isGone = isCancelled(order);
  // What a write has yet to bring has not left.
  const written = entry ? [] : (await abandonedOf(id)).filter((note) => !waitingWrite([note]));
  for (const { key } of written) await changeRecord(id, (record) => withLeft(record, key, isGone ? [] : items));
  // Without an answer, the next connection looks for them.
  const elsewhere = await followTakenAlong(id).catch(() => null);
  for (const other of elsewhere ?? []) void offerDueLines(other);
  if (isGone && elsewhere) return dropDue(orderId);
  // A print may have taken up some of it meanwhile.
  const open: DueNote[] = [];
  for (const note of await abandonedOf(id)) {
    if (!notes.some(({ key }) => key === note.key) || !hasTakenEffect(order, note)) continue;
    const lines = await openDueLines(order, note);
    if (lines.length) open.push({ ...note, lines });
    else if (note.by !== 'left' || (elsewhere && !(await hasPendingSplitSettle(id)))) await settleDue(id, note.key);
  }
  if (open.length) tell(order, open);
}

let offering: Promise<void> = Promise.resolve();
/** With it staff read which sales the last run left open: money comes before dishes. */
let firstReplay: Promise<void> | undefined;

/** Asks staff about lines that are due and that nobody here has in hand; those of one order where one is named. */
export function offerDueLines(only?: string): Promise<void> {
  offering = offering.then(async () => {
    // Without printers nothing could be printed; they may still be loading.
    if (!hasKitchenPrinter(usePrinterStore.getState().printers)) return;
    firstReplay ??= useOfflineQueueStore.getState().load().then(drainQueue);
    await firstReplay;
    await knowKitchen();
    for (const [orderId, notes] of await abandonedDue()) {
      if (only && only !== orderId) continue;
      const isAutomatic = ({ by, at }: DueNote) => by === 'auto' && now() - at < AUTOMATIC_MS && !!printAutomatically;
      if (notes.some(isAutomatic)) printAutomatically?.(orderId);
      const others = notes.filter((note) => !isAutomatic(note));
      if (others.length) await offer(orderId, others);
    }
  });
  offering = offering.catch((error) => console.warn('[Küchenbon] Offene Bons nicht angeboten:', messageOf(error)));
  return offering;
}
