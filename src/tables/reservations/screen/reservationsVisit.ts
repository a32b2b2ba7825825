import { createStore } from 'zustand';
import { every, type Stop } from '../../../platform/clock.ts';
import { messageOf } from '../../../platform/errorMessage.ts';
import { currentLocationId } from '../../../service/api.ts';
import { onReservationChanged } from '../../../service/realtime.ts';
import { dayFromToday, serviceNow } from '../../../service/serviceClock.ts';
import { fetchOwnerAppointments, type OwnerAppointment } from '../ownerAppointments.ts';
import type { Reservation } from '../reservation.ts';
import { fetchReservations, fetchWaitlist, type ReservationDays, type WalkIn } from '../reservationService.ts';
import { refreshReservationsNew } from '../reservationsNew.ts';
import { useReservationsStore } from '../reservationsStore.ts';

export type ReservationsView = 'table' | 'appointment';
export type DateTab = 'new' | 'today' | 'upcoming' | 'past';

export type ReservationsDialog = { name: 'seat'; reservation: Reservation } | CounterDialog | WalkInDialog;

export interface CounterDialog {
  name: 'counter';
  reservation: Reservation;
}

/** Each opening of the form is for another party. */
export interface WalkInDialog {
  name: 'walkIn';
  party: string;
  /** The party may sit already, although nobody has said so. Until that is clear it is only sent again as it was. */
  unclear?: WalkIn | undefined;
}

export interface ReservationsState {
  view: ReservationsView;
  tab: DateTab;
  reservations: readonly Reservation[];
  waitlist: readonly Reservation[];
  /** Null where the location takes none. */
  appointments: readonly OwnerAppointment[] | null;
  /** Nothing else shows until the list is there. */
  loading: boolean;
  /** Somebody has asked for the list again; the old one stays meanwhile. */
  refreshing: boolean;
  /** The list could not be loaded, and there is no older one for the same days. */
  failed: boolean;
  /** What runs for each reservation, by its id: the name of its key. */
  acting: Readonly<Record<string, string>>;
  /** The reservation that is being marked as seen, or "*" for all. */
  seeing: string | null;
  dialog: ReservationsDialog | null;
  /** What depends on the time is drawn for this one. */
  at: number;
}

const WAITLIST_POLL_MS = 60_000;
/** The waiting minutes advance, guests whose time is over go, and after midnight another day begins. */
const TICK_MS = 20_000;
const YEAR = 365;

/** The days that a tab shows. */
export function daysOf(tab: Exclude<DateTab, 'new'>): ReservationDays {
  if (tab === 'upcoming') return { startDate: dayFromToday(), endDate: dayFromToday(YEAR) };
  if (tab === 'past') return { startDate: dayFromToday(-YEAR), endDate: dayFromToday(-1) };
  return { date: dayFromToday() };
}

type Lists = Partial<Pick<ReservationsState, 'reservations' | 'appointments'>>;

const LISTS: Record<ReservationsView, { name: string; none: Lists; fetch: (days: ReservationDays) => Promise<Lists> }> =
  {
    table: {
      name: 'reservations',
      none: { reservations: [] },
      fetch: async (days) => ({ reservations: await fetchReservations(days) }),
    },
    appointment: {
      name: 'appointments',
      none: { appointments: [] },
      fetch: async (days) => ({ appointments: await fetchOwnerAppointments(days) }),
    },
  };

export type ReservationsVisit = ReturnType<typeof createReservationsVisit>;

/** One visit of the reservations screen: what it lists, and what is being done there. The next visit begins anew. */
export function createReservationsVisit(view: ReservationsView = 'table') {
  const store = createStore<ReservationsState>(() => ({
    view,
    tab: view === 'table' && useReservationsStore.getState().newCount > 0 ? 'new' : 'today',
    reservations: [],
    waitlist: [],
    appointments: [],
    loading: true,
    refreshing: false,
    failed: false,
    acting: {},
    seeing: null,
    dialog: null,
    at: serviceNow(),
  }));
  const { getState, setState } = store;
  let isOpen = false;
  /** The newest load: the answer to an earlier one comes too late. */
  let newest = 0;
  /** What each list was loaded for. */
  const listed: Partial<Record<ReservationsView, string>> = {};
  let loadedOn = dayFromToday();
  let stopWaitlistPoll: Stop = () => {};

  /** Loads what is chosen. Without an answer the list stays, unless it was that of other days. */
  async function load(): Promise<void> {
    if (!isOpen) return;
    const turn = ++newest;
    const { view, tab } = getState();
    const ended = { loading: false, refreshing: false };
    loadedOn = dayFromToday();
    if (tab === 'new') {
      await refreshReservationsNew({ announce: false });
      if (turn === newest) setState({ ...ended, failed: false });
      return;
    }
    const wanted = `${tab} ${loadedOn}`;
    const { fetch, none, name } = LISTS[view];
    try {
      const list = await fetch(daysOf(tab));
      if (turn !== newest) return;
      listed[view] = wanted;
      setState({ ...ended, ...list, failed: false });
    } catch (error) {
      if (turn !== newest) return;
      console.error(`Failed to load ${name}:`, messageOf(error));
      setState({ ...ended, ...(listed[view] !== wanted && { ...none, failed: true }) });
    }
  }

  async function loadWaitlist(): Promise<void> {
    const location = currentLocationId();
    try {
      const waitlist = await fetchWaitlist();
      if (currentLocationId() !== location) return;
      setState({ waitlist, at: serviceNow() });
      useReservationsStore.getState().setWaitlistCount(waitlist.length);
    } catch (error) {
      console.error('Failed to load waitlist:', messageOf(error));
    }
  }

  /** What stands on the screen may have changed. */
  function reload(): void {
    if (!isOpen) return;
    void load();
    if (getState().view === 'table') void loadWaitlist();
  }

  function loadAnew(): void {
    setState({ loading: true, failed: false });
    void load();
  }

  function followWaitlist(): void {
    stopWaitlistPoll();
    stopWaitlistPoll = () => {};
    if (getState().view !== 'table') return;
    void loadWaitlist();
    stopWaitlistPoll = every(WAITLIST_POLL_MS, () => void loadWaitlist());
  }

  return {
    store,
    load,
    reload,
    loadAnew,
    refresh: () => {
      setState({ refreshing: true });
      reload();
    },
    showTab: (tab: DateTab) => {
      if (tab === getState().tab) return;
      setState({ tab });
      loadAnew();
    },
    showView: (view: ReservationsView) => {
      const { tab, view: before } = getState();
      if (view === before) return;
      setState({ view, tab: view === 'appointment' && tab === 'new' ? 'today' : tab });
      loadAnew();
      followWaitlist();
    },
    show: (dialog: ReservationsDialog | null) => setState({ dialog }),
    /** Closes whatever is open, or only this dialog: somebody may have gone on to another one meanwhile. */
    close: (which?: ReservationsDialog) => {
      if (!which || getState().dialog === which) setState({ dialog: null });
    },
    /** The dialog goes on with this, unless it has been closed. */
    change: (which: ReservationsDialog, dialog: ReservationsDialog) => {
      if (getState().dialog === which) setState({ dialog });
    },
    /** Runs one step at a time for each reservation, named after its key. */
    act: async (id: string, step: string, work: () => Promise<void>): Promise<void> => {
      if (getState().acting[id]) return;
      setState(({ acting }) => ({ acting: { ...acting, [id]: step } }));
      await work().finally(() => setState(({ acting: { [id]: _ended, ...others } }) => ({ acting: others })));
    },
    /** Marks as seen, one call at a time. */
    see: async (what: string, work: () => Promise<unknown>): Promise<void> => {
      if (getState().seeing) return;
      setState({ seeing: what });
      await work().finally(() => setState({ seeing: null }));
    },
    /** Begins the visit; answers with what ends it. */
    open: (): Stop => {
      isOpen = true;
      const tick = () => {
        setState({ at: serviceNow() });
        if (dayFromToday() !== loadedOn) loadAnew();
      };
      const stops = [
        onReservationChanged(() => getState().view === 'table' && reload()),
        every(TICK_MS, tick),
        () => stopWaitlistPoll(),
      ];
      void load();
      followWaitlist();
      return () => {
        isOpen = false;
        newest++;
        for (const stop of stops) stop();
      };
    },
  };
}
