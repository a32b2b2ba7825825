import { now, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf, filledText, isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { briefly, surely } from '../../platform/surely.ts';
import { api } from '../../service/api.ts';
import { ApiFailure } from '../../service/apiFailure.ts';
import { isSurelyRefused, once } from '../../service/openChoices.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { hasArrived, placesOf } from '../../service/orders/ticketChange.ts';
import { orderPath } from '../../service/queue/readIfThere.ts';
import type { ServedTable } from '../screen/tablesVisit.ts';
import { readTables } from '../tableRecord.ts';
import { linesToMove, type MovingLines, moveInKitchen } from './kitchenMove.ts';

/*
 * Guests, or some of their things, go to another table, once however often staff ask for it. Single things are known by their
 * dishes: the ticket may have been saved since it was shown. The kitchen's record follows, also where no answer came.
 */

export interface TableMove {
  table: ServedTable;
  ticket: OrderRecord;
  /** The number of the table that they go to. */
  target: string;
  /** Null for all of it. */
  itemIds: readonly string[] | null;
}

/** A move with the ticket as it was right before. */
interface SentMove extends TableMove, MovingLines {
  key: string;
  /** When it was sent. */
  since: number;
}

/** The ticket on which the things are now; of all of a ticket it is mostly the same. */
interface Moved {
  toOrderId: string | undefined;
}

/** Moves that the kitchen's record may not know yet, should the register end meanwhile. */
const unrecorded = storedList('table_moves_v1', (value) =>
  isRecord(value) && filledText(value.key) && isRecord(value.ticket) && Array.isArray(value.lines)
    ? (value as unknown as SentMove)
    : undefined,
);
const MOST_KEPT = 30;
const forget = ({ key }: SentMove): Promise<boolean> =>
  unrecorded.change((moves) => moves.filter((each) => each.key !== key));
const remember = (move: SentMove): Promise<boolean> =>
  unrecorded.change((moves) => [...moves.filter(({ key }) => key !== move.key), move].slice(-MOST_KEPT));

/** The keys of the moves that this run of the register sees to. */
const own = new Set<string>();

const underWay = new Set<Promise<unknown>>();

function follow(work: Promise<unknown>): void {
  const settled = work.catch((error) => console.warn('[Tische] Küche nach Transfer:', messageOf(error)));
  underWay.add(settled);
  void settled.then(() => underWay.delete(settled));
}

/** Completes when the kitchen's record knows of every move that was made here: its dishes are no news. */
export async function ownMovesEnded(): Promise<void> {
  while (underWay.size) await Promise.all(underWay);
}

const linesOf = ({ items }: OrderRecord, ids: readonly string[]): OrderLine[] =>
  (items ?? []).filter(({ id }) => id && ids.includes(id));

const notFound = () => {
  const data = { error: 'items_not_found' };
  return new ApiFailure(data.error, { response: { status: 409, statusText: '', headers: {}, data } });
};

/** The same things on the ticket as it is now. Only whole lines can move. */
async function asOfNow(move: TableMove): Promise<TableMove> {
  const { ticket, itemIds } = move;
  if (!itemIds) return move;
  const { data } = await api.get<OrderRecord | null>(orderPath(ticket.id));
  const items = data?.items ?? [];
  const places = placesOf(linesOf(ticket, itemIds), items);
  const ids = places.flatMap(({ index, qty }) => (items[index]?.quantity === qty && items[index].id) || []);
  if (!data || !ids.length || ids.length < places.length) throw notFound();
  return { ...move, ticket: data, itemIds: ids };
}

async function transfer({ table, ticket, target, itemIds }: SentMove, headers: Record<string, string>): Promise<Moved> {
  const path = `/pos/tables/${encodeURIComponent(table.number)}/transfer`;
  const { data } = await api.put(path, { targetTable: target, ...(itemIds && { itemIds }) }, { headers });
  const { targetOrderId, mode } = fieldsOf(data);
  return { toOrderId: mode === 'moved' ? ticket.id : (filledText(targetOrderId) ?? undefined) };
}

/** Whether the things have left their ticket, and where they are then. */
async function findMoved({ ticket, target, itemIds }: SentMove): Promise<Moved | null> {
  const { data: now } = await api.get<OrderRecord | null>(orderPath(ticket.id));
  const before = ticket.items ?? [];
  const staying = itemIds ? before.filter(({ id }) => !id || !itemIds.includes(id)) : [];
  const hasLeft = staying.length ? hasArrived(staying, before, now?.items ?? []) : now?.tableNumber === target;
  if (!hasLeft) return null;
  const tables = readTables((await api.get('/pos/tables')).data);
  return { toOrderId: tables.find(({ number }) => number === target)?.orderId ?? undefined };
}

/** The move was made: what the kitchen lacks of the things is due at their new table. */
function tellKitchen(move: SentMove, { toOrderId }: Moved): void {
  const fromOrderId = move.ticket.id;
  const isNews = toOrderId && toOrderId !== fromOrderId;
  const telling = isNews ? moveInKitchen({ ...move, fromOrderId, toOrderId }) : Promise.resolve();
  follow(telling.finally(() => forget(move)));
}

const LOOK_EVERY_MS = 5000;

/** As soon as the old ticket can be read, it tells whether the things have left it. */
async function lookForOutcome(move: SentMove, firstWaitMs = LOOK_EVERY_MS): Promise<void> {
  const isOpen = () => unrecorded.current().some(({ key }) => key === move.key);
  for (let waitMs = firstWaitMs; isOpen(); waitMs = LOOK_EVERY_MS) {
    await sleep(waitMs);
    try {
      const moved = await findMoved(move);
      if (!isOpen()) return;
      if (!moved) return void forget(move);
      return tellKitchen(move, moved);
    } catch (error) {
      // Whoever signs in next lets it look on.
      if (isSurelyRefused(error, true)) return;
    }
  }
}

/** Asks the service to move them. Fails as the request does; one whose outcome is open is followed up by itself. */
export function sendMove(move: TableMove): Promise<void> {
  const { ticket, target, itemIds } = move;
  const earlier = unrecorded.current().findLast((each) => each.ticket.id === ticket.id);
  let sent = earlier;
  const wanted = [target, itemIds && Object.entries(aggregate(linesOf(ticket, itemIds))).sort()];
  const sending = once(`move ${ticket.id}`, wanted, {
    send: async (headers) => {
      const latest = await asOfNow(move);
      const moving = await linesToMove(latest.ticket, latest.itemIds);
      sent = { ...latest, ...moving, key: headers['Idempotency-Key'], since: now() };
      own.add(sent.key);
      await briefly(remember(sent));
      return transfer(sent, headers);
    },
    look: async () => (sent ? findMoved(sent) : null),
  }).then(
    (moved) => sent && tellKitchen(sent, moved),
    (error) => {
      if (sent && isSurelyRefused(error, !!earlier)) void forget(sent);
      else if (sent) follow(lookForOutcome(sent));
      throw error;
    },
  );
  follow(sending.catch(() => {}));
  return sending.then(() => {});
}

/** The last run of the register ended during these: once this completes, the kitchen's record knows what became of them. */
export async function finishEarlierMoves(): Promise<void> {
  for (const move of await surely(unrecorded.read)) {
    if (own.has(move.key)) continue;
    own.add(move.key);
    follow(lookForOutcome(move, 0));
  }
  await ownMovesEnded();
}
