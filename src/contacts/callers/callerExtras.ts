import { type PunchCard, remainingOf } from '../../loyalty/punchCards/punchCard.ts';
import { amountOf, wholeNumberOf } from '../../money.ts';
import { fieldsOf, listIn, recordsOf, textOf, withIds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import type { CallerOrder } from './callerRecord.ts';

export interface CallerCard {
  id: string;
  label: string;
  remaining: number;
  /** 0 where nobody says. */
  totalUses: number;
}

/** What comes after the name, each by itself; what cannot be loaded stays away. */
export interface CallerExtras {
  /** Takes the place of the orders that came with the caller. */
  history: CallerOrder[];
  suggestions: string[];
  punchCards: CallerCard[];
}

const SHOWN = 3;

function readHistory(answer: unknown): CallerOrder[] {
  return recordsOf(listIn(answer, 'orders')).map(({ orderNumber, totalGrossCents, totalCents, createdAt }, place) => ({
    id: `h-${place}`,
    orderNumber: textOf(orderNumber),
    totalCents: wholeNumberOf(totalGrossCents) ?? wholeNumberOf(totalCents) ?? 0,
    createdAt: textOf(createdAt),
  }));
}

const readSuggestions = (answer: unknown): string[] =>
  recordsOf(listIn(answer, 'products', 'suggestions'))
    .map(({ name }) => textOf(name))
    .filter(Boolean)
    .slice(0, SHOWN);

const readPunchCards = (answer: unknown): CallerCard[] =>
  withIds<PunchCard>(listIn(answer, 'punchCards', 'cards'))
    .filter(({ status }) => status !== 'CANCELLED' && status !== 'EXPIRED')
    .map((card) => ({
      id: card.id,
      label: textOf(card.label),
      remaining: remainingOf(card),
      totalUses: amountOf(card.totalUses),
    }))
    .filter(({ remaining }) => remaining > 0)
    .slice(0, SHOWN);

/** Loads what the shop knows of a contact, side by side, and reports each part as it comes. */
export function loadCallerExtras(id: string, phone: string, report: (extras: Partial<CallerExtras>) => void): void {
  const load = (path: string, read: (answer: unknown) => Partial<CallerExtras>) =>
    api.get(path).then(
      ({ data }) => report(read(data)),
      () => {},
    );
  const contact = `/pos/contacts/${encodeURIComponent(id)}`;
  void load(`${contact}/history`, (answer) => ({ history: readHistory(answer) }));
  void load(`${contact}/suggestions`, (answer) => ({ suggestions: readSuggestions(answer) }));
  void load(`/pos/punch-cards?search=${encodeURIComponent(phone)}`, (answer) => ({
    punchCards: readPunchCards(answer),
  }));
}

/** The note in the card index about this contact, such as where to ring. */
export async function fetchContactNote(id: string, phone: string): Promise<string> {
  const { data } = await api.get(`/pos/contacts?search=${encodeURIComponent(phone)}`);
  return textOf(recordsOf(fieldsOf(data).contacts).find((contact) => contact.id === id)?.notes);
}
