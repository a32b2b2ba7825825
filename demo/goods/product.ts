import { location } from '../location.ts';
import { reducedRate, type TaxRate } from './taxRates.ts';

interface Priced {
  id: string;
  name: string;
  priceCents: number;
}

export interface OptionGroup {
  id: string;
  name: string;
  selectionType: 'SINGLE_SELECT' | 'MULTI_SELECT';
  isRequired: boolean;
  minChoices: number;
  maxChoices: number;
  includedChoices: number;
  allowExtra: boolean;
  options: Priced[];
}

interface ServiceField {
  key: string;
  label: string;
  type: 'text' | 'number' | 'select';
  options?: string[];
  required: boolean;
}

/** Its days, 0 is Sunday; a day without times counts whole. */
export interface Schedule {
  rules: { day: number; from?: string; to?: string }[];
}

export interface Product {
  id: string;
  locationId: string;
  name: string;
  description?: string;
  categoryId: string;
  sortOrder: number;
  isActive: boolean;
  isDrink: boolean;
  imageUrl?: string;
  basePriceCents: number;
  posPriceCents: number | null;
  salePriceCents: number | null;
  isTemporarilyDisabled: boolean;
  /** Null: without end. */
  disabledUntil: string | null;
  availabilitySchedule: Schedule | null;
  variants: (Priced & { ean?: string })[];
  addons: Priced[];
  groupIds: string[];
  unit?: 'kg' | 'm' | 'l';
  openPrice: boolean;
  requiresSerial: boolean;
  serviceFields?: ServiceField[];
  requiredAge?: number;
  taxRate: TaxRate | null;
  isAlcoholic: boolean;
  marginScheme: boolean;
  purchaseCostCents?: number;
  ean?: string;
  eans: string[];
  allergens: string[];
  dietary: string[];
  nutrition?: { kcal: number; protein: number; fat: number; carbs: number };
  warranty?: string;
}

export interface Category {
  id: string;
  locationId: string;
  name: string;
  sortOrder: number;
  isActive: boolean;
  isDrink: boolean;
  imageUrl?: string;
  products: Product[];
}

/** What a product may say about itself beyond its name and price; lists are written as words. */
export type Details = Partial<
  Omit<Product, 'variants' | 'addons' | 'groupIds' | 'allergens' | 'dietary' | 'nutrition'>
> & {
  /** Whose picture it shares; without it, it has its own. */
  picture?: string;
  variants?: [name: string, priceCents: number, ean?: string][];
  addons?: [name: string, priceCents: number][];
  groups?: OptionGroup[];
  contains?: string;
  diet?: string;
  /** kcal, protein, fat and carbohydrates of one portion. */
  nutrition?: [number, number, number, number];
};

const slug = (name: string) =>
  name
    .toLowerCase()
    .replace(
      /[äöüéèàâç]/g,
      (letter) => ({ ä: 'ae', ö: 'oe', ü: 'ue', ç: 'c' })[letter] ?? letter.normalize('NFD').charAt(0),
    )
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

const words = (text = '') => text.split(' ').filter(Boolean);

/** A code of the shop's own, with its check digit: those that begin with 2 belong to nobody else. */
export const ean = (number: number) => {
  const digits = `21${String(number).padStart(10, '0')}`;
  const sum = [...digits].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0);
  return digits + ((10 - (sum % 10)) % 10);
};

export const product = (
  id: string,
  name: string,
  basePriceCents: number,
  details: Details = {},
): Omit<Product, 'categoryId' | 'sortOrder'> => {
  const { picture = id, variants = [], addons = [], groups = [], contains, diet, nutrition, ...fields } = details;
  return {
    id,
    locationId: location.id,
    name,
    isActive: true,
    isDrink: false,
    imageUrl: `/pictures/${picture}.svg`,
    basePriceCents,
    posPriceCents: null,
    salePriceCents: null,
    isTemporarilyDisabled: false,
    disabledUntil: null,
    availabilitySchedule: null,
    variants: variants.map(([name, priceCents, ean]) => ({ id: `${id}-${slug(name)}`, name, priceCents, ean })),
    addons: addons.map(([name, priceCents]) => ({ id: `${id}-plus-${slug(name)}`, name, priceCents })),
    groupIds: groups.map(({ id }) => id),
    openPrice: false,
    requiresSerial: false,
    taxRate: reducedRate,
    isAlcoholic: false,
    marginScheme: false,
    eans: [],
    allergens: words(contains),
    dietary: words(diet),
    nutrition: nutrition && { kcal: nutrition[0], protein: nutrition[1], fat: nutrition[2], carbs: nutrition[3] },
    ...fields,
  };
};

export const category = (
  name: string,
  picture: string,
  products: ReturnType<typeof product>[],
  isDrink = false,
): Category => ({
  id: slug(name),
  locationId: location.id,
  name,
  sortOrder: 0,
  isActive: true,
  isDrink,
  imageUrl: `/pictures/${picture}.svg`,
  products: products.map((each, sortOrder) => ({ ...each, isDrink, categoryId: slug(name), sortOrder })),
});

export const group = (name: string, options: [string, number][], rules: Partial<OptionGroup> = {}): OptionGroup => ({
  id: `group-${slug(name)}`,
  name,
  selectionType: 'SINGLE_SELECT',
  isRequired: false,
  minChoices: 0,
  maxChoices: 0,
  includedChoices: 0,
  allowExtra: true,
  options: options.map(([name, priceCents]) => ({ id: `option-${slug(name)}`, name, priceCents })),
  ...rules,
});
