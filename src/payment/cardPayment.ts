/** Charges the guest's card on a connected terminal. None can be connected yet, so there is nothing to start. */
export async function onPressKarte(): Promise<void> {}
