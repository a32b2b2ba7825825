/*
 * Checks which declaration counts for a product and when its allergens and warranty print. The
 * declarations module keeps its menu, mode and stored text in module variables, and reads the
 * storage once. So the order of tests matters: the first does the only load, and each sets its own
 * menu on top.
 */
import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { storage } from '../../platform/storage.ts';
import type { MenuCategory } from './catalogue.ts';
import {
  allergenLineFor,
  declarationFor,
  getKitchenAllergensMode,
  loadDeclarationState,
  noteHasAllergyHint,
  rememberProductDeclarations,
  setKitchenAllergensMode,
  warrantyLineFor,
} from './declarations.ts';

const { t } = useLanguageStore.getState();
const menu = (...products: object[]) => [{ id: 'c', name: 'c', products }] as unknown as MenuCategory[];

test('the stored state fills in what the register has not learned since its start', async ({ service: _ }) => {
  await storage.set('kitchen_allergens_mode', 'always');
  await storage.set(
    'product_declaration_cache_v1',
    JSON.stringify({ cake: { allergens: ['milk'] }, pie: { allergens: ['eggs'], dietary: ['vegan'] }, none: null }),
  );
  // The load must begin before the menu is told. It finds no menu yet and so asks the storage.
  // Told first, the menu would make it skip the stored declarations, and pie would be unknown.
  const loading = loadDeclarationState();
  rememberProductDeclarations(menu({ id: 'cake', allergens: ['fish'] }, { id: 'tea', warranty: ' ' }));
  await loading;
  expect(getKitchenAllergensMode()).toBe('always');
  // The menu is asked before the stored copy, so fish wins over the stored milk.
  expect(declarationFor('cake')?.allergens).toEqual(['fish']);
  expect(declarationFor('pie')).toEqual({
    allergens: ['eggs'],
    dietary: ['vegan'],
    nutrition: null,
    warranty: null,
  });
  // Null comes from an empty stored record, from a menu product whose warranty is only a blank,
  // and from a missing id.
  expect([declarationFor('none'), declarationFor('tea'), declarationFor(null)]).toEqual([null, null, null]);
});

test('the mode and the notes decide whether allergens print', async ({ service: _ }) => {
  rememberProductDeclarations(
    menu({ id: 'cake', allergens: 'eggs, MILK,, Koriander' }, { id: 'ring', allergens: [], warranty: ' 2 Jahre ' }),
  );
  await setKitchenAllergensMode('hint');
  const cake = (note?: string, orderNote?: string) =>
    allergenLineFor({ productId: 'cake', note }, { note: orderNote }, t);
  const line = 'Allergene: Eier, Milch / Laktose, Koriander';
  // The note of the order counts for each of its lines, even one without a note of its own.
  expect([cake('extra scharf'), cake('ohne NÜSSE bitte'), cake(undefined, 'Zöliakie!')]).toEqual([null, line, line]);
  await setKitchenAllergensMode('always');
  expect([cake(), allergenLineFor({ productId: 'ring' }, {}, t)]).toEqual([line, null]);
  await setKitchenAllergensMode('never');
  expect(cake('Nussallergie')).toBeNull();
  // The warranty does not depend on the mode, which is still never here.
  expect(warrantyLineFor({ productId: 'ring' }, t)).toBe('Garantie: 2 Jahre');
  expect(warrantyLineFor({ productId: 'cake' }, t)).toBeNull();
});

test('hints of an allergy are found in five languages', () => {
  const hints = [
    'Laktoseintoleranz',
    'unverträglich',
    'gluten-free',
    'GLUTENFREE',
    'sans gluten',
    'intolérant',
    'intolleranza',
    'senza glutine',
    'lattosio',
    'fındık',
    'Findik',
    'sans noix',
    'cœliaque',
    'coeliaque',
    'céliaque',
    'celiachia',
    'celiaque',
  ];
  expect(hints.filter((hint) => !noteHasAllergyHint(hint))).toEqual([]);
  // The bare word gluten is no hint, it needs an ending like "-free" or a word like "sans" before
  // it. What is not text is passed over.
  expect(noteHasAllergyHint('gluten', 'scharf', undefined, 5)).toBe(false);
});
