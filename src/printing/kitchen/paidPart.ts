import type { PendingSplitSettle } from '../../unsent/split/pendingSettles.ts';
import { kitchenRunOfTwo } from './kitchenRun.ts';
import { type LeavingPart, noteLeavingPart } from './leavingParts.ts';
import { markSplitPaidOff } from './printedLines.ts';

/**
 * A part was paid apart and is off its ticket: what was printed of the ticket follows, behind a print of it that is under
 * way. It is on disk from the start, in one step with what the caller changes beside it.
 */
export function takePaidPartOff(part: LeavingPart): Promise<unknown> {
  const { orderId, paid, childOrderId } = part;
  const isNoted = noteLeavingPart(part);
  const takeOff = kitchenRunOfTwo(orderId, childOrderId ?? orderId, (ticket, child) =>
    markSplitPaidOff(ticket, paid, { ...part, childOrderId: childOrderId ? child : null }),
  );
  return Promise.all([isNoted, takeOff]);
}

/** The same for a part of a split bill, as the register remembers it. */
export const takeSettledPartOff = ({ orderId, body, kitchenPaid, kitchenSince, at }: PendingSplitSettle) =>
  takePaidPartOff({
    orderId,
    paid: kitchenPaid ?? [],
    key: body.splitKey ?? null,
    since: kitchenSince ?? (Date.parse(at) || 0),
    childOrderId: body.childOrderId ?? null,
  });
