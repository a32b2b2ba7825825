import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { extractScannedCode, normalizeScannedEan } from '../../shop/products/scannedCodes.ts';

/** What a typed or scanned text may stand for on a ticket, in lower case: scanners add letters and read "-" as "/". */
export function buildScanCandidates(text: string): string[] {
  const whole = text.trim();
  const candidates = [whole, ...whole.split(/\s+/)].flatMap((piece) => {
    const dashed = piece.replaceAll('/', '-');
    const numbered = /^[a-z]{1,4}-?\d[\da-z-]*$/i.test(dashed);
    return [piece, dashed, extractScannedCode(piece), normalizeScannedEan(piece), numbered ? dashed.slice(1) : ''];
  });
  return [...new Set(candidates.map((candidate) => candidate.toLowerCase()).filter(Boolean))];
}

const contains = (texts: (string | null | undefined)[], candidates: readonly string[]): boolean =>
  texts.some((text) => text && candidates.some((candidate) => text.toLowerCase().includes(candidate)));

/** The tickets that a search leaves in sight. */
export function searchTickets(tickets: readonly OrderRecord[], text: string): readonly OrderRecord[] {
  const candidates = buildScanCandidates(text);
  if (!candidates.length) return tickets;
  return tickets.filter(({ ticketNumber, orderNumber, customerName }) =>
    contains([ticketNumber, orderNumber, customerName], candidates),
  );
}

/** Whether somebody looks for a number that none of these tickets has: it may be under another tab. */
export function looksForAnotherTicket(tickets: readonly OrderRecord[], text: string): boolean {
  const isNumber = text.includes('/') || /^[a-z]{0,4}-?\d{2}/i.test(text.trim());
  const candidates = buildScanCandidates(text);
  return (
    isNumber && !tickets.some(({ ticketNumber, orderNumber }) => contains([ticketNumber, orderNumber], candidates))
  );
}
