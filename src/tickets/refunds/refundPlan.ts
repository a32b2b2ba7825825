import { formatFrancs } from '../../money.ts';
import { type Fields, isRecord, textOf, textOrNull } from '../../platform/outsideData.ts';
import { ApiFailure, errorCodeOf, statusOf } from '../../service/apiFailure.ts';
import type { DoneLeg } from './cardRefundDone.ts';
import { cardDigits, type RefundWay, refundCentsOf, wayName } from './refundLegs.ts';
import { text } from './refundTalk.ts';

/*
 * Before any terminal moves money, the service says which cards get how much back and what is left for the drawer.
 */

export const REFUND_PLAN_PATH = (orderId: string): string => `/pos/orders/${orderId}/refund-plan`;

export interface RefundPlanStep {
  paymentId: string;
  /** The terminal's, such as "nexi". */
  provider: string | null;
  terminalRef: string | null;
  reference: string | null;
  cardLast4: string | null;
  paymentTypeName: string | null;
  /** What the payment brought in. */
  legAmountCents: number;
  /** What goes back. */
  cents: number;
  fullLeg: boolean;
}

/** A step as the register carries it out. */
export interface CardRefundStep extends RefundPlanStep {
  /** Its place in the plan, from 0: part of the names by which terminals know the refund. */
  planIndex: number;
  way: RefundWay;
}

export interface RefundPlan {
  refundCents: number;
  steps: RefundPlanStep[];
  cardCents: number;
  cashRestCents: number;
  cardLegCount: number;
}

const sum = (parts: readonly { cents: number }[]): number => parts.reduce((total, { cents }) => total + cents, 0);

function readStep(step: unknown): RefundPlanStep | null {
  if (!isRecord(step)) return null;
  const cents = refundCentsOf(step.cents);
  if (!textOf(step.paymentId) || !cents) return null;
  const filled = (value: unknown) => (textOf(value) ? textOrNull(value) : null);
  return {
    paymentId: String(step.paymentId),
    provider: filled(step.provider)?.toLowerCase() ?? null,
    terminalRef: filled(step.terminalRef),
    reference: filled(step.reference),
    cardLast4: filled(step.cardLast4),
    paymentTypeName: filled(step.paymentTypeName),
    legAmountCents: refundCentsOf(step.legAmountCents),
    cents,
    fullLeg: step.fullLeg === true,
  };
}

/** The plan in an answer; null unless it is whole and adds up to the Rappen. */
export function parseRefundPlan(answer: unknown, orderId?: string): RefundPlan | null {
  if (!isRecord(answer) || typeof answer.refundPlan !== 'number' || !(answer.refundPlan >= 1)) return null;
  if (orderId && answer.orderId && String(answer.orderId) !== orderId) return null;
  if (!Array.isArray(answer.cardSteps)) return null;
  const steps = answer.cardSteps.map(readStep);
  if (!steps.every((step) => step !== null)) return null;
  const refundCents = refundCentsOf(answer.refundCents);
  const cashRestCents = refundCentsOf(answer.cashRestCents);
  const cardCents = sum(steps);
  if (cardCents + cashRestCents !== refundCents) return null;
  const cardLegCount = Array.isArray(answer.cardLegs) ? answer.cardLegs.length : steps.length;
  return { refundCents, steps, cardCents, cashRestCents, cardLegCount };
}

export type RefundPlanFailure =
  | { kind: 'offline' }
  /** The service makes no plans. */
  | { kind: 'old_server' }
  | { kind: 'rejected'; code: string; data: Fields };

export function classifyRefundPlanError(error: unknown): RefundPlanFailure {
  const status = statusOf(error);
  const code = errorCodeOf(error);
  if (status === 404 && !code) return { kind: 'old_server' };
  if (!status || status >= 500 || !code) return { kind: 'offline' };
  const data = error instanceof ApiFailure ? error.response?.data : undefined;
  return { kind: 'rejected', code, data: isRecord(data) ? data : {} };
}

/** What is left of the plan after these refunds. Should they have been larger than planned, the others get less. */
export function remainingCardSteps({ refundCents, steps }: RefundPlan, done: readonly DoneLeg[]): RefundPlanStep[] {
  let budget = Math.max(0, refundCents - sum(done));
  const left: RefundPlanStep[] = [];
  for (const step of steps) {
    if (done.some(({ paymentId }) => paymentId === step.paymentId)) continue;
    const cents = Math.min(step.cents, budget);
    if (cents <= 0) break;
    left.push({ ...step, cents, fullLeg: step.fullLeg && cents >= step.legAmountCents });
    budget -= cents;
  }
  return left;
}

/** The name of one step of a refund, from the refund's own. */
export const stepKey = (base: string, planIndex: number): string =>
  planIndex > 0 ? `${base}-l${planIndex + 1}` : base;

export const stepsText = (steps: readonly RefundPlanStep[]): string =>
  steps
    .map(
      ({ paymentTypeName, cardLast4, cents }) =>
        `${wayName(paymentTypeName) || text('card')}${cardDigits(cardLast4)}: CHF ${formatFrancs(cents)}`,
    )
    .join('\n');
