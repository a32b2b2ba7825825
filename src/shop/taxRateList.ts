import type { Translate } from '../i18n/languageStore.ts';
import { forwardNow } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';
import { normalizeTaxRates, resolveStandardTaxRate, type TaxRate } from './taxRates.ts';

export const TAX_RATES_CACHE_KEY = 'pos_tax_rates_v1';

const THROTTLE_MS = 10_000;
const TIMEOUT_MS = 5_000;

let running: Promise<TaxRate[] | null> | null = null;
let startedAt = 0;

/** The rates that the service gave last; null when there are none. */
export async function readCachedTaxRates(): Promise<TaxRate[] | null> {
  const rates = normalizeTaxRates(await storage.getJson(TAX_RATES_CACHE_KEY));
  return rates.length ? rates : null;
}

async function fetchTaxRates(): Promise<TaxRate[] | null> {
  try {
    const { data } = await api.get('/pos/tax-rates', { timeout: TIMEOUT_MS });
    const rates = normalizeTaxRates(data);
    if (!rates.length) return null;
    await storage.set(TAX_RATES_CACHE_KEY, JSON.stringify(rates)).catch(() => {});
    return rates;
  } catch (error) {
    console.warn('[TaxRates] Laden fehlgeschlagen (offline?):', messageOf(error));
    return null;
  }
}

/**
 * Asks the service for the location's rates, at most every 10 seconds; in between it gives the stored ones. Null when
 * there is no fresh list. While a request runs, every call gets its outcome.
 */
export async function refreshTaxRates({ force = false } = {}): Promise<TaxRate[] | null> {
  if (running) return running;
  if (!force && forwardNow() - startedAt < THROTTLE_MS) return readCachedTaxRates();
  startedAt = forwardNow();
  running = fetchTaxRates().finally(() => {
    running = null;
  });
  return running;
}

/** The standard rate of the location, from the stored list. */
export const currentStandardTaxRate = async (t: Translate, locationId: string | null | undefined) =>
  resolveStandardTaxRate(await readCachedTaxRates(), t, locationId);
