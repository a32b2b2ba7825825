import { isRecord } from '../platform/outsideData.ts';
import type { Stored } from '../platform/storedValues.ts';
import type { CardDetails } from './cardDetails.ts';

/*
 * A charge that a terminal was asked for stands on the disk before it is asked, and until its outcome is clear. Each maker's
 * driver keeps that marker under a key of its own; there is at most one for each.
 */

/** The sale that a card is charged for. */
export interface ChargedSale {
  /** The ticket or loaded order that it pays. */
  orderId: string | null;
  /** Names of its lines, which no other sale has. */
  lines: string[];
  /** The payment type that was selected. */
  paymentTypeId: string;
}

/** What a terminal has charged. */
export interface TerminalCharge {
  card: CardDetails;
  /** What the sale counts as paid by it. */
  cents: number;
  /** All that the card was charged with, a tip typed at the terminal included; null: as much as was asked for. */
  totalCents: number | null;
}

export interface OpenCharge {
  amountCents: number;
  /** ISO time. It tells one charge from the next. */
  at: string;
  /** Absent where an earlier version has written the marker. */
  sale?: ChargedSale;
  /** All that the terminal has said of the card. Only the cashier's word is missing. */
  found?: TerminalCharge;
}

/** With the name under which the terminal or its maker knows it. */
export interface NamedCharge extends OpenCharge {
  id: string;
}

export interface ChargeMarker {
  /** Rejects when the device cannot read it: that is no proof that there is none. */
  read: () => Promise<NamedCharge | null>;
  /** What this run knows of it, also while the device does not answer; undefined before it was read for the first time. */
  known: () => NamedCharge | null | undefined;
  /** Answers whether it is on disk. */
  begin: (charge: NamedCharge) => Promise<boolean>;
  /** Keeps what the terminal said of the card. */
  note: (at: string, found: TerminalCharge) => Promise<boolean>;
  /** Its outcome is clear. A marker of another charge stays. */
  forget: (at: string) => Promise<boolean>;
}

interface Form<Open> {
  /** Null: it is no charge, but something else that the terminal does. */
  nameOf: (open: Open) => string | null;
  /** The maker's own fields of a new one. */
  begun: (charge: NamedCharge) => Open;
}

export const chargeMarker = <Open extends OpenCharge>(
  stored: Stored<Open | null>,
  { nameOf, begun }: Form<Open>,
): ChargeMarker => {
  /** What the device has kept of the sale or the card only in part counts as absent: the cashier is asked all the same. */
  const named = (open: Open | null): NamedCharge | null => {
    const id = open && nameOf(open);
    if (!open || id === null) return null;
    const { sale, found, ...charge }: OpenCharge = open;
    return {
      ...charge,
      id,
      ...(Array.isArray(sale?.lines) && { sale }),
      ...(isRecord(found?.card) && { found }),
    };
  };
  let isRead = false;
  return {
    read: async () => {
      const open = await stored.read();
      isRead = true;
      return named(open);
    },
    known: () => (isRead ? named(stored.current()) : undefined),
    begin: (charge) => stored.change(() => begun(charge)),
    note: (at, found) => stored.change((open) => (open?.at === at ? { ...open, found } : open)),
    forget: (at) => stored.change((open) => (open?.at === at ? null : open)),
  };
};
