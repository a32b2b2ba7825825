import { expect, test } from 'vitest';
import type { ChargedCard, PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import { NEW_SALE } from '../../cart/store/cartState.ts';
import { paymentAmounts } from '../paying/paymentAmounts.ts';
import { type BookingPayment, bookingPaymentsOf } from './bookingPayments.ts';
import type { PaidSale } from './paidSale.ts';

const cash = { id: 'cash', name: 'Bargeld', isCash: true, isDigital: false, isActive: true };
const cardType = { ...cash, id: 'card', name: 'Karte', isCash: false };
const leg = (paymentTypeId: string, amountCents: number, more: Partial<PaymentLeg> = {}): PaymentLeg => ({
  paymentTypeId,
  paymentTypeName: paymentTypeId,
  isCash: paymentTypeId === 'cash',
  amountCents,
  ...more,
});
const deposit = (amountCents: number) => leg('deposit', amountCents, { isDeposit: true, reference: 'r1' });
const charge = (chargedAmountCents: number, more: Partial<ChargedCard> = {}): ChargedCard => ({
  terminalRef: 'T1',
  approvalCode: 'A1',
  cardBrand: 'visa',
  cardLast4: '4242',
  capturedAt: '2026-01-05T09:00:00Z',
  terminalProvider: 'nexi',
  chargedAmountCents,
  chargedPaymentTypeId: 'card',
  ...more,
});

interface Sale extends Partial<Omit<PaidSale, 'amounts' | 'onSuccess'>> {
  settle: number;
  tip?: number;
  points?: number;
  typed?: string;
  euros?: true;
}

function paymentsOf({ settle, tip = 0, points = 0, typed = '', euros, ...sale }: Sale): BookingPayment[] {
  const cart = {
    getSettleTotalCents: () => settle,
    tipCents: tip,
    vPointsRedeem: points ? { userId: 'u', userNumber: '1', amountCents: points } : null,
    ...NEW_SALE,
  };
  const paidSplitLegs = sale.paidSplitLegs ?? [];
  const entry = { selectedType: cash, isSplitMode: paidSplitLegs.length > 0, paidSplitLegs, ...sale };
  const typing = { enteredText: typed, cashCurrency: euros ? 'EUR' : 'CHF' } as const;
  const amounts = paymentAmounts(cart, { ...entry, ...typing }, { eurCash: true, eurRate: 0.93 });
  return bookingPaymentsOf({ ...entry, amounts, onSuccess: () => {} });
}

test.each<[string, Sale, [type: string, amount: number, tip: number, given?: number][]]>([
  ['cash with change', { settle: 4250, tip: 200, typed: '50' }, [['cash', 4250, 200, 5000]]],
  ['exact cash', { settle: 4250, typed: '42.50' }, [['cash', 4250, 0]]],
  ['euros', { settle: 4250, typed: '50', euros: true }, [['cash', 4250, 0, 4650]]],
  ['euros that round a Rappen short', { settle: 1000, typed: '10.75', euros: true }, [['cash', 1000, 0, 1000]]],
  ['points before cash', { settle: 900, tip: 200, points: 1000, typed: '1' }, [['cash', 0, 100]]],
  ['points alone', { settle: 900, tip: 200, points: 1200 }, []],
  ['an invoice', { settle: 900, invoice: true }, []],
  [
    'a card, whatever is selected by now',
    { settle: 900, typed: '20', card: charge(900, { terminalTipSurplusCents: 50 }) },
    [['card', 900, 50]],
  ],
  [
    'a cash recycler',
    { settle: 900, typed: '50', recycler: { givenCents: 1000, seqNo: '7' } },
    [['cash', 900, 0, 1000]],
  ],
  [
    'legs, of which the first can carry the tip',
    { settle: 4250, tip: 200, paidSplitLegs: [leg('cash', 3000, { givenCents: 5000 }), leg('card', 1450)] },
    [
      ['cash', 2800, 200, 5000],
      ['card', 1450, 0],
    ],
  ],
  [
    'a tip that only the later leg can carry',
    { settle: 4500, tip: 1000, paidSplitLegs: [deposit(2000), leg('cash', 500), leg('card', 3000)] },
    [
      ['deposit', 2000, 0],
      ['cash', 500, 0],
      ['card', 2000, 1000],
    ],
  ],
  [
    'a tip larger than any leg',
    { settle: 100, tip: 1000, paidSplitLegs: [leg('cash', 500), leg('card', 600)] },
    [
      ['cash', 0, 500],
      ['card', 100, 500],
    ],
  ],
  [
    'a tip that is left for the charge after the legs, and then for the deposit',
    { settle: 100, tip: 900, paidSplitLegs: [deposit(400), leg('cash', 200)], card: charge(400) },
    [
      ['deposit', 100, 300],
      ['cash', 0, 200],
      ['card', 0, 400],
    ],
  ],
  [
    'points that pay a part of the tip',
    { settle: 900, tip: 500, points: 1000, paidSplitLegs: [leg('cash', 200), leg('card', 200)] },
    [
      ['cash', 0, 200],
      ['card', 0, 200],
    ],
  ],
  [
    'the rest at an external terminal',
    { settle: 900, selectedType: cardType, paidSplitLegs: [leg('cash', 500)], extSplitFinal: true },
    [
      ['cash', 500, 0],
      ['card', 400, 0],
    ],
  ],
  [
    'legs of an earlier charge, and a tip typed at the terminal',
    {
      settle: 900,
      paidSplitLegs: [leg('card', 500, { terminalTipCents: 30 })],
      card: charge(400, { terminalTipSurplusCents: 20 }),
    },
    [
      ['card', 500, 30],
      ['card', 400, 20],
    ],
  ],
])('%s', (_name, sale, expected) => {
  const payments = paymentsOf(sale);
  expect(
    payments.map(({ paymentTypeId, amountCents, tipCents, givenCents }) =>
      [paymentTypeId, amountCents, tipCents, givenCents].filter((value) => value !== undefined),
    ),
  ).toEqual(expected);
});

test('what was paid elsewhere can be found again there', () => {
  expect(paymentsOf({ settle: 900, recycler: { givenCents: 1000, seqNo: '7' } })).toMatchObject([
    { reference: '7', terminalRef: '7', terminalProvider: 'cashrecycler', cardLast4: null },
  ]);
  expect(paymentsOf({ settle: 4250, typed: '50', euros: true })).toMatchObject([
    { tenderCurrency: 'EUR', tenderAmountCents: 5000, fxRate: 0.93 },
  ]);
  expect(paymentsOf({ settle: 900, paidSplitLegs: [deposit(500)], card: charge(400) })).toMatchObject([
    { reference: 'r1', terminalRef: null },
    { reference: 'T1', terminalRef: 'T1', approvalCode: 'A1', terminalProvider: 'nexi' },
  ]);
});
