import { expect, test } from 'vitest';
import { type MetalPrices, type PurchaseItem, pricePaid } from '../purchase.ts';
import {
  bookingBody,
  emptySeller,
  freshRow,
  isIdRequired,
  itemFigures,
  missingIn,
  type PurchaseFormRow,
  type TypedPurchase,
  usualFineness,
} from './purchaseForm.ts';

const metalPrices: MetalPrices = {
  prices: { GOLD: { pricePerGramCents: 5234 }, SILVER: { pricePerGramCents: 100 } },
  currency: 'CHF',
  canSetPrice: true,
  canPurchase: true,
  idThresholdCents: 41218,
};

test.each<[Partial<PurchaseFormRow>, fineGrams: number, computed: number | null, amount: number | null]>([
  [{ grossGrams: '10.5' }, 7.875, 41218, 41218],
  [{ grossGrams: '10,5', amount: '400,5' }, 7.875, 41218, 40050],
  [{ grossGrams: '10.5', amount: 'viel' }, 7.875, 41218, 41218],
  [{ grossGrams: '10.5x' }, 0, 0, 0],
  [{ grossGrams: '' }, 0, 0, 0],
  [{ grossGrams: '10', fineness: '585er' }, 5.85, 30619, 30619],
  [{ grossGrams: '10', fineness: 'rein' }, 0, 0, 0],
  [{ grossGrams: '2', metal: 'PLATINUM' }, 1.5, null, null],
  [{ grossGrams: '2', metal: 'PLATINUM', amount: '50' }, 1.5, null, 5000],
])('%o is worth', (typed, fineGrams, computed, amount) => {
  const row = { ...freshRow, ...typed };
  expect(itemFigures(row, metalPrices, 'BANK')).toMatchObject({ fineGrams, computed, amount });
  const inCash = amount && Math.round(amount / 5) * 5;
  expect(itemFigures(row, metalPrices, 'CASH')).toMatchObject({ fineGrams, computed, amount: inCash });
});

test('another metal comes in its usual alloy', () => {
  expect((['GOLD', 'SILVER', 'PLATINUM', 'PALLADIUM'] as const).map(usualFineness)).toEqual([
    '916',
    '925',
    '950',
    '950',
  ]);
});

test('so much cash needs an identity document, from the very amount on', () => {
  const needsId = (amount: string, payoutMethod: 'CASH' | 'BANK', prices: MetalPrices | null = metalPrices) =>
    isIdRequired({ rows: [{ ...freshRow, key: 1, amount }], payoutMethod }, prices);
  expect([
    needsId('412.17', 'CASH'), // and leaves the drawer as 412.15
    needsId('412.18', 'CASH'),
    needsId('412.18', 'BANK'),
    needsId('412.18', 'CASH', null),
    needsId('412.18', 'CASH', { ...metalPrices, idThresholdCents: null }),
  ]).toEqual([false, true, false, false, false]);
});

test('staff read what is missing before they are asked to pay', () => {
  const seller = { ...emptySeller, sellerName: 'Kurt Hofstetter', sellerStreet: 'Kirchweg 5', sellerCity: 'Seuzach' };
  const row = { ...freshRow, key: 1, description: 'Ring', grossGrams: '4' };
  const whole = { seller, rows: [row], payoutMethod: 'CASH', payoutIban: '', notes: '', signedOnPaper: true } as const;
  const missing = (typed: object) => missingIn({ ...whole, rows: [row], ...typed }, metalPrices);
  expect([
    missing({}),
    missing({ seller: { ...seller, sellerName: ' ' } }),
    missing({ rows: [row, { ...row, description: '' }] }),
    missing({ rows: [{ ...row, amount: '0' }] }),
    missing({ rows: [{ ...row, amount: '900' }] }),
    missing({ payoutMethod: 'BANK' }),
  ]).toEqual([
    null,
    { code: 'seller_name_required' },
    { code: 'item_description_required', itemIndex: 1 },
    { code: 'total_invalid' },
    { code: 'seller_id_required' },
    { code: 'payout_iban_required' },
  ]);
});

test('the service gets what was typed, and for cash what leaves the drawer', () => {
  const typed = {
    seller: { ...emptySeller, sellerName: ' Kurt Hofstetter', sellerBirthDate: ' ' },
    rows: [
      { ...freshRow, key: 1, description: ' Ring ', grossGrams: '4,2', stones: ' ' },
      { ...freshRow, key: 2, grossGrams: 'x', fineness: '', amount: 'viel', stones: ' Rubin ' },
    ],
    payoutMethod: 'CASH' as const,
    payoutIban: 'CH93',
    notes: ' ',
    signedOnPaper: true,
  };
  const person = {
    sellerName: ' Kurt Hofstetter',
    sellerStreet: '',
    sellerPostalCode: '',
    sellerCity: '',
    sellerIdNumber: '',
    sellerIdIssuer: '',
    idVerified: false,
  };
  expect(bookingBody(typed, metalPrices)).toEqual({
    ...person,
    items: [
      { description: 'Ring', metal: 'GOLD', fineness: 750, grossGrams: 4.2, amountCents: 16485 },
      { description: '', metal: 'GOLD', fineness: 0, grossGrams: 0, amountCents: null, stones: 'Rubin' },
    ],
    payoutMethod: 'CASH',
    signedOnPaper: true,
  });
  const toBank = bookingBody({ ...typed, payoutMethod: 'BANK', notes: ' Erbe ' }, metalPrices);
  expect(toBank).toMatchObject({ payoutIban: 'CH93', notes: 'Erbe' });
  expect(toBank.items[0]).toEqual({ description: 'Ring', metal: 'GOLD', fineness: 750, grossGrams: 4.2 });
});

test('cash that needs no rounding is left to the price of the day, and a rounded amount keeps it on the slip', () => {
  const rows = [
    { ...freshRow, key: 1, metal: 'SILVER' as const, fineness: '925', grossGrams: '10' },
    { ...freshRow, key: 2, grossGrams: '4.2' },
  ];
  const typed = { seller: emptySeller, rows, payoutMethod: 'CASH', payoutIban: '', notes: '', signedOnPaper: true };
  const sent = bookingBody(typed as TypedPurchase, metalPrices).items.map(({ amountCents }) => amountCents);
  expect(sent).toEqual([undefined, 16485]);
  const booked = { metal: 'GOLD', fineGrams: 3.15, pricePerGramCents: null };
  const paid = [16485, 16000].map((amountCents) => pricePaid({ ...booked, amountCents } as PurchaseItem, metalPrices));
  expect(paid).toEqual([5234, null]);
});
