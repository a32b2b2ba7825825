import type { Page } from '@playwright/test';
import type { Category } from '../demo/goods/product.ts';

const CATEGORIES = 25;
const codeOf = (number: number): string => `${7_600_000_000_000 + number}`;

/** The demonstration's plain bread and rolls, again and again under names and codes of their own. */
export function enlarge(menu: Category[], count: number): Category[] {
  const goods = menu.flatMap(({ name, products }) => (name === 'Backwaren' ? products : []));
  const plain = goods.filter(({ variants, unit }) => !variants.length && !unit);
  return Array.from({ length: CATEGORIES }, (_, at) => ({
    ...(menu[0] as Category),
    id: `category-${at}`,
    name: `Kategorie ${at}`,
    products: Array.from({ length: count / CATEGORIES }, (_, index) => {
      const number = at * (count / CATEGORIES) + index;
      const model = plain[number % plain.length] as (typeof plain)[number];
      return { ...model, id: `p${number}`, name: `${model.name} ${number}`, ean: codeOf(number) };
    }),
  }));
}

/** Scans the first products, each a line of its own. */
export async function scanProducts(page: Page, lines: number): Promise<void> {
  await page.evaluate(
    (codes) => {
      for (const code of codes)
        for (const key of [...code, 'Enter']) document.dispatchEvent(new KeyboardEvent('keyup', { key }));
    },
    Array.from({ length: lines }, (_, number) => codeOf(number)),
  );
  await page
    .getByRole('listitem')
    .nth(lines - 1)
    .waitFor();
  // Their toasts go.
  await page.waitForTimeout(4000);
}
