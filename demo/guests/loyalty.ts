/*
 * Runs the stamp card: it finds a customer by number or e-mail, shows the progress, adds stamps
 * and hands out rewards. Stamps are a running total that redeeming does not lower; redeemed counts
 * the rewards taken instead. What is still free is worked out from the two each time, never
 * stored.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface LoyalCustomer {
  number: string;
  email: string;
  name: string;
  stamps: number;
  /** Rewards that the customer has had. */
  redeemed?: number;
  /** One is worth a Rappen. */
  points: number;
}

export const loyalCustomers: LoyalCustomer[] = [
  { number: '100234', email: 'nina.baumann@example.ch', name: 'Nina Baumann', stamps: 7, points: 1250 },
  { number: '100517', email: 'marco.rossi@example.ch', name: 'Marco Rossi', stamps: 12, points: 340 },
];

const stampsRequired = 10;
const rewardText = 'Ein Kaffee nach Wahl';

/**
 * Marco's 12 stamps make one full card, so one reward is free. Once he has had it, 1 - 1 leaves
 * none until he reaches 20 stamps.
 */
const freeRewards = ({ stamps, redeemed = 0 }: LoyalCustomer): number => Math.floor(stamps / stampsRequired) - redeemed;

export function serveLoyalty(app: FastifyInstance, shop: Shop): void {
  const find = (wanted: (customer: LoyalCustomer) => boolean) => {
    const customer = shop.loyalCustomers.find(wanted);
    if (!customer) throw new Refusal(404, 'customer_not_found');
    return customer;
  };
  // Only the address asked for is lowered, so the stored ones must be in small letters to be
  // found.
  const byEmail = (email = '') => find((customer) => customer.email === email.toLowerCase());

  app.get('/pos/loyalty/status', () => ({ active: shop.features.stampCard === true }));
  app.get<{ Params: { number: string } }>('/pos/loyalty/user/:number', ({ params }) => {
    const { email, name } = find(({ number }) => number === params.number);
    return { email, name };
  });
  app.get<{ Querystring: { email?: string; userId?: string } }>('/pos/loyalty/progress', ({ query }) => {
    // The number wins when both are given.
    const customer = query.userId ? find(({ number }) => number === query.userId) : byEmail(query.email);
    const { stamps } = customer;
    // With 12 stamps, one card is complete and two stamps stand on the next. Completed cards
    // include those already redeemed, unlike freeRewards.
    const completedCards = Math.floor(stamps / stampsRequired);
    const currentStamps = stamps % stampsRequired;
    return {
      stampCard: { stampsRequired, rewardText },
      progress: { currentStamps, completedCards },
      requiredStamps: stampsRequired,
      currentStamps,
      completedCards,
      rewardText,
      freeRewards: freeRewards(customer),
    };
  });
  app.post<{ Body: { email?: string; count?: number; items?: { categoryId: string | null; quantity: number }[] } }>(
    '/pos/loyalty/stamp',
    ({ body }) => {
      // One stamp a drink.
      const drinks = body?.items?.filter(({ categoryId }) =>
        shop.menu.some(({ id, isDrink }) => isDrink && id === categoryId),
      );
      // A count in the request wins, even 0. Otherwise the quantities of the drinks add up: two
      // coffees and a cake make 2 stamps, if only the coffees' category is marked as drinks. With
      // neither count nor items it is 0.
      const stamps = body?.count ?? drinks?.reduce((total, { quantity }) => total + quantity, 0) ?? 0;
      byEmail(body?.email).stamps += stamps;
      return { stamps };
    },
  );
  app.post<{ Body: { email?: string } }>('/pos/loyalty/redeem', ({ body }) => {
    const customer = byEmail(body?.email);
    // Must come before the line below, or redeemed could outgrow the full cards.
    if (freeRewards(customer) <= 0) throw new Refusal(409, 'no_reward_available');
    customer.redeemed = (customer.redeemed ?? 0) + 1;
    return { success: true };
  });
}
