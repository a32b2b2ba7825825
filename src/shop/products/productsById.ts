import type { MenuCategory, MenuProduct } from './catalogue.ts';

const indexes = new WeakMap<readonly MenuCategory[], Map<string, MenuProduct>>();

/** The products of a menu by their id, put in order when somebody first asks. */
export function productsById(categories: readonly MenuCategory[]): ReadonlyMap<string, MenuProduct> {
  let index = indexes.get(categories);
  if (!index) {
    index = new Map();
    for (const { products } of categories) for (const product of products ?? []) index.set(product.id, product);
    indexes.set(categories, index);
  }
  return index;
}
