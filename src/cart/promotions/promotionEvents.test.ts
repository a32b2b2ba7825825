/*
 * Checks which messages the cashier gets when a cart changes. Each case evaluates a cart before
 * and after, keeps only a snapshot of the first result, and lets the event functions compare it
 * with the second. The events are turned into their final texts, so the cases cover the choice of
 * message and its wording together.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type Promotion, sanitizePromotion } from './promotion.ts';
import { evaluateCart } from './promotionEngine.ts';
import { freeItemPromotionEvents, freeItemSnapshotOf, promotionEvents, snapshotOf } from './promotionEvents.ts';
import type { PromotionContext, PromotionLineInput } from './promotionLines.ts';
import { promotionEventText } from './promotionTexts.ts';

/**
 * The expected sentences are German, so the cases rely on the language the store starts with.
 */
const { t } = useLanguageStore.getState();
const make = (fields: object): Promotion =>
  sanitizePromotion({
    id: 'p',
    name: 'Apéro',
    discountType: 'PERCENTAGE',
    discountValue: 10,
    scope: 'ALL',
    ...fields,
  }) as Promotion;
/**
 * The product id is what tells the lines of a case apart; no category is set, so only the scopes
 * ALL and PRODUCT can match.
 */
const line = (productId: string, cents: number): PromotionLineInput => ({
  productId,
  categoryId: null,
  unitCents: cents,
  quantity: 1,
  eligible: true,
  countsCents: cents,
  freeItemCandidate: true,
});

interface Cart {
  lines: PromotionLineInput[];
  promotions: Promotion[];
  context?: Partial<PromotionContext>;
}

/** What the cashier reads when the first cart becomes the second. */
function told(before: Cart, after: Cart): string[] {
  // A cart's own context overrides these defaults. PICKUP is one of the types `apero` allows, so
  // it applies unless a case changes the type.
  const contextOf = ({ context }: Cart) => ({ now: 0, fulfillmentType: 'PICKUP', blocked: false, ...context });
  const first = evaluateCart(before.promotions, before.lines, contextOf(before));
  const context = contextOf(after);
  const second = evaluateCart(after.promotions, after.lines, context);
  // Regular events come before those of free items, and the comparison with the expected list
  // depends on that order.
  return [
    ...promotionEvents(snapshotOf(first), after.promotions, after.lines, context, second),
    ...freeItemPromotionEvents(freeItemSnapshotOf(first), after.promotions, after.lines, context, second),
  ].map((event) => promotionEventText(event, t));
}

/**
 * On the wine at 1000 this takes off 100, with the minimum reached exactly; at 900 it is lost.
 */
const apero = make({ minOrderCents: 1000, channels: ['POS', 'PICKUP', 'DELIVERY'] });
const reached = { lines: [line('wine', 1000)], promotions: [apero] };
const free = make({
  id: 'f',
  discountType: 'FREE_ITEM',
  discountValue: 1,
  minOrderCents: 3000,
  scope: 'PRODUCT',
  productIds: ['cola'],
});
/**
 * The menu reaches the minimum of 3000 by itself. With a menu of 2500 the message says that 5.00
 * is missing, not 1.00, because the cola at 400 does not count.
 */
const freeCola = { lines: [line('menu', 3000), line('cola', 400)], promotions: [free] };
const normalPrice = 'die Positionen stehen wieder zum Normalpreis.';

// A message is expected only when a line that stays in the cart gains or loses its promotion.
// Removing the line, adding one that qualifies at once, or a better promotion taking over (500 off
// instead of 100) stays silent. An empty promotion list reads as ended by the service, unless the
// context is marked stale; then the text for an outdated list is used.
test.each<[string, Cart, Cart, string[]]>([
  ['nothing changed', reached, reached, []],
  ['the line is gone', reached, { ...reached, lines: [] }, []],
  [
    'below the minimum',
    reached,
    { ...reached, lines: [line('wine', 900)] },
    [`Aktion «Apéro» gilt erst ab CHF 10.00 — ${normalPrice}`],
  ],
  ['the minimum is reached', { ...reached, lines: [line('wine', 900)] }, reached, ['Aktion «Apéro» gilt jetzt.']],
  ['applied at once', { ...reached, lines: [] }, reached, []],
  [
    'another fulfilment type',
    reached,
    { ...reached, context: { fulfillmentType: 'DINE_IN' } },
    [`Aktion «Apéro» gilt nur bei Mitnehmen / Lieferung — ${normalPrice}`],
  ],
  [
    'a cart discount',
    reached,
    { ...reached, context: { blocked: true } },
    ['Aktion nicht mit Rabatt/Gutschein kombinierbar — regulärer Preis verwendet.'],
  ],
  [
    'a list out of date',
    reached,
    { lines: reached.lines, promotions: [], context: { stale: true } },
    [t('promotion_lost_stale')],
  ],
  [
    'ended by the service',
    reached,
    { ...reached, promotions: [] },
    [`Aktion «Apéro» ist nicht mehr gültig — ${normalPrice}`],
  ],
  ['a better one took over', reached, { ...reached, promotions: [apero, make({ id: 'q', discountValue: 50 })] }, []],
  ['the free item removed', freeCola, { ...freeCola, lines: [line('menu', 3000)] }, []],
  [
    'too little for the free item',
    freeCola,
    { ...freeCola, lines: [line('menu', 2500), line('cola', 400)] },
    ['Aktion «Apéro»: nicht mehr gratis — es fehlen CHF 5.00. Der Gratisartikel zählt nicht zum Mindestbetrag.'],
  ],
  [
    'enough for the free item',
    { ...freeCola, lines: [line('menu', 2500), line('cola', 400)] },
    freeCola,
    ['Aktion «Apéro» gilt jetzt.'],
  ],
])('%s', (_, before, after, expected) => {
  expect(told(before, after)).toEqual(expected);
});
