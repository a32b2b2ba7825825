import { amountOf } from '../../money.ts';
import { FALLBACK_TAX_RATES } from '../../shop/taxRates.ts';
import { taxByRate } from './receiptRows.ts';
import type { StornoBeleg, StornoLine } from './stornoRecord.ts';

export const stornoLineCents = ({ lineGrossCents, lineTotalCents, unitPriceCents, quantity }: StornoLine): number =>
  lineGrossCents ?? lineTotalCents ?? amountOf(unitPriceCents) * (quantity ?? 1);

/** Each line's tax is rounded, so their sum may be this far from the tax on the sum. */
const ROUNDED_CENTS = 2;

/** The rate of a sale that had only one, by its sums. */
function onlyRate({ originalNetCents, originalTaxCents }: StornoBeleg): number | undefined {
  const offBy = (rate: number) => Math.abs((amountOf(originalNetCents) * rate) / 100 - amountOf(originalTaxCents));
  return FALLBACK_TAX_RATES.find(({ rate }) => offBy(rate) <= ROUNDED_CENTS)?.rate;
}

/** The tax in the amount that goes back, by rate, highest first; null where the document does not tell the rates. */
export function stornoTaxes(beleg: StornoBeleg, backCents: number): [rate: number, cents: number][] | null {
  const items = beleg.content?.items ?? [];
  const goodsCents = items.reduce((sum, line) => sum + stornoLineCents(line), 0);
  const usualRate = onlyRate(beleg);
  const lines = items.map((line) => ({ ...line, taxRatePercent: line.taxRatePercent ?? usualRate }));
  if (!goodsCents || lines.some(({ taxRatePercent }) => taxRatePercent === undefined)) return null;
  const taxed = lines.map((line) => {
    const grossCents = (stornoLineCents(line) / goodsCents) * backCents;
    return { ...line, lineTaxCents: grossCents - grossCents / (1 + amountOf(line.taxRatePercent) / 100) };
  });
  const taxes = taxByRate(taxed);
  // Of a whole sale the service knows it to the Rappen.
  const wholeCents = beleg.content?.isFullRefund !== false && taxes.length === 1 ? beleg.originalTaxCents : null;
  return taxes.map(([rate, cents]) => [rate, wholeCents ?? Math.round(cents)]);
}
