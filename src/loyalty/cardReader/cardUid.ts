/** The number of a card as the service knows it: its hexadecimal digits in capitals. */
export const normalizeCardUid = (text: string | null | undefined): string =>
  (text ?? '').replace(/[^0-9a-f]/gi, '').toUpperCase();

/** The shortest number that a card has. */
export const SHORTEST_UID = 8;
