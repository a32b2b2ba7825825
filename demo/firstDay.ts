// What has happened in the shop before anybody opens the register: a few sales and guests who sit at their tables.
import type { Caller } from './requests/caller.ts';
import { bookSale } from './sales/sales.ts';
import { saveTicket } from './sales/tickets.ts';
import { sampleSale } from './sampleSale.ts';
import type { Shop } from './shop.ts';

const sales: [minutesAgo: number, staff: string, goods: Record<string, number>, payment: string][] = [
  [138, 'aylin', { 'cafe-creme': 1, buttergipfel: 1 }, 'pay-cash'],
  [121, 'aylin', { buttergipfel: 6, weggli: 6 }, 'pay-card'],
  [96, 'noah', { cappuccino: 2, nussgipfel: 1 }, 'pay-twint'],
  [74, 'aylin', { schinkensandwich: 1, apfelschorle: 1 }, 'pay-cash'],
  [51, 'luca', { butterzopf: 1, 'honig-aus-der-region': 1 }, 'pay-card'],
];

const tables: [minutesAgo: number, staff: string, table: string, goods: Record<string, number>, guest?: string][] = [
  [47, 'aylin', '3', { schale: 2, buttergipfel: 2, orangensaft: 2 }],
  [33, 'luca', '5', { tagessuppe: 1, kaesewaehe: 1, mineralwasser: 2 }],
  [12, 'aylin', '12', { 'latte-macchiato': 1, cremeschnitte: 1 }, 'Frau Ammann'],
];

export function openShop(shop: Shop): void {
  const then = (minutesAgo: number): Shop => ({ ...shop, now: () => shop.now() - minutesAgo * 60_000 });
  const caller = (id: string): Caller => {
    const staff = shop.staff.find((member) => member.id === id);
    if (!staff) throw new Error(`Nobody is called "${id}".`);
    return { staff, device: '', replay: false };
  };

  const at = new Date(then(155).now()).toISOString();
  const openingCashCents = 30000;
  Object.assign(shop.day, { sinceDate: at, openingCashCents });
  shop.cashBook.push({ at, amountCents: openingCashCents, reason: 'Anfangsbestand' });
  for (const [minutesAgo, staff, goods, paymentTypeId] of sales) {
    const sale = sampleSale(shop, goods);
    const payments = sale.payments?.map((payment) => ({ ...payment, paymentTypeId }));
    bookSale(then(minutesAgo), caller(staff), { ...sale, payments });
  }
  for (const [minutesAgo, staff, tableNumber, goods, customerName] of tables) {
    const { items } = sampleSale(shop, goods, { fulfillmentType: 'DINE_IN' });
    saveTicket(then(minutesAgo), caller(staff), { items, tableNumber, customerName, fulfillmentType: 'DINE_IN' });
  }
  const finishing = shop.tables.find(({ number }) => number === '14');
  if (finishing) finishing.heldUntil = new Date(shop.now() + 12 * 60_000).toISOString();
}
