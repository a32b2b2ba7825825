import picture from '../../../demo/pictures/butterzopf.svg';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ReceiptPreview } from './ReceiptPreview.tsx';
import style from './ReceiptPreviewSample.module.css';

const dinner: OrderRecord = {
  id: 'dinner',
  referenceNumber: '42',
  orderNumber: 'POS-1009',
  ticketNumber: 'T-104',
  ticketPaidAt: '2026-03-05T18:05:00',
  status: 'PARTIALLY_REFUNDED',
  tableNumber: '12',
  fulfillmentType: 'DINE_IN',
  couponCode: 'GUT-2026-AB12',
  discountCents: 1000,
  totalCents: 6652,
  staffName: 'Luca',
  items: [
    { productName: 'Tagessuppe', quantity: 2, lineGrossCents: 1900, course: 1, taxRatePercent: 8.1, lineTaxCents: 142 },
    {
      productName: 'Rindsfilet Café de Paris',
      quantity: 1,
      lineGrossCents: 4850,
      course: 2,
      taxRatePercent: 8.1,
      lineTaxCents: 363,
      optionsText: 'Medium, +Pfeffersauce (+CHF 3.50)',
      note: 'ohne Salz',
    },
    { productName: 'Bauernbrot', quantity: 1, lineGrossCents: 902, taxRatePercent: 2.6, lineTaxCents: 23 },
  ],
  payments: [{ paymentType: { id: 'cash', name: 'Bargeld' }, amountCents: 6650, givenCents: 10000 }],
};

const delivery: OrderRecord = {
  id: 'delivery',
  orderNumber: 'ORD-5001',
  createdAt: '2026-03-05T18:00:00',
  fulfillmentType: 'DELIVERY',
  paymentMethod: 'at_store',
  status: 'SUBMITTED',
  customerName: 'Ada Zimmermann',
  customerPhone: '079 555 01 02',
  deliveryAddress: 'Kirchweg 5, 8400 Winterthur',
  deliveryFeeCents: 500,
  totalCents: 2250,
  items: [
    { productName: 'Pizza Margherita', quantity: 1, lineGrossCents: 1750, taxRatePercent: 2.6, lineTaxCents: 44 },
  ],
};

const business = {
  restaurantName: 'Café Sonnegg',
  restaurantAddress: 'Marktgasse 12\n8400 Winterthur',
  restaurantPhone: '052 555 01 20',
  receiptSettings: { logoUrl: picture, bonHeader: 'Montag geschlossen', vatNumber: 'CHE-123.456.788' },
};

/** One that was given back in part, and one that still has to be paid. */
export const ReceiptPreviewSample = () => (
  <div className={style.samples}>
    <ReceiptPreview order={dinner} {...business} />
    <ReceiptPreview order={delivery} {...business} />
  </div>
);
