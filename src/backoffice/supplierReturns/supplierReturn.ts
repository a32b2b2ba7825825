import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { fieldsOf, filledText, parsedJson, recordsOf, textOf } from '../../platform/outsideData.ts';

export interface Supplier {
  id: string;
  name: string;
}

/** What goes back of one product, or of one size of it. */
export interface SupplierReturnLine {
  /** Of the goods in the stock. */
  key: string;
  productId: string;
  name: string;
  ean: string;
  quantity: number;
}

export const SUPPLIER_RETURN_MAX_LINES = 50;

/** The first is the usual one. */
export const SUPPLIER_RETURN_REASONS = [
  { code: 'defect', labelKey: 'supplier_return_reason_defect' },
  { code: 'wrong_delivery', labelKey: 'supplier_return_reason_wrong' },
  { code: 'recall', labelKey: 'supplier_return_reason_recall' },
  { code: 'other', labelKey: 'supplier_return_reason_other' },
] as const;

export type SupplierReturnReason = (typeof SUPPLIER_RETURN_REASONS)[number]['code'];

export function supplierReasonLabel(code: string, t: Translate): string {
  const reason = SUPPLIER_RETURN_REASONS.find((each) => each.code === code);
  return reason ? t(reason.labelKey) : code;
}

/** A return that was booked, as the service keeps it. */
export interface SupplierReturn {
  id: string;
  returnNumber: string;
  supplierName: string;
  /** One of the codes; older returns may have none. */
  reason: string;
  notes: string;
  createdAt: string;
  items: ReturnedItem[];
}

export interface ReturnedItem {
  name: string;
  ean?: string | null;
  quantity: number;
  itemReason?: string | null;
}

/** The lines are a list, or the JSON text of one. */
function readItems(items: unknown): ReturnedItem[] {
  return recordsOf(typeof items === 'string' ? parsedJson(items) : items).map((item) => ({
    name: textOf(item.name) || '-',
    ean: filledText(item.ean),
    quantity: amountOf(item.quantity),
    itemReason: filledText(item.itemReason),
  }));
}

export function readSupplierReturn(answer: unknown): SupplierReturn {
  const { id, returnNumber, supplierName, reason, notes, createdAt, items } = fieldsOf(answer);
  return {
    id: textOf(id),
    returnNumber: textOf(returnNumber),
    supplierName: textOf(supplierName),
    reason: textOf(reason),
    notes: textOf(notes),
    createdAt: textOf(createdAt),
    items: readItems(items),
  };
}

export const historyItemCount = ({ items }: Pick<SupplierReturn, 'items'>): number => items.length;
