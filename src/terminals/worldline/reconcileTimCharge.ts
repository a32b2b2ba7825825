export interface TimChargeComparison {
  kind: 'unknown' | 'match' | 'surplus' | 'shortfall';
  requestedCents: number;
  chargedCents: number;
  /** A tip that the guest added at the terminal. */
  surplusCents: number;
  shortfallCents: number;
}

/** Compares what a terminal says it has charged with what it was asked for. In another currency that says nothing. */
export function reconcileTimCharge(
  requested: number,
  charged: number | null | undefined,
  currency: string | null | undefined,
  expectedCurrency = 'CHF',
): TimChargeComparison {
  const requestedCents = Math.max(0, Math.round(Number(requested)) || 0);
  const isForeign = !!currency?.trim() && currency.trim().toUpperCase() !== expectedCurrency.trim().toUpperCase();
  if (isForeign || !Number.isFinite(charged) || Number(charged) <= 0)
    return { kind: 'unknown', requestedCents, chargedCents: requestedCents, surplusCents: 0, shortfallCents: 0 };
  const chargedCents = Math.round(Number(charged));
  const surplusCents = Math.max(0, chargedCents - requestedCents);
  const shortfallCents = Math.max(0, requestedCents - chargedCents);
  const kind = surplusCents ? 'surplus' : shortfallCents ? 'shortfall' : 'match';
  return { kind, requestedCents, chargedCents, surplusCents, shortfallCents };
}
