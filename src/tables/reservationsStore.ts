import { create } from 'zustand';

/** What a guest paid online for a reservation and has not used up yet. */
export interface ReservationDeposit {
  reservationId: string;
  availableCents: number;
  /** The payment type that books it. */
  paymentTypeId: string;
  paymentTypeName: string;
}

interface ReservationsState {
  /** New reservations that wait for an answer. They are not read yet, nor is the waitlist: none wait. */
  newCount: number;
  waitlistCount: number;
  /** By the id of the order that the guests of the reservation made. */
  depositsByOrder: Readonly<Record<string, ReservationDeposit>>;
  getOrderDeposit: (orderId: string) => ReservationDeposit | null;
  /** Forgets the order's deposit when nothing of it is left. */
  setOrderDeposit: (orderId: string, deposit: ReservationDeposit | null) => void;
}

export const useReservationsStore = create<ReservationsState>((set, get) => ({
  newCount: 0,
  waitlistCount: 0,
  depositsByOrder: {},
  getOrderDeposit: (orderId) => get().depositsByOrder[orderId] ?? null,
  setOrderDeposit: (orderId, deposit) => {
    const { [orderId]: _used, ...others } = get().depositsByOrder;
    set({ depositsByOrder: deposit && deposit.availableCents > 0 ? { ...others, [orderId]: deposit } : others });
  },
}));
