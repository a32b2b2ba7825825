import { amountOf, formatFrancs, wholeCents } from '../../money.ts';
import type { TerminalTxEvent } from '../../terminals/terminalEvents.ts';
import { type CartContent, type CartState, cartHolds } from '../store/cartState.ts';
import { type ChargedCard, type CollectedMoney, type PaymentLeg, splitLegLabel } from './paymentLegs.ts';

/*
 * Money that was taken in for a cart and is not booked yet: what to say about it before the cart is thrown away or
 * replaced, and how to report it.
 */

const LONGEST_NOTE = 480;

type MoneyCart = CartContent & Pick<CartState, 'items' | 'paidSplitLegs' | 'chargedCard'>;

/** What another ticket would push out: money, or lines that no ticket holds yet. */
export type ReplaceRisk = 'charged' | 'collected' | 'unsent';

/** Legs taken at the register, also those of 0 Rappen. */
const takenLegs = ({ paidSplitLegs }: Pick<CartState, 'paidSplitLegs'>): PaymentLeg[] =>
  (paidSplitLegs ?? []).filter(({ isDeposit }) => !isDeposit);

function piecesByProduct(lines: { key: string; quantity: unknown }[]): Map<string, number> {
  const pieces = new Map<string, number>();
  for (const { key, quantity } of lines)
    pieces.set(key, (pieces.get(key) ?? 0) + (amountOf(quantity) > 0 ? amountOf(quantity) : 1));
  return pieces;
}

function differsFromTicket({ items, loadedTicketItems }: MoneyCart): boolean {
  const inCart = piecesByProduct(items.map(({ product, quantity }) => ({ key: product.id, quantity })));
  const onTicket = piecesByProduct(
    (loadedTicketItems ?? []).map(({ productId, id, quantity }) => ({
      key: productId || `loaded-${id || 'item'}`,
      quantity,
    })),
  );
  return inCart.size !== onTicket.size || [...inCart].some(([key, pieces]) => onTicket.get(key) !== pieces);
}

export function cartReplaceRisk(cart: MoneyCart | null | undefined): ReplaceRisk | null {
  if (!cart) return null;
  if (cart.chargedCard) return 'charged';
  if (takenLegs(cart).length) return 'collected';
  if (!cart.items.length) return null;
  return cartHolds(cart, 'newSale') || differsFromTicket(cart) ? 'unsent' : null;
}

/** Legs in an otherwise empty cart: taken over after a restart, they wait for the ticket that they belong to. */
export function orphanCollectedLegs(cart: MoneyCart | null | undefined): PaymentLeg[] | null {
  if (!cart || cart.chargedCard || cart.items.length || !cartHolds(cart, 'newSale')) return null;
  const legs = takenLegs(cart);
  return legs.length ? structuredClone(legs) : null;
}

/** One line for each leg and for the charged card. */
export function collectedMoneyLines({ legs, charged }: Omit<CollectedMoney, 'cents'>, chargedLabel: string): string {
  const card = charged && {
    paymentTypeName: chargedLabel,
    cardLast4: charged.cardLast4,
    amountCents: charged.chargedAmountCents,
  };
  return [...legs, ...(card ? [card] : [])]
    .map((taken) => `${splitLegLabel(taken)}: CHF ${formatFrancs(wholeCents(taken.amountCents))}`)
    .join('\n');
}

function moneyEvent(
  type: string,
  note: string,
  kind: 'cash' | 'leg' | 'charged',
  taken: PaymentLeg | ChargedCard,
  amountCents: number,
): TerminalTxEvent {
  const typeName = 'paymentTypeName' in taken && taken.paymentTypeName ? `: ${taken.paymentTypeName}` : '';
  const provider = taken.terminalProvider ? `, ${taken.terminalProvider}` : '';
  return {
    type,
    source: 'POS_PAYMENT',
    amountCents: Math.max(0, wholeCents(amountCents)),
    currency: 'CHF',
    terminalRef: taken.terminalRef || null,
    authCode: taken.approvalCode || null,
    cardBrand: taken.cardBrand || null,
    cardLast4: taken.cardLast4 || null,
    note: `${note} (${kind}${typeName}${provider})`.slice(0, LONGEST_NOTE),
  };
}

/** What the back office has to hear about collected money that will not be booked, or may not be. */
export const collectedMoneyEvents = (
  { legs, charged }: Omit<CollectedMoney, 'cents'>,
  type: string,
  note: string,
): TerminalTxEvent[] => [
  ...legs.map((leg) => moneyEvent(type, note, leg.isCash ? 'cash' : 'leg', leg, leg.amountCents)),
  ...(charged ? [moneyEvent(type, note, 'charged', charged, charged.chargedAmountCents)] : []),
];
