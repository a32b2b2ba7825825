// What was booked and not closed yet, and the sums over it.
import { sum } from '../goods/prices.ts';
import { cashInDrawer } from '../sales/cash.ts';
import type { Order, Payment } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

/** Money for an order, or the promise of it: an invoice. */
export interface Sale {
  order: Order;
  payment?: Payment;
  /** The payment type. */
  name: string;
  amountCents: number;
  tipCents: number;
  staffId: string | undefined;
  staffName: string;
}

const isInvoice = ({ paymentMethod }: Order) => paymentMethod === 'invoice';

/** In every entry of the books: the day whose close has sealed it. Without one, it belongs to the day that runs. */
const isOpen = ({ closedIn }: { closedIn?: string }): boolean => closedIn === undefined;

/** The sales of the day that runs, or those that a wish picks out of all. */
export function salesOf(shop: Shop, wanted: (entry: Order | Payment) => boolean = isOpen): Sale[] {
  const nameOf = (staffId: string) => shop.staff.find(({ id }) => id === staffId)?.name ?? '';
  return shop.orders.flatMap((order): Sale[] => [
    ...order.payments.filter(wanted).map((payment) => ({
      order,
      payment,
      name: payment.paymentType.name,
      amountCents: payment.amountCents,
      tipCents: payment.tipCents,
      staffId: payment.cashierUserId,
      staffName: nameOf(payment.cashierUserId),
    })),
    ...(isInvoice(order) && wanted(order)
      ? [
          {
            order,
            name: 'Auf Rechnung',
            amountCents: order.totalCents,
            tipCents: order.tipCents,
            staffId: undefined,
            staffName: order.staffName ?? '',
          },
        ]
      : []),
  ]);
}

export function groups<Item>(items: Item[], keyOf: (item: Item) => string): [string, Item[]][] {
  const found = new Map<string, Item[]>();
  for (const item of items) found.set(keyOf(item), [...(found.get(keyOf(item)) ?? []), item]);
  return [...found];
}

export const totalOf = (sales: Sale[]) => ({
  count: new Set(sales.map(({ order }) => order)).size,
  totalCents: sum(sales.map(({ amountCents }) => amountCents)),
  tipCents: sum(sales.map(({ tipCents }) => tipCents)),
});

const isCard = ({ payment }: Sale) => payment?.paymentType.isDigital === true;

function staffFigures(sales: Sale[]) {
  const centsOf = (wanted: (sale: Sale) => boolean) => totalOf(sales.filter(wanted)).totalCents;
  const eaten = (type: string) => centsOf(({ order }) => order.fulfillmentType === type);
  const { totalCents } = totalOf(sales);
  const [dineInCents, pickupCents, deliveryCents] = [eaten('DINE_IN'), eaten('PICKUP'), eaten('DELIVERY')];
  return {
    dineInCents,
    pickupCents,
    deliveryCents,
    otherCents: totalCents - dineInCents - pickupCents - deliveryCents,
    cashCents: centsOf(({ payment }) => payment?.paymentType.isCash === true),
    cardCents: centsOf(isCard),
  };
}

/** The taxes of what was paid. A bill that was paid in part counts in part. */
export function taxesOf(sales: Sale[]) {
  const shares = groups(sales, ({ order }) => order.id).flatMap(([, parts]) => {
    const [{ order } = {}] = parts;
    if (!order?.totalCents) return [];
    const share = Math.min(1, totalOf(parts).totalCents / order.totalCents);
    const left = order.totalGrossCents ? 1 - order.discountCents / order.totalGrossCents : 1;
    return order.items.map(({ taxRatePercent, lineGrossCents, lineTaxCents }) => ({
      taxRatePercent,
      grossCents: lineGrossCents * left * share,
      taxCents: lineTaxCents * share,
    }));
  });
  return groups(shares, ({ taxRatePercent }) => String(taxRatePercent)).map(([rate, lines]) => {
    const grossCents = Math.round(sum(lines.map((line) => line.grossCents)));
    const taxCents = Math.round(sum(lines.map((line) => line.taxCents)));
    return { ratePercent: Number(rate), grossCents, netCents: grossCents - taxCents, taxCents };
  });
}

const isFromWeb = ({ source, status }: Order) => source === 'WEB' && !['CANCELLED', 'REJECTED'].includes(status);

/** What the register's own sales have nothing to do with. */
function onlineShopOf(orders: Order[]) {
  const orderValueCents = sum(orders.map(({ totalCents }) => totalCents));
  const paidOnlineCents = sum(orders.filter((order) => order.paymentIntentId).map(({ totalCents }) => totalCents));
  const commissionRatePercent = 2.5;
  const commissionCents = Math.round((paidOnlineCents * commissionRatePercent) / 100);
  return {
    orderCount: orders.length,
    orderValueCents,
    paidOnlineCents,
    paidAtStoreCents: orderValueCents - paidOnlineCents,
    commissionCents,
    commissionRatePercent,
    payoutCents: paidOnlineCents - commissionCents,
  };
}

/** The day that runs, as its reports show it. */
export function dayFigures(shop: Shop) {
  const sales = salesOf(shop);
  const orders = shop.orders.filter(isOpen);
  const cancelled = orders.filter(({ status }) => status === 'CANCELLED');
  const { totalCents: totalRevenueCents, count: orderCount, tipCents: totalTipsCents } = totalOf(sales);
  const sold = [...new Set(sales.map(({ order }) => order))];
  return {
    totalRevenueCents,
    orderCount,
    totalTipsCents,
    invoicePendingCents: totalOf(sales.filter(({ payment }) => !payment)).totalCents,
    expectedCashCents: cashInDrawer(shop),
    breakdown: groups(sales, ({ name }) => name).map(([paymentTypeName, part]) => ({
      paymentTypeName,
      ...totalOf(part),
    })),
    staffBreakdown: groups(sales, ({ staffName }) => staffName).map(([userName, part]) => ({
      userName,
      ...totalOf(part),
      ...staffFigures(part),
    })),
    cardBrandBreakdown: groups(sales.filter(isCard), ({ payment }) => payment?.cardBrand ?? 'other').map(
      ([brand, part]) => ({ brand: brand.toLowerCase(), label: brand, ...totalOf(part) }),
    ),
    fulfillmentBreakdown: groups(sales, ({ order }) => order.fulfillmentType).map(([type, part]) => ({
      type,
      ...totalOf(part),
    })),
    taxBreakdown: taxesOf(sales),
    cancellationCount: cancelled.length,
    cancellationCents: sum(cancelled.map(({ totalCents }) => totalCents)),
    totalDiscountCents: sum(sold.map(({ discountCents }) => discountCents)),
    purchasePayoutCashCents: 0,
    purchaseCount: 0,
    voucherRedeemedCents: 0,
    voucherSoldCents: 0,
    guestCount: sold.filter(({ fulfillmentType }) => fulfillmentType === 'DINE_IN').length,
    onlineShop: onlineShopOf(orders.filter(isFromWeb)),
  };
}

/** Everything that is booked by now belongs to the day that ends. */
export function sealEntries(shop: Shop, dayId: string): void {
  const isDone = ({ status, ticketStatus }: Order) =>
    ticketStatus !== 'SAVED' && ['COMPLETED', 'CANCELLED', 'REJECTED'].includes(status);
  const entries = [
    ...shop.orders.flatMap(({ payments }) => payments),
    ...shop.orders.filter((order) => isDone(order) || isInvoice(order) || isFromWeb(order)),
    ...shop.cashBook,
  ];
  for (const entry of entries) entry.closedIn ??= dayId;
}
