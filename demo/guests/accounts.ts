import type { FastifyInstance } from 'fastify';
import { sum } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { findContacts, ordersOf } from './contacts.ts';
import { comparablePhone } from './people.ts';

/** People with an account at the service, and what each has bought here. */
export function serveAccounts(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { search?: string; includeContacts?: string } }>('/pos/customers', ({ query }) => {
    const wanted = query.search?.trim().toLowerCase() ?? '';
    const number = comparablePhone(wanted);
    const users = shop.accounts
      .filter(
        ({ name, email, phone }) =>
          comparablePhone(phone) === number || `${name} ${email}`.toLowerCase().includes(wanted),
      )
      .map(({ id, name, email, phone }) => ({ id, name, email, phone }));
    return query.includeContacts === '1' ? { users, contacts: findContacts(shop, wanted) } : users;
  });
  app.get<{ Params: { id: string } }>('/pos/customers/:id/history', ({ params }) => {
    const account = shop.accounts.find(({ id }) => id === params.id);
    if (!account) throw new Refusal(404, 'customer_not_found');
    const orders = ordersOf(shop, { phone: account.phone }).map(({ goods: _goods, ...order }) => order);
    const paid = orders.filter(({ status }) => status !== 'CANCELLED');
    return { orders, totalSpentCents: sum(paid.map(({ totalCents }) => totalCents)) };
  });
}
