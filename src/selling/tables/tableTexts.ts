import type { Translate } from '../../i18n/languageStore.ts';
import { formatPrintTime } from '../../i18n/printLocale.ts';
import { canServe, isServedByMe, servedByLabel } from '../../session/serveRules.ts';
import type { TableRecord } from '../../tables/tableRecord.ts';

export type TableState = 'free' | 'occupied' | 'reserved' | 'reservedSoon';

export function tableStateOf({ status, reservationWithin2h }: TableRecord): TableState {
  if (status === 'free') return 'free';
  if (status === 'occupied') return 'occupied';
  return status === 'reserved' && reservationWithin2h ? 'reservedSoon' : 'reserved';
}

/** Who serves the table, since when it is taken, or for when it is reserved. */
export function tableDetail(table: TableRecord, t: Translate): string | undefined {
  const { orderId, status, openedAt, reservationTime } = table;
  if (orderId) {
    if (isServedByMe(table)) return t('table_mine_badge');
    const name = servedByLabel(table) || (canServe(table) ? '' : t('table_bound_unknown_staff'));
    if (name) return name;
  }
  if (status === 'occupied' && openedAt) return `seit ${formatPrintTime(new Date(openedAt), 'de-CH')}`;
  return (status === 'reserved' && reservationTime) || undefined;
}
