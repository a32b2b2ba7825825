import { clockTime } from '../../../i18n/clockTime.ts';
import { formatFrancs } from '../../../money.ts';
import { now } from '../../../platform/clock.ts';
import { fieldsOf, recordsOf } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { CashRecyclerClient } from '../../../terminals/recycler/cashRecyclerClient.ts';
import type { CashRecyclerConfig } from '../../../terminals/recycler/recyclerConfig.ts';
import {
  buildInventorySnapshot,
  CASH_COINS,
  CASH_NOTES,
  countsFromSnapshotDenominations,
  mapDenominations,
} from '../../../terminals/recycler/recyclerInventory.ts';
import type { RecyclerFigures } from '../report/dayReportSections.ts';
import { figureOf } from '../report/figures.ts';
import { DENOMINATIONS } from './cashCount.ts';
import type { RecyclerTakeover, VisitPart } from './dayCloseState.ts';

const INVENTORY_PATH = '/pos/cashrecycler/inventory';

/** What the machine took in since the day began; null while one of both levels is unknown. */
export const incomeCentsOf = ({ recyclerNow, baselineCents }: RecyclerTakeover): number | null =>
  recyclerNow && baselineCents !== null ? recyclerNow.totalCents - baselineCents : null;

/** What the register does not know would be missing from the count. */
export const isTakeoverBlocked = (state: RecyclerTakeover): boolean =>
  incomeCentsOf(state) === null || !!state.recyclerNow?.unmapped.length;

export const recyclerFiguresOf = (state: RecyclerTakeover): RecyclerFigures | undefined =>
  state.recyclerConfig
    ? {
        baselineCents: state.baselineCents,
        nowCents: state.recyclerNow?.totalCents ?? null,
        incomeCents: incomeCentsOf(state),
      }
    : undefined;

/** The service keeps what the machine held: a later day compares with it. Nothing waits for that. */
function reportInventory(inventory: unknown): void {
  api.post(INVENTORY_PATH, buildInventorySnapshot(inventory)).catch(() => {});
}

/** The same for a machine that nobody has just read. */
export async function reportInventoryWhenIdle(config: CashRecyclerConfig): Promise<void> {
  const client = new CashRecyclerClient(config);
  if (await client.isIdle()) await client.inventory().then(reportInventory, () => {});
}

const noBaseline = { baselineCents: null, baselineDenominations: null, baselineTime: '' };

async function fetchBaseline(sinceDate: string | undefined) {
  const query = sinceDate ? `?since=${encodeURIComponent(sinceDate)}` : '';
  const answer = await api.get(INVENTORY_PATH + query).catch(() => null);
  const { totalCents, denominations, capturedAt } = fieldsOf(fieldsOf(answer?.data).baseline);
  const baselineCents = figureOf(totalCents);
  if (baselineCents === null) return noBaseline;
  return {
    baselineCents,
    baselineDenominations: Array.isArray(denominations) ? recordsOf(denominations) : null,
    baselineTime: clockTime(String(capturedAt ?? '')),
  };
}

/** The pieces that came in; null when they do not explain the income, as when the machine gave change. */
function piecesTakenIn(state: RecyclerTakeover, incomeCents: number): Map<number, number> | null {
  const before = state.baselineDenominations && countsFromSnapshotDenominations(state.baselineDenominations);
  if (!before || !state.recyclerNow) return null;
  const { countsByDenom } = state.recyclerNow;
  const pieces = DENOMINATIONS.map((value) => [value, (countsByDenom[value] ?? 0) - (before[value] ?? 0)] as const);
  const cents = pieces.reduce((sum, [value, count]) => sum + Math.round(value * count * 100), 0);
  if (cents !== incomeCents || pieces.some(([, count]) => count < 0)) return null;
  return new Map(pieces.filter(([, count]) => count > 0));
}

/** The cash recycler's part in the day's cash. */
export const recyclerTakeover: VisitPart<RecyclerTakeover> = (set, get, onEnd) => {
  let readings = 0;
  let baselineSince: string | undefined;
  onEnd(() => {
    readings += 1;
  });

  return {
    recyclerConfig: null,
    recyclerNow: null,
    recyclerNowTime: '',
    ...noBaseline,
    recyclerReading: false,
    recyclerError: '',
    takeoverTime: null,
    takeoverOnDay: null,
    takeoverCents: 0,
    takeoverAdjusted: false,

    loadRecyclerInventory: async (config, sinceDate) => {
      readings += 1;
      const mine = readings;
      /** A later reading knows better. */
      const show = (change: Partial<RecyclerTakeover>) => {
        if (mine === readings) set(change);
      };
      // What an earlier day began with must not stand beside today's level, not even for a moment.
      show({ recyclerReading: true, recyclerError: '', ...(baselineSince !== sinceDate && noBaseline) });
      const client = new CashRecyclerClient(config);
      const recyclerError = await client.whyNotReady();
      if (recyclerError === 'cashrecycler_not_ready')
        return show({ recyclerError, recyclerNow: null, recyclerReading: false });

      const inventory = recyclerError ? null : await client.inventory().catch(() => null);
      if (inventory) {
        show({ recyclerNow: mapDenominations(inventory), recyclerNowTime: clockTime(now()) });
        reportInventory(inventory);
      } else show({ recyclerError: 'cashrecycler_close_offline', recyclerNow: null });
      show({ recyclerReading: false });
      const baseline = await fetchBaseline(sinceDate);
      if (mine === readings) baselineSince = sinceDate;
      show(baseline);
    },

    applyRecyclerTakeover: () => {
      const state = get();
      const incomeCents = incomeCentsOf(state);
      if (incomeCents === null || isTakeoverBlocked(state)) return;
      const takenInCents = Math.max(0, incomeCents);
      const pieces = piecesTakenIn(state, incomeCents);
      const of = (values: readonly number[]) =>
        Object.fromEntries([...(pieces ?? [])].filter(([value]) => values.includes(value)));
      set({
        ...(pieces
          ? { countMode: 'count', noteCounts: of(CASH_NOTES), coinCounts: of(CASH_COINS) }
          : { countMode: 'manual', manualTotal: formatFrancs(takenInCents) }),
        countedOnDay: state.day,
        takeoverTime: clockTime(now()),
        takeoverOnDay: state.day,
        takeoverCents: takenInCents,
        takeoverAdjusted: false,
      });
    },
  };
};
