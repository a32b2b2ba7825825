/*
 * Checks that reading a menu leaves out the smallest broken part and hands sound records on
 * unchanged. The constants below are sound records; the tests spread them and damage single
 * fields, first for one product and then for a whole menu.
 */
import { expect, test } from 'vitest';
import { menu } from '../../../demo/goods/menu.ts';
import { readMenu, readProduct } from './readCatalogue.ts';

const tea = { id: 'tea', name: 'Tee', basePriceCents: 450 };
const small = { id: 's', name: 'Klein', priceCents: 300 };
const milk = { id: 'm', name: 'Milch' };
const group = { id: 'g', name: 'Dazu', options: [milk] };

test('of a product only what makes no sense is left out', () => {
  const unnamed = { id: 'x', priceCents: 100 };
  const priceless = { id: 'x', name: 'Gross', priceCents: null };
  const broken = {
    ...tea,
    id: 17,
    imageUrl: {},
    description: 5,
    taxRate: { id: 3, name: 'Normalsatz', rate: '8.1' },
    variants: [null, small, unnamed, priceless, 'large'],
    addons: [{ ...small, id: 4 }, undefined, priceless],
    optionGroups: [null, group, { optionGroup: null }, { optionGroup: { ...group, options: [null, milk, {}] } }],
  };
  // The unreadable image and description come back as undefined, which `toEqual` treats like a
  // missing field.
  expect(readProduct(broken)).toEqual({
    ...tea,
    id: '17',
    taxRate: { id: '3', name: 'Normalsatz', rate: 8.1 },
    variants: [small],
    addons: [{ ...small, id: '4' }],
    optionGroups: [group, { optionGroup: group }],
  });
  expect(readProduct({ ...tea, variants: 'none', addons: null })).toEqual({ ...tea, addons: null });
});

// A base price of 450 still sells tea whose only variant was unreadable, but a base price of 0
// does not count once all variants are lost.
test.each<[boolean, object]>([
  [true, { basePriceCents: 0 }],
  [true, { basePriceCents: '450' }],
  [false, { basePriceCents: null }],
  [false, { basePriceCents: 'free' }],
  [true, { basePriceCents: null, openPrice: true }],
  [true, { basePriceCents: null, posPriceCents: 400 }],
  [true, { basePriceCents: null, variants: [small] }],
  [true, { variants: [null] }],
  [false, { basePriceCents: 0, variants: [{ ...small, priceCents: null }] }],
  [false, { name: null }],
  [false, { id: null }],
])('that a product can be sold is %s with %j', (sold, fields) => {
  expect(readProduct({ ...tea, ...fields }) !== undefined).toBe(sold);
});

test('a sound menu is taken as it is, and a bad record takes nothing with it', () => {
  // `toBe` asks for the same array, so a needless copy of any record inside would fail here.
  expect(readMenu(menu)).toBe(menu);
  const [first, ...others] = menu;
  const hurt = [null, { ...first, imageUrl: 3, products: [null, tea] }, { id: 'empty', name: 'Leer' }, ...others];
  expect(readMenu(hurt)).toEqual([{ ...first, imageUrl: undefined, products: [tea] }, hurt[2], ...others]);
  // Something that is no list throws instead of passing as an empty menu.
  expect(() => readMenu({ error: 'x' })).toThrow();
});
