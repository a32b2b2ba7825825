import { formatFrancs, wholeCents } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { OrderPayment, OrderPaymentType, OrderRecord } from '../../service/orders/orderRecord.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import type { CardDriver } from '../../terminals/cardDriver.ts';
import { cardDrivers } from '../../terminals/cardDrivers.ts';
import { providerOf } from '../../terminals/cardProviders.ts';
import { text } from './refundTalk.ts';

/** Which payments brought the money of a receipt in, and how it goes back. */

export const EXT_TERMINAL_REFUND_PROVIDER = 'ext_terminal';
/** In place of a terminal's reference where somebody refunded by hand. */
export const EXT_TERMINAL_REFUND_REF = 'manual';

export type RefundMethod = 'CASH' | 'CARD' | 'GIFTCARD' | 'CUSTOMER_CARD';

/** An amount of a record that takes part in a refund: whole Rappen, never below nothing. */
export const refundCentsOf = (value: unknown): number => Math.max(0, wholeCents(value));

export interface MoneyLeg {
  /** "Visa ···4242" */
  label: string;
  cents: number;
  card: boolean;
}

export type CardRefundPlan = { kind: 'none' | 'single' } | { kind: 'mixed'; legs: MoneyLeg[] };

/**
 * Through a terminal that the register reaches; "external": by hand, on one that it does not control; "unknown": the
 * payment cannot be read clearly, and nothing may be refunded.
 */
export type RefundWay = 'terminal' | 'external' | 'unknown';

type Payment = OrderPayment | null | undefined;

const lower = (text: string | null | undefined): string => textOf(text).toLowerCase();
export const isSumUpRefundStep = ({ provider }: { provider: string | null }): boolean =>
  providerOf(provider) === 'SUMUP';

export function isCardRefundLeg(payment: Payment): boolean {
  const type = payment?.paymentType;
  if (!payment || type?.code?.toUpperCase() === 'CUSTOMER_CARD' || type?.isCash) return false;
  return !!providerOf(payment.terminalProvider) || !!type?.isDigital;
}

/** How it was paid, as staff read it; empty when nobody knows. */
export const wayName = (name: unknown): string => paidWithName(textOf(name), text);

/** The card's last digits, as they follow its name. */
export function cardDigits(cardLast4: string | null | undefined): string {
  const digits = textOf(cardLast4).replace(/\D/g, '').slice(-4);
  return digits && ` ···${digits}`;
}

export const moneyLegsOf = ({ payments }: Pick<OrderRecord, 'payments'>): MoneyLeg[] =>
  (payments ?? []).flatMap((payment) => {
    const cents = refundCentsOf(payment?.amountCents);
    if (!cents) return [];
    const name = wayName(payment.paymentType?.name) || '?';
    return { label: name + cardDigits(payment.cardLast4), cents, card: isCardRefundLeg(payment) };
  });

export function cardRefundPlan(order: Pick<OrderRecord, 'payments'>): CardRefundPlan {
  const legs = moneyLegsOf(order);
  if (!legs.some(({ card }) => card)) return { kind: 'none' };
  return legs.length === 1 ? { kind: 'single' } : { kind: 'mixed', legs };
}

export const isExternalTerminalPaymentType = (type: OrderPaymentType | null | undefined): boolean =>
  textOf(type?.code).toUpperCase() === 'EXT_TERMINAL' || lower(type?.name).includes('extern');

export function cardRefundWay(
  step: { provider: string | null; paymentTypeName: string | null },
  payment: Payment,
): RefundWay {
  if (providerOf(step.provider)) return 'terminal';
  if (providerOf(payment?.terminalProvider)) return 'unknown';
  // A terminal that this register does not know is not for it to drive.
  if (textOf(step.provider) || textOf(payment?.terminalProvider)) return 'external';
  if (payment?.paymentType) return isExternalTerminalPaymentType(payment.paymentType) ? 'external' : 'terminal';
  return lower(step.paymentTypeName).includes('extern') ? 'external' : 'unknown';
}

/** How the money of a step goes back. Payments of old name no terminal: they were made at the only one there was. */
export const refundsOf = ({ way, provider }: { way: RefundWay; provider: string | null }): CardDriver['refunds'] =>
  way === 'external' ? 'refund_ext' : cardDrivers[providerOf(provider) ?? 'WORLDLINE'].refunds;

const hasCardLeg = ({ payments }: OrderRecord, wanted: (payment: OrderPayment) => boolean): boolean =>
  (payments ?? []).some(
    (payment) => isCardRefundLeg(payment) && refundCentsOf(payment.amountCents) > 0 && wanted(payment),
  );

export const hasExternalCardLeg = (order: OrderRecord): boolean =>
  hasCardLeg(order, (payment) => {
    const provider = payment.terminalProvider ?? null;
    return refundsOf({ way: cardRefundWay({ provider, paymentTypeName: null }, payment), provider }) === 'refund_ext';
  });

export const hasSumUpCardLeg = (order: OrderRecord): boolean =>
  hasCardLeg(order, ({ terminalProvider = null }) => isSumUpRefundStep({ provider: terminalProvider }));

export const legsText = (legs: readonly MoneyLeg[]): string =>
  legs.map(({ label, cents }) => `${label}: CHF ${formatFrancs(cents)}`).join('\n');
