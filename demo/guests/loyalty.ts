import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface LoyalCustomer {
  number: string;
  email: string;
  name: string;
  stamps: number;
  /** One is worth a Rappen. */
  points: number;
}

export const loyalCustomers: LoyalCustomer[] = [
  { number: '100234', email: 'nina.baumann@example.ch', name: 'Nina Baumann', stamps: 7, points: 1250 },
  { number: '100517', email: 'marco.rossi@example.ch', name: 'Marco Rossi', stamps: 12, points: 340 },
];

/** An open tab of a guest, opened with a card. */
export interface CustomerCard {
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  openedAt: string;
}

const stampsRequired = 10;
const rewardText = 'Ein Kaffee nach Wahl';

export function serveLoyalty(app: FastifyInstance, shop: Shop): void {
  const find = (wanted: (customer: LoyalCustomer) => boolean) => {
    const customer = shop.loyalCustomers.find(wanted);
    if (!customer) throw new Refusal(404, 'customer_not_found');
    return customer;
  };
  const byEmail = (email = '') => find((customer) => customer.email === email.toLowerCase());

  app.get('/pos/loyalty/status', () => ({ active: shop.features.stampCard === true }));
  app.get<{ Params: { number: string } }>('/pos/loyalty/user/:number', ({ params }) => {
    const { email, name } = find(({ number }) => number === params.number);
    return { email, name };
  });
  app.get<{ Querystring: { email?: string; userId?: string } }>('/pos/loyalty/progress', ({ query }) => {
    const { stamps } = query.userId ? find(({ number }) => number === query.userId) : byEmail(query.email);
    const completedCards = Math.floor(stamps / stampsRequired);
    const currentStamps = stamps % stampsRequired;
    return {
      stampCard: { stampsRequired, rewardText },
      progress: { currentStamps, completedCards },
      requiredStamps: stampsRequired,
      currentStamps,
      completedCards,
      rewardText,
      freeRewards: completedCards,
    };
  });
  app.post<{ Body: { email?: string; count?: number; items?: { categoryId: string | null; quantity: number }[] } }>(
    '/pos/loyalty/stamp',
    ({ body }) => {
      // One stamp a drink.
      const drinks = body?.items?.filter(({ categoryId }) =>
        shop.menu.some(({ id, isDrink }) => isDrink && id === categoryId),
      );
      const stamps = body?.count ?? drinks?.reduce((total, { quantity }) => total + quantity, 0) ?? 0;
      byEmail(body?.email).stamps += stamps;
      return { stamps };
    },
  );

  app.get<{ Params: { uid: string } }>('/pos/customer-cards/by-uid/:uid', ({ params }) => {
    const card = shop.customerCards.find(({ cardUid }) => cardUid === params.uid);
    if (!card) throw new Refusal(404, 'card_tab_not_open');
    const orders = shop.orders.filter((order) => order.customerCardTabId === card.id);
    return {
      ...card,
      orderCount: orders.length,
      totalCents: orders.reduce((total, { totalCents }) => total + totalCents, 0),
      orders,
    };
  });
}
