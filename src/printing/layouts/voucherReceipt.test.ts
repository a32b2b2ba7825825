import { beforeEach, expect, test } from 'vitest';
import { readable, setShop } from '../../../fixtures/paper.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { buildVoucherReceipt, type PrintedVoucher } from './voucherReceipt.ts';

const text = (key: string) => getTranslation('de', key);

const voucher = (more: Partial<PrintedVoucher> = {}): string =>
  readable(
    buildVoucherReceipt(
      { code: 'GUT-7K2M-94QX', type: 'FIXED', discountValue: 2500, ...more },
      {
        businessName: 'Café Sonnegg',
        title: text('voucher_receipt_title'),
        redeemHint: text('voucher_redeem_hint'),
        giftcardHint: text('voucher_giftcard_hint'),
      },
      new Date(2026, 2, 5, 18, 5),
    ),
  );

beforeEach(() => setShop('de'));

test('a voucher for 25 francs', async () => {
  await expect(voucher({ expiresAt: new Date(2028, 11, 31, 12).toISOString() })).toMatchFileSnapshot(
    'receipts/voucher.txt',
  );
});

test('a voucher for a tenth, without an end', () => {
  const paper = voucher({ type: 'PERCENTAGE', discountValue: 10, expiresAt: 'nie' });
  expect(paper).toContain('10%\n');
  expect(paper).not.toContain('Gültig bis');
});

test('a long code stays in one piece', () => {
  const code = 'GUTSCHEIN-2026-7K2M-94QX';
  expect(voucher({ code })).toContain(`[ESC ! 16][ESC E 1]${code}\n`);
});
