import { createStore } from 'zustand';
import type { Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { localDay } from '../../platform/localDay.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { dayFromToday, onNewDay } from '../../service/serviceClock.ts';
import { refreshTaxRates } from '../../shop/taxRateList.ts';
import type { Appointment } from './appointmentMoney.ts';
import { fetchAppointments } from './appointmentService.ts';
import { findSaleToLink, type LinkProposal } from './saleToLink.ts';

export interface AppointmentsState {
  /** "2026-03-07". */
  day: string;
  today: string;
  appointments: readonly Appointment[];
  loading: boolean;
  /** The list could not be loaded, and there is no older one of this day. */
  failed: boolean;
  /** The service knows no appointments. */
  unsupported: boolean;
  proposal: LinkProposal | null;
  linking: boolean;
  /** The appointment that is looked at once more before it is charged. */
  testing: string | null;
  /** The cashier types what is due for it. */
  typingFor: Appointment | null;
}

export type AppointmentsVisit = ReturnType<typeof createAppointmentsVisit>;

/** One visit of the appointments screen: a day's list, and what is being done with it. The next visit begins anew. */
export function createAppointmentsVisit() {
  const store = createStore<AppointmentsState>(() => ({
    day: dayFromToday(),
    today: dayFromToday(),
    appointments: [],
    loading: true,
    failed: false,
    unsupported: false,
    proposal: null,
    linking: false,
    testing: null,
    typingFor: null,
  }));
  const { getState, setState } = store;
  let isOpen = false;
  /** The newest load: the answer to an earlier one comes too late. */
  let newest = 0;
  let listedDay: string | undefined;

  /** A proposal that shows stays until somebody answers it. */
  function lookForSale(): void {
    const found = findSaleToLink(getState().appointments, useOrdersStore.getState().posOrders);
    if (found !== null) setState({ proposal: found ?? null });
  }

  function list(appointments: readonly Appointment[]): void {
    listedDay = getState().day;
    setState({ appointments, loading: false, failed: false, unsupported: false });
    lookForSale();
  }

  async function load(): Promise<void> {
    const turn = ++newest;
    const { day } = getState();
    try {
      const appointments = await fetchAppointments(day);
      if (turn === newest && isOpen) list(appointments);
    } catch (error) {
      if (turn !== newest || !isOpen) return;
      if (statusOf(error) === 404) return setState({ loading: false, unsupported: true });
      console.warn('Appointments load failed:', messageOf(error));
      setState({ loading: false, ...(listedDay !== day && { appointments: [], failed: true }) });
    }
  }

  function showDay(day: string): void {
    setState({ day, today: dayFromToday(), loading: true, failed: false, typingFor: null });
    void load();
  }

  /** Whoever left the list of today open finds that of the new day in the morning. */
  function beginDay(): void {
    const { day, today } = getState();
    if (day === today) showDay(dayFromToday());
    else setState({ today: dayFromToday() });
  }

  return {
    store,
    load,
    loadAnew: () => {
      setState({ loading: true, failed: false });
      void load();
    },
    showDay,
    /** Takes over a list that was asked for beside the loads, unless the day has changed meanwhile. */
    take: (day: string, appointments: readonly Appointment[]) => {
      if (!isOpen || getState().day !== day) return;
      newest++;
      list(appointments);
    },
    /** Whether what was begun on this day is still wanted. */
    isAt: (day: string) => isOpen && getState().day === day,
    typeFor: (typingFor: Appointment | null) => setState({ typingFor }),
    /** Begins the visit; answers with what ends it. */
    open: (): Stop => {
      isOpen = true;
      void refreshTaxRates().catch(() => {});
      void load();
      const stops = [
        useOrdersStore.subscribe(({ posOrders }, before) => {
          if (posOrders !== before.posOrders) lookForSale();
        }),
        onNewDay(beginDay),
      ];
      return () => {
        isOpen = false;
        for (const stop of stops) stop();
      };
    },
  };
}

/** The calendar day so many days after another. */
export function dayAfter(day: string, days: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  return localDay(new Date(year, month - 1, date + days));
}
