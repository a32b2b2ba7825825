import { messageOf } from '../../platform/errorMessage.ts';
import { type Fields, fieldsOf, isRecord, listIn } from '../../platform/outsideData.ts';

export const PROMO_TYPES = ['PERCENTAGE', 'FIXED_AMOUNT', 'SPECIAL_PRICE', 'BUNDLE_X_FOR_Y', 'FREE_ITEM'] as const;
export type PromotionType = (typeof PROMO_TYPES)[number];

export const PROMO_SCOPES = ['ALL', 'CATEGORY', 'PRODUCT'] as const;
export type PromotionScope = (typeof PROMO_SCOPES)[number];

/** The entries of `channels` that name fulfilment types. */
export const PROMO_FULFILLMENT_CHANNELS: readonly string[] = ['DELIVERY', 'PICKUP', 'DINE_IN', 'SHIPPING'];
/** The register's sales channel. */
export const POS_CHANNEL = 'POS';
/** Most items that one free-item promotion gives in one cart. */
export const FREE_ITEM_MAX_QUANTITY = 10;

/** Age after which the loaded promotions no longer count. */
export const PROMOTIONS_STALE_MS = 900_000;
/** Period of the automatic reload while the main shell is open. */
export const PROMOTIONS_RELOAD_MS = 300_000;
/** Period at which the cart looks at its promotions again, because time has passed. */
export const PROMOTION_TICK_MS = 20_000;
/** Time-out of the reload before checkout. */
export const PROMOTION_CHECK_TIMEOUT_MS = 2_500;

/** A promotion of the location that has passed `sanitizePromotion`. Never changed in place. */
export interface Promotion {
  readonly id: string;
  readonly name: string;
  readonly badgeText: string | null;
  readonly discountType: PromotionType;
  /** Percent, Rappen off the line, or the number of free items, by `discountType`. */
  readonly discountValue: number;
  readonly specialPriceCents: number | null;
  /** Buy this many … */
  readonly bundleBuy: number | null;
  /** … and pay this many. */
  readonly bundlePay: number | null;
  /** 0 = none. */
  readonly minOrderCents: number;
  readonly scope: PromotionScope;
  readonly categoryIds: readonly string[];
  readonly productIds: readonly string[];
  /** Sales channels and fulfilment types in which it holds; null = all. */
  readonly channels: readonly string[] | null;
  /** 0 = Sunday; empty = every day. */
  readonly weekdays: readonly number[];
  /** Daily window "HH:MM" in Zurich time, the end excluded; it counts only with both set. */
  readonly startTime: string | null;
  readonly endTime: string | null;
  /** Instants as ISO texts in UTC with milliseconds. */
  readonly validFrom: string | null;
  /** At 00:00 UTC exactly it stands for the end of that day in Zurich. */
  readonly validUntil: string | null;
  readonly createdAt: string | null;
}

type KindValues = Pick<Promotion, 'discountValue' | 'specialPriceCents' | 'bundleBuy' | 'bundlePay'>;

const json = (value: unknown): string => String(JSON.stringify(value));
const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
const isWhole = (value: unknown, least: number): value is number => Number.isInteger(value) && Number(value) >= least;
const texts = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isText) : []);
const isAbsent = (value: unknown): boolean => value === undefined || value === null || value === '';

function readKindValues(type: PromotionType, fields: Fields): KindValues {
  const { discountValue, specialPriceCents, bundleBuy, bundlePay, minOrderCents, scope } = fields;
  const none = { discountValue: 0, specialPriceCents: null, bundleBuy: null, bundlePay: null };
  switch (type) {
    case 'PERCENTAGE':
      if (typeof discountValue !== 'number' || !(discountValue > 0 && discountValue <= 100))
        throw new Error(`Prozentwert unbrauchbar (${json(discountValue)})`);
      return { ...none, discountValue };
    case 'FIXED_AMOUNT':
      if (typeof discountValue !== 'number' || !(discountValue > 0 && Number.isFinite(discountValue)))
        throw new Error(`Betrag unbrauchbar (${json(discountValue)})`);
      return { ...none, discountValue };
    case 'SPECIAL_PRICE':
      if (!isWhole(specialPriceCents, 0)) throw new Error(`Sonderpreis unbrauchbar (${json(specialPriceCents)})`);
      return { ...none, specialPriceCents };
    case 'FREE_ITEM':
      if (!isWhole(discountValue, 1)) throw new Error(`Gratis-Stückzahl unbrauchbar (${json(discountValue)})`);
      if (!isWhole(minOrderCents, 1)) throw new Error(`Gratis-Aktion ohne Bestellwert (${json(minOrderCents)})`);
      if (scope !== 'PRODUCT' || !texts(fields.productIds).length)
        throw new Error(`Gratis-Aktion ohne Gratis-Produkt (${json(scope)})`);
      return { ...none, discountValue };
    case 'BUNDLE_X_FOR_Y':
      if (!isWhole(bundleBuy, 2) || !isWhole(bundlePay, 1) || bundlePay >= bundleBuy)
        throw new Error(`«X für Y» unbrauchbar (${json(bundleBuy)} für ${json(bundlePay)})`);
      return { ...none, bundleBuy, bundlePay };
  }
}

/** The instant as an ISO text in UTC; null for none, undefined when it cannot be read. */
function readInstant(value: unknown): string | null | undefined {
  if (isAbsent(value)) return null;
  if (typeof value !== 'number' && !(typeof value === 'string' && /^\d{4}-\d\d-\d\d/.test(value.trim())))
    return undefined;
  const instant = new Date(typeof value === 'number' ? value : value.trim());
  return Number.isNaN(instant.getTime()) ? undefined : instant.toISOString();
}

/** "HH:MM"; null for none, undefined when it cannot be read. */
function readTime(value: unknown): string | null | undefined {
  if (isAbsent(value)) return null;
  const [, hour = '', minute] = /^(\d{1,2}):([0-5]\d)(?::[0-5]\d(?:\.\d+)?)?$/.exec(String(value).trim()) ?? [];
  return minute && Number(hour) < 24 ? `${hour.padStart(2, '0')}:${minute}` : undefined;
}

function readPromotion(record: unknown): Promotion {
  if (!isRecord(record)) throw new Error('keine Aktions-Zeile');
  const fields = record;
  if (!isText(fields.id)) throw new Error('ohne Id');
  const discountType = PROMO_TYPES.find((type) => type === fields.discountType);
  if (!discountType) throw new Error(`unbekannte Art ${json(fields.discountType)}`);
  const scope = PROMO_SCOPES.find((entry) => entry === fields.scope);
  if (!scope) throw new Error(`unbekannter Bereich ${json(fields.scope)}`);
  const kindValues = readKindValues(discountType, fields);

  const validFrom = readInstant(fields.validFrom);
  const validUntil = readInstant(fields.validUntil);
  if (validFrom === undefined || validUntil === undefined)
    throw new Error(`«gültig von / bis» unlesbar (${json(fields.validFrom)} / ${json(fields.validUntil)})`);
  const startTime = readTime(fields.startTime);
  const endTime = readTime(fields.endTime);
  if (startTime === undefined || endTime === undefined)
    throw new Error(`Uhrzeit unlesbar (${json(fields.startTime)} – ${json(fields.endTime)})`);
  const weekdays: unknown[] = Array.isArray(fields.weekdays) ? fields.weekdays : [];
  if (!weekdays.every((day): day is number => isWhole(day, 0) && day <= 6))
    throw new Error(`Wochentage unlesbar (${json(fields.weekdays)})`);
  const minOrderCents = fields.minOrderCents ?? 0;
  if (!isWhole(minOrderCents, 0)) throw new Error(`Mindestbestellwert unbrauchbar (${json(minOrderCents)})`);

  return {
    id: fields.id,
    name: typeof fields.name === 'string' ? fields.name : '',
    badgeText: isText(fields.badgeText) ? fields.badgeText : null,
    discountType,
    ...kindValues,
    minOrderCents,
    scope,
    categoryIds: texts(fields.categoryIds),
    productIds: texts(fields.productIds),
    channels: Array.isArray(fields.channels) ? texts(fields.channels) : null,
    weekdays,
    startTime,
    endTime,
    validFrom,
    validUntil,
    createdAt: readInstant(fields.createdAt) ?? null,
  };
}

/** Reads a promotion of the service; one that cannot be relied on is reported in the log and dropped. */
export function sanitizePromotion(record: unknown): Promotion | null {
  try {
    return readPromotion(record);
  } catch (error) {
    const { id } = fieldsOf(record);
    console.warn(`[Aktionen] Aktion ${isText(id) ? id : '(ohne Id)'} wird nicht übernommen — ${messageOf(error)}`);
    return null;
  }
}

/** Reads `[…]` or `{promotions: […]}`; null when the body is neither. */
export function sanitizePromotionList(body: unknown): Promotion[] | null {
  const list = listIn(body, 'promotions');
  return list ? list.map(sanitizePromotion).filter((promotion) => promotion !== null) : null;
}
