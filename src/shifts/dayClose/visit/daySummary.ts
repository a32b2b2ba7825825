/*
 * Loads the running figures and the register status for a visit and numbers the days it sees. Each
 * load takes a ticket from its counter, and the visit ignores the answer once a later ticket
 * exists. showSummary, noteClosed and the end of the visit also advance the summary counter, which
 * invalidates a load under way.
 */
import { after, forwardNow, type Stop } from '../../../platform/clock.ts';
import { fieldsOf, isRecord } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import {
  parseRegisterStatus,
  useRegisterStatusStore,
  waitsForOpeningCash,
} from '../../../session/registerStatusStore.ts';
import type { DayData } from '../report/figures.ts';
import type { DaySummary, VisitPart } from './dayCloseState.ts';

const RETRY_MS = 5000;
const CLOSE_TIMEOUT_MS = 6000;
const SUMMARY_PATH = '/pos/shift/current';

export async function fetchSummary(timeout?: number): Promise<DayData> {
  const { data } = await api.get(SUMMARY_PATH, timeout ? { timeout } : {});
  return fieldsOf(data);
}

/** As it stands right before a close; null when the service does not say in time. */
export const loadSummaryForClose = (): Promise<DayData | null> =>
  api.get(SUMMARY_PATH, { timeout: CLOSE_TIMEOUT_MS }).then(
    ({ data }) => (isRecord(data) ? data : null),
    () => null,
  );

/** What the service says of the register and its day. Of each load only the answer to the newest request counts. */
export const daySummary: VisitPart<DaySummary> = (set, get, onEnd) => {
  let summaryLoads = 0;
  let statusLoads = 0;
  let dayId: unknown = null;
  let stopRetry: Stop = () => {};
  onEnd(() => {
    summaryLoads += 1;
    stopRetry();
  });

  return {
    daySummary: null,
    summaryLoading: true,
    statusLocked: false,
    day: 0,
    showSummary: (summary) => {
      summaryLoads += 1;
      stopRetry();
      const { id = null } = summary;
      // The first summary, and the first after noteClosed, find dayId null and do not advance the
      // day; id 7 followed by id 8 advances it by one.
      const isOtherDay = dayId !== null && id !== dayId;
      dayId = id;
      set({ daySummary: summary, summaryLoading: false, day: get().day + (isOtherDay ? 1 : 0) });
    },
    noteClosed: () => {
      summaryLoads += 1;
      // The day is advanced right here, so the id is forgotten lest the next summary advance it a
      // second time.
      dayId = null;
      set({ day: get().day + 1 });
    },
    loadSummary: async () => {
      summaryLoads += 1;
      const mine = summaryLoads;
      stopRetry();
      try {
        const summary = await fetchSummary();
        if (mine === summaryLoads) get().showSummary(summary);
      } catch (error) {
        console.error('Failed to load shift summary:', error);
        // An overtaken failure schedules no retry, which would otherwise run beside the newer
        // load.
        if (mine !== summaryLoads) return;
        stopRetry = after(RETRY_MS, () => void get().loadSummary());
        set({ summaryLoading: false });
      }
    },
    refreshRegisterStatus: async () => {
      statusLoads += 1;
      const mine = statusLoads;
      const requestedAt = forwardNow();
      const answer = await api.get('/pos/register/status').catch(() => null);
      if (!answer) return;
      // The shared store gets even an overtaken answer, with the time of its request; only the
      // visit's own flag is limited to the newest.
      useRegisterStatusStore.getState().applyStatus(answer.data, requestedAt);
      if (mine === statusLoads) set({ statusLocked: waitsForOpeningCash(parseRegisterStatus(answer.data)) });
    },
  };
};
