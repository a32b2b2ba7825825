import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showToast } from '../../platform/notices.ts';
import { currentLocationId } from '../../service/api.ts';
import { dayFromToday } from '../../service/serviceClock.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import {
  fallbackNewFromList,
  reservationAnnouncement,
  reservationToastText,
  sortNewReservations,
} from './newReservations.ts';
import type { Reservation } from './reservation.ts';
import { fetchNewReservations, fetchReservations } from './reservationService.ts';
import { useReservationsStore } from './reservationsStore.ts';

export const RESERVATIONS_NEW_POLL_MS = 60_000;
const FALLBACK_DAYS = 60;

interface Options {
  /** Names what is new; so it is unless told otherwise. */
  announce?: boolean;
}

/** What was announced since the sign-in; null before the first look. A run that began before a sign-out finds another record. */
let memory: { announced: readonly string[] | null } = { announced: null };
let running: Promise<void> | undefined;
/** Asked for while a run was under way: one more follows, however often that was. */
let again: { announce: boolean } | undefined;
let stopPolling: Stop | undefined;

/** Looks for new reservations and names them. Never fails. */
export async function refreshReservationsNew({ announce = true }: Options = {}): Promise<void> {
  if (running) {
    again = { announce: announce || again?.announce === true };
    return running;
  }
  running = run(announce);
  await running;
  running = undefined;
  const next = again;
  again = undefined;
  if (next) await refreshReservationsNew(next);
}

async function fetchNew(): Promise<{ list: Reservation[]; supported: boolean }> {
  const list = await fetchNewReservations();
  if (list) return { list, supported: true };
  const today = dayFromToday();
  const all = await fetchReservations({ startDate: today, endDate: dayFromToday(FALLBACK_DAYS) });
  return { list: fallbackNewFromList(all, today), supported: false };
}

async function run(announce: boolean): Promise<void> {
  const { features, loaded, ok } = useFeaturesStore.getState();
  const { setNewReservations } = useReservationsStore.getState();
  if (!loaded || !ok) return;
  const mine = memory;
  if (!features.reservation) {
    mine.announced = null;
    setNewReservations([], null);
    return;
  }
  const location = currentLocationId();
  try {
    const { list, supported } = await fetchNew();
    // Those of another location say nothing here.
    if (currentLocationId() !== location) return;
    const { ids, fresh, isNew } = reservationAnnouncement(mine.announced, list);
    mine.announced = ids;
    setNewReservations(sortNewReservations(list), supported);
    if (announce && isNew && mine === memory)
      showToast(reservationToastText(fresh, useLanguageStore.getState().t), { long: true });
  } catch (error) {
    console.warn('[Reservierungen NEU] Abruf fehlgeschlagen:', messageOf(error));
  }
}

/** Looks now and then every minute, until it is stopped. Does nothing while it runs. */
export function startReservationsNewPolling(): void {
  if (stopPolling) return;
  stopPolling = every(RESERVATIONS_NEW_POLL_MS, () => void refreshReservationsNew());
  void refreshReservationsNew();
}

export function stopReservationsNewPolling(): void {
  stopPolling?.();
  stopPolling = undefined;
  memory = { announced: null };
  again = undefined;
}
