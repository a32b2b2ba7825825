import type { Translate } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { fieldsOf, textOf } from '../platform/outsideData.ts';
import { ApiFailure, errorCodeOf } from '../service/apiFailure.ts';
import { useAuthStore } from './authStore.ts';
import { isOwner, type SignedInUser } from './signedInUser.ts';

/** Who serves a table or ticket, as the service tells it. */
export interface ServedRecord {
  /** Absent where the shop binds no tables: everybody serves them. */
  canServe?: boolean | null;
  servedById?: string | null;
  servedByName?: string | null;
  servedByMe?: boolean | null;
  tableNumber?: string | null;
  /** The table's, on a record of a table. */
  number?: string | null;
}

export interface ServeState extends ServedRecord {
  canServe: boolean;
}

export const canServe = (record: ServedRecord | null | undefined): boolean => record?.canServe !== false;

export const isServedByMe = (record: ServedRecord | null | undefined): boolean => record?.servedByMe === true;

export const servedByLabel = (record: ServedRecord | null | undefined): string =>
  typeof record?.servedByName === 'string' ? record.servedByName.trim() : '';

/** Whether the rights that the register knows would let somebody serve any table. */
const holdsForeignTables = (user: SignedInUser | null): boolean =>
  !!user && user.permissions?.['pos.foreign_tables'] !== false;

/** Says who serves the table or ticket, and how it can change hands. */
export function alertServedByOther(t: Translate, record: ServedRecord, { cartKept = false } = {}): void {
  const name = servedByLabel(record) || t('table_bound_unknown_staff');
  const table = String(record.tableNumber ?? record.number ?? '').trim();
  const { user } = useAuthStore.getState();
  const paragraphs = [
    t('table_bound_hint'),
    cartKept && t('table_bound_cart_kept'),
    !isOwner(user) && holdsForeignTables(user) && t('table_bound_rights_changed'),
  ];
  showAlert(
    table ? t('table_bound_title_table', { table, name }) : t('table_bound_title_ticket', { name }),
    paragraphs.filter(Boolean).join('\n\n'),
  );
}

/** False, and said, when somebody else serves the table or ticket. */
export function ensureCanServe(t: Translate, record: ServedRecord | null | undefined): boolean {
  if (!record || canServe(record)) return true;
  alertServedByOther(t, record);
  return false;
}

export const TABLE_SERVED_BY_OTHER = 'table_served_by_other';

export const isTableServedByOtherError = (error: unknown): boolean => errorCodeOf(error) === TABLE_SERVED_BY_OTHER;

/** True, and said, when the service refused a request because somebody else serves the table. */
export function handleTableAccessError(
  t: Translate,
  error: unknown,
  table?: ServedRecord | null,
  context?: { cartKept?: boolean },
): boolean {
  if (!isTableServedByOtherError(error)) return false;
  const answer = fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined);
  const numbers = [answer.tableNumber, answer.number, table?.tableNumber, table?.number];
  const record = {
    servedByName: textOf(answer.servedByName) || servedByLabel(table),
    tableNumber: numbers.map(textOf).find(Boolean) ?? null,
  };
  alertServedByOther(t, record, context);
  return true;
}

/** Notes from records of the service whether the shop binds tables at all. Nothing asks for it yet. */
export function noteServeSupport(_records: unknown): void {}

/** The ticket or order when somebody else serves it; null else. The record alone answers yet. */
export const findServeBlock = async <Record extends ServedRecord>(
  record: Record | null | undefined,
): Promise<Record | null> => (record && !canServe(record) ? record : null);

/** The ticket in the cart when somebody else serves it; null else. Nobody is asked yet. */
export const findLoadedTicketServeBlock = async (): Promise<ServeState | null> => null;
