import { expect, test } from 'vitest';
import { useLanguageStore } from './languageStore.ts';
import { getTranslation } from './texts.ts';

test('values fill every place that names them, and nothing else', () => {
  // The amount is named twice, and what stands in a value is no place to fill.
  const overpaid = getTranslation('de', 'legs_overpaid_msg', { amount: '{booked}', booked: 2.5, other: 1 });
  expect(overpaid.match(/CHF \S+/g)).toEqual(['CHF {booked}', 'CHF 2.5.', 'CHF {booked}']);
  // Some callers fill the places themselves.
  expect(getTranslation('de', 'receipt_free_item_promo', { other: 1 })).toContain('{name}');
  expect(getTranslation('de', 'no_such_text')).toBe('no_such_text');
});

test('one is no plural, whichever way a text counts', () => {
  const texts = [0, 1, '1', 2].map((count) => getTranslation('de', 'reservations_guests', { count }));
  expect(texts).toEqual(['Gäste', 'Gast', 'Gast', 'Gäste']);
  expect(getTranslation('it', 'handover_success', { n: 1, name: 'Ada' })).toBe('1 tavolo passato a Ada');
  // Other texts have the same words for one, and some numbers count nothing.
  expect(getTranslation('de', 'printers_found', { count: 1 })).toBe('1 Drucker gefunden:');
  expect(getTranslation('de', 'reservations_guests')).toBe('Gäste');
});

test("a text that names the service's web address shows it", () => {
  expect(getTranslation('en', 'voucher_redeem_hint')).toMatch(/ on velnora\.example$/);
});

test('on a French screen no line ends before a mark; what people have typed and what is printed keeps plain blanks', () => {
  useLanguageStore.setState(useLanguageStore.getInitialState());
  useLanguageStore.getState().setLanguage('fr');
  const { t, tPrint } = useLanguageStore.getState();
  const name = 'Chez Paul : Midi !';
  expect(t('cat_delete_confirm', { name })).toBe(`Vraiment supprimer «\u00a0${name}\u00a0»\u00a0?`);
  expect(tPrint('cat_delete_confirm', { name })).toBe(`Vraiment supprimer « ${name} » ?`);
  useLanguageStore.getState().setLanguage('de');
});
