import { useLanguageStore } from './languageStore.ts';
import { PAPER_LOCALE, printLocale } from './printLocale.ts';

/** "Sa., 02.01.", with the weekday in the language of the screen. The numbers are Swiss in every language. */
export function shortDay(date: Date): string {
  const { language } = useLanguageStore.getState();
  const weekday = date.toLocaleDateString(printLocale(language), { weekday: 'short' }).replace('.', '');
  const numbers = date.toLocaleDateString(PAPER_LOCALE, { day: '2-digit', month: '2-digit' });
  return `${weekday}., ${numbers}`;
}
