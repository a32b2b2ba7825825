import { wholeCents } from '../../../money.ts';
import { fieldsOf, filledText } from '../../../platform/outsideData.ts';

/** From this version on the service says beforehand whether it will take a part off a ticket. */
export const SPLIT_CONTRACT = 2;
/** From this version on it keeps what it could not take off a ticket, until a register says that it was read. */
export const SPLIT_REFUSED_CONTRACT = 1;

/** What the service says when asked whether a part can be taken off a ticket. */
export interface SplitProbe {
  /** False: this service cannot be asked. */
  supported: boolean;
  ok: boolean;
  reason: string | null;
  /** What it charges for the part. */
  partGrossCents: number;
  remainingTotalCents: number | null;
}

const UNSUPPORTED: SplitProbe = {
  supported: false,
  ok: false,
  reason: null,
  partGrossCents: 0,
  remainingTotalCents: null,
};

export function readSplitProbe(answer: unknown): SplitProbe {
  const block = fieldsOf(fieldsOf(answer).splitUpdate);
  if (wholeCents(block.version) < SPLIT_CONTRACT) return UNSUPPORTED;
  const reason = filledText(block.reason);
  const remaining = block.remainingTotalCents;
  return {
    supported: true,
    ok: reason === null,
    reason,
    partGrossCents: wholeCents(block.partGrossCents),
    remainingTotalCents: Number.isFinite(remaining) ? wholeCents(remaining) : null,
  };
}
