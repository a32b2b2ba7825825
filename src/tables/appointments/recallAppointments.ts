import {
  appointmentRefsOfCart,
  parkedAppointmentRefs,
  rememberParkedAppointments,
} from '../../cart/appointmentLinks.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { orderInCart } from '../../cart/store/cartState.ts';
import { dayFromToday } from '../../service/serviceClock.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { fetchAppointments } from './appointmentService.ts';

const LIST_TIMEOUT_MS = 5000;

/**
 * The lines of a ticket that was parked at another register name the appointments that it pays, and no more. The day's list
 * tells which they are, so that its payment settles them and nobody is asked for the money again. Never fails.
 */
export async function recallAppointments(): Promise<void> {
  const cart = useCartStore.getState();
  const id = orderInCart(cart);
  if (!id || useFeaturesStore.getState().features.businessMode !== 'service') return;
  const listed = await fetchAppointments(dayFromToday(), LIST_TIMEOUT_MS).catch(() => []);
  const open = listed.flatMap(({ id: appointmentId, appointmentNumber, orderId }) =>
    appointmentNumber && !orderId ? { id: appointmentId, number: appointmentNumber } : [],
  );
  const refs = appointmentRefsOfCart(cart.items, [...parkedAppointmentRefs(id), ...open]);
  if (refs.length) rememberParkedAppointments({ id }, refs);
}
