import type { MenuProduct } from '../../shop/products/catalogue.ts';

const MOST_HITS = 40;

/** The products whose name contains the text, in the order of the menu. */
export function findProducts(products: readonly MenuProduct[], text: string): MenuProduct[] {
  const wanted = text.trim().toLowerCase();
  const hits: MenuProduct[] = [];
  if (!wanted) return hits;
  for (const product of products) {
    if (product.isActive === false || !product.name.toLowerCase().includes(wanted)) continue;
    hits.push(product);
    if (hits.length === MOST_HITS) break;
  }
  return hits;
}
