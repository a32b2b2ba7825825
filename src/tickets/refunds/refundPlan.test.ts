/*
 * Checks that a refund plan is accepted only when it is whole, that money already returned
 * shortens the card steps still open, and that payment data decides how a card is refunded. The
 * plan tests vary one valid answer: steps of 3000 and 2000 Rappen and 500 in cash make 5500.
 * Refunds already made are built with withDoneLeg and read through doneLegsOf before
 * remainingCardSteps gets them.
 */
import { expect, test } from 'vitest';
import type { OrderPayment } from '../../service/orders/orderRecord.ts';
import { doneLegsOf, isCardRefundComplete, withDoneLeg } from './cardRefundDone.ts';
import { cardRefundPlan, cardRefundWay } from './refundLegs.ts';
import { parseRefundPlan, remainingCardSteps, stepKey } from './refundPlan.ts';

/**
 * The capital in the provider is deliberate: a parsed step has to carry it in lower case.
 */
const step = { paymentId: 'a', provider: 'Nexi', cents: 3000, legAmountCents: 3000, fullLeg: true };
const second = { ...step, paymentId: 'b', cents: 2000, legAmountCents: 2000 };
const answer = { refundPlan: 1, orderId: 'o', refundCents: 5500, cashRestCents: 500, cardSteps: [step, second] };

// The last two changes lower refundCents as well, so that the sum still agrees (0 + 500 and 3000 +
// 500) and only the step itself can be the reason for null.
test.for<[string, object]>([
  ['misses a Rappen', { cashRestCents: 499 }],
  ['is of another order', { orderId: 'p' }],
  ['has no version', { refundPlan: 0 }],
  ['gives a card nothing', { cardSteps: [{ ...step, cents: 0 }], refundCents: 500 }],
  ['names no payment', { cardSteps: [{ ...step, paymentId: ' ' }], refundCents: 3500 }],
])('an answer that %s is no plan', ([, change]) => {
  // The unchanged answer has to pass, or the null below would prove nothing about the change.
  expect(parseRefundPlan(answer, 'o')).toMatchObject({ cardCents: 5000, steps: [{ provider: 'nexi' }, {}] });
  expect(parseRefundPlan({ ...answer, ...change }, 'o')).toBe(null);
});

// Of 5000 Rappen, 3500 on the first card leave 1500 for the second. That is less than its 2000, so
// the step no longer counts as a full leg.
test.for([
  [3000, [{ paymentId: 'b', cents: 2000, fullLeg: true }]],
  [3500, [{ paymentId: 'b', cents: 1500, fullLeg: false }]],
  [5000, []],
] as const)('after %s Rappen to the first card', ([cents, left]) => {
  const plan = parseRefundPlan({ ...answer, refundCents: 5000, cashRestCents: 0 });
  const done = withDoneLeg(null, 'o', { paymentId: 'a', cents, ref: 'x', provider: 'nexi', key: '' }, false);
  expect(plan && remainingCardSteps(plan, doneLegsOf(done))).toMatchObject(left);
  // Holds for the last row too, where no step is left: the record does not become complete by its
  // amounts.
  expect(isCardRefundComplete(done)).toBe(false);
});

test('what cards have got beyond the plan comes off the next ones, one after the other', () => {
  const third = { ...step, paymentId: 'c', cents: 1000, legAmountCents: 1000 };
  const plan = parseRefundPlan({ ...answer, refundCents: 6500, cardSteps: [step, second, third] });
  // The budget is the whole refund of 6500, cash included. After 4000 it is 2500: b takes 2000 and
  // c gets 500 of its 1000. After 7000 it stops at 0 instead of going negative.
  const left = (cents: number) => {
    const done = withDoneLeg(null, 'o', { paymentId: 'a', cents, ref: 'x', provider: 'nexi', key: '' }, false);
    return plan && remainingCardSteps(plan, doneLegsOf(done)).map(({ paymentId, cents: rest }) => paymentId + rest);
  };
  expect([3000, 4000, 4500, 7000].map(left)).toEqual([['b2000', 'c1000'], ['b2000', 'c500'], ['b2000'], []]);
});

test('each step of a refund has a name of its own', () => {
  // The first step keeps the bare name; later ones count from 1, so index 2 ends in l3.
  expect([0, 2].map((index) => stepKey('refund-1042', index))).toEqual(['refund-1042', 'refund-1042-l3']);
});

/**
 * What kind holds is spread last and so overrides isDigital, as the cash payment needs.
 */
const type = (code: string, name = code, kind = {}) => ({ id: code, code, name, isDigital: true, ...kind });
const card: OrderPayment = { amountCents: 500, paymentType: type('CARD', 'Karte'), cardLast4: '**** 4242' };
const cash: OrderPayment = { amountCents: 500, paymentType: type('CASH', 'Bar', { isDigital: false, isCash: true }) };
const customerCard: OrderPayment = { amountCents: 500, paymentType: type('CUSTOMER_CARD') };

test('what paid a receipt says whether a card can get it back', () => {
  // A customer card is digital like a bank card, yet gives no card refund.
  expect([[card], [cash], [customerCard]].map((payments) => cardRefundPlan({ payments }).kind)).toEqual([
    'single',
    'none',
    'none',
  ]);
  expect(cardRefundPlan({ payments: [card, cash] })).toMatchObject({
    legs: [{ label: 'Karte ···4242' }, { label: 'Bar' }],
  });
});

// Each row gives what the step says and then what the payment says. Where the two name different
// terminals, as with stranger and nexi, the way is unknown.
test.for<[provider: string | null, name: string | null, payment: OrderPayment | null, way: string]>([
  ['nexi', null, null, 'terminal'],
  [null, null, { ...card, terminalProvider: 'worldline_tim' }, 'unknown'],
  [null, null, { paymentType: type('EXT_TERMINAL') }, 'external'],
  [null, null, { paymentType: type('X', 'Externes Terminal') }, 'external'],
  [null, null, card, 'terminal'],
  [null, 'Karte', null, 'unknown'],
  [null, 'Karte extern', null, 'external'],
  ['stranger', null, card, 'external'],
  [null, null, { ...card, terminalProvider: 'stranger' }, 'external'],
  ['stranger', null, { ...card, terminalProvider: 'nexi' }, 'unknown'],
  ['SumUp App', null, null, 'terminal'],
])('a card of %s, %s is refunded so', ([provider, paymentTypeName, payment, way]) => {
  expect(cardRefundWay({ provider, paymentTypeName }, payment)).toBe(way);
});
