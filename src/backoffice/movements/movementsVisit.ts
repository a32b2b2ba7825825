/*
 * Keeps the state behind the list of stock movements: the chosen days and reason, the loaded list
 * and its totals. A choice is first written to the store and then loadMovements reads it from
 * there, so the order of these two steps matters. What was last loaded is remembered apart from
 * what is chosen, since the two differ while typed days wait or after a load failed.
 */
import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import type { Warehouse } from '../stock/warehouse.ts';
import { chosenDays, confirmTypedDays, type DayRange, newRangeChoice, type RangeChoice } from './dayRange.ts';
import {
  ALL_REASONS,
  type MovementTotals,
  readMovements,
  readTotals,
  reasonLabel,
  type StockMovement,
} from './movement.ts';
import { printMovementReport } from './printReport.ts';

interface MovementsState {
  range: RangeChoice;
  reason: string;
  totals: MovementTotals | null;
  loading: boolean;
  printing: boolean;
}

export type MovementsVisit = ReturnType<typeof createMovementsVisit>;

/** All that came into the stock and left it, during one visit of its screen. */
export function createMovementsVisit(warehouse: Warehouse) {
  const list = createLoadedList<StockMovement>();
  const store = createStore<MovementsState>(() => ({
    range: newRangeChoice('today'),
    reason: ALL_REASONS,
    totals: null,
    loading: false,
    printing: false,
  }));
  const { getState, setState } = store;
  /** What the listed movements are of. */
  let listed: { days: DayRange; reason: string } | undefined;

  async function loadMovements(): Promise<void> {
    const { range, reason } = getState();
    const days = chosenDays(range);
    // Typed days that aren't confirmed yet start no request, and the earlier list stays.
    if (!days) return;
    // Compares the days themselves and not the key: "today" after midnight is another range than
    // before it.
    const isSame = listed?.reason === reason && listed.days.from === days.from && listed.days.to === days.to;
    setState({ loading: true });
    // The service gets no reason at all for "all". Returns of one day ask with from, to, limit=200
    // and reason=RETURN.
    const query = new URLSearchParams({ ...days, limit: '200', ...(reason !== ALL_REASONS && { reason }) });
    let answer: unknown;
    try {
      // Where it fails, only the same movements may stay: others would look like those of the chosen days.
      const isNewest = await (isSame ? list.renew : list.load)(async () => {
        answer = (await api.get(`/pos/wms/movements?${query}`)).data;
        return fieldsOf(answer).warehouse ? readMovements(answer) : [];
      });
      // A load that was overtaken leaves everything alone, including the loading flag, which the
      // newer one clears.
      if (!isNewest) return;
      // Set only after success, so that it describes the movements that are really in the list.
      listed = { days, reason };
      const found = fieldsOf(answer).warehouse;
      warehouse.note(found);
      setState({ totals: found ? readTotals(answer) : null });
    } catch (error) {
      if (!warehouse.isNoWarehouseError(error)) console.warn('WMS movements load failed:', messageOf(error));
    }
    setState({ loading: false });
  }

  return {
    store,
    list: list.store,
    loadMovements,
    changeRange: (change: Partial<RangeChoice>) => {
      setState({ range: { ...getState().range, ...change } });
      // A typed text comes without a key and is only stored; confirmRange loads it.
      if (change.key) void loadMovements();
    },
    confirmRange: () => {
      const { range } = getState();
      // Null means that the days were refused with an alert. The earlier confirmed days then stay
      // as they are.
      const custom = confirmTypedDays(range);
      if (!custom) return;
      setState({ range: { ...range, custom } });
      void loadMovements();
    },
    chooseReason: (reason: string) => {
      setState({ reason });
      void loadMovements();
    },
    printMovements: async () => {
      const { range, reason, totals } = getState();
      const movements = list.store.getState().items;
      if (!movements) return;
      setState({ printing: true });
      // The days are those of the loaded list, so a list loaded before midnight keeps its date on
      // paper. While typed days are unconfirmed they are null, and the report is refused.
      await printMovementReport({
        key: range.key,
        days: chosenDays(range) && (listed?.days ?? null),
        filterLabel: reasonLabel(reason, useLanguageStore.getState().t),
        movements,
        totals: totals ?? { inQty: 0, outQty: 0, netQty: 0, count: movements.length },
      });
      setState({ printing: false });
    },
  };
}
