import { fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import {
  type MenuCategory,
  type MenuProduct,
  optionGroupsOf,
  type ProductAddon,
  type ProductVariant,
  type SelectedOption,
} from './catalogue.ts';
import { getOptionGroupNamesEnabled } from './optionGroupNames.ts';
import { isOpenPriceProduct } from './productEntry.ts';
import { productsById } from './productsById.ts';

/** The names under which a product's choices can be grouped, as the menu gives them. */
export interface ProductOptionGroups {
  groups: { name: string; options: string[] }[];
  addons: string[];
}

/** One choice to print. */
export interface OptionPrintEntry {
  /** Without price and without a leading "+". */
  text: string;
  /** As printed when it belongs to no group. */
  raw: string;
  /** Null without a surcharge. */
  priceCents: number | null;
}

export interface OptionPrintBlock {
  /** Null for choices that belong to no group. */
  name: string | null;
  options: OptionPrintEntry[];
}

/** A cart line knows its choices; a sold line has their text. */
export interface LineWithOptions extends Pick<OrderLine, 'productId' | 'optionsText' | 'unitBasePriceCents'> {
  product?: MenuProduct;
  variant?: ProductVariant;
  addons?: ProductAddon[];
  selectedOptions?: SelectedOption[];
}

/** The names of each product that has choices, by its id: the menu's copy writes it. */
export const OPTION_GROUPS_KEY = 'product_option_groups_cache_v1';

let namesFor: (productId: string) => ProductOptionGroups | null | undefined = () => null;
let openPriced: (productId: string) => boolean = () => false;
let filled: Promise<void> | undefined;

const namesOf = (entries: { name?: unknown }[] | null | undefined): string[] =>
  (entries ?? []).map(({ name }) => String(name ?? '')).filter(Boolean);

/** The names of a product's choices; null without any. */
export function groupNamesOf(product: MenuProduct): ProductOptionGroups | null {
  const groups = optionGroupsOf(product)
    .map(({ name, options }) => ({ name, options: namesOf(options) }))
    .filter(({ name, options }) => name && options.length > 0);
  const addons = namesOf(product.addons);
  return groups.length > 0 || addons.length > 0 ? { groups, addons } : null;
}

/** Takes over the group names of the menu that is sold from, and whose price is typed in. */
export function rememberProductOptionGroups(categories: MenuCategory[]): void {
  openPriced = (productId) => isOpenPriceProduct(productsById(categories).get(productId));
  namesFor = (productId) => {
    const product = productsById(categories).get(productId);
    return product && groupNamesOf(product);
  };
  filled = Promise.resolve();
}

const textsIn = (list: unknown): string[] =>
  Array.isArray(list) ? list.flatMap((value) => filledText(value) ?? []) : [];

function readStoredNames(value: unknown): ProductOptionGroups {
  const { groups, addons } = fieldsOf(value);
  return {
    groups: recordsOf(groups).map(({ name, options }) => ({ name: textOf(name), options: textsIn(options) })),
    addons: textsIn(addons),
  };
}

/** Everything that a printout needs from the device; awaited before each is built, read once. */
export async function loadOptionGroupsCache(): Promise<void> {
  await getOptionGroupNamesEnabled('receipt');
  await getOptionGroupNamesEnabled('kitchen');
  filled ??= (async () => {
    // Without a stored copy choices print as they were booked.
    const stored = fieldsOf(await storage.getJson(OPTION_GROUPS_KEY));
    namesFor = (productId) => readStoredNames(stored[productId]);
  })();
  await filled;
}

/** The price that was typed in for a line; null for goods that have one. */
export const openPriceCentsOf = ({ productId, unitBasePriceCents }: LineWithOptions): number | null =>
  openPriced(productId ?? '') ? priceOrNull(unitBasePriceCents) : null;

const surcharge = /\s*\(\+\s*(?:[A-Za-z]{3}\s*)?(\d+(?:[.,]\d{1,2})?)\)\s*$/;

/** "Käse (+CHF 1.50)" without its price. */
export const withoutSurcharge = (part: string): string => part.replace(surcharge, '').trim();

/** Reads one part of a booked options text: "Käse (+CHF 1.50)", "+Speck". */
export function parseOptionPart(part: string): { name: string; priceCents: number | null; addon: boolean } {
  const [, amount] = surcharge.exec(part) ?? [];
  const name = withoutSurcharge(part);
  const addon = name.startsWith('+');
  return {
    name: addon ? name.slice(1).trim() : name,
    priceCents: amount === undefined ? null : Math.round(Number(amount.replace(',', '.')) * 100),
    addon,
  };
}

const priceOrNull = (cents: number | null | undefined): number | null => (cents && cents > 0 ? cents : null);

function blocksOfChoices(line: LineWithOptions, extrasLabel: string): OptionPrintBlock[] {
  const blocks: OptionPrintBlock[] = [];
  const variant = line.variant?.name;
  if (variant) blocks.push({ name: null, options: [{ text: variant, raw: variant, priceCents: null }] });
  for (const { groupName, optionName, priceCents } of line.selectedOptions ?? []) {
    const entry = { text: String(optionName), raw: String(optionName), priceCents: priceOrNull(priceCents) };
    const block = groupName && blocks.find(({ name }) => name === groupName);
    if (block) block.options.push(entry);
    else blocks.push({ name: groupName || null, options: [entry] });
  }
  const addons = (line.addons ?? []).filter(({ name }) => name);
  if (addons.length > 0)
    blocks.push({
      name: extrasLabel,
      options: addons.map(({ name, priceCents }) => ({
        text: name,
        raw: `+${name}`,
        priceCents: priceOrNull(priceCents),
      })),
    });
  return blocks;
}

const comparable = (name: string): string => name.trim().toLowerCase();

function blocksOfText(line: LineWithOptions, extrasLabel: string): OptionPrintBlock[] {
  const { groups = [], addons = [] } = namesFor(line.productId ?? line.product?.id ?? '') ?? {};
  const ungrouped: OptionPrintBlock = { name: null, options: [] };
  const extras: OptionPrintBlock = { name: extrasLabel, options: [] };
  const grouped = groups.map(({ name, options }) => ({
    block: { name, options: [] } as OptionPrintBlock,
    offers: options.map(comparable),
    taken: new Set<string>(),
  }));
  const known = grouped.length > 0 || addons.length > 0;
  for (const part of (line.optionsText ?? '').split(', ')) {
    if (!part.trim()) continue;
    const { name, priceCents, addon } = parseOptionPart(part);
    const entry = { text: name, raw: part.trim(), priceCents: priceOrNull(priceCents) };
    const key = comparable(name);
    const offering = grouped.filter(({ offers }) => offers.includes(key));
    const isExtra = addon || (offering.length === 0 && addons.some((each) => comparable(each) === key));
    // The same choice twice belongs to two groups that both offer it.
    const group = offering.find(({ taken }) => !taken.has(key));
    if (known && isExtra) extras.options.push(entry);
    else if (group) {
      group.taken.add(key);
      group.block.options.push(entry);
    } else ungrouped.options.push(entry);
  }
  return [ungrouped, ...grouped.map(({ block }) => block), extras].filter(({ options }) => options.length > 0);
}

/** What was chosen for a line, by option group; `extrasLabel` names the add-ons. */
export function optionGroupsForPrint(line: LineWithOptions, extrasLabel: string): OptionPrintBlock[] {
  const { selectedOptions, addons, variant } = line;
  const hasChoices = Array.isArray(selectedOptions) && Boolean(selectedOptions.length || addons?.length || variant);
  return hasChoices ? blocksOfChoices(line, extrasLabel) : blocksOfText(line, extrasLabel);
}
