import { amountOf, wholeCents } from '../../money.ts';
import { type Fields, fieldsOf, recordsOf } from '../../platform/outsideData.ts';

/** In francs. The machine takes no 1000-franc notes. */
export const CASH_NOTES = [200, 100, 50, 20, 10] as const;
export const CASH_COINS = [5, 2, 1, 0.5, 0.2, 0.1, 0.05] as const;
export const CASH_CURRENCY = 'CHF';

type Section = 'note' | 'coin';

export interface SnapshotDenomination {
  /** "CHF_20000" is the 200-franc note. */
  key: string;
  total: number;
  /** In francs. */
  amount: number;
  dispensable_amount?: unknown;
  type: Section;
}

/** What the machine holds, as the service hears it. */
export interface InventorySnapshot {
  totalCents: number;
  noteTotalCents: number;
  coinTotalCents: number;
  denominations: SnapshotDenomination[];
  /** The machine's own answer. */
  raw: unknown;
}

interface CountedValue {
  valueCents: number;
  count: number;
  amountCents: number;
}

interface UnmappedValue {
  key: string;
  count: number;
  amountCents: number;
  type: Section;
}

/** The same by denomination. What the register does not know counts in the total only. */
export interface DenominationMap {
  /** Highest value first. */
  notes: CountedValue[];
  coins: CountedValue[];
  unmapped: UnmappedValue[];
  noteTotalCents: number;
  coinTotalCents: number;
  totalCents: number;
  /** Pieces by value in francs. */
  countsByDenom: Record<string, number>;
}

const entriesOf = (answer: unknown, section: Section): Fields[] =>
  recordsOf(fieldsOf(fieldsOf(answer)[section]).denominations);

const sumOf = (entries: { amountCents: number }[]): number =>
  entries.reduce((sum, { amountCents }) => sum + amountCents, 0);

const denominationsOf = (answer: unknown): SnapshotDenomination[] =>
  (['note', 'coin'] as const).flatMap((type) =>
    entriesOf(answer, type).map(({ key, total, amount, dispensable_amount }) => ({
      key: String(key ?? ''),
      total: amountOf(total),
      amount: amountOf(amount),
      dispensable_amount,
      type,
    })),
  );

export function buildInventorySnapshot(inventory: unknown): InventorySnapshot {
  const denominations = denominationsOf(inventory);
  const totalOf = (section: Section) =>
    denominations.filter(({ type }) => type === section).reduce((sum, { amount }) => sum + wholeCents(amount * 100), 0);
  const noteTotalCents = totalOf('note');
  const coinTotalCents = totalOf('coin');
  return { totalCents: noteTotalCents + coinTotalCents, noteTotalCents, coinTotalCents, denominations, raw: inventory };
}

const inFrancs = (values: readonly number[]) => new Map(values.map((francs) => [Math.round(francs * 100), francs]));
const notes = inFrancs(CASH_NOTES);
const coins = inFrancs(CASH_COINS);

/** The value in Rappen behind "CHF_20000"; null for a key that the register does not know. */
function knownValueCents(key: string, currency: string): number | null {
  const [, keyCurrency, value] = /^(.*?)_(\d+)$/.exec(key) ?? [];
  const valueCents = Number(value);
  return keyCurrency === currency && (notes.has(valueCents) || coins.has(valueCents)) ? valueCents : null;
}

export function mapDenominations(inventory: unknown, currency: string = CASH_CURRENCY): DenominationMap {
  const known = new Map<number, CountedValue>();
  const unmapped: UnmappedValue[] = [];
  const totals = { note: 0, coin: 0 };
  for (const { key, total: count, amount, type } of denominationsOf(inventory)) {
    const amountCents = wholeCents(amount * 100);
    const valueCents = knownValueCents(key, currency);
    if (valueCents === null) {
      unmapped.push({ key, count, amountCents, type });
      continue;
    }
    const before = known.get(valueCents) ?? { valueCents, count: 0, amountCents: 0 };
    known.set(valueCents, {
      valueCents,
      count: before.count + count,
      amountCents: before.amountCents + amountCents,
    });
    totals[type] += amountCents;
  }
  const counted = [...known.values()].sort((one, other) => other.valueCents - one.valueCents);
  const francsOf = (valueCents: number) => notes.get(valueCents) ?? coins.get(valueCents);
  return {
    notes: counted.filter(({ valueCents }) => notes.has(valueCents)),
    coins: counted.filter(({ valueCents }) => coins.has(valueCents)),
    unmapped,
    noteTotalCents: totals.note,
    coinTotalCents: totals.coin,
    totalCents: totals.note + totals.coin + sumOf(unmapped),
    countsByDenom: Object.fromEntries(
      counted.filter(({ count }) => count > 0).map(({ valueCents, count }) => [francsOf(valueCents), count]),
    ),
  };
}

/** Pieces by value in francs, from a snapshot; null as soon as one denomination is unknown. */
export function countsFromSnapshotDenominations(
  denominations: readonly Partial<SnapshotDenomination>[] | null | undefined,
  currency: string = CASH_CURRENCY,
): Record<string, number> | null {
  const counts: Record<string, number> = {};
  for (const { key, total } of recordsOf(denominations)) {
    const valueCents = knownValueCents(String(key ?? ''), currency);
    if (valueCents === null) return null;
    const francs = String(valueCents / 100);
    counts[francs] = (counts[francs] ?? 0) + amountOf(total);
  }
  return counts;
}

/** The lower limit of a denomination, under whichever name the machine gives it; 0 for none. */
const limitOf = ({ low, lower, min, total }: Fields): number => amountOf(low ?? lower ?? min ?? total);

/** Whether some change runs low; null when there was nothing to compare. */
export function isWatermarkBelow(watermark: unknown, inventory: unknown): boolean | null {
  if (!watermark || !inventory) return null;
  const counts = new Map(denominationsOf(inventory).map(({ key, total }) => [key, total]));
  const compared = (['note', 'coin'] as const)
    .flatMap((section) => entriesOf(watermark, section))
    .flatMap((entry) => {
      const count = counts.get(String(entry.key ?? ''));
      const limit = limitOf(entry);
      return entry.key && limit > 0 && count !== undefined ? [count < limit] : [];
    });
  return compared.length ? compared.includes(true) : null;
}
