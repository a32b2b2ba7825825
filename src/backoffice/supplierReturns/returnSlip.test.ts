import { expect, test } from 'vitest';
import { readable } from '../../../fixtures/paper.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { buildSupplierReturnReceipt } from './returnSlip.ts';
import { historyItemCount, readSupplierReturn } from './supplierReturn.ts';

test('the slip that goes with the parcel', async () => {
  const slip = buildSupplierReturnReceipt({
    returnNumber: 'SR-301',
    restaurantName: 'Bijouterie Sonnegg',
    supplierName: 'Uhrenteile Grenchen AG',
    reasonLabel: 'Defekt',
    notes: 'Naht löst sich.\nBitte ersetzen, nicht gutschreiben, der Kunde wartet',
    items: [
      { name: 'Uhrenarmband Kalbsleder schwarz, 20 mm', ean: '7640123450073', quantity: 2 },
      { name: 'Panzerkette', quantity: 0.125, itemReason: 'Glied gebrochen' },
    ],
    createdAt: new Date(2026, 2, 5, 14, 7).toISOString(),
    t: (key, parameters) => getTranslation('de', key, parameters),
  });
  await expect(readable(slip.toBuffer())).toMatchFileSnapshot('samples/return.txt');
});

test.each([
  [[{ name: 'Ring' }, { name: 'Kette' }], 2],
  ['[{"name":"Ring"},{"name":"Kette"},{}]', 3],
  ['[{"name":', 0],
  [null, 0],
])('lines come as a list or as its text: %j', (items, count) =>
  expect(historyItemCount(readSupplierReturn({ id: 'r', items }))).toBe(count),
);
