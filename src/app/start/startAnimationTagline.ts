export const STORED_LANGUAGE_KEY = 'pos_language';
export const TAGLINE_BRAND = 'Feldspire';

const taglines = {
  de: ['Ein Produkt von ', ''],
  en: ['A product by ', ''],
  fr: ['Un produit de ', ''],
  it: ['Un prodotto di ', ''],
  tr: ['Bir ', ' ürünü'],
} as const;

export const TAGLINE_LANGUAGES = Object.keys(taglines);

/** Who makes the register, in German for a language that is not among them. */
export function startAnimationTagline(language: unknown): { before: string; brand: string; after: string } {
  const known = typeof language === 'string' && TAGLINE_LANGUAGES.includes(language);
  const [before, after] = taglines[known ? (language as keyof typeof taglines) : 'de'];
  return { before, brand: TAGLINE_BRAND, after };
}
