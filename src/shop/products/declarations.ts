import { type Fields, fieldsOf, parsedJson } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { MenuCategory, MenuProduct, Nutrition } from './catalogue.ts';
import { productsById } from './productsById.ts';

/** What is declared about a product. */
export interface ProductDeclaration {
  /** Standard codes or free words. */
  allergens: string[];
  dietary: string[];
  nutrition: Nutrition | null;
  warranty: string | null;
}

/** Any line that tells its product. */
export type DeclaredLine = Pick<OrderLine, 'productId' | 'note'> & { product?: MenuProduct };

type Texts = (key: string) => string;

/** The text of a code is "allg_" and the code. */
export const KNOWN_ALLERGENS: readonly string[] = [
  'gluten',
  'crustaceans',
  'eggs',
  'fish',
  'peanuts',
  'soybeans',
  'milk',
  'nuts',
  'celery',
  'mustard',
  'sesame',
  'sulphites',
  'lupin',
  'molluscs',
];

/** The text of a code is "diet_" and the code. */
export const KNOWN_DIETARY: readonly string[] = ['vegetarian', 'vegan', 'halal', 'kosher', 'glutenfree', 'lactosefree'];

/** When the allergens of a line print: with a note about an allergy, for every line, or never. */
export const KITCHEN_ALLERGENS_MODES = ['hint', 'always', 'never'] as const;
export type KitchenAllergensMode = (typeof KITCHEN_ALLERGENS_MODES)[number];

const MODE_KEY = 'kitchen_allergens_mode';
/** What each product declares, by its id: the menu's copy writes it. */
export const DECLARATIONS_KEY = 'product_declaration_cache_v1';

let loaded = false;
let mode: KitchenAllergensMode | undefined;
let menu: readonly MenuCategory[] = [];
/** For what the menu does not have; a text until somebody asks. */
let stored: string | Fields | null = null;

function readList(value: unknown): string[] {
  const entries = Array.isArray(value) ? value : typeof value === 'string' ? value.split(',') : [];
  return entries.map((entry) => String(entry).trim()).filter(Boolean);
}

/** What a record of the menu or of the stored copy declares; null for nothing. */
export function readDeclaration(record: unknown): ProductDeclaration | null {
  const { allergens, dietary, nutrition, warranty } = fieldsOf(record);
  const declaration = {
    allergens: readList(allergens),
    dietary: readList(dietary),
    nutrition: typeof nutrition === 'object' ? nutrition : null,
    warranty: (typeof warranty === 'string' && warranty.trim()) || null,
  };
  const declaresSomething =
    declaration.allergens.length || declaration.dietary.length || declaration.nutrition || declaration.warranty;
  return declaresSomething ? declaration : null;
}

/**
 * Reads the stored mode once, and the stored declarations unless there is a menu, which tells them too. What the menu or
 * the settings said meanwhile counts for more.
 */
export async function loadDeclarationState(): Promise<void> {
  if (loaded) return;
  loaded = true;
  const declarations = menu.length ? null : storage.get(DECLARATIONS_KEY).catch(() => null);
  const storedMode = await storage.get(MODE_KEY).catch(() => null);
  mode ??= KITCHEN_ALLERGENS_MODES.find((each) => each === storedMode);
  stored = await declarations;
}

/** Takes the declarations of the menu that is sold from in place of all earlier ones. */
export function rememberProductDeclarations(categories: readonly MenuCategory[]): void {
  menu = categories;
  stored = null;
}

export function declarationFor(productId: string | null | undefined): ProductDeclaration | null {
  const product = productsById(menu).get(productId ?? '');
  if (product) return readDeclaration(product);
  if (typeof stored === 'string') stored = fieldsOf(parsedJson(stored));
  return readDeclaration(stored?.[productId ?? '']);
}

const labelsOf = (t: Texts, known: readonly string[], prefix: string, codes: unknown): string[] =>
  readList(codes).map((code) => (known.includes(code.toLowerCase()) ? t(prefix + code.toLowerCase()) : code));

/** The texts for a list of codes, or for one text with commas; free words stay as they are. */
export const allergenLabels = (t: Texts, allergens: unknown): string[] =>
  labelsOf(t, KNOWN_ALLERGENS, 'allg_', allergens);
export const dietaryLabels = (t: Texts, dietary: unknown): string[] => labelsOf(t, KNOWN_DIETARY, 'diet_', dietary);

export const getKitchenAllergensMode = (): KitchenAllergensMode => mode ?? 'hint';

export async function setKitchenAllergensMode(next: KitchenAllergensMode): Promise<void> {
  mode = next;
  await storage.set(MODE_KEY, next).catch(() => {});
}

const ALLERGY_HINT =
  /allerg|intoll?[eé]ran|alerji|unvertr[äa]g|gluten(frei|[- ]?free)|sans gluten|senza glutine|la[ck]tose|lattosio|laktoz|nuss|nüsse|noix|noci|f[ıi]nd[ıi]k|zöliak|co?eliac|celiach|c(oe|œ|[oeé])liaqu/iu;

/** Whether one of the notes speaks of an allergy or intolerance, in any of the register's languages. */
export const noteHasAllergyHint = (...notes: unknown[]): boolean =>
  notes.some((note) => typeof note === 'string' && ALLERGY_HINT.test(note));

const declarationOfLine = ({ productId, product }: DeclaredLine): ProductDeclaration | null =>
  declarationFor(productId || product?.id);

/** "Allergene: Eier, Milch / Laktose", where the mode wants it for this line; else null. */
export function allergenLineFor(line: DeclaredLine, order: Pick<OrderRecord, 'note'>, t: Texts): string | null {
  const allergens = declarationOfLine(line)?.allergens;
  if (!allergens?.length || mode === 'never') return null;
  if (mode !== 'always' && !noteHasAllergyHint(line.note, order.note)) return null;
  return `${t('decl_allergens')}: ${allergenLabels(t, allergens).join(', ')}`;
}

/** "Garantie: 2 Jahre"; null for a product without one. */
export function warrantyLineFor(line: DeclaredLine, t: Texts): string | null {
  const warranty = declarationOfLine(line)?.warranty;
  return warranty ? `${t('receipt_warranty')}: ${warranty}` : null;
}
