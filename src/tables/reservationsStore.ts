import { create } from 'zustand';

interface ReservationsState {
  /** New reservations that wait for an answer. */
  newCount: number;
  waitlistCount: number;
}

/** Reservations are not read yet: none wait. */
export const useReservationsStore = create<ReservationsState>(() => ({ newCount: 0, waitlistCount: 0 }));
