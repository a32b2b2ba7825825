import type { FastifyInstance } from 'fastify';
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
}
