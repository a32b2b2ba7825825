// What the page of the demonstration can let happen.
import {
  appointmentArrives,
  appointmentPaidOnline,
  depositArrives,
  kitchenReady,
  messageArrives,
  orderArrives,
  orderCancelled,
  orderReminder,
  reservationArrives,
} from './arrivals.ts';
import { changeTrade } from './changeTrade.ts';
import { closeDay, openDay } from './day/registerDay.ts';
import { nextTimeAt } from './guests/reservations.ts';
import { goldRises } from './purchases/purchaseDesk.ts';
import { cashInDrawer } from './sales/cash.ts';
import type { Order } from './sales/orderRecord.ts';
import { isOpenTicket } from './sales/tickets.ts';
import type { Shop } from './shop.ts';
import { addsToTable, opensTable } from './staff/handheld.ts';

function ofLastOnlineOrder(shop: Shop, run: (shop: Shop, order: Order) => void, wanted?: string): void {
  const last = shop.orders.findLast(
    ({ orderNumber, status }) =>
      orderNumber.startsWith('ORD') && status !== 'CANCELLED' && status === (wanted ?? status),
  );
  if (last) run(shop, last);
}

function ofLastTicket(shop: Shop, run: (ticket: Order) => void): void {
  const ticket = shop.orders.findLast(isOpenTicket);
  if (ticket) run(ticket);
}

export const happenings: Record<string, Record<string, (shop: Shop) => unknown>> = {
  'Welches Geschäft': {
    'Bäckerei-Café oder Coiffeur': (shop) => {
      shop.features.businessMode = shop.features.businessMode === 'service' ? 'food' : 'service';
      shop.events.emit('features:updated');
    },
    'Bäckerei-Café oder Schmuckgeschäft': changeTrade,
    'Schmuckgeschäft: mit oder ohne Lager': (shop) => {
      shop.features.wmsTier = shop.features.wmsTier === 'none' ? 'basic' : 'none';
      shop.events.emit('features:updated');
    },
  },
  'Gäste bestellen': {
    'Online-Bestellung trifft ein': (shop) => orderArrives(shop),
    'Online-Bestellung für morgen': (shop) =>
      orderArrives(shop, { scheduledFor: new Date(nextTimeAt(nextTimeAt(shop.now(), 0), 12)).toISOString() }),
    'Bestellung, bezahlt an der Kasse': (shop) => orderArrives(shop, { paymentMethod: 'at_store' }),
    'Lieferung mit einem Hinweis': (shop) =>
      orderArrives(shop, {
        fulfillmentType: 'DELIVERY',
        deliveryAddress: 'Kirchweg 5, 8400 Winterthur',
        note: 'Klingel defekt, bitte anrufen 🙏',
      }),
    'Bestellung vom Tisch (QR)': (shop) =>
      orderArrives(shop, { source: 'QR', tableNumber: '11', fulfillmentType: 'DINE_IN' }),
    'Bestellung vom Kiosk': (shop) => orderArrives(shop, { source: 'KIOSK' }),
    'Wartende Bestellung erinnert': (shop) => ofLastOnlineOrder(shop, orderReminder, 'SUBMITTED'),
    'Gast storniert die letzte Bestellung': (shop) => ofLastOnlineOrder(shop, orderCancelled),
  },
  'Küche und Service': {
    'Handgerät: ein Tisch bestellt drei Gänge': opensTable,
    'Handgerät: der Tisch bestellt nach': addsToTable,
    'Bar ist fertig': (shop) =>
      ofLastTicket(shop, (ticket) =>
        kitchenReady(shop, ticket, { label: 'Bar', categoryIds: ['heissgetraenke', 'kaltgetraenke'] }),
      ),
    'Küche ist fertig': (shop) => ofLastTicket(shop, (ticket) => kitchenReady(shop, ticket)),
    'Küchenbon pro Gang: ein oder aus': (shop) => {
      shop.features.coursePrintSplit = !shop.features.coursePrintSplit;
      shop.events.emit('features:updated');
    },
  },
  'Gäste kommen zu Besuch': {
    'Gast fragt nach einem Tisch': (shop) => reservationArrives(shop),
    'Gast bucht einen Tisch': (shop) => reservationArrives(shop, { status: 'CONFIRMED', tableNumber: '14' }),
    'Gast bezahlt eine Anzahlung': (shop) => depositArrives(shop),
    'Kundin bucht einen Termin': (shop) => appointmentArrives(shop),
    'Kundin bezahlt einen Termin online': appointmentPaidOnline,
  },
  'Im Laden': {
    'Kundin schreibt': (shop) => messageArrives(shop),
    'Tag ist abgeschlossen': (shop) => {
      closeDay(shop);
      shop.lock.reopenAllowedAt = new Date(nextTimeAt(shop.now(), 5)).toISOString();
    },
    'Der Goldkurs steigt': goldRises,
    'Inhaberin gibt die Kasse frei': (shop) => openDay(shop, cashInDrawer(shop)),
  },
};
