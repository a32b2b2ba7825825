import type { Translate } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { allergenLabels, declarationFor, dietaryLabels } from '../../shop/products/declarations.ts';

const NUTRITION_ROWS = [
  ['kcal', 'decl_kcal', 'kcal'],
  ['protein', 'decl_protein', 'g'],
  ['fat', 'decl_fat', 'g'],
  ['carbs', 'decl_carbs', 'g'],
] as const;

/** What is declared about a product, in words. What the product itself says, even an empty list, beats the stored copy. */
export function readProductDeclaration(product: MenuProduct, t: Translate) {
  const stored = declarationFor(product.id);
  const nutrition = product.nutrition ?? stored?.nutrition;
  return {
    dietary: [...new Set(dietaryLabels(t, product.dietary ?? stored?.dietary))],
    allergens: [...new Set(allergenLabels(t, product.allergens ?? stored?.allergens))],
    nutrition: NUTRITION_ROWS.flatMap(([key, label, unit]) => {
      const value = nutrition?.[key];
      return typeof value === 'number' ? [{ label: t(label), value: `${value} ${unit}` }] : [];
    }),
  };
}
