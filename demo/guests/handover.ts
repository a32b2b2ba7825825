/*
 * Passes open tickets from one member of the staff to another, in two ways. Either the giver names
 * a colleague, whose PIN is typed at the giver's register, or the giver draws a code that the
 * colleague claims at another one. Both ways end in move, which rewrites who serves the orders and
 * announces the change. Wrong PINs and wrong codes count together against whoever is signed in,
 * and guard stops further tries for a while.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import { isOpenTicket } from '../sales/tickets.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';

/** Lets a colleague take tables over at a register of his own. Valid once. */
export interface HandoverCode {
  code: string;
  fromUserId: string;
  /**
   * Fixed when the code is made; tickets opened later do not come along.
   */
  orderIds: string[];
  /** Epoch milliseconds. */
  expiresAt: number;
}

const CODE_MS = 15 * 60_000;
/**
 * With five wrong tries in the last minute, even a right PIN or code gets 429. The way is free
 * again once the oldest of the five is 60 seconds old.
 */
const MOST_TRIES = 5;
const PAUSE_MS = 60_000;

interface HandoverBody {
  toUserId?: string;
  pin?: string;
  orderIds?: string[];
  code?: string;
}

/**
 * Without a wanted list all open tickets count, with an empty one none. Ids of closed tickets or
 * of a colleague's are passed over in silence.
 */
const openOrdersOf = (shop: Shop, { id }: StaffMember, wanted?: string[]): Order[] =>
  shop.orders.filter((order) => isOpenTicket(order) && order.servedById === id && (wanted?.includes(order.id) ?? true));

export function serveHandover(app: FastifyInstance, shop: Shop): void {
  /** When each member of the staff typed a wrong PIN or code, until a right one. */
  const wrong = new Map<string, number[]>();
  const wrongLately = ({ id }: StaffMember) => (wrong.get(id) ?? []).filter((at) => at > shop.now() - PAUSE_MS);
  const guard = (staff: StaffMember) => {
    if (wrongLately(staff).length >= MOST_TRIES) throw new Refusal(429, 'too_many_attempts');
  };
  // Records the try before it throws. The callers return its result, so that TypeScript knows the
  // path ends there and takes the values checked as present.
  const refuseTry = (staff: StaffMember, error: string): never => {
    wrong.set(staff.id, [...wrongLately(staff), shop.now()]);
    throw new Refusal(400, error);
  };
  const find = (id: unknown) => shop.staff.find((member) => member.id === id);

  function move(from: StaffMember, to: StaffMember, orders: Order[]) {
    if (!orders.length) throw new Refusal(409, 'nothing_to_hand_over');
    // Changes the stored orders themselves, and before the event, so listeners already find the
    // new name.
    for (const order of orders) Object.assign(order, { servedById: to.id, staffName: to.name });
    shop.events.emit('kds:changed', { reason: 'handover', orderIds: orders.map(({ id }) => id) });
    return {
      moved: orders.length,
      toUserId: to.id,
      toUserName: to.name,
      fromUserId: from.id,
      fromUserName: from.name,
      orders: orders.map(({ id, tableNumber }) => ({ id, tableNumber })),
    };
  }

  app.get('/pos/tables/handover/mine', ({ staff }) => {
    const orders = openOrdersOf(shop, staff);
    return {
      count: orders.length,
      orders: orders.map(({ id, tableNumber, ticketNumber, totalCents }) => ({
        id,
        tableNumber,
        ticketNumber,
        totalCents,
      })),
    };
  });

  app.post<{ Body?: HandoverBody }>('/pos/tables/handover', ({ staff, body }) => {
    guard(staff);
    const to = find(body?.toUserId);
    if (!body?.toUserId) throw new Refusal(400, 'to_user_required');
    if (!to) throw new Refusal(404, 'to_user_not_found');
    if (to === staff) throw new Refusal(400, 'same_user');
    if (!body.pin) throw new Refusal(400, 'pin_required');
    // The PIN of the colleague who takes over, not of the giver, although the wrong try counts
    // against the giver.
    if (to.pin !== body.pin) return refuseTry(staff, 'invalid_pin');
    wrong.delete(staff.id);
    return move(staff, to, openOrdersOf(shop, staff, body.orderIds));
  });

  app.post<{ Body?: HandoverBody }>('/pos/tables/handover/code', ({ staff, body }) => {
    const orderIds = openOrdersOf(shop, staff, body?.orderIds).map(({ id }) => id);
    if (!orderIds.length) throw new Refusal(409, 'nothing_to_hand_over');
    // Filled up to six digits: a random 0.03125 gives 31250 and so "031250". As a number, the code
    // would lose its leading zero.
    const code = String(Math.floor(shop.random() * 1_000_000)).padStart(6, '0');
    const expiresAt = shop.now() + CODE_MS;
    // Each member has one code at most; a new one ends the one before.
    shop.handoverCodes = shop.handoverCodes.filter(({ fromUserId }) => fromUserId !== staff.id);
    shop.handoverCodes.push({ code, fromUserId: staff.id, orderIds, expiresAt });
    return {
      code,
      expiresAt: new Date(expiresAt).toISOString(),
      count: orderIds.length,
      qrPayload: `velnora://handover/${code}`,
    };
  });

  app.post<{ Body?: HandoverBody }>('/pos/tables/handover/claim', ({ staff, body }) => {
    guard(staff);
    if (!body?.code) throw new Refusal(400, 'code_required');
    const found = shop.handoverCodes.find(({ code }) => code === body.code);
    const from = find(found?.fromUserId);
    // A code that is not in the list counts as a wrong try; an expired one or the claimer's own is
    // refused without counting.
    if (!found || !from) return refuseTry(staff, 'code_invalid');
    if (found.expiresAt <= shop.now()) throw new Refusal(410, 'code_expired');
    if (from === staff) throw new Refusal(400, 'code_own');
    wrong.delete(staff.id);
    // Spent before the move, so it is gone even if nothing is left to hand over.
    shop.handoverCodes = shop.handoverCodes.filter((each) => each !== found);
    // Looked up afresh: tickets that were closed or changed hands since the code was made stay
    // out.
    return move(from, staff, openOrdersOf(shop, from, found.orderIds));
  });
}
