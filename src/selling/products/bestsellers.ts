import { useEffect, useMemo, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { BESTSELLERS_CATEGORY_ID, type MenuCategory, type MenuProduct } from '../../shop/products/catalogue.ts';

const MOST_OF_MONTH = 10;
/** With fewer, the register's own orders say more. */
const LEAST_OF_MONTH = 3;
const MOST_OF_ORDERS = 12;

/**
 * The active products with these names or ids, in their order. Only they are looked for: to put all products of a large
 * menu in order would hold up the page.
 */
function activeProducts(
  categories: readonly MenuCategory[],
  field: 'name' | 'id',
  values: readonly string[],
): MenuProduct[] {
  const wanted = new Set(values);
  const found = new Map<string, MenuProduct>();
  for (const { products } of values.length ? categories : [])
    for (const product of products ?? []) {
      // Of several with one name the first active one counts.
      if (product.isActive === true && wanted.has(product[field]) && !found.has(product[field]))
        found.set(product[field], product);
    }
  return [...wanted].flatMap((value) => found.get(value) ?? []);
}

/** The ids of what was ordered, most often first. */
function orderedIds(orders: readonly OrderRecord[]): string[] {
  const counts = new Map<string, number>();
  for (const { productId, quantity } of orders.flatMap(({ items }) => items ?? []))
    if (productId) counts.set(productId, (counts.get(productId) ?? 0) + (amountOf(quantity) || 1));
  return [...counts].sort(([, one], [, other]) => other - one).map(([id]) => id);
}

/** What sells best: by the month's report, else by the register's own orders. */
export function findBestsellers(
  categories: readonly MenuCategory[],
  namesOfMonth: readonly string[],
  orders: readonly OrderRecord[],
): MenuProduct[] {
  const ofMonth = activeProducts(categories, 'name', namesOfMonth);
  if (ofMonth.length >= LEAST_OF_MONTH) return ofMonth.slice(0, MOST_OF_MONTH);
  return activeProducts(categories, 'id', orderedIds(orders)).slice(0, MOST_OF_ORDERS);
}

async function fetchNamesOfMonth(): Promise<string[]> {
  try {
    const { data } = await api.get<{ topProducts?: { productName?: unknown }[] } | null>('/pos/reports/summary', {
      params: { period: 'month' },
    });
    const names = (data?.topProducts ?? []).map(({ productName }) => productName);
    return names.filter((name): name is string => typeof name === 'string');
  } catch {
    return [];
  }
}

/** The category of best sellers that stands before the menu's own; none while nothing is known to sell well. */
export function useBestsellers(categories: readonly MenuCategory[]): MenuCategory | null {
  const t = useLanguageStore((state) => state.t);
  const orders = useOrdersStore((state) => state.posOrders);
  const [namesOfMonth, setNamesOfMonth] = useState<string[]>([]);
  useEffect(() => {
    if (!categories.length) return;
    let outdated = false;
    void fetchNamesOfMonth().then((names) => {
      if (!outdated) setNamesOfMonth(names);
    });
    return () => {
      outdated = true;
    };
  }, [categories]);
  return useMemo(() => {
    const products = findBestsellers(categories, namesOfMonth, orders);
    if (!products.length) return null;
    return {
      id: BESTSELLERS_CATEGORY_ID,
      locationId: '',
      name: t('bestsellers'),
      sortOrder: -1,
      isActive: true,
      isDrink: false,
      products,
    };
  }, [categories, namesOfMonth, orders, t]);
}
