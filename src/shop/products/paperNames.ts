import { useLanguageStore } from '../../i18n/languageStore.ts';
import { briefly } from '../../platform/surely.ts';
import { api } from '../../service/api.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { MenuCategory } from './catalogue.ts';
import { useMenuStore } from './menuStore.ts';
import { productsById } from './productsById.ts';
import { readMenu } from './readCatalogue.ts';

/*
 * On paper a dish is called as in the language of the printouts, whatever the register that has ordered it speaks.
 */

/** The menu in that language, and the one beside which it was asked for. */
let known: { language: string; beside: readonly MenuCategory[]; menu: readonly MenuCategory[] } | undefined;

/** Awaited before a bon is built. No printer waits long for it: without an answer dishes are called as they were ordered. */
export async function loadPaperNames(): Promise<void> {
  const { language, printLanguage } = useLanguageStore.getState();
  const { categories } = useMenuStore.getState();
  if (known?.language === printLanguage && known.beside === categories) return;
  const keep = (menu: readonly MenuCategory[]) => {
    known = { language: printLanguage, beside: categories, menu };
  };
  if (language === printLanguage && categories.length) return keep(categories);
  const menu = api.get('/pos/menu', { params: { lang: printLanguage } });
  await briefly(
    menu.then(
      ({ data }) => keep(readMenu(data)),
      () => {},
    ),
  );
}

export const nameOnPaper = ({ productId, productName }: OrderLine): string =>
  productsById(known?.menu ?? []).get(productId ?? '')?.name ?? productName ?? '';
