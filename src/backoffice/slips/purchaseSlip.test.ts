/*
 * Builds purchase slips from one sample and reads the printer bytes back as text. The full sample
 * is compared with a stored file; the second test strips and cancels it to see which lines go and
 * which stand on both copies.
 */
import { expect, test } from 'vitest';
import { readable } from '../../../fixtures/paper.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { buildPurchaseReceipt, type PurchaseReceipt } from './purchaseSlip.ts';

const t: Translate = (key, parameters) => getTranslation('de', key, parameters);

/**
 * The figures agree with each other: 10.5 g at 750 per mille are 7.875 g fine, times 5234 gives
 * 41218 after rounding, and 41218 plus 54000 makes 95218. The second item has no price per gram
 * and a very wide weight.
 */
const purchase: PurchaseReceipt = {
  purchaseNumber: 'A-0319',
  restaurantName: 'Bijouterie Sonnegg',
  sellerName: 'Łucja Şahin',
  sellerAddress: 'Untere Bahnhofstrasse 118, 8640 Rapperswil-Jona',
  sellerBirthDate: '17.04.1951',
  sellerIdText: 'Identitätskarte E4128807 Kt. St. Gallen',
  idVerified: true,
  items: [
    {
      description: 'Halskette Venezianer mit einem Verschluss, der defekt ist',
      metal: 'GOLD',
      fineness: 750,
      grossGrams: 10.5,
      fineGrams: 7.875,
      pricePerGramCents: 5234,
      amountCents: 41218,
      stones: 'zwei kleine Brillanten und ein Rubin, gesprungen',
    },
    {
      description: 'Besteck',
      metal: 'PALLADIUM',
      fineness: 950,
      grossGrams: 123456.5,
      fineGrams: 117283.675,
      pricePerGramCents: null,
      amountCents: 54000,
    },
  ],
  totalCents: 95218,
  currency: 'CHF',
  payoutMethod: 'CASH',
  status: 'PAID',
  notes: 'Nachlass der Mutter',
  createdAt: new Date(2026, 2, 5, 14, 7).toISOString(),
  createdByName: 'Sandra Keller',
  t,
};

test('the seller gets a copy, and signs the one of the shop', async () => {
  await expect(readable(buildPurchaseReceipt(purchase).toBuffer())).toMatchFileSnapshot('samples/purchase.txt');
});

test('a cancelled purchase says so on both copies; what is not known takes no line', () => {
  const paper = readable(
    buildPurchaseReceipt({
      ...purchase,
      restaurantName: '',
      sellerAddress: null,
      sellerBirthDate: '',
      sellerIdText: '',
      createdByName: '',
      payoutMethod: 'BANK',
      payoutIban: 'CH93 0076',
      status: 'CANCELLED',
      cancelReason: 'Verkäufer tritt zurück',
    }).toBuffer(),
  );
  // Splitting gives one piece more than there are matches, hence the minus one.
  const times = (text: string) => paper.split(text).length - 1;
  expect(['Storniert', 'IBAN: CH93 0076\nGrund: Verkäufer tritt zurück', '[GS V 0]'].map(times)).toEqual([2, 2, 2]);
  // The separator follows the name directly, so the missing address, birth date and document left
  // no empty lines. Letters such as Ł and Ş are printed as L and S.
  expect(times('[ESC E 1]Verkäufer:\n[ESC E 0]Lucja Sahin\n---')).toBe(2);
  expect(paper).not.toMatch(/Erfasst von|Geburtsdatum|Ausweis/);
});
