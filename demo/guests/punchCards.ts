// Prepaid cards for a number of visits: each takes one unit off.
import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { html } from '../html.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface PunchCard {
  id: string;
  code: string;
  label: string;
  customerName: string | null;
  phone: string | null;
  totalUses: number;
  /**
   * Stays between 0 and totalUses, as the use route refuses a card with nothing left.
   */
  usedCount: number;
  priceCents: number;
  saleOrderId?: string | undefined;
  status: 'ACTIVE' | 'EXPIRED' | 'CANCELLED';
  /** What each use was answered with, by its id: sent again, it takes nothing more. */
  uses: Record<string, { remaining: number }>;
}

const remainingOf = ({ totalUses, usedCount }: PunchCard) => totalUses - usedCount;

/**
 * Leaves out the record of uses and adds what remains.
 */
const listed = ({ uses: _, ...card }: PunchCard) => ({ ...card, remaining: card.totalUses - card.usedCount });

/**
 * "+41 79 555 21 14" and "079 555 21 14" both come down to 795552114. Text without digits gives an
 * empty string.
 */
const digits = (text: string | null) => (text ?? '').replace(/\D/g, '').replace(/^(0041|41|0)/, '');

export function servePunchCards(app: FastifyInstance, shop: Shop): void {
  app.post<{ Body: Partial<PunchCard> }>('/pos/punch-cards', ({ body = {} }) => {
    const { code, label, totalUses, priceCents, phone = null, customerName = null, saleOrderId } = body;
    // The code is what guests are found by, so no two cards may share one.
    if (shop.punchCards.some((card) => card.code === code)) throw new Refusal(409, 'code_exists');
    const uses = wholeNumber(totalUses, 'totalUses');
    if (!code || !label || uses < 1 || uses > 100) throw new Refusal(400, 'invalid_request');
    // The price is checked while the card is built, before it is pushed, so a refusal stores
    // nothing.
    const punchCard: PunchCard = {
      id: shop.id(),
      code,
      label,
      customerName,
      phone,
      totalUses: uses,
      usedCount: 0,
      priceCents: wholeNumber(priceCents, 'priceCents'),
      saleOrderId,
      status: 'ACTIVE',
      uses: {},
    };
    shop.punchCards.push(punchCard);
    return { punchCard: listed(punchCard) };
  });

  app.get<{ Querystring: { search?: string } }>('/pos/punch-cards', ({ query: { search = '' } }) => {
    // Empty when the search holds no digits. The filter then skips the phone, or every card
    // without one would match. A phone has to match as a whole, not in part.
    const phone = digits(search);
    return shop.punchCards
      .filter((card) => card.code === search.toUpperCase() || (phone && digits(card.phone) === phone))
      .map(listed);
  });

  app.post<{ Params: { id: string }; Body: { useId?: string } }>('/pos/punch-cards/:id/use', ({ params, body }) => {
    const card = shop.punchCards.find(({ id }) => id === params.id);
    if (!card) throw new Refusal(404, 'punch_card_not_found');
    // Without an id from the sender each request gets a new one, and so takes a unit each time.
    const { useId = shop.id() } = body ?? {};
    const known = card.uses[useId];
    // Comes before the checks on status and remainder: if the request for the last unit is sent
    // twice, the second gets the same remaining 0 and not a 409.
    if (known) return known;
    if (card.status !== 'ACTIVE') throw new Refusal(409, 'punch_card_expired');
    if (remainingOf(card) <= 0) throw new Refusal(409, 'punch_card_used_up');
    card.usedCount += 1;
    // Worked out after the unit is taken: with 9 of 10 used before, it says 0.
    const answer = { remaining: remainingOf(card) };
    card.uses[useId] = answer;
    return answer;
  });

  shop.panels.push({
    title: 'Mehrfachkarten',
    // A function, so each call shows the cards as they stand then, not as they were at the start.
    content: () =>
      html`<table>${shop.punchCards.map(
        (
          card,
        ) => html`<tr><td><b>${card.code}</b><br>${card.label}${card.customerName ? `, ${card.customerName}` : ''}</td>
<td class="cents">noch ${remainingOf(card)} von ${card.totalUses}</td></tr>`,
      )}</table>`,
  });
}
