import { useCartStore } from '../../cart/cartStore.ts';
import type { PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { fetchPaymentTypes } from '../../shop/paymentTypeList.ts';
import { depositOpenCents } from '../../tables/reservations/reservation.ts';
import {
  findOnlineDepositPaymentType,
  paymentTypesCarryCode,
  type ReservationDeposit,
} from '../../tables/reservations/reservationDeposit.ts';
import { findTodayReservationForOrder } from '../../tables/reservations/reservationService.ts';
import { useReservationsStore } from '../../tables/reservations/reservationsStore.ts';
import { awaitSameOpening, currentAmounts, setPaidSplitLegs, usePaymentStore } from './paymentStore.ts';

/*
 * What guests paid online for their reservation counts toward the ticket of that reservation, as its first leg.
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

/** Asks the service for the deposit of the ticket's reservation; a text tells why there is one that cannot count. */
async function findDeposit(ticketId: string): Promise<ReservationDeposit | string | null> {
  const reservation = await findTodayReservationForOrder(ticketId);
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

/** Looks for the deposit of a loaded ticket's reservation when the dialog opens. */
export async function lookUpDeposit(): Promise<void> {
  const cart = useCartStore.getState();
  if (!cartHolds(cart, 'ticket')) return;
  const { loadedTicketId, loadedReservationId } = cart;
  const { getOrderDeposit, setOrderDeposit } = useReservationsStore.getState();
  const remembered = getOrderDeposit(loadedTicketId);
  if (remembered) offerDeposit(remembered);
  if (remembered || !loadedReservationId) return;

  const isSameOpening = awaitSameOpening();
  const found = await findDeposit(loadedTicketId).catch(() => text('reservations_deposit_lookup_failed'));
  if (!found || !isSameOpening()) return;
  if (typeof found === 'string') {
    usePaymentStore.setState({ depositNotice: found });
    return;
  }
  setOrderDeposit(loadedTicketId, found);
  offerDeposit(found);
}
