import { formatFrancs } from '../../money.ts';
import { api } from '../../service/api.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderPayment, OrderRecord } from '../../service/orders/orderRecord.ts';
import { providerOf } from '../../terminals/cardProviders.ts';
import { type CardRefundDoneRecord, doneCentsOf, doneLegsOf } from './cardRefundDone.ts';
import { checkCardRefundFresh, REFUND_CHECK_TIMEOUT_MS } from './refundFreshness.ts';
import { topupLabels } from './refundGuards.ts';
import { cardRefundPlan, cardRefundWay, legsText, refundCentsOf } from './refundLegs.ts';
import type { RefundLine } from './refundLines.ts';
import {
  type CardRefundStep,
  classifyRefundPlanError,
  parseRefundPlan,
  REFUND_PLAN_PATH,
  type RefundPlan,
  type RefundPlanFailure,
  remainingCardSteps,
  stepsText,
} from './refundPlan.ts';
import { refundRefusalText } from './refundRefusals.ts';
import { askChoice, refuse, tellError, text } from './refundTalk.ts';

/** What is to be given back, and what cards have got already. */
export interface CardRefund {
  order: OrderRecord;
  reason: string;
  lines: RefundLine[];
  done: CardRefundDoneRecord | null;
}

export interface PreparedSteps {
  steps: CardRefundStep[];
  /** The service knows which cards get how much back. */
  planned: boolean;
}

/** The receipt as the service has it; null, and said, when it is no longer the one that this register shows. */
async function freshOrder(order: OrderRecord): Promise<OrderRecord | null> {
  const checked = await checkCardRefundFresh(api.get, order, { topupLabels: topupLabels(), allowMixed: true });
  if (checked.ok) return checked.fresh;
  const keys = { offline: 'refund_card_needs_connection', topup: 'refund_topup_blocked' } as const;
  refuse(checked.reason === 'offline' || checked.reason === 'topup' ? keys[checked.reason] : 'refund_order_changed');
  return null;
}

async function askForPlan({ order, reason, lines }: CardRefund): Promise<RefundPlan | RefundPlanFailure> {
  const body = { items: lines, reason, refundMethod: 'card', discountScaleAck: true };
  try {
    const options = { offlineReplay: true, timeout: REFUND_CHECK_TIMEOUT_MS };
    const { data } = await api.post(REFUND_PLAN_PATH(order.id), body, options);
    return parseRefundPlan(data, order.id) ?? { kind: 'old_server' };
  } catch (error) {
    return classifyRefundPlanError(error);
  }
}

/** The card was charged for more than the goods: whoever undoes that charge gives the tip back too. */
const hasTip = (payment: OrderPayment | undefined): boolean => refundCentsOf(payment?.tipCents) > 0;

async function stepsOfPlan(
  plan: RefundPlan,
  { order, done }: CardRefund,
  payments: OrderPayment[],
): Promise<PreparedSteps | null> {
  const legs = doneLegsOf(done);
  const steps = remainingCardSteps(plan, legs).map((step) => {
    const payment = payments.find(({ id }) => String(id) === step.paymentId);
    const place = plan.steps.findIndex(({ paymentId }) => paymentId === step.paymentId);
    const fullLeg = step.fullLeg && !hasTip(payment);
    return { ...step, fullLeg, planIndex: Math.max(0, place), way: cardRefundWay(step, payment) };
  });
  if (!steps.length && !legs.length) {
    refuse(plan.cardLegCount ? 'refund_no_card_amount' : 'refund_no_card_payment');
    return null;
  }
  const doneCents = doneCentsOf(legs);
  const cashCents = Math.max(0, plan.refundCents - doneCents - steps.reduce((total, { cents }) => total + cents, 0));
  if (steps.length + legs.length <= 1 && !cashCents && !legs.length) return { steps, planned: true };

  const before = legs.length ? `${text('refund_card_split_done', { amount: formatFrancs(doneCents) })}\n` : '';
  const about = { steps: stepsText(steps) || '–', cash: formatFrancs(cashCents) };
  const answer = await askChoice(text('refund_card_split_title'), before + text('refund_card_split_confirm', about), [
    { key: 'cancel', cancel: true },
    { key: 'go', label: 'refund_card_split_go' },
  ]);
  // The question may have stood there for minutes, while another register refunded the same receipt.
  if (answer !== 'go' || (steps.length > 0 && !(await freshOrder(order)))) return null;
  return { steps, planned: true };
}

const isTerminals = ({ terminalProvider, paymentType }: OrderPayment): boolean =>
  !!providerOf(terminalProvider) && !paymentType?.isCash;

/** What the lines still cost, and no more than earlier refunds have left. A line that is whole gives back its price to the Rappen. */
function remainingCents({ items, totalCents, refundedCents }: OrderRecord): number {
  const grossCents = (items ?? []).reduce((total, line) => {
    const quantity = line.quantity ?? 0;
    const refunded = refundCentsOf(line.refundedQuantity);
    const gross = lineGrossCents({ ...line, lineGrossCents: line.lineGrossCents || null });
    if (!refunded) return total + gross;
    return total + Math.round(gross / Math.max(1, quantity)) * Math.max(0, quantity - refunded);
  }, 0);
  // The lines do not know of a discount on the whole bill.
  return refundedCents ? Math.min(grossCents, refundCentsOf(totalCents) - refundedCents) : grossCents;
}

/** A service without plans can book only what one card gets back. */
function stepWithoutPlan({ order, done }: CardRefund, fresh: OrderRecord): PreparedSteps | null {
  const legs = doneLegsOf(done);
  const plans = [cardRefundPlan(order), ...(Array.isArray(fresh.payments) ? [cardRefundPlan(fresh)] : [])];
  const mixed = plans.find((plan) => plan.kind === 'mixed');
  const payments = order.payments ?? [];
  const payment =
    payments.find(isTerminals) ?? payments.find(({ paymentType }) => paymentType?.isDigital && !paymentType.isCash);
  const legAmountCents = refundCentsOf(payment?.amountCents);
  const provider = payment?.terminalProvider?.toLowerCase() || null;
  const paymentTypeName = payment?.paymentType?.name ?? null;
  const way = cardRefundWay({ provider, paymentTypeName }, payment);
  const cents = Math.min(remainingCents(order), legAmountCents);

  if (legs.length) refuse('refund_split_server_missing', { amount: formatFrancs(doneCentsOf(legs)) });
  else if (mixed) refuse('refund_card_mixed_blocked', { legs: legsText(mixed.legs) });
  else if (!payment || !legAmountCents) refuse('refund_no_card_payment');
  else if (way === 'external') refuse('refund_ext_server_old');
  else if (cents <= 0) refuse('refund_no_card_amount');
  else {
    const { id, terminalRef = null, reference = null, cardLast4 = null } = payment;
    const about = { paymentId: String(id), provider, terminalRef, reference, cardLast4, paymentTypeName };
    const step = {
      ...about,
      legAmountCents,
      cents,
      fullLeg: cents >= legAmountCents && !hasTip(payment),
      planIndex: 0,
      way,
    };
    return { steps: [step], planned: false };
  }
  return null;
}

/** Which cards get how much back; null, and said, when nothing may go back to a card now. */
export async function prepareCardSteps(refund: CardRefund): Promise<PreparedSteps | null> {
  const fresh = await freshOrder(refund.order);
  if (!fresh) return null;
  const plan = await askForPlan(refund);
  if (!('kind' in plan))
    return stepsOfPlan(plan, refund, [...(fresh.payments ?? []), ...(refund.order.payments ?? [])]);
  if (plan.kind === 'old_server') return stepWithoutPlan(refund, fresh);
  if (plan.kind === 'offline') refuse('refund_card_needs_connection');
  else tellError(refundRefusalText(plan.code, plan.data));
  return null;
}
