import { findServeBlockOf, type ServeState } from '../../session/serveCheck.ts';
import { useCartStore } from '../cartStore.ts';
import { orderInCart } from '../store/cartState.ts';

/** The ticket in the cart, or the one that its part was split from, when somebody else serves it; null else. */
export function findLoadedTicketServeBlock(): Promise<ServeState | null> {
  const cart = useCartStore.getState();
  return findServeBlockOf(orderInCart(cart), cart.tableNumber);
}
