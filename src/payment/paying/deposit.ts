import { useCartStore } from '../../cart/cartStore.ts';
import type { PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { fetchPaymentTypes } from '../../shop/paymentTypeList.ts';
import { depositOpenCents, type Reservation } from '../../tables/reservations/reservation.ts';
import {
  findOnlineDepositPaymentType,
  paymentTypesCarryCode,
  type ReservationDeposit,
} from '../../tables/reservations/reservationDeposit.ts';
import { findPartyWithoutOrder, findTodayReservationForOrder } from '../../tables/reservations/reservationService.ts';
import { useReservationsStore } from '../../tables/reservations/reservationsStore.ts';
import { awaitSameOpening, currentAmounts, setPaidSplitLegs, usePaymentStore } from './paymentStore.ts';

/*
 * What guests paid online for their reservation counts toward the ticket that was opened for them, as its first leg.
 */

const text = (key: string, parameters?: Record<string, string>) => useLanguageStore.getState().t(key, parameters);

function depositLeg(deposit: ReservationDeposit, amountCents: number): PaymentLeg {
  const { paymentTypeId, paymentTypeName, reservationId } = deposit;
  return { paymentTypeId, paymentTypeName, isCash: false, amountCents, reference: reservationId, isDeposit: true };
}

/** Takes as much of the deposit as is still open. */
export function applyDeposit(deposit: ReservationDeposit): void {
  const cart = useCartStore.getState();
  if (cart.voucherCode && cart.getDiscountCents() > 0) {
    usePaymentStore.setState({ depositNotice: text('voucher_no_deposit_combo') });
    return;
  }
  const collected = usePaymentStore.getState().paidSplitLegs.filter(({ isDeposit }) => !isDeposit);
  const { grandTotalCents, pointsCents } = currentAmounts();
  const openCents = grandTotalCents - pointsCents - collected.reduce((sum, leg) => sum + leg.amountCents, 0);
  const amountCents = Math.min(deposit.availableCents, openCents);
  if (amountCents > 0) setPaidSplitLegs([depositLeg(deposit, amountCents), ...collected]);
  usePaymentStore.setState({ isSplitMode: true, enteredText: '', errorText: '' });
}

export function removeDeposit(): void {
  const collected = usePaymentStore.getState().paidSplitLegs.filter(({ isDeposit }) => !isDeposit);
  setPaidSplitLegs(collected);
  usePaymentStore.setState(({ isSplitMode }) => ({
    isSplitMode: isSplitMode && collected.length > 0,
    enteredText: '',
    errorText: '',
  }));
}

/** What is left of a reservation's deposit; a text tells why there is one that cannot count. */
async function depositOf(reservation: Reservation | null): Promise<ReservationDeposit | string | null> {
  const availableCents = reservation ? depositOpenCents(reservation) : 0;
  if (!reservation || !availableCents) return null;
  const amount = formatFrancs(availableCents);
  const { paymentTypes } = usePaymentStore.getState();
  const types = paymentTypes.length ? paymentTypes : await fetchPaymentTypes().catch(() => []);
  if (!paymentTypesCarryCode(types)) return text('reservations_deposit_no_code', { amount });
  const type = findOnlineDepositPaymentType(types);
  if (!type) return text('reservations_deposit_no_payment_type', { amount });
  return { reservationId: reservation.id, availableCents, paymentTypeId: type.id, paymentTypeName: type.name };
}

/** Offers the deposit and counts it at once, unless a payment has begun by now: that keeps its amount. */
function offerDeposit(reservationDeposit: ReservationDeposit): void {
  usePaymentStore.setState({ reservationDeposit });
  if (!usePaymentStore.getState().paying) applyDeposit(reservationDeposit);
}

/**
 * Others than its party may pay the ticket, and only staff know who does: the deposit is named, and counts when they say so.
 */
function nameDeposit(deposit: ReservationDeposit, { customerName }: Reservation): void {
  usePaymentStore.setState({ reservationDeposit: { ...deposit, customerName: customerName ?? '' } });
}

/** Whoever was seated at the ticket's table and has ordered nothing else may be the guests who pay it. */
async function lookForParty(tableNumber: string): Promise<void> {
  if (!tableNumber || !useFeaturesStore.getState().features.reservation) return;
  const isSameOpening = awaitSameOpening();
  const party = await findPartyWithoutOrder(tableNumber).catch(() => null);
  const found = await depositOf(party);
  if (party && found && typeof found !== 'string' && isSameOpening()) nameDeposit(found, party);
}

/** Looks for the deposit of a loaded ticket's reservation when the dialog opens. */
export async function lookUpDeposit(): Promise<void> {
  const cart = useCartStore.getState();
  if (!cartHolds(cart, 'ticket')) return;
  const { loadedTicketId, loadedReservationId, tableNumber } = cart;
  const { getOrderDeposit, setOrderDeposit } = useReservationsStore.getState();
  const remembered = getOrderDeposit(loadedTicketId);
  if (remembered) offerDeposit(remembered);
  if (remembered) return;
  if (!loadedReservationId) return lookForParty(tableNumber);

  const isSameOpening = awaitSameOpening();
  try {
    const party = await findTodayReservationForOrder(loadedTicketId, loadedReservationId);
    const found = await depositOf(party);
    if (!party || !found || !isSameOpening()) return;
    if (typeof found === 'string') usePaymentStore.setState({ depositNotice: found });
    // It was opened for other guests than these, whose party came to their table.
    else if (party.orderId !== loadedTicketId) nameDeposit(found, party);
    else {
      setOrderDeposit(loadedTicketId, found);
      offerDeposit(found);
    }
  } catch {
    if (isSameOpening()) usePaymentStore.setState({ depositNotice: text('reservations_deposit_lookup_failed') });
  }
}
