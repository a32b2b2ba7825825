import { amountOf } from '../../money.ts';
import { filledText, isRecord, partOf } from '../../platform/outsideData.ts';
import { TAX_RATE_KINDS } from '../taxRates.ts';
import type {
  MenuCategory,
  MenuProduct,
  OptionChoice,
  OptionGroup,
  OptionGroupLink,
  ProductAddon,
  ProductVariant,
} from './catalogue.ts';

/*
 * Reads the catalogue as it comes from the service or the device, once, so that nobody else has to doubt it. The smallest
 * part that makes no sense is left out, not what is around it. Sound records are handed on as they are: a menu may hold
 * many thousands.
 */

/** The record with these fields; itself when it has them already. */
function withFields<Record extends object>(record: Record, fields: Partial<Record>): Record {
  for (const name in fields) if (fields[name] !== record[name]) return { ...record, ...fields };
  return record;
}

/** The entries that make sense; nothing for what is no list. */
function readAll<Item>(list: unknown, read: (value: unknown) => Item | undefined): Item[] | null | undefined {
  if (!Array.isArray(list)) return list === null ? null : undefined;
  for (const value of list) if (read(value) !== value) return list.flatMap((each) => read(each) ?? []);
  return list;
}

/** Whatever has no text as its name cannot be offered, and what has no id cannot be sold. */
function readNamed<Item extends { id: string; name: string }>(value: unknown): Item | undefined {
  if (!isRecord(value) || typeof value.name !== 'string') return undefined;
  if (typeof value.id === 'string') return value as unknown as Item;
  return typeof value.id === 'number' ? ({ ...value, id: String(value.id) } as unknown as Item) : undefined;
}

const textOrNone = (value: unknown) => (typeof value === 'string' ? value : value === null ? null : undefined);

const isPrice = (value: unknown): boolean =>
  typeof value === 'number' || (filledText(value) !== null && Number.isFinite(Number(value)));

function readPriced<Item extends ProductVariant | ProductAddon>(value: unknown): Item | undefined {
  const item = readNamed<Item>(value);
  return item && isPrice(item.priceCents) ? item : undefined;
}

/** A choice costs nothing more when it names no price. In older menus it has another name field, and no id. */
const readChoice = (value: unknown): OptionChoice | undefined =>
  isRecord(value) && (filledText(value.name) ?? filledText(value.optionName)) && isPrice(value.priceCents ?? 0)
    ? (value as unknown as OptionChoice)
    : undefined;

/** Older menus call the choices of a group so. */
type StoredGroup = OptionGroup & { choices?: OptionChoice[] | null };

function readGroup(value: unknown): OptionGroup | OptionGroupLink | undefined {
  if (isRecord(value) && isRecord(value.optionGroup)) {
    const optionGroup = readGroup(value.optionGroup) as OptionGroup | undefined;
    return optionGroup && withFields(value as unknown as OptionGroupLink, { optionGroup });
  }
  const group = readNamed<StoredGroup>(value);
  const options = readAll(group?.options, readChoice) ?? undefined;
  return group && withFields(group, { options, choices: readAll(group.choices, readChoice) });
}

/** Nothing is sold for nothing because its price got lost: 0 is a price, none is not. */
function hasPrice({ openPrice, posPriceCents, basePriceCents, variants }: MenuProduct, lostVariants: boolean): boolean {
  if (openPrice === true || variants?.length || amountOf(posPriceCents) > 0) return true;
  return isPrice(basePriceCents) && !(lostVariants && amountOf(basePriceCents) === 0);
}

/** A rate that came as a text is a number all the same: the goods would be taxed as if they had none. */
const readTaxRate = (taxRate: MenuProduct['taxRate']): MenuProduct['taxRate'] =>
  typeof taxRate?.rate === 'string' ? partOf(taxRate, TAX_RATE_KINDS) : taxRate;

/** A product that can be shown and sold; nothing for any other. */
export function readProduct(value: unknown): MenuProduct | undefined {
  const given = readNamed<MenuProduct>(value);
  if (!given) return undefined;
  const product = withFields(given, {
    variants: readAll(given.variants, readPriced<ProductVariant>),
    addons: readAll(given.addons, readPriced<ProductAddon>),
    optionGroups: readAll(given.optionGroups, readGroup),
    imageUrl: textOrNone(given.imageUrl),
    description: textOrNone(given.description),
    taxRate: readTaxRate(given.taxRate),
  });
  return hasPrice(product, !!given.variants?.length && !product.variants?.length) ? product : undefined;
}

function readCategory(value: unknown): MenuCategory | undefined {
  const category = readNamed<MenuCategory>(value);
  return (
    category &&
    withFields(category, {
      products: readAll(category.products, readProduct),
      imageUrl: textOrNone(category.imageUrl),
    })
  );
}

/** A menu from the service or the device. */
export function readMenu(list: unknown): MenuCategory[] {
  const categories = readAll(list, readCategory);
  if (!categories) throw new Error('no list of categories');
  return categories;
}
