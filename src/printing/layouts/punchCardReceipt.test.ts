/*
 * Builds one punch card from fixed texts and a fixed time and compares the whole paper with a
 * stored snapshot, so a change to any line of the layout shows up here.
 */
import { beforeEach, expect, test } from 'vitest';
import { readable, setShop } from '../../../fixtures/paper.ts';
import { buildPunchCardReceipt } from './punchCardReceipt.ts';

beforeEach(() => setShop('de'));

test('a card for ten haircuts', async () => {
  const paper = readable(
    buildPunchCardReceipt(
      { code: 'PC-7K2M94', label: 'Haarschnitt', totalUses: 10, customerName: 'A. Baumgartner' },
      {
        businessName: 'Café Sonnegg',
        title: 'MEHRFACHKARTE',
        unitsLabel: '10 Einheiten',
        redeemHint: 'Karte an der Kasse vorweisen — pro Bezug wird eine Einheit abgestempelt.',
      },
      new Date(2026, 2, 5, 18, 5),
    ),
  );
  // The comparison with a file is asynchronous; without `await` a difference could go unnoticed.
  await expect(paper).toMatchFileSnapshot('receipts/punchCard.txt');
});
