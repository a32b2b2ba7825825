import { filledText, isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import type { PaidUnits } from './printedUnits.ts';

/** Units that were paid apart from their ticket, or went to another one. */
export interface LeavingPart {
  orderId: string;
  paid: readonly PaidUnits[];
  /** Of the settlement; one that is repeated takes nothing more. */
  key: string | null;
  /** When it began. */
  since: number;
  /** The order that the part was paid as. */
  childOrderId: string | null;
}

/**
 * Parts that have left their tickets, while what the register has printed of these does not know it yet: a print of the
 * ticket may take half a minute, and the power may go meanwhile.
 */
export const leavingParts = storedList('kitchen_leaving_parts_v1', (value) =>
  isRecord(value) && filledText(value.orderId) && filledText(value.key) && Array.isArray(value.paid)
    ? (value as unknown as LeavingPart)
    : undefined,
);

export const withoutPart = (parts: readonly LeavingPart[], { orderId, key }: LeavingPart): LeavingPart[] =>
  parts.filter((part) => part.orderId !== orderId || part.key !== key);

/** Only a part with a key can be taken off twice without harm. */
export async function noteLeavingPart(part: LeavingPart): Promise<void> {
  if (part.key && part.paid.length) await leavingParts.change((parts) => [...withoutPart(parts, part), part]);
}
