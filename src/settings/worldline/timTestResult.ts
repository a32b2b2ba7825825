import { isRecord } from '../../platform/outsideData.ts';

const SHOWN = [
  'approved',
  'committed',
  'amountMinorUnits',
  'currency',
  'tipMinorUnits',
  'dccApplied',
  'sixTrxRefNum',
  'authCode',
  'cardId',
  'brandName',
  'tenderName',
  'aid',
  'accountNumber',
  'cardholderName',
  'connected',
  'alreadyConnected',
  'loggedIn',
  'loggedOut',
  'deactivated',
  'balanced',
  'busy',
  'tipAllowed',
  'dcc',
];

/** What a step on the terminal answered, as one entry of the log. */
export function formatTimResult(result: unknown): string {
  if (result === null || result === undefined) return 'OK';
  if (!isRecord(result)) return String(result);
  const known = SHOWN.filter((name) => result[name] !== undefined && result[name] !== null);
  const text = known.length ? known.map((name) => `${name}=${result[name]}`).join(', ') : JSON.stringify(result);
  const receipt = (title: string, lines: unknown) => (lines ? `\n--- ${title} ---\n${lines}` : '');
  return text + receipt('Händlerbeleg', result.merchantReceipt) + receipt('Kundenbeleg', result.cardholderReceipt);
}
