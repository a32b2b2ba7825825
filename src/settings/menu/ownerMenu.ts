import { amountOf, wholeCents } from '../../money.ts';
import { type Fields, fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';
import { serviceNow } from '../../service/serviceClock.ts';

/* The catalogue as its owner sees it: everything that is there, whether it can be sold or not. */

export interface OwnerCategory {
  id: string;
  name: string;
  isDrink: boolean;
  products: OwnerProduct[];
}

export interface OwnerProduct {
  id: string;
  name: string;
  categoryId: string | undefined;
  /** Of the category under which it is listed. */
  categoryName: string;
  basePriceCents: number | null;
  /** The register's own price. */
  posPriceCents: number | null;
  salePriceCents: number | null;
  taxRateId: string | undefined;
  isActive: boolean;
  isTemporarilyDisabled: boolean;
  /** Null: without end. */
  disabledUntil: string | null;
  /** As the service sent it, null without any: read it through `scheduleToRows`. */
  availabilitySchedule: unknown;
  groupIds: string[];
}

export interface OwnerOptionGroup {
  id: string;
  name: string;
  /** "SINGLE_SELECT" or "MULTI_SELECT". */
  selectionType: string | undefined;
  isRequired: boolean;
  includedChoices: number;
  allowExtra: boolean;
  options: { id: string; name: string; priceCents: number }[];
}

export interface OwnerTaxRate {
  id: string;
  name: string;
  /** Percent. */
  rate: number;
}

/** The records that have an id; without one nobody could change them. */
const readAll = <Item extends { id: string }>(list: unknown, read: (fields: Fields) => Omit<Item, 'id'>): Item[] =>
  recordsOf(list).flatMap((fields) => {
    const id = textOf(fields.id);
    return id ? [{ id, ...read(fields) } as Item] : [];
  });

const centsOrNull = (value: unknown): number | null => (value == null ? null : wholeCents(value));

const readProduct = (fields: Fields, categoryName: string): Omit<OwnerProduct, 'id'> => ({
  name: textOf(fields.name),
  categoryId: filledText(fields.categoryId) ?? undefined,
  categoryName,
  basePriceCents: centsOrNull(fields.basePriceCents),
  posPriceCents: centsOrNull(fields.posPriceCents),
  salePriceCents: centsOrNull(fields.salePriceCents),
  taxRateId: filledText(fieldsOf(fields.taxRate).id) ?? filledText(fields.taxRateId) ?? undefined,
  isActive: fields.isActive !== false,
  isTemporarilyDisabled: fields.isTemporarilyDisabled === true,
  disabledUntil: filledText(fields.disabledUntil),
  availabilitySchedule: fields.availabilitySchedule ?? null,
  groupIds: recordsOf(fields.optionGroups).map(({ optionGroupId }) => textOf(optionGroupId)),
});

export const readOwnerMenu = (list: unknown): OwnerCategory[] =>
  readAll(list, (fields) => {
    const name = textOf(fields.name);
    const products = readAll<OwnerProduct>(fields.products, (product) => readProduct(product, name));
    return { name, isDrink: fields.isDrink === true, products };
  });

export const readOwnerOptionGroups = (list: unknown): OwnerOptionGroup[] =>
  readAll(list, (fields) => ({
    name: textOf(fields.name),
    selectionType: filledText(fields.selectionType) ?? undefined,
    isRequired: fields.isRequired === true,
    includedChoices: amountOf(fields.includedChoices),
    allowExtra: fields.allowExtra !== false,
    options: recordsOf(fields.options).map(({ id, name, priceCents }) => ({
      id: textOf(id),
      name: textOf(name),
      priceCents: wholeCents(priceCents),
    })),
  }));

export const readOwnerTaxRates = (list: unknown): OwnerTaxRate[] =>
  readAll(list, ({ name, rate }) => ({ name: textOf(name), rate: amountOf(rate) }));

/** Whether a product is taken off the menu for a while, now. */
export const isTempDisabled = ({
  isTemporarilyDisabled,
  disabledUntil,
}: Pick<OwnerProduct, 'isTemporarilyDisabled' | 'disabledUntil'>): boolean =>
  isTemporarilyDisabled && (disabledUntil === null || Date.parse(disabledUntil) > serviceNow());
