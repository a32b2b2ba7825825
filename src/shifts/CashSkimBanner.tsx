/** Asks to take money out of a full drawer. Nobody counts the drawer yet. */
export const CashSkimBanner = () => null;
