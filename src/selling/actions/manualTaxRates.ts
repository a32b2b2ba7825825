import { useLanguageStore } from '../../i18n/languageStore.ts';
import { withKinds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { readCachedTaxRates } from '../../shop/taxRateList.ts';
import { pickTaxRate, resolveTaxRates, TAX_RATE_KINDS, type TaxRate } from '../../shop/taxRates.ts';

/** The rates of a manual entry: as the service lists them, inactive ones too. */
export interface OfferedTaxRates {
  rates: readonly TaxRate[];
  /** The one to begin with. */
  chosen: TaxRate | null;
}

const TIMEOUT_MS = 5000;

/** Rejects when there is no usable answer. */
export async function fetchOfferedTaxRates(): Promise<OfferedTaxRates> {
  const { data } = await api.get<TaxRate[]>('/pos/tax-rates', { timeout: TIMEOUT_MS });
  const rates = data.map((entry) => withKinds(entry, TAX_RATE_KINDS)).filter((entry) => Number.isFinite(entry?.rate));
  if (!rates.length) throw new Error('no tax rates');
  return { rates, chosen: rates.find(({ isDefault }) => isDefault) ?? rates[0] ?? null };
}

/** What can be offered before the service has answered. */
export async function knownTaxRates(): Promise<OfferedTaxRates> {
  const { rates } = resolveTaxRates(null, await readCachedTaxRates(), useLanguageStore.getState().t);
  return { rates, chosen: pickTaxRate(rates) };
}
