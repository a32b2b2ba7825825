import { createStore, type StoreApi } from 'zustand';
import { after, type Stop } from '../../platform/clock.ts';
import { fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { onNewDay } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import { pictureAddress } from '../../shop/products/pictureAddress.ts';
import { printCloseOfMonth } from './monthlyClose/printCloseOfMonth.ts';
import { closeMonthOf, type PeriodKey, readRange, type Selection, summaryQuery } from './reportPeriods.ts';
import { type ReportsSummary, readReportsSummary } from './reportsSummary.ts';

const RETRY_MS = 10_000;

export interface ReportsState extends Selection {
  branches: { id: string; name: string }[];
  summary: ReportsSummary | null;
  /** What the summary was asked for: until the next one comes, its figures keep their meaning. */
  summaryOf: Selection;
  loading: boolean;
  /** The last try to load has failed; there will be others. */
  failed: boolean;
  /** The close of a month is on its way to the printer. */
  exporting: boolean;
  fromText: string;
  toText: string;
  isRangeInvalid: boolean;
  /** By the name of the product in small letters. */
  pictures: ReadonlyMap<string, string>;
  /** Today's, whatever is selected; null where the service says nothing of it. */
  reservationsToday: number | null;
  guestsToday: number | null;
  choosePeriod: (period: PeriodKey) => void;
  chooseMonth: (month: string | null) => void;
  chooseBranch: (branch: string) => void;
  typeRange: (texts: { fromText?: string; toText?: string }) => void;
  applyCustomRange: () => void;
  handlePrintMonthlyClose: () => Promise<void>;
}

export type ReportsVisit = StoreApi<ReportsState>;

const opening: Selection = { period: 'day', month: null, range: null, branch: '' };

export const pictureKey = (productName: string): string => productName.trim().toLowerCase();

const numberOrNull = (value: unknown): number | null => (typeof value === 'number' ? value : null);

/** What is asked for once a day; whatever does not come is not shown. */
function loadDaily(visit: ReportsVisit): void {
  const load = (path: string, read: (answer: unknown) => Partial<ReportsState>) =>
    api.get(path).then(
      ({ data }) => visit.setState(read(data)),
      () => {},
    );
  void load('/owner/backoffice/branches', (list) => ({
    branches: recordsOf(list)
      .map(({ id, name }) => ({ id: textOf(id), name: textOf(name) }))
      .filter(({ id }) => id),
  }));
  void load('/pos/menu', (categories) => ({
    pictures: new Map(
      recordsOf(categories)
        .flatMap(({ products }) => recordsOf(products))
        .flatMap(({ name, imageUrl }) => {
          const address = pictureAddress(filledText(imageUrl));
          return address && filledText(name) ? [[pictureKey(textOf(name)), address] as const] : [];
        }),
    ),
  }));
  void load('/pos/orders/stats', (stats) => {
    const { reservationsToday, guestsToday } = fieldsOf(stats);
    return { reservationsToday: numberOrNull(reservationsToday), guestsToday: numberOrNull(guestsToday) };
  });
}

/** Loads the figures of what is selected. Of all its requests only the answer to the newest counts. */
function createLoad(visit: ReportsVisit) {
  let loads = 0;
  let isRunning = false;
  let stopRetry: Stop = () => {};
  const load = async (): Promise<void> => {
    stopRetry();
    if (!canSeeRevenue(useAuthStore.getState().user)) {
      loads += 1;
      isRunning = false;
      return visit.setState({ summary: null, loading: false });
    }
    const { period, month, range, branch } = visit.getState();
    const selection = { period, month, range, branch };
    const params = summaryQuery(selection);
    if (!params) return visit.setState({ loading: isRunning });
    loads += 1;
    const mine = loads;
    isRunning = true;
    visit.setState({ loading: true });
    try {
      const { data } = await api.get('/pos/reports/summary', { params });
      if (mine !== loads) return;
      isRunning = false;
      visit.setState({ summary: readReportsSummary(data), summaryOf: selection, loading: false, failed: false });
    } catch (error) {
      console.warn('Reporting konnte nicht geladen werden', error);
      if (mine !== loads) return;
      isRunning = false;
      visit.setState({ failed: true });
      stopRetry = after(RETRY_MS, () => void load());
    }
  };
  const end = () => {
    loads += 1;
    stopRetry();
  };
  return { load, end };
}

/** The business figures for one visit of their screen. It begins when asked to, and ends when that answer is called. */
export function createReportsVisit(): { visit: ReportsVisit; begin: () => Stop } {
  const visit = createStore<ReportsState>()((set, get) => ({
    ...opening,
    branches: [],
    summary: null,
    summaryOf: opening,
    loading: true,
    failed: false,
    exporting: false,
    fromText: '',
    toText: '',
    isRangeInvalid: false,
    pictures: new Map(),
    reservationsToday: null,
    guestsToday: null,
    choosePeriod: (period) => set({ period, month: null }),
    chooseMonth: (month) => set({ month }),
    chooseBranch: (branch) => set({ branch }),
    typeRange: (texts) => set(texts),
    applyCustomRange: () => {
      const range = readRange(get().fromText, get().toText);
      set(range ? { range, month: null, isRangeInvalid: false } : { isRangeInvalid: true });
    },
    handlePrintMonthlyClose: async () => {
      const month = closeMonthOf(get());
      if (get().exporting || !month) return;
      set({ exporting: true });
      await printCloseOfMonth(month).finally(() => set({ exporting: false }));
    },
  }));
  const begin = () => {
    const { load, end } = createLoad(visit);
    const loadAll = () => {
      void load();
      loadDaily(visit);
    };
    const stops = [
      end,
      visit.subscribe((now, before) => {
        const isSame = (['period', 'month', 'range', 'branch'] as const).every((part) => now[part] === before[part]);
        if (!isSame) void load();
      }),
      // Whoever takes over the register sees what they may see.
      useAuthStore.subscribe(({ user }, before) => {
        if (user?.id !== before.user?.id || canSeeRevenue(user) !== canSeeRevenue(before.user)) void load();
      }),
      onNewDay(loadAll),
    ];
    loadAll();
    return () => {
      for (const stop of stops) stop();
    };
  };
  return { visit, begin };
}
