import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { type AlertButton, showToast } from '../platform/notices.ts';
import { printFailureText } from './printText.ts';

/** What a printer says that did not get done in time, or what its silence says. */
export const NO_ANSWER = 'EX_TIMEOUT';

const TEXT_KEYS = new Map([
  [NO_ANSWER, 'printer_trouble_silent'],
  ['EPTR_REC_EMPTY', 'printer_trouble_paper'],
  ['EPTR_COVER_OPEN', 'printer_trouble_cover'],
]);

const UNREACHABLE = 'printer_err_unreachable';

/** Somebody has to see to the printer first: it says what is wrong with it, or it has the job and says nothing. */
export class PrinterTrouble extends Error {
  readonly textKey: string;
  /** The job may be out, or come out yet. */
  readonly mayHavePrinted: boolean;
  constructor(code: string) {
    const textKey = TEXT_KEYS.get(code) ?? 'printer_trouble_other';
    super(printFailureText(textKey));
    this.textKey = textKey;
    this.mayHavePrinted = code === NO_ANSWER;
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

/** What a toast about a printer or its drawer is about: the newest news counts, and none once it prints. */
export const PRINTER_FAILURE = 'printer failure';

/** Tells staff that a paper did not come out, and what to do about it: the same wherever it was asked for. */
export const tellPrintFailure = (error: unknown): void =>
  showToast(troubleDetails(error, 'print_failed'), { error: true, subject: PRINTER_FAILURE });

/** What printers say that keeps them from printing, by the names that staff know. */
const troubles = new Map<string, PrinterTrouble>();

/** Remembers what a printer says to a job. */
export async function heedPrinter(name: string, print: () => Promise<void>): Promise<void> {
  troubles.delete(name);
  try {
    await print();
  } catch (error) {
    if (error instanceof PrinterTrouble) troubles.set(name, error);
    throw error;
  }
}

/** For a message about several printers: below it, what each of them says. */
export const withTroubles = (message: string, printers: readonly string[]): string =>
  [
    message,
    ...printers.flatMap((name) => {
      const trouble = troubles.get(name);
      return trouble ? `${name}: ${troubleText(trouble, 'print_failed')}` : [];
    }),
  ].join('\n\n');

/** What an alert says of a receipt that did not come out at these printers, with a key to print it after all. */
export function receiptFailure(
  printers: readonly string[],
  printAgain: () => void,
): [title: string, text: string, buttons: AlertButton[]] {
  const { t } = useLanguageStore.getState();
  const text = withTroubles(t('print_failed_at', { names: printers.join(', ') }), printers);
  return [
    t('print_failed'),
    text,
    [
      { label: 'OK', kind: 'cancel' },
      { label: t('print_retry'), onPress: printAgain },
    ],
  ];
}
