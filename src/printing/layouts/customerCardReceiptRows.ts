/** A customer card after the sale. */
export interface CustomerCardLine {
  /** The card's holder. */
  name?: string | null;
  paidCents: number;
  toppedUpCents: number;
  /** May be negative. */
  balanceCents: number;
}

export type CustomerCardReceiptRow = { kind: 'columns'; left: string; right: string } | { kind: 'line'; text: string };

/** What a receipt says about the customer cards of the sale. */
export const customerCardReceiptRows = (
  cards: CustomerCardLine[] | null | undefined,
  labels: { topup: string; balance: string },
  money: (cents: number) => string,
): CustomerCardReceiptRow[] =>
  (cards ?? [])
    .filter(({ balanceCents }) => typeof balanceCents === 'number')
    .flatMap(({ name, toppedUpCents, balanceCents }) => {
      const balance = balanceCents < 0 ? `-${money(-balanceCents)}` : money(balanceCents);
      const rows: CustomerCardReceiptRow[] = [{ kind: 'columns', left: `${labels.balance}:`, right: balance }];
      if (toppedUpCents > 0) rows.unshift({ kind: 'columns', left: `${labels.topup}:`, right: money(toppedUpCents) });
      if (name) rows.push({ kind: 'line', text: `  ${name}` });
      return rows;
    });
