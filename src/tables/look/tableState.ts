import { clockTime } from '../../i18n/clockTime.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { canServe, isServedByMe, servedByLabel } from '../../session/serveRules.ts';
import type { TableRecord } from '../tableRecord.ts';

/** How a table looks on every screen. "other" is a status that this register does not know. */
export type TableState = 'free' | 'occupied' | 'reserved' | 'reservedSoon' | 'other';

/** "19:10" while the guests of a free table have paid and still sit there; null else. */
export function heldUntilOf({ status, heldUntil }: TableRecord): string | null {
  const until = Date.parse(heldUntil ?? '');
  return status === 'free' && until > serviceNow() ? clockTime(until) : null;
}

/** The guests who had reserved it are here. */
export const isSeated = ({ status, reservation }: TableRecord): boolean =>
  status === 'reserved' && reservation?.status === 'SEATED';

/** Whoever sits down there has to leave again soon. */
const isUrgent = (table: TableRecord): boolean =>
  table.status === 'reserved' && !!table.reservationWithin2h && !isSeated(table);

export function tableStateOf(table: TableRecord): TableState {
  if (isUrgent(table)) return 'reservedSoon';
  if (isSeated(table) || heldUntilOf(table)) return 'occupied';
  const states: readonly TableState[] = ['free', 'occupied', 'reserved'];
  return states.find((state) => state === table.status) ?? 'other';
}

/** The words of the legend. */
export const TABLE_STATE_KEYS = {
  free: 'table_free',
  occupied: 'table_occupied',
  reserved: 'table_reserved',
  reservedSoon: 'tables_legend_2h',
} as const satisfies Partial<Record<TableState, string>>;

/** One word for a table where its colour alone would have to speak. */
export function tableStateWord(state: TableState, t: Translate): string {
  if (state === 'other') return '';
  return t(TABLE_STATE_KEYS[state === 'reservedSoon' ? 'reserved' : state]);
}

/** Who serves the table's ticket; null where there is none, or nobody in particular serves it. */
export function servedByOf(
  table: TableRecord,
  t: Translate,
): { name: string; isMine: boolean; isLocked: boolean } | null {
  if (!table.orderId) return null;
  if (isServedByMe(table)) return { name: t('table_mine_badge'), isMine: true, isLocked: false };
  const isLocked = !canServe(table);
  const name = servedByLabel(table) || (isLocked ? t('table_bound_unknown_staff') : '');
  return name ? { name, isMine: false, isLocked } : null;
}
