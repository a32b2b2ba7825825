/*
 * Keeps the shop's card index: it searches, adds, changes and deletes contacts, and tells what
 * each has bought. Phone numbers are compared in the form that comparablePhone gives, which links
 * contacts to orders and keeps numbers from standing twice. Creating and changing both pass
 * through withChanges, which checks the whole record before anything is stored. noteContact adds
 * people from a sale or an order by a more lenient way that refuses nothing.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { type Contact, comparablePhone } from './people.ts';

type Fields = Partial<Record<keyof Contact, string | null>>;

/**
 * What a contact may be without. The phone and the last name are missing here because withChanges
 * insists on them.
 */
const OPTIONAL = ['firstName', 'street', 'postalCode', 'city', 'email', 'notes'] as const;

/** What all that somebody has bought here, newest first. */
export function ordersOf({ orders, pastOrders }: Shop, { phone, id }: { phone: string; id?: string }) {
  // Undefined for an unreadable number. Without the check below, it would equal every other
  // unreadable one, and orders without a phone would count as this person's.
  const number = comparablePhone(phone);
  const isTheirs = (other: string | null | undefined) =>
    number !== undefined && comparablePhone(other ?? '') === number;
  // An order tied to a contact goes by that tie alone, even if the phone matches somebody else.
  // The items shrink to product names, the shape that past orders already have.
  const sales = orders
    .filter(({ posContactId, customerPhone }) => (posContactId ? posContactId === id : isTheirs(customerPhone)))
    .map(({ items, ...order }) => ({ ...order, goods: items.map(({ productName }) => productName) }));
  return [...sales, ...pastOrders.filter((order) => isTheirs(order.phone))]
    .map(({ id, orderNumber, createdAt, status, totalCents, goods }) => ({
      id,
      orderNumber,
      createdAt,
      status,
      totalCents,
      goods,
    }))
    .sort((one, other) => other.createdAt.localeCompare(one.createdAt));
}

/** Part of a name, a number in any spelling, or an e-mail address. */
export function findContacts({ contacts }: Shop, search = ''): Contact[] {
  // An empty search is part of every text and so finds everybody. "079 555 21 14" becomes
  // +41795552114 and matches by number; "nina baumann" matches because the names are joined by a
  // blank.
  const wanted = search.trim().toLowerCase();
  const number = comparablePhone(wanted);
  return contacts.filter(
    ({ firstName, lastName, phoneE164, email, city }) =>
      phoneE164 === number || [firstName, lastName, email, city].join(' ').toLowerCase().includes(wanted),
  );
}

/** Who is taken in with a piece or an order. */
interface Customer {
  customerName?: string;
  customerPhone?: string | null;
  customerEmail?: string;
  street?: string;
  postalCode?: string;
  city?: string;
}

/** Whoever leaves a number stands in the card index from then on. */
export function noteContact(
  shop: Shop,
  { customerName = '', customerPhone, customerEmail, ...address }: Customer,
): void {
  const phoneE164 = comparablePhone(customerPhone ?? '');
  // A contact already known by this number stays untouched, even if name or address differ now.
  if (!phoneE164 || shop.contacts.some((contact) => contact.phoneE164 === phoneE164)) return;
  // The last word is the last name: "Anna Maria Keller" gives Keller, and the rest is turned back
  // into "Anna Maria". A single word becomes the last name, with null as the first.
  const [lastName = '', ...firstNames] = customerName.split(' ').reverse();
  shop.contacts.push({
    id: shop.id(),
    firstName: firstNames.reverse().join(' ') || null,
    lastName,
    phone: customerPhone ?? '',
    phoneE164,
    street: address.street ?? null,
    postalCode: address.postalCode ?? null,
    city: address.city ?? null,
    email: customerEmail ?? null,
    notes: null,
  });
}

export function serveContacts(app: FastifyInstance, shop: Shop): void {
  const find = (wanted: string): Contact => {
    const found = shop.contacts.find(({ id }) => id === wanted);
    if (!found) throw new Refusal(404, 'contact_not_found');
    return found;
  };

  /** The record with these changes. A number belongs to one contact only. */
  function withChanges(before: Contact, changes: Fields): Contact {
    // Merged first, so that a partial change is judged as the complete record it leads to.
    const { phone, lastName } = { ...before, ...changes };
    // Worked out afresh from the phone; a phoneE164 in the request is ignored.
    const phoneE164 = comparablePhone(phone ?? '');
    if (!phone || !phoneE164) throw new Refusal(400, 'invalid_phone');
    if (!lastName?.trim()) throw new Refusal(400, 'lastname_required');
    if (changes.email && !/^\S+@\S+\.\S+$/.test(changes.email)) throw new Refusal(400, 'invalid_email');
    // The contact's own id is left out, or saving it with its number unchanged would be refused.
    if (shop.contacts.some((other) => other.id !== before.id && other.phoneE164 === phoneE164))
      throw new Refusal(409, 'phone_already_exists');
    // Only fields named in the request change. An empty text or null clears the field to null,
    // while a field left out keeps its value.
    const optional = OPTIONAL.filter((name) => name in changes).map((name) => [name, changes[name] || null]);
    return { ...before, phone, lastName, phoneE164, ...Object.fromEntries(optional) };
  }

  app.get<{ Querystring: { search?: string } }>('/pos/contacts', ({ query }) => ({
    contacts: findContacts(shop, query.search),
  }));
  app.post<{ Body?: Fields }>('/pos/contacts', ({ body }) => {
    const nothing = Object.fromEntries(OPTIONAL.map((name) => [name, null])) as Record<(typeof OPTIONAL)[number], null>;
    // The blank phone and last name fail the checks unless the request supplies them.
    const contact = withChanges({ id: shop.id(), phone: '', phoneE164: '', lastName: '', ...nothing }, body ?? {});
    shop.contacts.push(contact);
    return contact;
  });

  type ById = { Params: { id: string } };
  app.put<ById & { Body?: Fields }>('/pos/contacts/:id', ({ params, body }) => {
    const contact = find(params.id);
    // The checks run before the assignment, so a refusal leaves the contact as it was. Assigning
    // into the same object keeps its place in the list.
    return Object.assign(contact, withChanges(contact, body ?? {}));
  });
  app.delete<ById>('/pos/contacts/:id', ({ params, staff }) => {
    // Asked before the lookup, so other roles get 403 whether the contact exists or not.
    if (staff.role !== 'RESTAURANT_OWNER') throw new Refusal(403, 'forbidden');
    const contact = find(params.id);
    shop.contacts = shop.contacts.filter((other) => other !== contact);
    return { success: true };
  });
  app.get<ById>('/pos/contacts/:id/history', ({ params }) => ({
    orders: ordersOf(shop, find(params.id)).map(({ totalCents, ...order }) => ({
      ...order,
      totalGrossCents: totalCents,
    })),
  }));
  app.get<ById>('/pos/contacts/:id/suggestions', ({ params }) => {
    const bought = ordersOf(shop, find(params.id)).flatMap(({ goods }) => goods);
    const often = (name: string) => bought.filter((other) => other === name).length;
    // Most often bought first. Nina's past orders name Butterzopf three times and the other goods
    // once, so it leads. Equal counts keep the order of the set, which puts the latest purchases
    // first.
    const products = [...new Set(bought)].sort((one, other) => often(other) - often(one));
    return { products: products.slice(0, 5).map((name) => ({ name })) };
  });
}
