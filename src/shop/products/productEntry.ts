import { typedNumber } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { MenuProduct, ProductVariant } from './catalogue.ts';

/*
 * How a product turns into a line: the typed price, the course, the details of a service, the buyer's age.
 */

// Open price

export type OpenPriceError = 'required' | 'invalid' | 'zero';

/** The most characters that the note of an open-price line keeps. */
export const OPEN_PRICE_NOTE_MAX = 60;

export const OPEN_PRICE_ERROR_KEYS: Readonly<Record<OpenPriceError, string>> = {
  required: 'open_price_error_required',
  invalid: 'open_price_error_invalid',
  zero: 'open_price_error_zero',
};

export const isOpenPriceProduct = (product: MenuProduct | null | undefined): boolean => product?.openPrice === true;

export function parseOpenPriceAmount(text: unknown): { cents: number } | { error: OpenPriceError } {
  const typed = textOf(text);
  if (!typed) return { error: 'required' };
  const [, francs, rappen = ''] = /^(\d{0,6})(?:[.,](\d{0,2}))?$/.exec(typed) ?? [];
  if (francs === undefined || !(francs || rappen)) return { error: 'invalid' };
  const cents = Number(francs) * 100 + Number(rappen.padEnd(2, '0'));
  return cents > 0 ? { cents } : { error: 'zero' };
}

export const normalizeOpenPriceNote = (text: unknown): string | undefined =>
  textOf(textOf(text).replace(/\s+/g, ' ').slice(0, OPEN_PRICE_NOTE_MAX)) || undefined;

export function validateOpenPriceInput(
  amount: unknown,
  note: unknown,
): { ok: true; cents: number; note?: string } | { ok: false; error: OpenPriceError } {
  const parsed = parseOpenPriceAmount(amount);
  return 'error' in parsed ? { ok: false, ...parsed } : { ok: true, ...parsed, note: normalizeOpenPriceNote(note) };
}

/** Whether two open-price lines may join as far as their notes go. */
export const sameOpenPriceNote = (one: unknown, other: unknown): boolean => textOf(one) === textOf(other);

/** A copy of the product that costs the typed price, whichever variant is chosen. */
export function applyOpenPrice(
  product: MenuProduct,
  priceCents: number,
  variant?: ProductVariant | null,
): { product: MenuProduct; variant?: ProductVariant } {
  const { posPriceCents: _, ...rest } = product;
  const variants = product.variants?.map((entry) => ({ ...entry, priceCents }));
  const priced = { ...rest, basePriceCents: priceCents, ...(variants && { variants }) };
  if (!variant) return { product: priced };
  return { product: priced, variant: variants?.find(({ id }) => id === variant.id) ?? { ...variant, priceCents } };
}

// Measured quantity

const QUANTITY_LIMIT = 10_000;

/** The typed quantity to the gram, millimetre or millilitre; nothing when it cannot be sold. */
export function parseMeasuredQuantity(text: string): number | undefined {
  const quantity = Math.round(typedNumber(text) * 1000) / 1000;
  return quantity > 0 && quantity < QUANTITY_LIMIT ? quantity : undefined;
}

// Courses

/** The courses offered; their labels are the texts "course_1" to "course_3". */
export const COURSE_CHOICES = [1, 2, 3] as const;

/** A course from a record or a field: a whole number from 1, or nothing. */
export function normalizeCourse(value: unknown): number | undefined {
  const course = value === null || value === '' ? 0 : Number(value);
  return Number.isInteger(course) && course > 0 ? course : undefined;
}

/** A tap on the chosen course clears it. */
export function toggleCourse(current: unknown, tapped: unknown): number | undefined {
  const course = normalizeCourse(tapped);
  return course === normalizeCourse(current) ? undefined : course;
}

/** A new line without a course joins any, one with a course only its own. */
export function courseJoinsLine(lineCourse: unknown, newCourse: unknown): boolean {
  const course = normalizeCourse(newCourse);
  return course === undefined || course === normalizeCourse(lineCourse);
}

/** What is chosen for a line in the options dialog, the course left out. */
export interface LineSelection {
  variantId?: string | null;
  addonIds: string[];
  options: { groupId: string; choices: { optionName: string; priceCents: number }[] }[];
  quantity: number;
  note: string;
  discountType: string;
  discountInput: string;
  serialInput: string;
  overrideUnit?: number | null;
  overrideDiscountStr?: string | null;
  serviceValues: Record<string, string>;
}

/** One text for each selection, whatever the order in which it was made. */
export function selectionSignature(selection: LineSelection): string {
  return JSON.stringify({
    variantId: selection.variantId ?? null,
    addonIds: selection.addonIds.map(String).sort(),
    options: selection.options
      .map(({ groupId, choices }) => ({
        groupId: String(groupId),
        choices: choices.map(({ optionName, priceCents }) => `${optionName}:${Number(priceCents) || 0}`).sort(),
      }))
      .sort((a, b) => a.groupId.localeCompare(b.groupId)),
    quantity: Number(selection.quantity) || 0,
    note: String(selection.note ?? ''),
    discountType: String(selection.discountType ?? ''),
    discountInput: textOf(selection.discountInput),
    serialInput: textOf(selection.serialInput),
    overrideUnit: selection.overrideUnit ?? null,
    overrideDiscountStr: selection.overrideDiscountStr ?? null,
    serviceValues: Object.entries(selection.serviceValues).sort(([a], [b]) => (a < b ? -1 : 1)),
  });
}

/** Whether nothing but the course was changed, so that missing choices do not stand in the way of saving it. */
export const savesCourseOnly = (
  courseMode: boolean,
  editing: boolean,
  baseline: string | null | undefined,
  signature: string,
): boolean => courseMode && editing && !!baseline && baseline === signature;

// Service details

/** A detail that a service asks for at its sale. */
export interface ServiceField {
  key: string;
  label: string;
  type: 'text' | 'number' | 'select';
  options?: string[];
  required: boolean;
}

export function serviceFieldsOf({ serviceFields }: MenuProduct): ServiceField[] {
  if (!Array.isArray(serviceFields)) return [];
  const labelled = serviceFields.filter((entry) => typeof entry?.label === 'string' && entry.label.trim());
  return labelled.map((entry, index) => ({
    key: (typeof entry.key === 'string' && entry.key.trim()) || `f${index + 1}`,
    label: entry.label.trim(),
    type: entry.type === 'number' || entry.type === 'select' ? entry.type : 'text',
    ...(Array.isArray(entry.options) && { options: entry.options.map(textOf).filter(Boolean) }),
    required: entry.required === true,
  }));
}

export const hasServiceFields = (product: MenuProduct): boolean => serviceFieldsOf(product).length > 0;

export const missingRequiredServiceField = (
  fields: ServiceField[],
  values: Record<string, string>,
): ServiceField | undefined => fields.find(({ key, required }) => required && !textOf(values[key]));

/** Stands between the parts of a line's note. */
export const NOTE_SEPARATOR = ' · ';

/** "Länge: 12 · Farbe: rot". */
export const serviceFieldsNote = (fields: ServiceField[], values: Record<string, string>): string =>
  fields
    .filter(({ key }) => textOf(values[key]))
    .map(({ key, label }) => `${label}: ${textOf(values[key])}`)
    .join(NOTE_SEPARATOR);

/** Reads a line's note back: the details with which it begins, and what the cashier wrote. */
export function readServiceNote(
  fields: ServiceField[],
  note: string | null | undefined,
): { values: Record<string, string>; rest: string } {
  const parts = textOf(note).split(NOTE_SEPARATOR);
  const values: Record<string, string> = {};
  for (const { key, label } of fields) {
    const beginning = `${label}: `;
    const value = parts[0]?.startsWith(beginning) && parts[0].slice(beginning.length).trim();
    if (!value) continue;
    values[key] = value;
    parts.shift();
  }
  return { values, rest: parts.join(NOTE_SEPARATOR) };
}

// Age

/** The age in years that the product requires of its buyer; 0 for none. */
export function requiredAgeOf(product: MenuProduct | null | undefined): number {
  const age = product?.requiredAge;
  if (typeof age !== 'number' || !Number.isFinite(age)) return product?.ageRestricted ? 18 : 0;
  return Math.max(0, Math.round(age));
}

/** The age still to be confirmed; 0 when nobody needs to be asked. */
export function ageToConfirm(product: MenuProduct | null | undefined, confirmedAge: number | null | undefined): number {
  const age = requiredAgeOf(product);
  return age > (confirmedAge ?? 0) ? age : 0;
}
