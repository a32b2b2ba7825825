import { textOf } from '../../../platform/outsideData.ts';
import { refundsOf } from '../refundLegs.ts';
import type { CardRefundStep } from '../refundPlan.ts';

/**
 * Looks for what each step needs, so that no refund stops half-way for want of it. Answers the key of the text that says
 * what is missing.
 */
export async function missingForSteps(steps: readonly CardRefundStep[], planned: boolean): Promise<string | null> {
  for (const step of steps) {
    if (step.way === 'unknown') return 'refund_card_way_unknown';
    const refunds = refundsOf(step);
    if (typeof refunds === 'string') {
      if (refunds !== 'refund_ext' && !planned) return `${refunds}_server_old`;
      continue;
    }
    const missing = await refunds.missing({ terminalRef: textOf(step.terminalRef) });
    if (missing) return missing;
  }
  return null;
}
