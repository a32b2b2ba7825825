/* What the stories use of the register, and with it all that this stands on. */
export { useCartStore } from '../src/cart/cartStore.ts';
export { offerInterruptedLegs, openLegsOfEarlierRun } from '../src/cart/collected/interruptedLegs.ts';
export { forgetBookedCash } from '../src/cart/collected/unbookedCash.ts';
export { noteReplayedTicketSave } from '../src/cart/loaded/loadedTicketBase.ts';
export { isCartBeingBooked } from '../src/cart/store/bookingHold.ts';
