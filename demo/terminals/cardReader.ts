// Where a guest holds a card. Every card terminal of the shop has one, with a book of its own.
import { francs, type Html, html } from '../html.ts';

export interface GuestCard {
  /** As the guest calls it. */
  name: string;
  /** As terminals name it. */
  circuit: string;
  number: string;
}

export const guestCards = {
  visa: { name: 'Visa', circuit: 'VISA CREDIT', number: '4111111111111111' },
  mastercard: { name: 'Mastercard', circuit: 'Debit Mastercard', number: '5555555555554444' },
  postfinance: { name: 'PostFinance', circuit: 'PostFinance Card', number: '6200000000000005' },
  twint: { name: 'TWINT', circuit: 'TWINT', number: '7560000000002222' },
} satisfies Record<string, GuestCard>;

export type CardName = keyof typeof guestCards;

export type Decision = { card: CardName; tipCents?: number } | 'declined' | 'cancelled';

interface Wish {
  kind: 'charge' | 'credit';
  amountCents: number;
  /** By which the register will ask for it. */
  reference: string;
}

/** Money that was moved. */
export interface CardEntry extends Wish {
  /** With the tip; nothing once the terminal has undone it. */
  amountCents: number;
  tipCents?: number;
  card: GuestCard;
  at: number;
}

export class CardReader {
  /** What the reader has done, whatever the register knows of it. */
  readonly book: CardEntry[] = [];
  /** What the reader asks for right now. */
  wish: Wish | undefined;
  /** What the next guests will do, without being asked. */
  readonly guests: Decision[] = [];
  private decided: ((decision: Decision) => void) | undefined;
  private readonly now: () => number;

  constructor(now: () => number) {
    this.now = now;
  }

  /** Asks for a card. Answers the entry in the book, or why there is none. */
  async ask(wish: Wish): Promise<CardEntry | 'declined' | 'cancelled'> {
    this.wish = wish;
    const next = this.guests.shift();
    const decision = next ?? (await new Promise<Decision>((resolve) => (this.decided = resolve)));
    this.wish = undefined;
    if (typeof decision === 'string') return decision;
    const { card, tipCents = 0 } = decision;
    const entry = {
      ...wish,
      amountCents: wish.amountCents + tipCents,
      tipCents,
      card: guestCards[card],
      at: this.now(),
    };
    this.book.push(entry);
    return entry;
  }

  /** The guest does something at the reader; nothing happens while it asks for nothing. */
  decide(decision: Decision): void {
    if (this.wish) this.decided?.(decision);
  }
}

const isCard = (name: string): name is CardName => name in guestCards;

/** What a key of `readerKeys` means. */
export function pressReaderKey(reader: CardReader, key: string, tip = ''): void {
  if (key === 'declined' || key === 'cancelled') reader.decide(key);
  else if (isCard(key)) reader.decide({ card: key, tipCents: Math.round(Number(tip.replace(',', '.')) * 100) || 0 });
}

/** Keys for a guest who stands at the reader, and its book. */
export const readerKeys = ({ wish, book }: CardReader): Html => html`${
  wish
    ? html`<p class="total">${wish.kind === 'credit' ? 'Gutschrift ' : ''}CHF ${francs(wish.amountCents)}</p>
${Object.entries(guestCards).map(([key, { name }]) => html`<button name="key" value="${key}">${name} hinhalten</button>`)}
<input name="tip" placeholder="Trinkgeld CHF" inputmode="decimal" size="12">
<button name="key" value="declined">Ablehnen</button><button name="key" value="cancelled">Abbrechen</button>`
    : html`<p>Bereit</p>`
}
<table>${book
  .slice(-8)
  .reverse()
  .map(
    ({ kind, amountCents, card, reference }) =>
      html`<tr><td>${kind === 'credit' ? 'Gutschrift' : 'Belastung'}</td><td>${card.name} …${card.number.slice(-4)}</td><td>${reference}</td><td class="cents">${francs(amountCents)}</td></tr>`,
  )}</table>`;
