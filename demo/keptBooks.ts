import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { FastifyInstance } from 'fastify';
import type { Shop } from './shop.ts';

/** What outlives the service's process. The rest of the shop is as its files say. */
const kept = [
  'sessions',
  'features',
  'switches',
  'lock',
  'menu',
  'otherMenu',
  'optionGroups',
  'formerProducts',
  'formerPrices',
  'orders',
  'lastNumbers',
  'cashBook',
  'day',
  'sealedDays',
  'stornos',
  'stock',
  'stockMovements',
  'supplierReturns',
  'vouchers',
  'punchCards',
  'postfinanceRefunds',
  'shifts',
  'reservations',
  'appointments',
  'repairs',
  'specialOrders',
  'handoverCodes',
  'chats',
  'printers',
  'receiptSettings',
  'recycler',
  'metalPrices',
  'purchases',
  'loyalCustomers',
  'businessCustomers',
  'contacts',
  'accounts',
  'pastOrders',
  'callerEvents',
  'callerDevices',
  'cardAccounts',
  'cardHolds',
  'cardPayouts',
  'cardTabs',
] as const;

/** Keeps the books in a file, so that whoever starts the demonstration again finds the day as it was. */
export function keepBooks(app: FastifyInstance, shop: Shop, file: string): void {
  if (existsSync(file)) {
    const { lastNumbers, features, ...books } = JSON.parse(readFileSync(file, 'utf8'));
    Object.assign(shop, books);
    // What is new since stays as the files say.
    Object.assign(shop.lastNumbers, lastNumbers);
    Object.assign(shop.features, features);
  }
  app.addHook('onResponse', async ({ method }) => {
    if (method === 'GET') return;
    writeFileSync(`${file}.new`, JSON.stringify(Object.fromEntries(kept.map((name) => [name, shop[name]]))));
    renameSync(`${file}.new`, file);
  });
}
