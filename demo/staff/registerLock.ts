import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import { cashInDrawer } from '../sales/cash.ts';
import type { Shop } from '../shop.ts';

export interface RegisterLock {
  locked: boolean;
  lockReason: 'DAY_CLOSE' | 'PAUSE' | null;
  reopenAllowedAt: string | null;
}

export function serveRegisterLock(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/register/status', () => ({ ...shop.lock, registerLocked: shop.lock.locked }));
  app.post('/pos/register/lock', () => {
    const { lock } = shop;
    if (!lock.locked) Object.assign(lock, { locked: true, lockReason: 'PAUSE' });
    return lock;
  });
  // A closed day ends by opening the register with its cash, not by signing in.
  app.post('/pos/register/unlock', () => {
    const { lock } = shop;
    const requiresOpen = lock.lockReason === 'DAY_CLOSE';
    if (!requiresOpen) Object.assign(lock, { locked: false, lockReason: null });
    return { ...lock, requiresOpen };
  });
  app.post<{ Body: { openingCashCents?: number } }>('/pos/register/open', ({ body }) => {
    const { lock } = shop;
    const openingCashCents = wholeNumber(body?.openingCashCents, 'openingCashCents');
    if (lock.reopenAllowedAt && Date.parse(lock.reopenAllowedAt) > shop.now())
      throw new Refusal(409, 'day_closed', { reopenAllowedAt: lock.reopenAllowedAt });
    Object.assign(lock, { locked: false, lockReason: null, reopenAllowedAt: null });
    // The day begins with what was counted into the drawer.
    const at = new Date(shop.now()).toISOString();
    shop.cashBook.push({ at, amountCents: openingCashCents - cashInDrawer(shop), reason: 'Anfangsbestand' });
    return { ...lock, openingCashCents };
  });
}
