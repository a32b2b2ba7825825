// The day of the cash drawer: from its opening cash to the close that seals it.
import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { nextTimeAt } from '../guests/reservations.ts';
import { francs, html } from '../html.ts';
import { Refusal } from '../requests/refusal.ts';
import { cashInDrawer } from '../sales/cash.ts';
import { isOpenTicket } from '../sales/tickets.ts';
import type { Shop } from '../shop.ts';
import { endAllShifts, startShift } from '../staff/shifts.ts';
import type { StaffMember } from '../staff/staff.ts';
import { dayFigures, sealEntries } from './dayFigures.ts';

export interface RegisterDay {
  id: string;
  reportNumber: number;
  /** When it was opened; until then, when the day before was closed. */
  sinceDate: string;
  /** What was counted into the drawer when it was opened. */
  openingCashCents?: number;
}

/** What a close has answered, with all figures of the day. */
export interface SealedDay extends RegisterDay {
  closedAt: string;
  closedDate: string;
  /** It was closed only when the next day had begun. */
  backdated?: true;
  totalRevenueCents: number;
  orderCount: number;
  cashCounted: boolean;
  cashCountCents: number | null;
  differenceCents: number | null;
  detail: { expectedCashCents: number; [figure: string]: unknown };
  [figure: string]: unknown;
}

interface CloseBody {
  actualCashCents?: number | null;
  cashCounted?: boolean;
  forceCloseWithOpenTickets?: boolean;
}

/** Until this hour, what is closed at night still counts as the evening before. */
const DAY_BEGINS_AT = 5;

export const dayAfter = (reportNumber: number, now: number): RegisterDay => ({
  id: `day-${reportNumber + 1}`,
  reportNumber: reportNumber + 1,
  sinceDate: new Date(now).toISOString(),
});

/** "2026-03-01" in the shop. */
export const calendarDay = (at: string | number): string =>
  new Date(at).toLocaleDateString('sv-SE', { timeZone: 'Europe/Zurich' });

/** Whether a day that began then ends only now that the next one has begun. */
const isBackdated = (sinceDate: string, now: number): boolean =>
  now >= nextTimeAt(nextTimeAt(Date.parse(sinceDate), 0), DAY_BEGINS_AT);

function sealedFigures(shop: Shop, { actualCashCents, cashCounted }: CloseBody): SealedDay {
  const { day, closeRules } = shop;
  const { breakdown, staffBreakdown, cardBrandBreakdown, fulfillmentBreakdown, taxBreakdown, ...figures } =
    dayFigures(shop);
  const { totalTipsCents, expectedCashCents, onlineShop, ...totals } = figures;
  const isCounted = cashCounted !== false && typeof actualCashCents === 'number';
  const cashCountCents = isCounted ? actualCashCents : closeRules.sealsMissingCountAsZero ? 0 : null;
  const closedAt = new Date(shop.now()).toISOString();
  return {
    ...day,
    ...totals,
    closedAt,
    closedDate: calendarDay(day.sinceDate),
    ...(isBackdated(day.sinceDate, shop.now()) && { backdated: true }),
    cashCounted: cashCountCents !== null,
    cashCountCents,
    differenceCents: cashCountCents === null ? null : cashCountCents - expectedCashCents,
    detail: {
      paymentTypes: breakdown,
      staff: staffBreakdown,
      cardBrands: cardBrandBreakdown,
      fulfillment: fulfillmentBreakdown,
      taxes: taxBreakdown,
      totalTipsCents,
      expectedCashCents,
      onlineShop,
    },
  };
}

/** Seals the day. What is booked all the same until the next opening belongs to the next day. */
export function closeDay(shop: Shop, body: CloseBody = { cashCounted: false, forceCloseWithOpenTickets: true }) {
  const last = shop.sealedDays.at(-1);
  if (shop.lock.lockReason === 'DAY_CLOSE' && last) return { ...last, resealedEmptyClose: true };
  const openTickets = shop.orders.filter(isOpenTicket).map(({ id, ticketNumber }) => ({ id, ticketNumber }));
  if (openTickets.length && !body.forceCloseWithOpenTickets)
    throw new Refusal(409, 'open_tickets_exist', { openTickets });
  const sealed = sealedFigures(shop, body);
  shop.sealedDays.push(sealed);
  sealEntries(shop, shop.day.id);
  shop.day = dayAfter(shop.day.reportNumber, shop.now());
  endAllShifts(shop, sealed.closedAt);
  const reopenAllowedAt = shop.closeRules.opensNextMorning
    ? new Date(nextTimeAt(shop.now(), DAY_BEGINS_AT)).toISOString()
    : null;
  Object.assign(shop.lock, { locked: true, lockReason: 'DAY_CLOSE', reopenAllowedAt });
  return sealed;
}

/** Begins a day with what was counted into the drawer. */
export function openDay(shop: Shop, openingCashCents: number, staff?: StaffMember): void {
  const at = new Date(shop.now()).toISOString();
  Object.assign(shop.lock, { locked: false, lockReason: null, reopenAllowedAt: null });
  Object.assign(shop.day, { sinceDate: at, openingCashCents });
  shop.cashBook.push({ at, amountCents: openingCashCents - cashInDrawer(shop), reason: 'Anfangsbestand' });
  if (staff) startShift(shop, staff, openingCashCents);
}

export function serveRegisterDay(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/shift/current', () => ({ ...shop.day, ...dayFigures(shop) }));
  app.post<{ Body: CloseBody }>('/pos/shift/close', ({ body }) => closeDay(shop, body ?? {}));
  app.post<{ Body: { openingCashCents?: number } }>('/pos/register/open', ({ body, staff }) => {
    const { lock } = shop;
    const openingCashCents = wholeNumber(body?.openingCashCents, 'openingCashCents');
    if (!lock.locked) throw new Refusal(409, 'register_already_open');
    if (lock.reopenAllowedAt && Date.parse(lock.reopenAllowedAt) > shop.now())
      throw new Refusal(409, 'day_closed', { reopenAllowedAt: lock.reopenAllowedAt });
    openDay(shop, openingCashCents, staff);
    return { ...lock, openingCashCents };
  });

  const rules: Record<keyof Shop['closeRules'], string> = {
    opensNextMorning: 'Öffnet erst am nächsten Morgen',
    sealsMissingCountAsZero: 'Ohne Zählung wird 0.00 versiegelt',
  };
  shop.panels.push({
    title: 'Tagesabschluss',
    content: () => html`<form method="post" action="/demo/day">${Object.entries(rules).map(([rule, label]) => {
      const isOn = shop.closeRules[rule as keyof typeof rules];
      return html`<button name="rule" value="${rule}" aria-pressed="${String(isOn)}"${isOn && { html: ' class="on"' }}>${label}</button>`;
    })}</form>
<table>${shop.sealedDays
      .slice(-6)
      .reverse()
      .map(
        ({ reportNumber, closedDate, totalRevenueCents, cashCountCents, differenceCents }) =>
          html`<tr><td>Z ${reportNumber}</td><td>${closedDate}</td><td class="cents">${francs(totalRevenueCents)}</td>
<td class="cents">${cashCountCents === null ? 'nicht gezählt' : francs(cashCountCents)}</td><td class="cents">${differenceCents !== null && francs(differenceCents)}</td></tr>`,
      )}</table>`,
  });
  app.post<{ Body: { rule: keyof typeof rules } }>('/demo/day', ({ body: { rule } }, reply) => {
    if (rule in rules) shop.closeRules[rule] = !shop.closeRules[rule];
    return reply.redirect('/demo', 303);
  });
}
