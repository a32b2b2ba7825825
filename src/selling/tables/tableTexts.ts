import type { Translate } from '../../i18n/languageStore.ts';
import { formatPrintTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { servedByOf, tableStateOf, tableStateWord } from '../../tables/look/tableState.ts';
import type { TableRecord } from '../../tables/tableRecord.ts';

/** Who serves the table, since when it is taken, or for when it is reserved; else what it is. */
export function tableDetail(table: TableRecord, t: Translate): string {
  const { status, openedAt, reservationTime } = table;
  const served = servedByOf(table, t);
  if (served) return served.name;
  if (status === 'occupied' && openedAt) return `${t('cc_since')} ${formatPrintTime(new Date(openedAt), PAPER_LOCALE)}`;
  return (status === 'reserved' && reservationTime) || tableStateWord(tableStateOf(table), t);
}
