const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** The calendar day on this device's clock, as the service writes it: "2026-03-07". */
export const localDay = (date: Date): string =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
