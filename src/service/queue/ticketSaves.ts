import { fieldsOf, recordsOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, ApiFailure, noAnswer, statusOf } from '../apiFailure.ts';
import { lineGrossCents } from '../orders/lineGross.ts';
import { aggregate, goodsOfKey, lineKey, linesBeyond, linesWithin } from '../orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import { readOrder } from '../orders/readOrder.ts';
import { splitPartGrossCents } from '../orders/split/splitSelection.ts';
import { ticketBaseOf } from '../orders/ticketBase.ts';
import type { OfflineQueueEntry } from './offlineQueueEntry.ts';

export const SAVE_TICKET_PATH = '/pos/orders/save-ticket';

export const isParkEntry = ({ method, url }: Pick<OfflineQueueEntry, 'method' | 'url'>): boolean =>
  method.toUpperCase() === 'POST' && url.split('?')[0] === SAVE_TICKET_PATH;

/** What a save writes on a ticket beside its lines. */
const HEAD = [
  'fulfillmentType',
  'tableNumber',
  'customerName',
  'customerPhone',
  'deliveryAddress',
  'discountCents',
  'note',
] as const satisfies (keyof OrderRecord)[];

/** A line of a save without the units that are gone; none when all of them are. */
function withoutUnits(line: OrderLine, gone: Record<string, number>): OrderLine[] {
  const [left] = linesBeyond(gone, [line]);
  const [key, units] = [lineKey(line), line.quantity ?? 1];
  const goneUnits = units - (left?.quantity ?? 0);
  if (!goneUnits) return [line];
  gone[key] = (gone[key] ?? 0) - goneUnits;
  if (!left) return [];
  const { itemDiscount: _, ...sent } = left;
  const lineSubtotalCents = lineGrossCents(line) - splitPartGrossCents(line, goneUnits);
  return [{ ...sent, lineSubtotalCents }];
}

/**
 * What a save still brings of its lines once some units are gone from the ticket, by their keys. A dish that the guest wants
 * otherwise than before is still the same one: if it is gone as it was, it is gone.
 */
export function withoutGone(
  saved: readonly OrderLine[],
  before: readonly OrderLine[],
  gone: Readonly<Record<string, number>>,
): OrderLine[] {
  const left = { ...gone };
  const lines = saved.flatMap((line) => withoutUnits(line, left));
  const changed = aggregate(linesBeyond(aggregate(before), saved));
  const goneGoods: Record<string, number> = {};
  for (const [key, units] of Object.entries(aggregate(linesBeyond(aggregate(saved), before))))
    goneGoods[goodsOfKey(key)] = (goneGoods[goodsOfKey(key)] ?? 0) + Math.min(units, left[key] ?? 0);
  return lines.flatMap((line) => {
    const key = lineKey(line);
    const goods = goodsOfKey(key);
    const units = Math.min(line.quantity || 1, changed[key] ?? 0, goneGoods[goods] ?? 0);
    if (!units) return [line];
    changed[key] = (changed[key] ?? 0) - units;
    goneGoods[goods] = (goneGoods[goods] ?? 0) - units;
    return withoutUnits(line, { [key]: units });
  });
}

/** A line of a ticket as a save sends it; what was taken off it is in its price. */
export function savedLine(line: OrderLine, all: readonly OrderLine[]): OrderLine {
  const whole = all.find(({ id }) => id === line.id) ?? line;
  const { id: _, itemDiscount: __, lineGrossCents: ___, lineTaxCents: ____, lineNetCents: _____, ...sent } = line;
  return { ...sent, lineSubtotalCents: splitPartGrossCents(whole, line.quantity ?? 1) };
}

const unitCents = (line: OrderLine): number => lineGrossCents(line) / (line.quantity || 1);

/**
 * A dish costs what others have made of its price since, unless that was changed here as well. One that is wanted otherwise here
 * is still the same.
 */
function pricesOver(saved: readonly OrderLine[], before: readonly OrderLine[], now: readonly OrderLine[]): OrderLine[] {
  const known = aggregate(before);
  const costsAsBefore = (line: OrderLine, key: string) =>
    before.some((was) => lineKey(was) === key && unitCents(was) === unitCents(line));
  let lines = [...saved];
  for (const line of linesWithin(known, now)) {
    const key = lineKey(line);
    if (costsAsBefore(line, key)) continue;
    let left = line.quantity || 1;
    const isWantedOtherwise = (own: string) => !known[own] && goodsOfKey(own) === goodsOfKey(key);
    for (const isSame of [(own: string) => own === key, isWantedOtherwise])
      lines = lines.flatMap((own) => {
        const units = Math.min(left, own.quantity || 1);
        if (!units || !isSame(lineKey(own)) || !costsAsBefore(own, key)) return [own];
        left -= units;
        const { note, course } = own;
        const priced = { ...savedLine({ ...line, quantity: units }, now), note, course };
        return [priced, ...withoutUnits(own, { [lineKey(own)]: units })];
      });
  }
  return lines;
}

/** The lines of the ticket as they are now, with what the save changes on those from which it began. */
function linesOver(saved: readonly OrderLine[], before: readonly OrderLine[], now: readonly OrderLine[]): OrderLine[] {
  const added = linesBeyond(aggregate(before), now).map((line) => savedLine(line, now));
  const gone = aggregate(linesBeyond(aggregate(now), before));
  return [...withoutGone(pricesOver(saved, before, now), before, gone), ...added];
}

const headOver = (save: Partial<OrderRecord>, before: Partial<OrderRecord>, now: OrderRecord) =>
  Object.fromEntries(
    HEAD.map((name) => {
      const isChanged = (save[name] || null) !== (before[name] || null);
      return [name, (isChanged ? save[name] : now[name]) ?? null];
    }),
  );

/** The service may have it by now: then only its key tells what became of it. */
const mayHaveArrived = ({ unsent, attempts }: OfflineQueueEntry): boolean => !unsent || attempts > 0;

const closedTicket = () =>
  new ApiFailure('the ticket is closed', {
    response: { status: 409, statusText: '', headers: {}, data: { error: 'ticket_closed' } },
  });

/**
 * A save replaces all that is on its ticket. Others may have worked on that since it was loaded here: what they ordered
 * would vanish from the bill, what a guest has paid would come back to be paid again, and guests who have moved would go
 * back. So only what was changed here goes over what the ticket holds now; from that state on, the service tells what
 * others do until the save arrives. Fails while nobody can say what is on the ticket.
 */
export async function withOthersLines(
  entry: OfflineQueueEntry,
  get: (path: string) => Promise<ApiAnswer>,
): Promise<OfflineQueueEntry> {
  const { ticketBefore: before } = entry;
  const save = fieldsOf(entry.data);
  if (!before || !save.orderId) return entry;
  const answer = await get(`/pos/orders/${encodeURIComponent(String(save.orderId))}`).catch((error) => {
    if (statusOf(error) === 404) return undefined;
    throw error;
  });
  if (!answer) return entry;
  const now = readOrder(answer.data as OrderRecord);
  if (now?.id !== save.orderId) throw noAnswer();
  if (now.ticketStatus !== 'SAVED') {
    if (mayHaveArrived(entry)) return entry;
    throw closedTicket();
  }
  const items = linesOver(recordsOf(save.items) as OrderLine[], before.items ?? [], now.items ?? []);
  return { ...entry, data: { ...save, ...headOver(save, before, now), items, ...ticketBaseOf(now) } };
}
