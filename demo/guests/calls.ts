/*
 * Tells registers who is calling and keeps the list of calls and of the devices that report them.
 * A number is brought into comparable form and looked up among contacts first, then among accounts
 * that follow the shop. Logging a call uses the same lookup and puts its result at the front of
 * the list, so the log and the answer agree.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { ordersOf } from './contacts.ts';
import { comparablePhone } from './people.ts';

export interface CallerEvent {
  id: string;
  phone: string;
  matched?: 'contact' | 'follower';
  contact?: object;
  createdAt: string;
}

/** A phone of the staff, or a bridge on the landline, that tells the service who calls. */
export interface CallerDevice {
  id: string;
  name: string | null;
  source: 'app' | 'bridge';
  lastSeenAt: string | null;
  revokedAt: string | null;
}

/** Who has this number, as the service tells it to registers. */
export function resolveCaller(shop: Shop, phone: string) {
  // May be undefined for a number that cannot be compared. It is tested below, since an account
  // without a comparable phone would otherwise match it.
  const number = comparablePhone(phone);
  const contact = shop.contacts.find(({ phoneE164 }) => phoneE164 === number);
  const follower = shop.accounts.find((account) => account.follows && comparablePhone(account.phone) === number);
  // The first word is the first name and the rest the last: "Anna Maria Muster" gives "Anna" and
  // "Maria Muster".
  const [firstName, ...lastNames] = follower?.name.split(' ') ?? [];
  const person =
    number === undefined
      ? undefined
      : (contact ?? (follower && { ...follower, firstName, lastName: lastNames.join(' ') }));
  if (!person) return { known: false, phone };
  const recentOrders = ordersOf(shop, person).map(({ id, orderNumber, totalCents, createdAt }) => ({
    id,
    orderNumber,
    totalCents,
    createdAt,
  }));
  const matched: 'contact' | 'follower' = contact ? 'contact' : 'follower';
  return { known: true, matched, phone: person.phone, contact: person, recentOrders: recentOrders.slice(0, 3) };
}

/** Puts the call into the list that registers can look at. */
export function logCall(shop: Shop, phone: string) {
  const caller = resolveCaller(shop, phone);
  const { matched, contact } = caller;
  const createdAt = new Date(shop.now()).toISOString();
  // Newest first, which the route for events relies on when it cuts the list at fifty.
  shop.callerEvents.unshift({ id: shop.id(), phone: caller.phone, createdAt, ...(matched && { matched, contact }) });
  return caller;
}

export function serveCalls(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { phone?: string; log?: string } }>('/pos/caller/resolve', ({ query }) => {
    const { phone, log } = query;
    if (!phone) throw new Refusal(400, 'phone_required');
    return log === '1' ? logCall(shop, phone) : resolveCaller(shop, phone);
  });
  app.get('/pos/caller/events', () => ({ events: shop.callerEvents.slice(0, 50) }));
  app.get('/pos/caller/devices', () => shop.callerDevices);
  app.post('/pos/caller/devices/pair', () => {
    // Six digits, from 100000 to 999999, valid for five minutes. A new code replaces the one
    // before.
    shop.callerPairing = { code: String(100_000 + Math.floor(shop.random() * 900_000)), until: shop.now() + 300_000 };
    return { code: shop.callerPairing.code };
  });
  app.delete<{ Params: { id: string } }>('/pos/caller/devices/:id', ({ params }) => {
    const device = shop.callerDevices.find(({ id }) => id === params.id);
    if (!device) throw new Refusal(404, 'not_found');
    // The device stays in the list, and a second removal keeps the first time.
    device.revokedAt ??= new Date(shop.now()).toISOString();
    return { success: true };
  });
}
