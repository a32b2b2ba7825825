import { expect, test } from 'vitest';
import { getTranslation, type LanguageCode } from '../../i18n/texts.ts';
import { withoutPriceNotes } from './priceNotes.ts';

test.each<LanguageCode>(['de', 'en', 'fr', 'it', 'tr'])('notes written in "%s" are told from options', (language) => {
  const discount = getTranslation(language, 'receipt_item_discount');
  const name = 'Apéro (2 für 1), Sommer';
  for (const note of [
    `${discount} -12.5%`,
    `${discount} -CHF 2.50`,
    `${discount} -10%, ${discount} -10%`,
    getTranslation(language, 'receipt_free_item_promo', { name }),
    getTranslation(language, 'receipt_free_item_promo_qty', { name, qty: 2 }),
  ]) {
    expect(withoutPriceNotes(note)).toBe('');
    expect(withoutPriceNotes(`Gross, +Käse (+CHF 1.50), ${note}`)).toBe('Gross, +Käse (+CHF 1.50)');
  }
});

test('options that only look like notes stay', () => {
  for (const chosen of ['Sugar free', 'Gratis Brot', 'Rabattkarte', '+Käse (+CHF 1.50)', ''])
    expect(withoutPriceNotes(chosen)).toBe(chosen);
});
