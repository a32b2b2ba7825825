// Old gold, bought over the counter: the prices of the day, and what was paid out.
import type { FastifyInstance } from 'fastify';
import { sum, wholeNumber } from '../goods/prices.ts';
import { francs, html } from '../html.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { ID_THRESHOLD_CENTS, METALS, type Metal, type Purchase, type SentItem, valueItem } from './purchase.ts';

/**
 * The count of purchases is added to this: with four in the list, the next is A-0319. Cancelled
 * ones stay in the list, so their numbers are not given out again.
 */
const FIRST_NUMBER = 315;
const ID_TYPES = ['ID_CARD', 'PASSPORT', 'DRIVER_LICENSE', 'RESIDENCE_PERMIT'];

/**
 * The owner needs no entry in permissions; for others it has to be exactly true.
 */
const may = ({ role, permissions }: StaffMember, permission: string): boolean =>
  role === 'RESTAURANT_OWNER' || permissions[permission] === true;

/**
 * Everything is optional because it comes from the request; book and checkSeller decide what has
 * to be there.
 */
type Sent = Partial<Omit<Purchase, 'items'>> & { items?: SentItem[] };

/** Whose gold it is, and whether the law wants to know more about it. */
function checkSeller(sent: Sent, totalCents: number): void {
  const { sellerName, sellerStreet, sellerCity, sellerBirthDate, sellerIdType, sellerIdNumber, idVerified } = sent;
  if (!sellerName?.trim()) throw new Refusal(400, 'seller_name_required');
  if (!sellerStreet?.trim() || !sellerCity?.trim()) throw new Refusal(400, 'seller_address_required');
  if (sellerBirthDate && !(/^\d{4}-\d\d-\d\d$/.test(sellerBirthDate) && Date.parse(sellerBirthDate)))
    throw new Refusal(400, 'birth_date_invalid');
  if (sellerIdType && !ID_TYPES.includes(sellerIdType)) throw new Refusal(400, 'seller_id_type_invalid');
  // All three count together: a kind of document, a number that is not blank, and the mark that
  // somebody has looked at it.
  const isKnown = sellerIdType && sellerIdNumber?.trim() && idVerified;
  // The threshold itself is included: 100000 Rappen in cash need a document, 99999 do not. Bank
  // payouts pass without one, whatever their total.
  if (sent.payoutMethod === 'CASH' && totalCents >= ID_THRESHOLD_CENTS && !isKnown)
    throw new Refusal(400, 'seller_id_required');
}

/**
 * Checks everything before it changes the shop, so a refused purchase leaves neither an entry nor
 * a used number. The items are valued first because checkSeller needs their total. Cash is not
 * moved here; the caller does that with the purchase it gets back.
 */
function book(shop: Shop, staff: StaffMember, sent: Sent): Purchase {
  if (!sent.items?.length) throw new Refusal(400, 'items_required');
  const items = sent.items.map((item, index) => valueItem(shop, item, index));
  const totalCents = sum(items.map(({ amountCents }) => amountCents));
  // valueItem lets an agreed amount of 0 through, so a worthless piece can go along with others,
  // but the whole has to cost something.
  if (totalCents <= 0) throw new Refusal(400, 'total_invalid');
  const { payoutMethod } = sent;
  // Also refuses a missing method, and narrows the type for the purchase below.
  if (payoutMethod !== 'CASH' && payoutMethod !== 'BANK') throw new Refusal(400, 'payout_method_invalid');
  if (payoutMethod === 'BANK' && !sent.payoutIban?.trim()) throw new Refusal(400, 'payout_iban_required');
  checkSeller(sent, totalCents);
  const purchase: Purchase = {
    id: shop.id(),
    purchaseNumber: `A-0${FIRST_NUMBER + shop.purchases.length}`,
    status: 'PAID',
    totalCents,
    currency: 'CHF',
    createdAt: new Date(shop.now()).toISOString(),
    createdByName: staff.name,
    sellerName: sent.sellerName?.trim() ?? '',
    sellerStreet: sent.sellerStreet?.trim() ?? '',
    sellerPostalCode: sent.sellerPostalCode?.trim() ?? '',
    sellerCity: sent.sellerCity?.trim() ?? '',
    sellerBirthDate: sent.sellerBirthDate ?? null,
    sellerIdType: sent.sellerIdType ?? null,
    sellerIdNumber: sent.sellerIdNumber || null,
    sellerIdIssuer: sent.sellerIdIssuer || null,
    idVerified: sent.idVerified === true,
    posContactId: sent.posContactId ?? null,
    items,
    payoutMethod,
    payoutIban: sent.payoutIban ?? null,
    notes: sent.notes ?? null,
    signedOnPaper: sent.signedOnPaper === true,
    cancelReason: null,
  };
  shop.purchases.push(purchase);
  return purchase;
}

/** Cash for gold leaves the drawer; when the seller wants the gold back, it returns. */
function moveCash(shop: Shop, { id, payoutMethod, purchaseNumber, totalCents }: Purchase, isPaidOut: boolean): void {
  if (payoutMethod !== 'CASH') return;
  shop.cashBook.push({
    at: new Date(shop.now()).toISOString(),
    amountCents: isPaidOut ? -totalCents : totalCents,
    reason: `${isPaidOut ? 'Ankauf' : 'Storno Ankauf'} ${purchaseNumber}`,
    purchaseId: id,
  });
}

/**
 * Adds the routes for prices and purchases, and a panel with both. Each route first calls allow or
 * allowBooking, which throw a Refusal, so nothing behind them runs for staff who may not. A locked
 * register stops booking and cancelling, while reading and setting prices go on.
 */
export function servePurchases(app: FastifyInstance, shop: Shop): void {
  /** Only a jeweller buys gold. */
  const allow = (staff: StaffMember, permission?: string): void => {
    if (!shop.features.jewelryMode) throw new Refusal(403, 'jewelry_mode_required');
    if (permission && !may(staff, permission)) throw new Refusal(403, 'no_permission');
  };
  const allowBooking = (staff: StaffMember): void => {
    allow(staff, 'pos.purchases');
    const { locked, lockReason } = shop.lock;
    if (locked) throw new Refusal(423, 'register_locked', { lockReason });
  };

  // The two flags tell the register what this member of staff may do; the routes that set prices
  // and book check the same permissions again.
  app.get('/pos/metal-prices', ({ staff }) => {
    allow(staff);
    return {
      prices: shop.metalPrices,
      currency: 'CHF',
      canSetPrice: may(staff, 'pos.metal_prices'),
      canPurchase: may(staff, 'pos.purchases'),
      idThresholdCents: ID_THRESHOLD_CENTS,
    };
  });
  app.put<{ Body: { metal?: Metal; pricePerGramCents?: number } }>('/pos/metal-prices', ({ staff, body }) => {
    allow(staff, 'pos.metal_prices');
    if (!body.metal || !Object.hasOwn(METALS, body.metal)) throw new Refusal(400, 'item_metal_invalid');
    const pricePerGramCents = wholeNumber(body.pricePerGramCents, 'pricePerGramCents');
    // Counts for items valued from now on. Purchases already booked hold their own price and
    // amount.
    shop.metalPrices[body.metal] = { pricePerGramCents };
    return { success: true };
  });

  app.get<{ Querystring: { search?: string; status?: string } }>('/pos/purchases', ({ staff, query }) => {
    allow(staff);
    const { search = '', status } = query;
    const isWanted = ({ purchaseNumber, sellerName }: Purchase) =>
      `${purchaseNumber} ${sellerName}`.toLowerCase().includes(search.trim().toLowerCase());
    // filter gives a new array, so reverse puts the newest first without turning the shop's own
    // list around.
    return shop.purchases.filter((one) => isWanted(one) && (!status || one.status === status)).reverse();
  });
  app.post<{ Body?: Sent }>('/pos/purchases', ({ staff, body }) => {
    allowBooking(staff);
    // book throws on a refusal, so cash moves only for a purchase that is in the list.
    const purchase = book(shop, staff, body ?? {});
    moveCash(shop, purchase, true);
    return { ...purchase, openDrawer: purchase.payoutMethod === 'CASH' };
  });
  type Cancelling = { Params: { id: string }; Body?: { reason?: string } };
  app.post<Cancelling>('/pos/purchases/:id/cancel', ({ staff, params, body }) => {
    allowBooking(staff);
    const purchase = shop.purchases.find(({ id }) => id === params.id);
    if (!purchase) throw new Refusal(404, 'purchase_not_found');
    if (!body?.reason?.trim()) throw new Refusal(400, 'reason_required');
    // Without this, a second cancellation would put the same cash back into the drawer again.
    if (purchase.status === 'CANCELLED') throw new Refusal(409, 'already_cancelled');
    Object.assign(purchase, { status: 'CANCELLED', cancelReason: body.reason });
    // Returns the full total to the cash book if it was paid in cash. The payout's entry stays,
    // and the two cancel each other out.
    moveCash(shop, purchase, false);
    return purchase;
  });

  shop.panels.push({
    title: 'Ankauf',
    content: () =>
      html`<table>${Object.entries(METALS).map(([metal, name]) => {
        const price = shop.metalPrices[metal as Metal];
        return html`<tr><td>${name}</td><td class="cents">${price ? `${francs(price.pricePerGramCents)} CHF/g` : '—'}</td></tr>`;
      })}</table><table>${shop.purchases
        .slice(-5)
        .reverse()
        .map(
          ({ purchaseNumber, sellerName, status, totalCents }) =>
            html`<tr><td><b>${purchaseNumber}</b></td><td>${sellerName}${status === 'CANCELLED' && ' (storniert)'}</td><td class="cents">${francs(totalCents)}</td></tr>`,
        )}</table>`,
  });
}

/** The world market moves: what was agreed a moment ago is worth more now. */
export function goldRises(shop: Shop): void {
  const { GOLD } = shop.metalPrices;
  // Changes the entry in place, rounded to whole Rappen: 10420 becomes 10628. Without a gold price
  // nothing happens.
  if (GOLD) GOLD.pricePerGramCents = Math.round(GOLD.pricePerGramCents * 1.02);
}

/** Cash that the running day has paid for gold, less what came back. */
export function goldPaidInCash({ cashBook }: Shop): { purchasePayoutCashCents: number; purchaseCount: number } {
  // Entries without a purchaseId have nothing to do with gold, and those with closedIn set no
  // longer belong to the running day.
  const entries = cashBook.filter(({ purchaseId, closedIn }) => purchaseId && closedIn === undefined);
  // Payouts are negative in the cash book, hence the minus signs. Payouts of 41351 and 6237 with
  // the second one returned give 41351 and a count of 1. If the day holds just the return of a
  // purchase from a closed day, both figures are negative.
  return {
    purchasePayoutCashCents: -sum(entries.map(({ amountCents }) => amountCents)),
    purchaseCount: -sum(entries.map(({ amountCents }) => Math.sign(amountCents))),
  };
}
