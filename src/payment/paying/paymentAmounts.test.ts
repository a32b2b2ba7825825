import { expect, test } from 'vitest';
import { type PaymentAmounts, type PaymentEntry, paymentAmounts } from './paymentAmounts.ts';

const cash = { id: 'cash', name: 'Bargeld', isCash: true, isDigital: false, isActive: true };
const card = { ...cash, id: 'card', name: 'Karte', isCash: false };
const leg = (amountCents: number) => ({ paymentTypeId: 'cash', paymentTypeName: 'Bargeld', isCash: true, amountCents });

interface Case extends Partial<PaymentEntry> {
  settle: number;
  tipCents?: number;
  points?: number;
  eurRate?: number | null;
}

function amountsOf({ settle, tipCents = 0, points = 0, eurRate = 0.93, ...entry }: Case) {
  const cart = {
    getSettleTotalCents: () => settle,
    tipCents,
    vPointsRedeem: points ? { userId: 'u', userNumber: '1', amountCents: points } : null,
  };
  const typed: PaymentEntry = {
    selectedType: cash,
    enteredText: '',
    cashCurrency: 'CHF',
    isSplitMode: false,
    paidSplitLegs: [],
    ...entry,
  };
  return paymentAmounts(cart, typed, { eurCash: true, eurRate });
}

const euros = { cashCurrency: 'EUR' } as const;

test.each<[string, Case, Partial<PaymentAmounts>]>([
  [
    'cash with a tip',
    { settle: 4250, tipCents: 200, enteredText: '50' },
    { grandTotalCents: 4450, dueCents: 4450, changeCents: 550, coversSale: true },
  ],
  ['nothing typed', { settle: 4250 }, { coversSale: false, zeroSale: false }],
  ['a Rappen too little', { settle: 4250, enteredText: '42.49' }, { coversSale: false, changeCents: 0 }],
  ['2 Rappen more are not handed back', { settle: 1000, enteredText: '10.02' }, { changeCents: 0 }],
  ['3 Rappen more are', { settle: 1000, enteredText: '10.03' }, { changeCents: 5 }],
  ['8 Rappen more', { settle: 1000, enteredText: '10.08' }, { changeCents: 10 }],
  [
    'a tip for which there are no coins',
    { settle: 920, tipCents: 92, enteredText: '10.10' },
    { dueCents: 1012, coversSale: true, changeCents: 0 },
  ],
  ['5 Rappen less than coins allow', { settle: 920, tipCents: 93, enteredText: '10.10' }, { coversSale: false }],
  [
    'an odd amount after points',
    { settle: 2000, points: 768, enteredText: '20' },
    { dueCents: 1232, changeCents: 770 },
  ],
  ['points for more than the sale', { settle: 900, points: 1000 }, { dueCents: 0, pointsCoverAll: true }],
  ['a card has to be charged first', { settle: 4250, selectedType: card }, { coversSale: false, chargeCents: 4250 }],
  ['nothing to pay, whatever payment type is chosen', { settle: 0, selectedType: card }, { coversSale: true }],

  [
    'euros',
    { settle: 4250, enteredText: '50', ...euros },
    { eurDueCents: 4570, givenChfCents: 4650, changeCents: 400 },
  ],
  ['too few euros', { settle: 4250, enteredText: '45', ...euros }, { givenChfCents: 4185, coversSale: false }],
  [
    'the euros asked for are enough, whatever the rate leaves open',
    { settle: 1025, enteredText: '7.88', eurRate: 1.3, ...euros },
    { eurDueCents: 788, givenChfCents: 1025, coversSale: true, changeCents: 0 },
  ],
  ['no rate, no euros', { settle: 4250, eurRate: null, ...euros }, { eurMode: false, dueCents: 4250 }],

  [
    'legs leave a rest, of which the next leg takes what is typed',
    { settle: 4450, isSplitMode: true, paidSplitLegs: [leg(3000)], enteredText: '5', ...euros },
    { openCents: 1450, dueCents: 1450, chargeCents: 500, coversSale: false, eurMode: false },
  ],
  [
    'a leg never takes more than the rest',
    { settle: 4450, isSplitMode: true, enteredText: '50' },
    { chargeCents: 4450, changeCents: 550 },
  ],
  [
    'legs for a cart that became smaller',
    { settle: 2000, isSplitMode: true, paidSplitLegs: [leg(3000)] },
    { openCents: -1000, chargeCents: 0, coversSale: true },
  ],
])('%s', (_name, given, expected) => {
  expect(amountsOf(given)).toMatchObject(expected);
});
