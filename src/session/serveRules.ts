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

export const canServe = (record: ServedRecord | null | undefined): boolean => record?.canServe !== false;

export const isServedByMe = (record: ServedRecord | null | undefined): boolean => record?.servedByMe === true;

export const servedByLabel = (record: ServedRecord | null | undefined): string =>
  typeof record?.servedByName === 'string' ? record.servedByName.trim() : '';

/** Somebody in particular serves it, and it is not whoever is signed in. */
export const isServedByOther = (record: ServedRecord | null | undefined): boolean =>
  !!record && !isServedByMe(record) && !!(servedByLabel(record) || record.servedById);

/** Whether the rights that the register knows let somebody serve any table. */
export const canServeForeignTables = (user: SignedInUser | null): boolean =>
  !!user && (isOwner(user) || user.permissions?.['pos.foreign_tables'] !== false);

/** Who serves the table or ticket, and how it can change hands. */
export function servedByOtherTexts(
  t: Translate,
  record: ServedRecord,
  { cartKept = false } = {},
): { title: string; message: string } {
  const name = servedByLabel(record) || t('table_bound_unknown_staff');
  const table = textOf(record.tableNumber ?? record.number);
  const { user } = useAuthStore.getState();
  const paragraphs = [
    t('table_bound_hint'),
    cartKept && t('table_bound_cart_kept'),
    !isOwner(user) && canServeForeignTables(user) && t('table_bound_rights_changed'),
  ];
  return {
    title: table ? t('table_bound_title_table', { table, name }) : t('table_bound_title_ticket', { name }),
    message: paragraphs.filter(Boolean).join('\n\n'),
  };
}

export function alertServedByOther(t: Translate, record: ServedRecord, context?: { cartKept?: boolean }): void {
  const { title, message } = servedByOtherTexts(t, record, context);
  showAlert(title, message);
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
