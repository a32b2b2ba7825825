/*
 * Checks how readProductDeclaration merges a product's own fields with the stored declaration of
 * the same id and turns them into German labels. The declaration has to be stored before the first
 * read.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { rememberProductDeclarations } from '../../shop/products/declarations.ts';
import { readProductDeclaration } from './productDeclaration.ts';

const { t } = useLanguageStore.getState();

test('the product itself beats what is stored, also with an empty list', () => {
  const stored = {
    id: 'cake',
    name: 'Torte',
    basePriceCents: 0,
    allergens: 'MILK, Nuss',
    dietary: ['vegan'],
    nutrition: { kcal: 90 },
  };
  rememberProductDeclarations([{ id: 'c', name: 'c', products: [stored] }]);
  const read = (fields: object) => readProductDeclaration({ id: 'cake', ...fields } as MenuProduct, t);
  // Null counts as not stated, so the stored text is used, split at the comma and with the known
  // code translated.
  expect(read({ allergens: null })).toEqual({
    dietary: ['Vegan'],
    allergens: ['Milch / Laktose', 'Nuss'],
    nutrition: [{ label: 'Energie', value: '90 kcal' }],
  });
  // The product's nutrition replaces the stored one as a whole. A 0 is kept as a number, while the
  // text '3' for fat gives no row.
  expect(read({ allergens: [], nutrition: { kcal: 0, fat: '3', carbs: 3.5 } })).toMatchObject({
    allergens: [],
    nutrition: [
      { label: 'Energie', value: '0 kcal' },
      { label: 'Kohlenhydrate', value: '3.5 g' },
    ],
  });
});
