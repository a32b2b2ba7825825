import { appendEJournal } from './nexiLog.ts';
import { attributes, DECLARATION, OPI_NAMESPACE } from './opiRequests.ts';
import { attributeOf, elementTexts } from './opiText.ts';

/*
 * While it works, and for a moment after it, the terminal asks the register to print, to show and to keep things. What it
 * hands over belongs to the exchange that runs, or to the one that ended last.
 */

export interface ExchangeHooks {
  /** Gets what the terminal wants the cashier to read. */
  onDisplay?: ((lines: string[]) => void) | undefined;
}

/** What the terminal handed over during one exchange. */
export interface ExchangeCollector {
  requestId: string;
  hooks: ExchangeHooks;
  merchantReceipt: string[];
  cardholderReceipt: string[];
  journalXml: string[];
  displayLines: string[];
  /** The terminal is at work: a running exchange waits on. */
  touch: () => void;
}

const collectors: { running?: ExchangeCollector | undefined; last?: ExchangeCollector | undefined } = {};

export function beginCollecting(requestId: string, hooks: ExchangeHooks, touch: () => void): ExchangeCollector {
  const lists = { merchantReceipt: [], cardholderReceipt: [], journalXml: [], displayLines: [] };
  collectors.running = { requestId, hooks, touch, ...lists };
  return collectors.running;
}

export function endCollecting(): void {
  collectors.last = collectors.running;
  collectors.running = undefined;
}

/** Blanks in place of control characters: these lines go to printers, which would obey them. */
const plainLines = (message: string): string[] =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
  elementTexts(message, 'TextLine').map((line) => line.replace(/[\u0000-\u001f\u007f-\u009f]/g, ' '));

/** Takes what a device request of the terminal hands over. */
export function handleDeviceRequest(message: string): void {
  const collector = collectors.running ?? collectors.last;
  if (!collector) return;
  collector.touch();
  const lines = plainLines(message);
  switch (attributeOf(message, 'OutDeviceTarget')) {
    case 'Printer':
      collector.cardholderReceipt.push(...lines);
      break;
    case 'JournalPrinter':
      collector.merchantReceipt.push(...lines);
      break;
    case 'E-Journal':
    case 'EJournal':
      collector.journalXml.push(message);
      appendEJournal(message);
      break;
    case 'CashierDisplay':
    case 'CustomerDisplay':
      collector.displayLines.push(...lines);
      try {
        collector.hooks.onDisplay?.(lines);
      } catch (error) {
        console.warn('[Nexi] Anzeige fehlgeschlagen:', error);
      }
  }
}

/** Reports every output as done, and never supplies input. */
export function buildDeviceResponse(message: string, fallbackWorkstationId: string): string {
  const output = attributeOf(message, 'OutDeviceTarget');
  const input = attributeOf(message, 'InDeviceTarget');
  const head = attributes({
    WorkstationID: attributeOf(message, 'WorkstationID') || fallbackWorkstationId,
    RequestID: attributeOf(message, 'RequestID') ?? '',
    RequestType: attributeOf(message, 'RequestType') || 'Output',
    OverallResult: input && !output ? 'Failure' : 'Success',
    xmlns: OPI_NAMESPACE,
  });
  const done = output ? `<Output${attributes({ OutDeviceTarget: output, OutResult: 'Success' })}/>` : '';
  const refused = input ? `<Input${attributes({ InDeviceTarget: input, InResult: 'Failure' })}/>` : '';
  return `${DECLARATION}<DeviceResponse${head}>${done}${refused}</DeviceResponse>`;
}
