import { now, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { uuid } from '../../platform/uuid.ts';
import { api } from '../../service/api.ts';
import { isOutcomeOpen } from '../../service/openChoices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { ServedTable } from '../screen/tablesVisit.ts';
import { linesToMove, type MovingLines, moveInKitchen } from './kitchenMove.ts';

/*
 * Guests, or some of their things, go to another table. The service does it; the kitchen's record follows. Without an answer
 * nobody knows whether they are there: the same choice again gets the first result, and the register looks by itself too.
 */

export interface TableMove {
  table: ServedTable;
  ticket: OrderRecord;
  /** The number of the table that they go to. */
  target: string;
  /** Null for all of it. */
  itemIds: readonly string[] | null;
}

interface SentMove extends TableMove, MovingLines {
  key: string;
  /** When it was first sent. */
  since: number;
  /** The kitchen's part is done, or under way. */
  isConcluded: boolean;
}

/** The last move of each ticket, while its outcome is open. */
const open = new Map<string, SentMove>();

const choiceOf = ({ target, itemIds }: TableMove): string => JSON.stringify([target, itemIds && [...itemIds].sort()]);

/** The earlier try, while its outcome is open, if this is one more of the same. */
export function earlierTry(move: TableMove): SentMove | undefined {
  const before = open.get(move.ticket.id);
  return before && choiceOf(before) === choiceOf(move) ? before : undefined;
}

async function sentMoveOf(move: TableMove): Promise<SentMove> {
  const { ticket, itemIds } = move;
  const before = earlierTry(move);
  if (before) return before;
  const moving = await linesToMove(ticket, itemIds);
  const sent = { ...move, ...moving, key: uuid(), since: now(), isConcluded: false };
  open.set(ticket.id, sent);
  return sent;
}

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

async function send(move: SentMove): Promise<void> {
  const { table, ticket, target, itemIds, key } = move;
  const end = () => {
    if (open.get(ticket.id) === move) open.delete(ticket.id);
  };
  try {
    const { data } = await api.put(
      `/pos/tables/${encodeURIComponent(table.number)}/transfer`,
      { targetTable: target, ...(itemIds && { itemIds }) },
      { headers: { 'Idempotency-Key': key } },
    );
    end();
    const { targetOrderId, mode } = fieldsOf(data);
    const toOrderId = filledText(targetOrderId);
    if (!toOrderId || mode === 'moved' || move.isConcluded) return;
    move.isConcluded = true;
    follow(moveInKitchen({ ...move, fromOrderId: ticket.id, toOrderId }));
  } catch (error) {
    if (!isOutcomeOpen(error)) end();
    throw error;
  }
}

const LOOK_EVERY_MS = 5000;

/** As soon as the old ticket can be read, it tells whether the lines have left it. */
async function lookForOutcome(move: SentMove): Promise<void> {
  const { ticket, itemIds } = move;
  while (!move.isConcluded) {
    await sleep(LOOK_EVERY_MS);
    try {
      const { data } = await api.get<OrderRecord>(`/pos/orders/${encodeURIComponent(ticket.id)}`);
      const isStillThere = (data?.items ?? []).some(({ id }) => id && itemIds?.includes(id));
      if (isStillThere || move.isConcluded) return;
      return await send(move);
    } catch (error) {
      if (!isOutcomeOpen(error)) return;
    }
  }
}

/** Asks the service to move them. Fails as the request does; one whose outcome is open is followed up by itself. */
export function sendMove(move: TableMove): Promise<void> {
  const sending = sentMoveOf(move).then(async (sent) => {
    try {
      await send(sent);
    } catch (error) {
      if (isOutcomeOpen(error) && sent.itemIds) follow(lookForOutcome(sent));
      throw error;
    }
  });
  follow(sending.catch(() => {}));
  return sending;
}
