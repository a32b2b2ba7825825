/** Tells of orders that their customers cancelled. None are recognised yet. */
export const CustomerCancelPopup = () => null;
