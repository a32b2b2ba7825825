import { create } from 'zustand';
import type { Reservation } from './reservation.ts';
import type { ReservationDeposit } from './reservationDeposit.ts';

interface ReservationLists {
  /** Guests who wait for a table, as the reservations screen last loaded them. */
  waitlistCount: number;
  /** What came in online and nobody has looked at yet, the newest first. */
  newReservations: readonly Reservation[];
  newCount: number;
  /** The service keeps that list, and what was seen of it. Null: nobody knows yet, or the location takes no reservations. */
  newSupported: boolean | null;
  /** By the id of the order that the guests of the reservation made. */
  depositsByOrder: Readonly<Record<string, ReservationDeposit>>;
}

interface ReservationsState extends ReservationLists {
  setWaitlistCount: (count: number) => void;
  setNewReservations: (list: readonly Reservation[], supported: boolean | null) => void;
  getOrderDeposit: (orderId: string) => ReservationDeposit | null;
  /** Forgets the order's deposit when nothing of it is left. */
  setOrderDeposit: (orderId: string, deposit: ReservationDeposit | null) => void;
  /** Another location has other guests. */
  reset: () => void;
}

const first: ReservationLists = {
  waitlistCount: 0,
  newReservations: [],
  newCount: 0,
  newSupported: null,
  depositsByOrder: {},
};

/** What the rest of the register needs to know of the reservations. A sign-out changes nothing of it. */
export const useReservationsStore = create<ReservationsState>((set, get) => ({
  ...first,
  setWaitlistCount: (count) => set({ waitlistCount: Math.max(0, Math.trunc(count) || 0) }),
  setNewReservations: (list, newSupported) => {
    const newReservations = Array.isArray(list) ? list : [];
    set({ newReservations, newCount: newReservations.length, newSupported });
  },
  getOrderDeposit: (orderId) => get().depositsByOrder[orderId] ?? null,
  setOrderDeposit: (orderId, deposit) => {
    const { [orderId]: _used, ...others } = get().depositsByOrder;
    set({ depositsByOrder: deposit && deposit.availableCents > 0 ? { ...others, [orderId]: deposit } : others });
  },
  reset: () => set(first),
}));
