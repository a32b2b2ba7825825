import { atQuantity } from '../../cart/lines/atQuantity.ts';
import type { CartLine, ItemDiscount } from '../../cart/lines/cartLine.ts';
import { calculateItemLineBaseCents, overrideDiscount, unitPriceCents } from '../../cart/lines/linePrices.ts';
import { amountOf, formatFrancs } from '../../money.ts';
import {
  type MenuProduct,
  optionGroupsOf,
  type ProductAddon,
  type ProductVariant,
  type SelectedOption,
} from '../../shop/products/catalogue.ts';
import {
  NOTE_SEPARATOR,
  normalizeCourse,
  readServiceNote,
  selectionSignature,
  serviceFieldsNote,
  serviceFieldsOf,
} from '../../shop/products/productEntry.ts';
import { type ChosenGroup, chosenOptionsOf, pricedOptions } from './chosenOptions.ts';

/** A line while it is being composed. */
export interface LineDraft {
  variant?: ProductVariant | undefined;
  addons: ProductAddon[];
  options: ChosenGroup[];
  quantity: number;
  /** Without the service details. */
  note: string;
  serviceValues: Record<string, string>;
  serialNumber: string;
  course?: number | undefined;
  discountType: ItemDiscount['type'];
  /** As typed: percent, or francs off the whole line. */
  discountText: string;
  /** A unit price that somebody allowed. It holds as long as the discount is still the one that it made. */
  override?: { unitCents: number; discountText: string } | undefined;
}

/** What a line is made of, and the line that is edited. */
export interface DraftSource {
  product: MenuProduct;
  editItem?: CartLine | undefined;
  /** Whether the line may carry a discount of its own. */
  discountAllowed: boolean;
}

const discountTextOf = ({ type, value }: ItemDiscount): string =>
  type === 'FIXED' ? formatFrancs(value) : String(value);

/** What is taken off the edited line for so many pieces, as long as nobody touches that. */
function ownDiscount({ editItem }: Pick<DraftSource, 'editItem'>, quantity: number) {
  const { itemDiscount: discount } = editItem ? atQuantity(editItem, quantity) : {};
  return discount && discount.value > 0
    ? { discount, discountType: discount.type, discountText: discountTextOf(discount) }
    : ({ discount: null, discountType: 'PERCENTAGE', discountText: '' } as const);
}

function keepsOwnDiscount(source: DraftSource, { quantity, discountType, discountText }: LineDraft): boolean {
  const own = ownDiscount(source, quantity);
  return own.discountType === discountType && own.discountText === discountText;
}

/** The draft with which the dialog opens. */
export function startDraft(
  { product, editItem }: DraftSource,
  note = '',
  variant: ProductVariant | undefined = product.variants?.[0],
): LineDraft {
  const { discountType, discountText } = ownDiscount({ editItem }, editItem?.quantity || 1);
  if (!editItem)
    return {
      variant,
      addons: [],
      options: [],
      quantity: 1,
      note,
      serviceValues: {},
      serialNumber: '',
      discountType,
      discountText,
    };
  const unitCents = amountOf(editItem.overrideUnitCents);
  const { values, rest } = readServiceNote(serviceFieldsOf(product), editItem.note);
  return {
    // A line that was sold without a variant keeps its price until one is chosen.
    variant: editItem.variant,
    addons: editItem.addons,
    options: chosenOptionsOf(editItem.selectedOptions, optionGroupsOf(product)),
    quantity: editItem.quantity || 1,
    note: rest,
    serviceValues: values,
    serialNumber: editItem.serialNumber ?? '',
    course: normalizeCourse(editItem.course),
    discountType,
    discountText,
    ...(discountType === 'FIXED' && unitCents > 0 && { override: { unitCents, discountText } }),
  };
}

export const signatureOf = (draft: LineDraft): string =>
  selectionSignature({
    ...draft,
    variantId: draft.variant?.id,
    addonIds: draft.addons.map(({ id }) => id),
    discountInput: draft.discountText,
    serialInput: draft.serialNumber,
    overrideUnit: draft.override?.unitCents,
    overrideDiscountStr: draft.override?.discountText,
  });

/** The draft as a line of the cart, as far as its price goes. A measured line keeps its measured quantity. */
const pricedLine = ({ product, editItem }: DraftSource, { variant, addons, options, quantity }: LineDraft) => ({
  product,
  variant,
  addons,
  selectedOptions: pricedOptions(optionGroupsOf(product), options),
  quantity,
  measuredQty: editItem?.measuredQty,
});

/** The line before its discount. */
export const basePriceOf = (source: DraftSource, draft: LineDraft): number =>
  calculateItemLineBaseCents(pricedLine(source, draft));

/** One piece, kilogram, metre or litre of it. */
export const unitPriceOf = (source: DraftSource, draft: LineDraft): number => unitPriceCents(pricedLine(source, draft));

/** The number that was typed, with a comma or a point; NaN for anything else. */
const typedNumber = (text: string): number => (text.trim() ? Number(text.replace(',', '.')) : Number.NaN);

/** An amount above 0 in Rappen. */
export function typedCents(text: string): number | undefined {
  const cents = Math.round(typedNumber(text) * 100);
  return cents > 0 && Number.isFinite(cents) ? cents : undefined;
}

export function parseItemDiscount(type: ItemDiscount['type'], text: string): ItemDiscount | null {
  if (type === 'FIXED') {
    const value = typedCents(text);
    return value ? { type, value } : null;
  }
  const percent = typedNumber(text);
  return percent > 0 && Number.isFinite(percent)
    ? { type, value: Math.min(Math.max(1, Math.round(percent)), 100) }
    : null;
}

const overrideHolds = ({ override, discountType, discountText }: LineDraft): boolean =>
  !!override && discountType === 'FIXED' && discountText.trim() === override.discountText;

/** The allowed price as the discount that it makes on this line. */
function withOverride(source: DraftSource, draft: LineDraft, unitCents: number): LineDraft {
  const offCents = overrideDiscount(pricedLine(source, draft), unitCents)?.value ?? 0;
  const discountText = formatFrancs(offCents);
  return { ...draft, discountType: 'FIXED', discountText, override: { unitCents, discountText } };
}

/** The draft after a change. An allowed price goes on holding for whatever the line now is, and a discount goes with its pieces. */
export function changeDraft(source: DraftSource, draft: LineDraft, change: Partial<LineDraft>): LineDraft {
  const changed = { ...draft, ...change };
  if ('discountText' in change || 'discountType' in change) return changed;
  if (draft.override && overrideHolds(draft)) return withOverride(source, changed, draft.override.unitCents);
  if (!keepsOwnDiscount(source, draft)) return changed;
  const { discountType, discountText } = ownDiscount(source, changed.quantity);
  return { ...changed, discountType, discountText };
}

/** Lets the line sell at this unit price; nothing when that would not make it cheaper. */
export function allowPrice(source: DraftSource, draft: LineDraft, unitCents: number): LineDraft | undefined {
  return overrideDiscount(pricedLine(source, draft), unitCents) && withOverride(source, draft, unitCents);
}

/**
 * The discount of the line. One that nobody touched stays the line's own, also where a typed one would be rounded or none
 * could be given any more.
 */
export function discountOf(source: DraftSource, draft: LineDraft): ItemDiscount | null {
  if (keepsOwnDiscount(source, draft)) return ownDiscount(source, draft.quantity).discount;
  return source.discountAllowed ? parseItemDiscount(draft.discountType, draft.discountText) : null;
}

export interface ComposedLine {
  variant: ProductVariant | undefined;
  addons: ProductAddon[];
  selectedOptions: SelectedOption[];
  quantity: number;
  note: string | undefined;
  itemDiscount: ItemDiscount | null;
  serialNumber: string;
  overrideUnitCents: number | undefined;
}

/** What the draft has become. A line with a serial number is one piece. */
export function composeLine(source: DraftSource, draft: LineDraft): ComposedLine {
  const serialNumber = draft.serialNumber.trim();
  const final = serialNumber && draft.quantity > 1 ? changeDraft(source, draft, { quantity: 1 }) : draft;
  const itemDiscount = discountOf(source, final);
  const details = serviceFieldsNote(serviceFieldsOf(source.product), draft.serviceValues);
  return {
    variant: final.variant,
    addons: final.addons,
    selectedOptions: pricedLine(source, final).selectedOptions,
    quantity: final.quantity,
    note: [details, draft.note.trim()].filter(Boolean).join(NOTE_SEPARATOR) || undefined,
    itemDiscount,
    serialNumber,
    overrideUnitCents: itemDiscount && overrideHolds(final) ? final.override?.unitCents : undefined,
  };
}
