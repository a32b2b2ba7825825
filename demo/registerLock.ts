/*
 * Serves the state of the register's lock from one object in the shop, which the routes change in
 * place. Unlocking answers requiresOpen and leaves a DAY_CLOSE lock standing.
 */
import type { FastifyInstance } from 'fastify';
import type { Shop } from './shop.ts';

export interface RegisterLock {
  locked: boolean;
  lockReason: 'DAY_CLOSE' | 'PAUSE' | null;
  reopenAllowedAt: string | null;
}

export function serveRegisterLock(app: FastifyInstance, shop: Shop): void {
  const { lock } = shop;

  app.get('/pos/register/status', () => ({ ...lock, registerLocked: lock.locked }));
  app.post('/pos/register/lock', () => {
    // A lock that already stands keeps its reason: turning DAY_CLOSE into PAUSE would let the
    // unlock route release it.
    if (!lock.locked) Object.assign(lock, { locked: true, lockReason: 'PAUSE' });
    return lock;
  });
  // A closed day ends by opening the register with its cash, not by signing in.
  app.post('/pos/register/unlock', () => {
    const requiresOpen = lock.lockReason === 'DAY_CLOSE';
    if (!requiresOpen) Object.assign(lock, { locked: false, lockReason: null });
    return { ...lock, requiresOpen };
  });
}
