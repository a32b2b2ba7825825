import { expect } from 'vitest';
import { giftCard } from '../../../demo/guests/vouchers.ts';
import { alert, press, setReceiptPrinter, signIn } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { doGiftCardReprint } from './giftCardReprint.ts';

test('the owner has the gift cards of a receipt printed once more, and only once', async ({
  service: { shop, printer },
}) => {
  await signIn(shop);
  setReceiptPrinter(printer.address);
  shop.vouchers.push(giftCard('GS-1', 2550, 'basket'));
  expect([await doGiftCardReprint('basket', 'falsch'), alert()?.text]).toEqual([false, 'Owner-Passwort falsch']);
  press('OK');
  const twice = [doGiftCardReprint('basket', 'gipfeli'), doGiftCardReprint('basket', 'gipfeli')];
  expect(await Promise.all(twice)).toEqual([true, false]);
  expect(printer.sheets.map(({ lines }) => lines.filter((line) => /^(GS|CHF)/.test(line)))).toEqual([
    ['GS-1', 'CHF 25.50'],
  ]);
});
