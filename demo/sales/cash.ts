import type { FastifyInstance } from 'fastify';
import { sum, wholeNumber } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface CashEntry {
  at: string;
  /** Negative when money leaves the drawer. */
  amountCents: number;
  reason: string;
  /** What went from the drawer into the cash recycler; negative when it came back. */
  intoMachineCents?: number;
  /** The gold that it was paid for. */
  purchaseId?: string;
  closedIn?: string;
}

/** What lies in the drawer and in the cash recycler together: the float, all cash that was taken, less what was taken out. */
export const cashInDrawer = (shop: Shop): number =>
  sum(shop.cashBook.map(({ amountCents }) => amountCents)) +
  sum(
    shop.orders
      .flatMap(({ payments }) => payments)
      .filter(({ paymentType }) => paymentType.isCash)
      .map(({ amountCents, tipCents }) => amountCents + tipCents),
  );

const TAKEN_OUT = 'Entnahme';

/** By people, since the running day began. */
export const cashTakenOut = ({ cashBook }: Shop): number =>
  -sum(
    cashBook
      .filter(({ reason, closedIn }) => reason.startsWith(TAKEN_OUT) && closedIn === undefined)
      .map(({ amountCents }) => amountCents),
  );

export function serveCash(app: FastifyInstance, shop: Shop): void {
  const keep = (path: string, list: 'drawerOpenings' | 'recyclerProgress' | 'terminalEvents') =>
    app.post<{ Body: Record<string, unknown> }>(path, ({ body }) => {
      shop[list].push({ ...body });
      return { success: true };
    });

  app.get('/pos/cash-status', () => ({ currentCashCents: cashInDrawer(shop) }));
  app.get('/pos/cash-book', () => shop.cashBook);
  app.post<{ Body: { amountCents?: number; type?: string; reason?: string } }>('/pos/cash-book', ({ body }) => {
    const amountCents = wholeNumber(body?.amountCents, 'amountCents') * (body.type === 'OUT' ? -1 : 1);
    const entry = { at: new Date(shop.now()).toISOString(), amountCents, reason: body.reason ?? '' };
    shop.cashBook.push(entry);
    return entry;
  });
  app.post<{ Body: { amountCents?: number; note?: string } }>('/pos/cash-skim', ({ body, staff }) => {
    if (staff.role !== 'RESTAURANT_OWNER' && !staff.permissions['pos.cash_skim'])
      throw new Refusal(403, 'permission_denied');
    if (shop.lock.lockReason === 'DAY_CLOSE') throw new Refusal(423, 'register_locked', { lockReason: 'DAY_CLOSE' });
    const amountCents = wholeNumber(body?.amountCents, 'amountCents');
    if (amountCents <= 0) throw new Refusal(400, 'invalid_amount');
    const at = new Date(shop.now()).toISOString();
    shop.cashBook.push({ at, amountCents: -amountCents, reason: [TAKEN_OUT, body.note].filter(Boolean).join(': ') });
    return { success: true };
  });
  keep('/pos/hardware/drawer-opened', 'drawerOpenings');
  app.post<{ Body: Record<string, unknown> }>('/pos/cashrecycler/inventory', ({ body }) => {
    shop.recyclerCounts.push({ ...body, capturedAt: new Date(shop.now()).toISOString() });
    return { success: true };
  });
  // What the machine held when the day began: the last count before, else the first one since.
  app.get<{ Querystring: { since?: string } }>('/pos/cashrecycler/inventory', ({ query: { since = '' } }) => ({
    baseline: shop.recyclerCounts.findLast(({ capturedAt }) => capturedAt <= since) ?? shop.recyclerCounts[0],
  }));
  keep('/pos/cashrecycler/progress', 'recyclerProgress');
  keep('/pos/wordline/tx-event', 'terminalEvents');
}
