import { useMenuStore } from './menuStore.ts';
import { productsById } from './productsById.ts';

/** Names what has sold as the menu does now, in the language of the screen: a report has the name that was booked. */
export function useProductName(): (id: string, booked: string) => string {
  const categories = useMenuStore((state) => state.categories);
  return (id, booked) => productsById(categories).get(id)?.name ?? booked;
}
