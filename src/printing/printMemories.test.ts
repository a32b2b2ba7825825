import { expect, vi } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { now } from '../platform/clock.ts';
import { storage } from '../platform/storage.ts';
import {
  hasReceiptAutoPrinted,
  holdReceipt,
  markReceiptPrintedExternally,
  releaseReceipt,
  tryClaimReceipt,
  waitForAutoPrint,
  wasReceiptPrintedHere,
} from './printMemories.ts';

test('one prints a receipt at a time', async () => {
  expect([tryClaimReceipt('soup'), tryClaimReceipt('soup'), hasReceiptAutoPrinted('soup')]).toEqual([
    true,
    false,
    true,
  ]);
  const holding = waitForAutoPrint('soup').then(() => holdReceipt('soup'));
  releaseReceipt('soup');
  await holding;
  expect(tryClaimReceipt('soup')).toBe(false);
  releaseReceipt('soup');
  expect(tryClaimReceipt('soup')).toBe(true);
});

test('a receipt that was printed stays printed for three days, also after a restart', async ({ service: _ }) => {
  const day = 86_400_000;
  const memo = { two: now() - 2 * day, three: now() - 3 * day };
  await storage.set('pos_auto_receipt_printed_v1', JSON.stringify(memo));
  expect([await wasReceiptPrintedHere('two'), await wasReceiptPrintedHere('three')]).toEqual([true, false]);
  markReceiptPrintedExternally('new');
  const stored = async () => Object.keys(JSON.parse((await storage.get('pos_auto_receipt_printed_v1')) ?? ''));
  await vi.waitFor(async () => expect((await stored()).sort()).toEqual(['new', 'two']));
});
