import { wholeCents } from '../../money.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import type { ChargedLine } from '../orderLink/chargedLine.ts';

/** A deposit that went into the cart and is not credited to its special order yet. No two have the same product. */
export interface DepositNote extends ChargedLine {
  locationId: string;
  specialOrderId: string;
  /** The special order's for people. */
  number: string;
  amountCents: number;
  /** When it went into the cart, by the service's clock. */
  at: number;
  /** Sales that have paid another deposit for the same special order, and not this one. */
  notIn: string[];
}

function readNote(stored: unknown): DepositNote | undefined {
  const fields = fieldsOf(stored);
  const [specialOrderId, productId] = [filledText(fields.specialOrderId), filledText(fields.productId)];
  if (!specialOrderId || !productId || !Number.isFinite(fields.at)) return undefined;
  return {
    locationId: String(fields.locationId ?? ''),
    specialOrderId,
    number: String(fields.number ?? ''),
    amountCents: wholeCents(fields.amountCents),
    productId,
    name: String(fields.name ?? ''),
    at: Number(fields.at),
    notIn: Array.isArray(fields.notIn) ? fields.notIn.map(String) : [],
  };
}

export const depositNotes = storedList('pos_so_deposits_v1', readNote);
