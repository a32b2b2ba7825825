import type { TerminalProvider } from './cardProviders.ts';

/** The card data of an approved charge, as every terminal driver gives it. */
export interface CardDetails {
  /** The terminal's or provider's reference of the transaction; reversals and refunds address the charge by it. */
  terminalRef: string;
  approvalCode: string | null;
  /** In lower case. */
  cardBrand: string | null;
  cardLast4: string | null;
  /** ISO time. */
  capturedAt: string;
  terminalProvider: TerminalProvider;
  /** Worldline only. */
  cardholderName?: string | null;
  /** From here on: Nexi only. */
  cardCircuit?: string | null;
  stan?: string | null;
  terminalId?: string | null;
  /** What the terminal charged, a tip typed there included. */
  finalTotalCents?: number;
  requestedTotalCents?: number;
  terminalTipExtraCents?: number;
  merchantReceipt?: string[];
  cardholderReceipt?: string[];
}
