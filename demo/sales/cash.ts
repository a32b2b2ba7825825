import type { FastifyInstance } from 'fastify';
import { sum, wholeNumber } from '../goods/prices.ts';
import type { Shop } from '../shop.ts';

export interface CashEntry {
  at: string;
  /** Negative when money leaves the drawer. */
  amountCents: number;
  reason: string;
  /** What went from the drawer into the cash recycler; negative when it came back. */
  intoMachineCents?: number;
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

export function serveCash(app: FastifyInstance, shop: Shop): void {
  const keep = (path: string, list: 'drawerOpenings' | 'recyclerCounts' | 'recyclerProgress' | 'terminalEvents') =>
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
  keep('/pos/hardware/drawer-opened', 'drawerOpenings');
  keep('/pos/cashrecycler/inventory', 'recyclerCounts');
  keep('/pos/cashrecycler/progress', 'recyclerProgress');
  keep('/pos/wordline/tx-event', 'terminalEvents');
}
