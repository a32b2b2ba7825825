/** What stands on the label of a product. */
export interface ProductLabel {
  name: string;
  variant?: string | undefined;
  ean?: string | undefined;
  /** In francs. */
  price?: number | undefined;
  sku?: string | undefined;
}

const NAME_LENGTH = 24;
const VARIANT_LENGTH = 30;

/** "^" and "~" would command the printer, and so would hidden characters. */
const harmless = (text: string): string => text.replace(/[\^~\p{Cc}]/gu, ' ');

/** As much as there is room for. */
const cut = (text: string, length: number): string => harmless([...text].slice(0, length).join(''));

export const labelName = (name: string): string => cut(name, NAME_LENGTH);

/** The digits of an article number that shops scan, of 8 or 13; none for any other, which no scanner would read back. */
export function labelDigits(ean = ''): string {
  const digits = ean.replace(/\D/g, '').slice(0, 13);
  if (digits.length === 12) return `0${digits}`;
  return [8, 13].includes(digits.length) ? digits : '';
}

export const labelPrice = (price: number): string => `${price.toFixed(2)} CHF`;

/** Where the price begins. A longer one moves to the left, or the label's edge would cut it. */
export const priceLeft = (price: number): number => Math.min(230, 390 - 19 * labelPrice(price).length);

/** The printer works out the last digit of a short number by itself. */
const barcode = (digits: string): string =>
  digits.length === 8 ? `^B8N,60,Y,N^FD${digits.slice(0, 7)}` : `^BEN,60,Y,N^FD${digits}`;

/** One label of 400 by 240 dots, in the language of label printers (ZPL II). */
export function buildProductLabel({ name, variant, ean, price, sku }: ProductLabel): string {
  const digits = labelDigits(ean);
  return [
    '^XA',
    '^PW400',
    '^LL240',
    '^CI28',
    `^FO20,20^A0N,30,30^FD${labelName(name)}^FS`,
    variant && `^FO20,55^A0N,20,20^FD${cut(variant, VARIANT_LENGTH)}^FS`,
    digits && `^FO20,90^BY2,3,60${barcode(digits)}^FS`,
    price !== undefined && `^FO${priceLeft(price)},180^A0N,40,40^FD${labelPrice(price)}^FS`,
    sku && `^FO20,210^A0N,16,16^FDSKU: ${harmless(sku)}^FS`,
    '^XZ',
  ]
    .filter(Boolean)
    .join('\n');
}
