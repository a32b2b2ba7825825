export const PIN_LENGTH = 4;

/** What counts of a typed PIN. */
export const pinDigits = (text: string): string => text.replace(/\D/g, '').slice(0, PIN_LENGTH);
