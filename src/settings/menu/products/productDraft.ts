import type { OwnerProduct } from '../ownerMenu.ts';
import { centsToStr, parsePriceCents } from '../priceText.ts';
import {
  type AvailabilitySchedule,
  rowsToSchedule,
  rulesOf,
  type ScheduleRow,
  scheduleToRows,
} from './availabilitySchedule.ts';

/** A product as it is typed. */
export interface ProductDraft {
  name: string;
  basePrice: string;
  posPrice: string;
  salePrice: string;
  categoryId: string;
  taxRateId: string;
  hasSchedule: boolean;
  /** They stay while the schedule is switched off. */
  scheduleRows: ScheduleRow[];
}

interface ProductBody {
  name: string;
  basePriceCents: number;
  posPriceCents: number | null;
  salePriceCents: number | null;
  categoryId: string | undefined;
  taxRateId: string | null;
}

export const productDraftOf = (product: OwnerProduct | null): ProductDraft => ({
  name: product?.name ?? '',
  basePrice: centsToStr(product?.basePriceCents),
  posPrice: centsToStr(product?.posPriceCents),
  salePrice: centsToStr(product?.salePriceCents),
  categoryId: product?.categoryId ?? '',
  taxRateId: product?.taxRateId ?? '',
  hasSchedule: rulesOf(product?.availabilitySchedule).length > 0,
  scheduleRows: scheduleToRows(product?.availabilitySchedule),
});

/** What the service is sent for a product that stays as it is. */
export const productBodyOf = (product: OwnerProduct): ProductBody => ({
  name: product.name,
  basePriceCents: product.basePriceCents ?? 0,
  posPriceCents: product.posPriceCents,
  salePriceCents: product.salePriceCents,
  categoryId: product.categoryId,
  taxRateId: product.taxRateId ?? null,
});

type Read = { errorKey: string } | { body: ProductBody; schedule: AvailabilitySchedule | null };

/** What the service is sent for the product, or the text about the first thing that is wrong. */
export function readProductDraft(draft: ProductDraft, product: OwnerProduct | null): Read {
  const name = draft.name.trim();
  const basePriceCents = parsePriceCents(draft.basePrice);
  if (!name) return { errorKey: 'menu_manager_name_required' };
  if (basePriceCents === null) return { errorKey: 'menu_manager_price_invalid' };
  if (!product && !draft.categoryId) return { errorKey: 'menu_manager_category_required' };
  const [posPriceCents, salePriceCents] = [draft.posPrice, draft.salePrice].map((text) =>
    text.trim() ? parsePriceCents(text) : undefined,
  );
  if (posPriceCents === null || salePriceCents === null) return { errorKey: 'menu_manager_price_invalid' };
  const read = draft.hasSchedule ? rowsToSchedule(draft.scheduleRows) : { schedule: null };
  if ('error' in read) return { errorKey: 'schedule_invalid_time' };
  if (draft.hasSchedule && !read.schedule) return { errorKey: 'schedule_select_day' };
  return {
    body: {
      name,
      basePriceCents,
      posPriceCents: posPriceCents ?? null,
      salePriceCents: salePriceCents ?? null,
      categoryId: draft.categoryId || product?.categoryId,
      taxRateId: draft.taxRateId || null,
    },
    schedule: read.schedule,
  };
}
