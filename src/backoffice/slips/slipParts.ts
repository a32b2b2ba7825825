import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import type { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { validTime } from '../../printing/receiptRules.ts';
import { serviceNow } from '../../service/serviceClock.ts';

/** Whose slip it is, what kind, and its number, in the middle of the paper. */
export function writeSlipHead(paper: PrintoutBuilder, businessName: string, title: string, number: string): void {
  paper.align('center');
  if (businessName) paper.boldLine(businessName);
  paper.boldLine(title).feed().headline(number);
}

/** An amount with its label; none when there is nothing to tell. */
export function writeAmount(paper: PrintoutBuilder, label: string, cents: number | null | undefined): void {
  if (cents && cents > 0) paper.columns(`${label}:`, formatChf(cents));
}

/** When something was taken in; at the moment of printing when nobody knows. */
export const slipTime = (createdAt: string | null | undefined): string =>
  formatDateAndTime(validTime(createdAt) ?? new Date(serviceNow()), PAPER_LOCALE);
