import type { Translate } from '../../i18n/languageStore.ts';
import { type OrderRecord, orderDisplayNumber } from './orderRecord.ts';

/** "Tisch 7", or "P07" for the pager that a guest has taken along: no table has that number. Nothing for "-". */
export function tableText(tableNumber: string | number | null | undefined, t: Translate): string {
  const number = String(tableNumber ?? '');
  if (!number || number === '-') return '';
  return /^P\d+$/.test(number) ? number : `${t('table')} ${number}`;
}

/** How staff find a ticket of which they are told: by its number and its table. */
export const ticketText = (ticket: OrderRecord, t: Translate): string =>
  [orderDisplayNumber(ticket), tableText(ticket.tableNumber, t)].filter(Boolean).join(' · ');
