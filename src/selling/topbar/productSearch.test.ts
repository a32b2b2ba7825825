import { expect, test } from 'vitest';
import { findProducts } from './productSearch.ts';

const product = (name: string, isActive?: boolean) => ({ id: name, name, basePriceCents: 100, isActive });

test('a search lists active products by a part of their name, at most forty', () => {
  const menu = [product('Kaffee'), product('Eiskaffee', true), product('Kaffeelöffel', false), product('Tee')];
  const found = (text: string) => findProducts(menu, text).map(({ name }) => name);
  expect(found(' KAFFEE ')).toEqual(['Kaffee', 'Eiskaffee']);
  expect(found('  ')).toEqual([]);
  expect(findProducts(Array(41).fill(product('Tee')), 'tee')).toHaveLength(40);
});
