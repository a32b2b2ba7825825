import { useLanguageStore } from '../i18n/languageStore.ts';
import type { TextParameters } from '../i18n/texts.ts';
import { toPrintable } from './reportLines.ts';

/** A label in the print language, as every receipt printer can print it. */
export const printText = (key: string, parameters?: TextParameters): string =>
  toPrintable(useLanguageStore.getState().tPrint(key, parameters));

/** Why a job failed: shown on the screen, in the language of the receipts. */
export const printFailureText = (key: string, parameters?: TextParameters): string =>
  useLanguageStore.getState().tPrint(key, parameters);
