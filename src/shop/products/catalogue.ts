import { isFreeItemProductId, type TaxRate } from '../taxRates.ts';
import type { GiftCardMeta, PunchCardMeta } from './voucherRecords.ts';

/*
 * What the register sells, as the service sends it. Every amount is in whole Rappen. Fields that the register makes
 * itself are marked; they are never sent back as catalogue data.
 */

export interface MenuCategory {
  id: string;
  locationId?: string;
  name: string;
  sortOrder?: number;
  isActive?: boolean;
  isDrink?: boolean;
  /** Beginning with "/": a path under the service's address. */
  imageUrl?: string | null;
  /** Absent counts as empty. */
  products?: MenuProduct[] | null;
}

export interface MenuProduct {
  id: string;
  locationId?: string;
  name: string;
  description?: string | null;
  categoryId?: string;
  sortOrder?: number;
  isActive?: boolean;
  isDrink?: boolean;
  /** Beginning with "/": a path under the service's address. */
  imageUrl?: string | null;
  basePriceCents: number;
  /** The register's own price; 0 counts as absent. */
  posPriceCents?: number | null;
  variants?: ProductVariant[] | null;
  addons?: ProductAddon[] | null;
  /** Read them through `optionGroupsOf`. */
  optionGroups?: (OptionGroup | OptionGroupLink)[] | null;
  /** A measured product; any other text counts as a piece product. */
  unit?: MeasuringUnit | (string & {}) | null;
  /** The price is typed at each sale. */
  openPrice?: boolean | null;
  requiresSerial?: boolean | null;
  /** As the service sends them; read them through `serviceFieldsOf`. */
  serviceFields?: unknown;
  requiredAge?: number | null;
  ageRestricted?: boolean | null;
  taxRate?: TaxRate | null;
  isAlcoholic?: boolean | null;
  /** Taxed on the margin above `purchaseCostCents`. */
  marginScheme?: boolean | null;
  purchaseCostCents?: number | null;
  ean?: string | null;
  eans?: string[] | null;
  /** A list, or one text with commas. */
  allergens?: string[] | string | null;
  dietary?: string[] | string | null;
  nutrition?: Nutrition | null;
  warranty?: string | null;
  /** Made by the register, on gift card sales only. */
  giftCardMeta?: GiftCardMeta;
  /** Made by the register, on punch card sales only. */
  punchCardMeta?: PunchCardMeta;
  /** Made by the register: the catalogue product behind a copy with a business customer's prices. */
  customerPricedFrom?: MenuProduct;
  /** Made by the register: the business customer whose prices the copy has. */
  customerPricedFor?: string;
}

export type MeasuringUnit = 'kg' | 'm' | 'l';

export interface ProductVariant {
  id: string;
  name: string;
  priceCents: number;
  ean?: string | null;
}

export interface ProductAddon {
  id: string;
  name: string;
  priceCents: number;
}

export interface OptionGroup {
  id: string;
  name: string;
  /** Any other text counts as one choice. */
  selectionType?: 'SINGLE_SELECT' | 'MULTI_SELECT' | (string & {});
  isRequired?: boolean;
  minChoices?: number | null;
  /** 0 or absent: no limit. */
  maxChoices?: number | null;
  /** How many choices carry no surcharge. */
  includedChoices?: number | null;
  /** Whether more than `includedChoices` may be chosen, at their surcharge. */
  allowExtra?: boolean | null;
  options: OptionChoice[];
}

export interface OptionGroupLink {
  optionGroup: OptionGroup;
}

export interface OptionChoice {
  id: string;
  name: string;
  priceCents: number;
}

/** A choice made for a line. */
export interface SelectedOption {
  groupId: string;
  groupName: string;
  optionName: string;
  /** The surcharge really charged: 0 for an included choice. */
  priceCents: number;
}

/** Per serving. */
export interface Nutrition {
  kcal?: number | null;
  protein?: number | null;
  fat?: number | null;
  carbs?: number | null;
}

/** The pseudo category that the selling screen shows first. */
export const BESTSELLERS_CATEGORY_ID = '__bestsellers__';

export const optionGroupsOf = (product: MenuProduct): OptionGroup[] =>
  (product.optionGroups ?? []).map((entry) =>
    'optionGroup' in entry && entry.optionGroup ? entry.optionGroup : (entry as OptionGroup),
  );

export const isMeasuredProduct = ({ unit }: MenuProduct): boolean => unit === 'kg' || unit === 'm' || unit === 'l';

/** A gift card, a customer card's top-up or a punch card: no goods, so no discount and no promotion. */
export const isVoucherSaleLine = (productId: string | null | undefined): boolean =>
  /^(giftcard|punchcard)-/.test(productId ?? '');

/** Goods of the catalogue: only they take promotions and customer prices. */
export const isCatalogueProductId = (productId: string | null | undefined): boolean =>
  !!productId && !isVoucherSaleLine(productId) && !isFreeItemProductId(productId);
