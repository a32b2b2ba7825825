import type { MenuCategory, MenuProduct, ProductVariant } from './catalogue.ts';

/** The code of a document: a repair, a special order, a supplier return, a punch card, a gift card. */
const DOCUMENT_CODE = /(?:REP|SB|SR|PC|GS)[-/][A-Z0-9][A-Z0-9/-]*/;
/** Such a code from its dash on: searches clean a word at each letter. */
const BEGUN_DOCUMENT_CODE = /^(?:REP|SB|SR|PC|GS)-/i;
/** What a scanner may have put one stray letter before: a code to search by, or a number. */
const AFTER_STRAY_LETTER = /^(?:(?:REP|SB|SR|PC|GS|POS|ORD|T|B)-|\d{6,}$)/i;

/** The first document code in the text, in its proper form; the text as it came when it holds none. */
export const extractScannedCode = (text: string): string =>
  DOCUMENT_CODE.exec(text.toUpperCase())?.[0].replaceAll('/', '-') ?? text;

export const looksLikeScannedCode = (text: string): boolean => DOCUMENT_CODE.test(text.toUpperCase());

/** An article number without the stray letter before it; any other text trimmed. */
export function normalizeScannedEan(text: string): string {
  const trimmed = text.trim();
  return /^[A-Z]\d{8,14}$/i.test(trimmed) ? trimmed.slice(1) : trimmed;
}

function sanitizeWord(word: string): string {
  const clean = /\d/.test(word) ? word.replaceAll('/', '-') : word;
  const hasStrayLetter =
    /^[A-Z]/i.test(clean) && AFTER_STRAY_LETTER.test(clean.slice(1)) && !BEGUN_DOCUMENT_CODE.test(clean);
  return hasStrayLetter ? clean.slice(1) : clean;
}

/** Cleans what a scanner typed into a search field, word by word. */
export const sanitizeScanInput = (text: string): string => text.replace(/\S+/g, sanitizeWord);

/** All codes of a product, its main code first. */
export function productEanCodes(product: Pick<MenuProduct, 'ean' | 'eans'> | null | undefined): string[] {
  const codes: unknown[] = [product?.ean, ...(Array.isArray(product?.eans) ? product.eans : [])];
  return [...new Set(codes.map((code) => (typeof code === 'string' ? code.trim() : '')))].filter(Boolean);
}

export interface ScannedProduct {
  product: MenuProduct;
  variant?: ProductVariant;
  /** What the code was: the product's own, a variant's, or one of the product's extra codes. */
  via: 'main' | 'variant' | 'extra';
}

/** Finds a scanned code in the catalogue. A product's or variant's own code comes before all extra codes. */
export function findProductByScannedCode(categories: readonly MenuCategory[], scanned: string): ScannedProduct | null {
  const code = scanned.trim();
  if (!code) return null;
  const products = categories.flatMap((category) => category?.products ?? []).filter(Boolean);
  for (const product of products) {
    if (product.ean === code) return { product, via: 'main' };
    const variant = product.variants?.find(({ ean }) => ean === code);
    if (variant) return { product, variant, via: 'variant' };
  }
  const product = products.find((each) => Array.isArray(each.eans) && productEanCodes(each).includes(code));
  return product ? { product, via: 'extra' } : null;
}
