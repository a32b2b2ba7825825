import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { printFailureText } from './printText.ts';

const TEXT_KEYS = new Map([
  ['EPTR_REC_EMPTY', 'printer_trouble_paper'],
  ['EPTR_COVER_OPEN', 'printer_trouble_cover'],
]);

const UNREACHABLE = 'printer_err_unreachable';

/** The printer itself says what is wrong with it. Until somebody has seen to that, no way to it prints. */
export class PrinterTrouble extends Error {
  readonly textKey: string;
  constructor(code: string) {
    const textKey = TEXT_KEYS.get(code) ?? 'printer_trouble_other';
    super(printFailureText(textKey));
    this.textKey = textKey;
  }
}

/** For whoever pressed the key: what to do at the printer, else the text of this key. */
export const troubleText = (error: unknown, otherwise: string): string =>
  useLanguageStore.getState().t(error instanceof PrinterTrouble ? error.textKey : otherwise);

/**
 * The same with what the printer's connection tells; the text of this key where it tells nothing. A printer that is off
 * needs no list of what came of each way to it.
 */
export function troubleDetails(error: unknown, otherwise: string): string {
  if (error instanceof PrinterTrouble) return troubleText(error, otherwise);
  const message = messageOf(error);
  const isUnreachable = message.includes(printFailureText(UNREACHABLE));
  return isUnreachable || !message ? useLanguageStore.getState().t(isUnreachable ? UNREACHABLE : otherwise) : message;
}
