import { createStore } from 'zustand';
import type { Stop } from '../../../platform/clock.ts';
import { filledText } from '../../../platform/outsideData.ts';
import { useRegisterStatusStore, waitsForOpeningCash } from '../../../session/registerStatusStore.ts';
import { isUsableRecycler, resolveCashRecyclerConfig } from '../../../terminals/recycler/recyclerConfig.ts';
import { expectedCashOf } from '../report/daySections.ts';
import { lastSealed } from '../zClose/zCloseRecord.ts';
import { cashCount, countedCentsOf } from './cashCount.ts';
import type { DayCloseState, DayCloseVisit } from './dayCloseState.ts';
import { daySummary } from './daySummary.ts';
import { recyclerTakeover } from './recyclerTakeover.ts';

const OPEN_SCREEN = 'day-close';

let shown: DayCloseVisit | null = null;

/** Tells the screen that shows now, if any, that the register or its day has changed. */
export async function reloadShownVisit(): Promise<void> {
  if (shown) await shown.getState().refreshRegisterStatus();
  else
    await useRegisterStatusStore
      .getState()
      .refresh()
      .catch(() => {});
  void shown?.getState().loadSummary();
  shown?.setState({ lastSealed: lastSealed.current() });
}

/** The expected cash, as paper shows it; null while nobody knows the day's figures. */
export const expectedCentsOf = ({ daySummary: summary }: DayCloseState): number | null =>
  summary && (expectedCashOf(summary) ?? 0);

/** Whether the applied count belongs to the day that will be closed next. */
export const isCountCurrent = ({ countMode, countedOnDay, day }: DayCloseState): boolean =>
  countMode !== null && countedOnDay === day;

/** What was counted more than expected; null while there is nothing to compare. */
export function differenceCentsOf(state: DayCloseState): number | null {
  const expectedCents = expectedCentsOf(state);
  return expectedCents === null || !isCountCurrent(state) ? null : countedCentsOf(state) - expectedCents;
}

/** The answer begins the visit and ends it when its own answer is called. */
export function createDayCloseVisit(): { visit: DayCloseVisit; begin: () => Stop } {
  const ends: Stop[] = [];
  const visit = createStore<DayCloseState>()((set, get) => {
    const parts = [set, get, (end: Stop) => void ends.push(end)] as const;
    return {
      ...daySummary(...parts),
      ...cashCount(...parts),
      ...recyclerTakeover(...parts),
      openingInput: '',
      setOpeningInput: (openingInput) => set({ openingInput }),
      shownReport: null,
      lastSealed: null,
    };
  });
  return { visit, begin: () => beginVisit(visit, ends) };
}

function beginVisit(visit: DayCloseVisit, ends: Stop[]): Stop {
  const { loadSummary, refreshRegisterStatus } = visit.getState();
  const { setOpenScreenVisible } = useRegisterStatusStore.getState();
  shown = visit;
  let isOver = false;
  const unsubscribe = visit.subscribe((state, before) => {
    if (state.statusLocked !== before.statusLocked) setOpenScreenVisible(OPEN_SCREEN, state.statusLocked);
    readRecyclerAnew(state, before);
  });
  // Another register may close or open the day, and whoever asks next learns of it.
  const unfollow = useRegisterStatusStore.subscribe((status, before) => {
    const statusLocked = waitsForOpeningCash(status);
    if (statusLocked !== waitsForOpeningCash(before)) visit.setState({ statusLocked });
  });
  void loadSummary();
  void refreshRegisterStatus();
  lastSealed.read().then(
    (day) => visit.setState({ lastSealed: day }),
    () => {},
  );
  resolveCashRecyclerConfig().then(
    (config) => !isOver && isUsableRecycler(config) && visit.setState({ recyclerConfig: config }),
    () => {},
  );
  return () => {
    isOver = true;
    if (shown === visit) shown = null;
    unsubscribe();
    unfollow();
    setOpenScreenVisible(OPEN_SCREEN, false);
    for (const end of ends) end();
  };
}

export const sinceDateOf = ({ daySummary: summary }: DayCloseState): string | undefined =>
  filledText(summary?.sinceDate) ?? undefined;

/** The machine is read once both it and the day are known, and again when one of them is another. */
function readRecyclerAnew(state: DayCloseState, before: DayCloseState): void {
  const { recyclerConfig, daySummary: summary, loadRecyclerInventory } = state;
  const isAnother = recyclerConfig !== before.recyclerConfig || sinceDateOf(state) !== sinceDateOf(before);
  if (recyclerConfig && summary && isAnother) void loadRecyclerInventory(recyclerConfig, sinceDateOf(state));
}
