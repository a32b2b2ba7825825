import { knownName } from '../i18n/knownName.ts';
import type { Translate } from '../i18n/languageStore.ts';
import { type FieldKinds, textOf } from '../platform/outsideData.ts';

/** A VAT rate of the location. */
export interface TaxRate {
  /** Empty for built-in rates and those of loaded lines. */
  id: string;
  locationId: string;
  name: string;
  /** Percent, such as 8.1. */
  rate: number;
  isDefault: boolean;
  isActive: boolean;
}

export const TAX_RATE_KINDS: FieldKinds<TaxRate> = {
  id: 'string',
  locationId: 'string',
  name: 'string',
  rate: 'number',
};

type TaxRateChoice = Pick<TaxRate, 'id' | 'rate'>;

export const FALLBACK_TAX_RATES = [
  { rate: 8.1, nameKey: 'tax_standard' },
  { rate: 2.6, nameKey: 'tax_reduced' },
] as const;

/** The usual rates are in the language of the screen, whatever language the service names them in. */
export const taxRateName = (name: string, t: (key: string) => string): string =>
  knownName(
    name,
    FALLBACK_TAX_RATES.map(({ nameKey }) => nameKey),
    t,
  );

const fallbackTaxRates = (t: Translate): TaxRate[] =>
  FALLBACK_TAX_RATES.map(({ rate, nameKey }) => ({
    id: '',
    locationId: '',
    name: t(nameKey),
    rate,
    isDefault: rate === 8.1,
    isActive: true,
  }));

/** The usable rates of a list from outside, highest first. */
export function normalizeTaxRates(list: unknown): TaxRate[] {
  if (!Array.isArray(list)) return [];
  const rates = new Map<string, TaxRate>();
  for (const element of list) {
    if (typeof element !== 'object' || element === null || element.isActive === false) continue;
    const rate = Number(element.rate);
    if (!(rate >= 0 && rate <= 100)) continue;
    const id = typeof element.id === 'string' ? element.id : '';
    const name = textOf(element.name);
    const key = id || `${rate}|${name}`;
    if (rates.has(key)) continue;
    const locationId = typeof element.locationId === 'string' ? element.locationId : '';
    rates.set(key, { id, locationId, name, rate, isDefault: element.isDefault === true, isActive: true });
  }
  return [...rates.values()].sort((a, b) => b.rate - a.rate || a.name.localeCompare(b.name));
}

/** The rates to offer: the service's, else the stored ones, else the two Swiss rates. */
export function resolveTaxRates(
  server: TaxRate[] | null,
  stored: TaxRate[] | null,
  t: Translate,
): { rates: TaxRate[]; source: 'server' | 'cache' | 'fallback' } {
  if (server?.length) return { rates: server, source: 'server' };
  if (stored?.length) return { rates: stored, source: 'cache' };
  return { rates: fallbackTaxRates(t), source: 'fallback' };
}

/** The rate to offer as chosen: the wanted one as far as the list has it, else the default. */
export function pickTaxRate(rates: readonly TaxRate[], wanted?: TaxRateChoice | null): TaxRate | null {
  const same =
    wanted && (rates.find(({ id }) => id && id === wanted.id) ?? rates.find(({ rate }) => rate === wanted.rate));
  return same ?? rates.find(({ isDefault }) => isDefault) ?? rates[0] ?? null;
}

/** Tells rates apart, also those without id. */
export const taxRateKey = ({ id, rate }: TaxRateChoice): string => `${id}|${rate}`;

/** The usable rates, or null when there are none or they belong to another location. */
export function ownLocationTaxRates(list: unknown, locationId: string | null | undefined): TaxRate[] | null {
  const rates = normalizeTaxRates(list);
  const own = locationId?.trim();
  return rates.length && !(own && rates.some((rate) => rate.locationId && rate.locationId !== own)) ? rates : null;
}

/** The location's standard rate: its default, else its highest, else 8.1. */
export function resolveStandardTaxRate(
  list: unknown,
  t: Translate,
  locationId: string | null | undefined,
): { taxRate: TaxRate; source: 'location_default' | 'location_highest' | 'fallback' } {
  const { rates, source } = resolveTaxRates(null, ownLocationTaxRates(list, locationId), t);
  const taxRate = { ...(pickTaxRate(rates) as TaxRate) };
  if (source === 'fallback') return { taxRate, source };
  return { taxRate, source: taxRate.isDefault ? 'location_default' : 'location_highest' };
}

/** Whether a line stands for no catalogue product: a custom item, a repair, an appointment, some loaded lines. */
export const isFreeItemProductId = (productId: string | null | undefined): boolean =>
  /^(manual|loaded)-/.test(productId ?? '');

/** The tax fields with which a line that is no catalogue product is booked; the service knows the others' rates. */
export function freeItemTaxFields({ product }: { product: { id: string; taxRate?: TaxRateChoice | null } }): {
  taxRateId?: string;
  taxRatePercent?: number;
} {
  const { id, rate } = product.taxRate ?? {};
  if (!isFreeItemProductId(product.id) || !Number.isFinite(rate)) return {};
  const taxRateId = id?.trim();
  return taxRateId ? { taxRateId, taxRatePercent: rate } : { taxRatePercent: rate };
}
