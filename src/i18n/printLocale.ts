const LOCALES = new Map([
  ['de', 'de-CH'],
  ['fr', 'fr-CH'],
  ['it', 'it-CH'],
  ['en', 'en-GB'],
  ['tr', 'tr-TR'],
]);

/** The locale in which a language's printouts write dates and times. */
export const printLocale = (language?: string | null): string => LOCALES.get(language || 'de') ?? 'de-CH';

/** Receipts, slips and bons show Swiss dates and times in every language. */
export const PAPER_LOCALE = 'de-CH';

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** What stands in place of a time that nobody could read. */
const NO_DATE = '—';
const isDate = (date: Date): boolean => !Number.isNaN(date.getTime());

/** The platform's text for the locale; one without any digit, or a locale it does not know, gives the fallback. */
function format(date: Date, locale: string, options: Intl.DateTimeFormatOptions, fallback: string): string {
  if (!isDate(date)) return NO_DATE;
  try {
    const text = date.toLocaleString(locale, options);
    return /\d/.test(text) ? text : fallback;
  } catch {
    return fallback;
  }
}

export const formatPrintDate = (date: Date, locale: string): string =>
  format(
    date,
    locale,
    { day: '2-digit', month: '2-digit', year: 'numeric' },
    `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`,
  );

export const formatPrintTime = (date: Date, locale: string): string =>
  format(
    date,
    locale,
    { hour: '2-digit', minute: '2-digit' },
    `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`,
  );

const formatBoth = (date: Date, locale: string, between: string): string =>
  isDate(date) ? formatPrintDate(date, locale) + between + formatPrintTime(date, locale) : NO_DATE;

export const formatPrintDateTime = (date: Date, locale: string): string => formatBoth(date, locale, ', ');

/** For the screen, where the two stand in a sentence. */
export const formatDateAndTime = (date: Date, locale: string): string => formatBoth(date, locale, ' ');

/** A calendar day of the service ("2026-03-01…") as it stands there, whatever the time zone. */
export function formatPrintDay(day: string | null | undefined, locale: string): string {
  const [, year, month, date] = /^(\d{4})-(\d{2})-(\d{2})/.exec(day ?? '') ?? [];
  if (!date) return day ?? '';
  return formatPrintDate(new Date(Number(year), Number(month) - 1, Number(date), 12), locale);
}

/** A rate in percent with at most two decimals: "8.1", "15". */
export const formatRate = (rate: number): string => String(Number(rate.toFixed(2)));
