/** Looks for new reservations and names them. Never fails. Reservations are not read yet. */
export const refreshReservationsNew = async (_options?: { announce?: boolean }): Promise<void> => {};

export const startReservationsNewPolling = (): void => {};
export const stopReservationsNewPolling = (): void => {};
