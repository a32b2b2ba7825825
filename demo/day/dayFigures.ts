// What was booked and not closed yet, and the sums over it.
import { sum } from '../goods/prices.ts';
import { goldPaidInCash } from '../purchases/purchaseDesk.ts';
import { cashInDrawer, cashTakenOut } from '../sales/cash.ts';
import type { Order, Payment } from '../sales/orderRecord.ts';
import { paidOnline } from '../sales/paymentTypes.ts';
import type { Storno } from '../sales/stornos.ts';
import type { Shop } from '../shop.ts';

const INVOICE = 'Auf Rechnung';

/** Money for an order, the promise of it, which is an invoice, or money that went back. */
export interface Sale {
  order: Order;
  payment?: Payment;
  /** The payment type. */
  name: string;
  amountCents: number;
  tipCents: number;
  staffName: string;
  createdAt: string;
}

const wentBack = { Bar: 'Bargeld', Karte: 'Karte', Kundenkarte: 'Kundenkarte', Gutschein: 'Gutschein' };

/** A refund by the ways that its money took. A bill that was cancelled before it was paid moved none. */
function refundsOf(shop: Shop, { orderId, staffName, content, createdAt }: Storno): Sale[] {
  const order = shop.orders.find(({ id }) => id === orderId);
  const { refundMethod, refundCents, cardRefundCents = 0, cashRefundCents = 0, cardSplitVersion } = content;
  const name = wentBack[refundMethod as keyof typeof wentBack];
  if (!order || !name) return [];
  const parts: [string, number][] = cardSplitVersion
    ? [
        [wentBack.Karte, Number(cardRefundCents)],
        [wentBack.Bar, Number(cashRefundCents)],
      ]
    : [[name, refundCents]];
  return parts
    .filter(([, cents]) => cents > 0)
    .map(([way, cents]) => ({ order, name: way, amountCents: -cents, tipCents: 0, staffName, createdAt }));
}

const isInvoice = ({ paymentMethod }: Order) => paymentMethod === 'invoice';

/** In every entry of the books: the day whose close has sealed it. Without one, it belongs to the day that runs. */
const isOpen = ({ closedIn }: { closedIn?: string }): boolean => closedIn === undefined;

/** What the online shop charged is paid out later, and is no money of the register. */
const isTakenHere = ({ paymentType }: Payment): boolean => paymentType.id !== paidOnline.id;

/** The sales of the day that runs, or those that a wish picks out of all. */
export function salesOf(shop: Shop, wanted: (entry: Order | Payment | Storno) => boolean = isOpen): Sale[] {
  const nameOf = (staffId: string) => shop.staff.find(({ id }) => id === staffId)?.name ?? '';
  const sold = shop.orders.flatMap((order): Sale[] => [
    ...order.payments
      .filter((payment) => wanted(payment) && isTakenHere(payment))
      .map((payment) => ({
        order,
        payment,
        name: payment.paymentType.name,
        amountCents: payment.amountCents,
        tipCents: payment.tipCents,
        staffName: nameOf(payment.cashierUserId),
        createdAt: payment.createdAt,
      })),
    ...(isInvoice(order) && wanted(order)
      ? [
          {
            order,
            name: INVOICE,
            amountCents: order.totalCents,
            tipCents: order.tipCents,
            staffName: order.staffName ?? '',
            createdAt: order.createdAt,
          },
        ]
      : []),
  ]);
  return [...sold, ...shop.stornos.filter(wanted).flatMap((storno) => refundsOf(shop, storno))];
}

export function groups<Item>(items: Item[], keyOf: (item: Item) => string): [string, Item[]][] {
  const found = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = found.get(key);
    if (group) group.push(item);
    else found.set(key, [item]);
  }
  return [...found];
}

export const totalOf = (sales: Sale[]) => ({
  count: new Set(sales.filter(({ amountCents }) => amountCents >= 0).map(({ order }) => order)).size,
  totalCents: sum(sales.map(({ amountCents }) => amountCents)),
  tipCents: sum(sales.map(({ tipCents }) => tipCents)),
});

export const isCash = ({ name }: Sale) => name === wentBack.Bar;
export const isCard = ({ payment, name }: Sale) =>
  name === wentBack.Karte || payment?.paymentType.code === 'EXT_TERMINAL';
export const isCashless = (sale: Sale) => isCard(sale) || sale.payment?.paymentType.isDigital;

function staffFigures(sales: Sale[]) {
  const centsOf = (wanted: (sale: Sale) => unknown) => totalOf(sales.filter(wanted)).totalCents;
  const eaten = (type: string) => centsOf(({ order }) => order.fulfillmentType === type);
  const { totalCents } = totalOf(sales);
  const [dineInCents, pickupCents, deliveryCents] = [eaten('DINE_IN'), eaten('PICKUP'), eaten('DELIVERY')];
  return {
    dineInCents,
    pickupCents,
    deliveryCents,
    otherCents: totalCents - dineInCents - pickupCents - deliveryCents,
    cashCents: centsOf(isCash),
    cardCents: centsOf(isCard),
  };
}

/** The goods that were paid. Of a bill that was paid in part, each line counts in part. */
export function goodsOf(sales: Sale[]) {
  return groups(sales, ({ order }) => order.id).flatMap(([, parts]) => {
    const [{ order } = {}] = parts;
    if (!order?.totalCents) return [];
    const share = sum(parts.map(({ amountCents }) => amountCents)) / order.totalCents;
    const left = order.totalGrossCents ? 1 - order.discountCents / order.totalGrossCents : 1;
    return order.items.map(({ productId, productName, quantity, taxRatePercent, lineGrossCents, lineTaxCents }) => ({
      productId,
      productName,
      quantity: quantity * share,
      taxRatePercent,
      grossCents: lineGrossCents * left * share,
      taxCents: lineTaxCents * share,
    }));
  });
}

export function taxesOf(sales: Sale[]) {
  return groups(goodsOf(sales), ({ taxRatePercent }) => String(taxRatePercent)).map(([rate, lines]) => {
    const grossCents = Math.round(sum(lines.map((line) => line.grossCents)));
    const taxCents = Math.round(sum(lines.map((line) => line.taxCents)));
    return { ratePercent: Number(rate), grossCents, netCents: grossCents - taxCents, taxCents };
  });
}

/** A voucher or a discount has paid for all of it. */
const costNothing = ({ paymentStatus, payments, status }: Order) =>
  paymentStatus === 'BEZAHLT' && !payments.length && status !== 'CANCELLED';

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

/** The same sales by how they were paid and how they were eaten. */
export const breakdownsOf = (sales: Sale[]) => ({
  invoicePendingCents: totalOf(sales.filter(({ name }) => name === INVOICE)).totalCents,
  payments: groups(sales, ({ name }) => name).map(([paymentTypeName, part]) => ({ paymentTypeName, ...totalOf(part) })),
  cardBrands: groups(sales.filter(isCard), ({ payment }) => payment?.cardBrand ?? 'other').map(([brand, part]) => ({
    brand: brand.toLowerCase(),
    label: brand,
    ...totalOf(part),
  })),
  fulfillment: groups(sales, ({ order }) => order.fulfillmentType).map(([type, part]) => ({
    type,
    ...totalOf(part),
  })),
});

/** The day that runs, as its reports show it. */
export function dayFigures(shop: Shop) {
  const sales = salesOf(shop);
  const orders = shop.orders.filter(isOpen);
  const stornos = shop.stornos.filter(isOpen);
  const { totalCents: totalRevenueCents, count: orderCount, tipCents: totalTipsCents } = totalOf(sales);
  const sold = [...new Set([...sales.map(({ order }) => order), ...orders.filter(costNothing)])];
  const { invoicePendingCents, payments, cardBrands, fulfillment } = breakdownsOf(sales);
  return {
    totalRevenueCents,
    orderCount,
    totalTipsCents,
    invoicePendingCents,
    expectedCashCents: cashInDrawer(shop),
    breakdown: payments,
    staffBreakdown: groups(sales, ({ staffName }) => staffName).map(([userName, part]) => ({
      userName,
      ...totalOf(part),
      ...staffFigures(part),
    })),
    cardBrandBreakdown: cardBrands,
    fulfillmentBreakdown: fulfillment,
    taxBreakdown: taxesOf(sales),
    cancellationCount: stornos.length,
    cancellationCents: sum(stornos.map(({ content }) => content.refundCents)),
    totalDiscountCents: sum(sold.map(({ discountCents }) => discountCents)),
    cashSkimCents: cashTakenOut(shop),
    ...goldPaidInCash(shop),
    voucherRedeemedCents: sum(sold.filter(({ couponCode }) => couponCode).map(({ discountCents }) => discountCents)),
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
    ...shop.stornos,
  ];
  for (const entry of entries) entry.closedIn ??= dayId;
}
