import { expect, test, vi } from 'vitest';
import {
  type ChargedCard,
  chargedLegParts,
  collectedMoneyCents,
  collectedMoneyOf,
  compareRebookAmount,
  keptLegsOverpaidCents,
  overpaidCents,
  type PaymentLeg,
  parseLegAmountCents,
  pickTipLegIdx,
  splitLegChargeCents,
  splitLegLabel,
  splitLegsListText,
} from './paymentLegs.ts';

const leg = (amountCents: number, fields: Partial<PaymentLeg> = {}): PaymentLeg => ({
  paymentTypeId: 'cash',
  paymentTypeName: 'Bar',
  isCash: true,
  amountCents,
  ...fields,
});
const deposit = leg(2000, { isDeposit: true });
const card = (fields: Partial<ChargedCard>): ChargedCard => ({
  terminalRef: 't',
  approvalCode: null,
  cardBrand: null,
  cardLast4: null,
  capturedAt: '',
  terminalProvider: 'nexi',
  chargedAmountCents: 4450,
  chargedPaymentTypeId: 'card',
  ...fields,
});

test.each([
  ['12', 1200],
  ['12.', 1200],
  [' 12,50 ', 1250],
  [19.99, 1999],
  ["1'000", 0],
  ['-3', 0],
  ['.5', 0],
  ['2,5,0', 0],
  [null, 0],
])('a typed part of %s is %i Rappen', (text, cents) => {
  expect(parseLegAmountCents(text)).toBe(cents);
});

test('a part is at most the rest, and the whole rest when nothing usable is typed', () => {
  const charge = (enteredText: string, isSplitMode = true) =>
    splitLegChargeCents({ isSplitMode, dueCents: 4450, enteredText });
  expect([charge('20'), charge('50'), charge(''), charge('x'), charge('20', false)]).toEqual([
    2000, 4450, 4450, 4450, 4450,
  ]);
  expect(splitLegChargeCents({ isSplitMode: true, dueCents: -5, enteredText: '1' })).toBe(0);
});

test.each([
  [1650, 1450, 200],
  [1400, 1400, 0],
  [undefined, 1450, 0],
  [0, 1450, 0],
])('a terminal that charged %s of 1450 gives a leg of %i and a tip of %i', (charged, amountCents, terminalTipCents) => {
  expect(chargedLegParts(1450, charged)).toEqual({ amountCents, terminalTipCents });
});

test.each<[Partial<ChargedCard>, object]>([
  [{}, { kind: 'match' }],
  [{ chargedAmountCents: 4000 }, { kind: 'less', openCents: 450 }],
  [
    { chargedAmountCents: 4650, terminalTipExtraCents: 200 },
    { kind: 'tip', tipCents: 200 },
  ],
  [
    { chargedAmountCents: 4650, terminalTipExtraCents: 200, chargedSplitLegs: [leg(100)] },
    { kind: 'more', surplusCents: 200 },
  ],
  [{ chargedAmountCents: undefined }, { kind: 'unknown' }],
])('a charge %j against 44.50 due: %j', (fields, expected) => {
  expect(compareRebookAmount(card(fields), 4450)).toMatchObject(expected);
});

test('the tip goes on the first leg that is large enough, never on a deposit', () => {
  const legs = [deposit, leg(500), leg(3000)];
  expect([pickTipLegIdx(legs, 1000), pickTipLegIdx(legs, 300), pickTipLegIdx(legs, 9000)]).toEqual([2, 1, 1]);
  expect(pickTipLegIdx([deposit], 300)).toBe(0);
});

test('legs are listed with the last digits of their card', () => {
  const byCard = leg(1050, { paymentTypeName: 'Karte', cardLast4: '**** 4242' });
  expect(splitLegLabel(byCard)).toBe('Karte ···4242');
  // As another version may have stored it.
  expect(splitLegLabel({ ...byCard, cardLast4: 4242 as never })).toBe('Karte ···4242');
  expect(splitLegsListText([deposit, leg(0), byCard, leg(300)])).toBe('Karte ···4242: CHF 10.50\nBar: CHF 3.00');
});

test('up to 5 Rappen too much is not overpaid', () => {
  expect([-5, -6, 3].map(overpaidCents)).toEqual([0, 6, 0]);
  const cart = { getSettleTotalCents: () => 1000, tipCents: 200, vPointsRedeem: { amountCents: 100 } };
  expect(keptLegsOverpaidCents(cart, [deposit])).toBe(900);
});

test('collected are the legs of this sale and a charged card; what cannot be read keeps the sale locked', () => {
  const legs = [leg(2000), leg(0), deposit];
  expect(collectedMoneyOf({ paidSplitLegs: legs, chargedCard: null })).toMatchObject({ legs: [legs[0]], cents: 2000 });
  expect(collectedMoneyCents({ paidSplitLegs: legs, chargedCard: card({}) })).toBe(6450);
  expect(collectedMoneyCents({ paidSplitLegs: [deposit], chargedCard: null })).toBe(0);

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(collectedMoneyCents({ paidSplitLegs: 'broken' as never, chargedCard: null })).toBe(1);
  const unreadable = () => {
    throw new Error('unreadable');
  };
  expect(keptLegsOverpaidCents({ getSettleTotalCents: unreadable, tipCents: 0, vPointsRedeem: null }, legs)).toBe(0);
  expect(warn).toHaveBeenCalledTimes(2);
});
