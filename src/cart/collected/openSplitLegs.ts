import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { inOneStep, storedList, storedMarker } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import type { CartContent, CartState } from '../store/cartState.ts';
import { chargedCardAsLeg, collectedCents, collectedLegs, type PaymentLeg, splitLegsListText } from './paymentLegs.ts';

/*
 * Money that was taken in for a sale lives in the cart, in memory. This is its copy on the device, from the first leg
 * until the sale is booked: should the register end in between, the next start asks what became of it.
 */

export const OPEN_SPLIT_LEGS_KEY = 'pos_open_split_legs_v1';

export interface OpenSplitLegsRecord {
  legs: PaymentLeg[];
  savedAt: string;
  totalCents: number | null;
  ticketNumber: string | null;
  tableNumber: string | null;
  /** "2× Espresso", the first five lines. */
  items: string[];
  /** The ticket or online order that they pay. */
  orderId: string | null;
  /** The booking that was sent with these legs. While that waits in the queue, they are no open money. */
  bookingKey?: string;
}

type CollectingCart = CartContent &
  Pick<CartState, 'items' | 'paidSplitLegs' | 'chargedCard' | 'tipCents' | 'tableNumber'> & {
    getSettleTotalCents?: () => number;
  };

const SHOWN_ITEMS = 5;

function totalOf(cart: CollectingCart): number | null {
  try {
    return cart.getSettleTotalCents ? cart.getSettleTotalCents() + cart.tipCents : null;
  } catch {
    return null;
  }
}

/** A charged card is one more leg: a restart must not forget it. */
function chargedLeg({ chargedCard }: CollectingCart): PaymentLeg[] {
  if (!chargedCard) return [];
  const type = { id: chargedCard.chargedPaymentTypeId, name: useLanguageStore.getState().t('pay_card') };
  const leg = chargedCardAsLeg(chargedCard, wholeCents(chargedCard.chargedAmountCents), type);
  const { terminalTipSurplusCents } = chargedCard;
  return [{ ...leg, ...(terminalTipSurplusCents && { terminalTipCents: terminalTipSurplusCents }) }];
}

/** What to keep of the cart's collected money; null when there is none. */
export function buildOpenSplitLegsRecord(
  cart: CollectingCart | null | undefined,
  moment: Date = new Date(now()),
): OpenSplitLegsRecord | null {
  const legs = cart ? collectedLegs([...(cart.paidSplitLegs ?? []), ...chargedLeg(cart)]) : [];
  if (!cart || !legs.length) return null;
  return {
    legs: structuredClone(legs),
    savedAt: moment.toISOString(),
    totalCents: totalOf(cart),
    ticketNumber: cart.loadedTicketNumber,
    tableNumber: cart.tableNumber || null,
    // A part of a split bill becomes a sale of its own.
    orderId: cart.loadedTicketId,
    items: cart.items
      .slice(0, SHOWN_ITEMS)
      .map(({ quantity, product }) => `${Math.max(1, wholeCents(quantity))}× ${product.name || '?'}`),
  };
}

function readRecord(stored: unknown): OpenSplitLegsRecord | undefined {
  if (!isRecord(stored)) return undefined;
  const record = stored as unknown as OpenSplitLegsRecord;
  const legs = collectedLegs(record.legs);
  return legs.length ? { ...record, legs } : undefined;
}

/** Whatever else is changed on the device in the same moment reaches the disk in one step with it. */
const openLegs = storedMarker(OPEN_SPLIT_LEGS_KEY, readRecord);

export const EARLIER_MONEY_KEY = 'pos_open_split_legs_earlier_v1';

/** Money of earlier runs, until somebody has settled it: that of the present sale does not take its place. */
const earlierMoney = storedList(EARLIER_MONEY_KEY, readRecord);

/** What earlier runs have left open, the last one last. */
export async function readEarlierMoney(): Promise<OpenSplitLegsRecord[]> {
  const last = await surely(openLegs.read);
  await surely(earlierMoney.read);
  if (last)
    await inOneStep(() => {
      void earlierMoney.change((records) => [...records, last]);
      void openLegs.change(() => null);
    });
  return earlierMoney.current();
}

export const settleEarlierMoney = (record: OpenSplitLegsRecord): void =>
  void earlierMoney.change((records) => records.filter((each) => JSON.stringify(each) !== JSON.stringify(record)));

/** Writes or removes the record; completes when the disk has it, or could not take it now. */
const write = async (record: OpenSplitLegsRecord | null): Promise<void> => void (await openLegs.change(() => record));

let takenOver: PaymentLeg[] | undefined;

/**
 * Notes that the cart takes over money of an earlier sale, and answers that money. Its record goes on to tell of that sale
 * until the money pays an order.
 */
export function takeOverRecord(record: OpenSplitLegsRecord): PaymentLeg[] {
  takenOver = record.legs;
  settleEarlierMoney(record);
  void write(record);
  return record.legs;
}

/** Whether the money itself is another one, or the order that it pays: money may be there before its goods. */
const isNewsOfMoney = (cart: CollectingCart, before: CollectingCart): boolean =>
  cart.paidSplitLegs !== before.paidSplitLegs ||
  cart.chargedCard !== before.chargedCard ||
  (cart.loadedTicketId !== before.loadedTicketId && !!(cart.paidSplitLegs || cart.chargedCard));

/** Before the record is in step with the cart, it may still tell of an earlier run. */
let isFollowed = false;

/** Keeps the record in step with the cart, until the answer is called. */
export function watchOpenSplitLegs(
  subscribe: (listener: (cart: CollectingCart, before?: CollectingCart) => void) => () => void,
): () => void {
  const stop = subscribe((cart, before) => {
    if (cart.paidSplitLegs === takenOver && !cart.loadedTicketId && !cart.chargedCard) return;
    if (!before || isNewsOfMoney(cart, before)) void write(buildOpenSplitLegsRecord(cart));
  });
  isFollowed = true;
  return () => {
    isFollowed = false;
    stop();
  };
}

/**
 * Brings money to the disk that the cart is about to hold. Where nothing but people knows of it, it goes there first: once
 * it shows on the screen, the guest's notes are in the drawer.
 */
export async function noteLegsToCome(cart: CollectingCart): Promise<void> {
  if (isFollowed) await write(buildOpenSplitLegsRecord(cart));
}

/**
 * The booking with this key carries the cart's collected money: while it waits in the queue, that is no longer open. Called
 * before the booking is sent, it is never on the disk without this.
 */
export async function noteLegsInBooking(cart: CollectingCart, bookingKey: string): Promise<void> {
  const record = buildOpenSplitLegsRecord(cart);
  if (record) await write({ ...record, bookingKey });
}

/** The sale with this money is booked, or the stored queue will see to it. */
export const forgetOpenSplitLegs = (): Promise<void> => write(null);

export const readOpenSplitLegs = (): Promise<OpenSplitLegsRecord | null> => surely(openLegs.read);

/** "17.3. 09:05"; nothing for a text that is no time. */
function shortTime(iso: unknown): string | null {
  const time = new Date(String(iso));
  if (Number.isNaN(time.getTime())) return null;
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${time.getDate()}.${time.getMonth() + 1}. ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}

/** Tells the cashier after a restart what was collected and for which sale. */
export function interruptedLegsMessage(record: OpenSplitLegsRecord, t: Translate, isUnclear = false): string {
  const { legs, totalCents, ticketNumber, tableNumber, items, savedAt } = record;
  const place = [
    ticketNumber && `${t('offline_failed_bon')} ${ticketNumber}`,
    tableNumber && `${t('table')} ${tableNumber}`,
  ];
  const time = shortTime(savedAt);
  return [
    t(isUnclear ? 'split_interrupted_unclear' : 'split_interrupted_msg'),
    '',
    splitLegsListText(legs),
    t('split_interrupted_sum', { amount: formatFrancs(collectedCents(legs)) }),
    ...(typeof totalCents === 'number' && totalCents > 0
      ? [t('split_interrupted_total', { amount: formatFrancs(totalCents) })]
      : []),
    ...(place.some(Boolean) ? [place.filter(Boolean).join(' · ')] : []),
    ...(Array.isArray(items) && items.length ? [items.join(', ')] : []),
    ...(time ? [t('split_interrupted_at', { time })] : []),
  ].join('\n');
}
