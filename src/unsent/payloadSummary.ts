import type { Translate } from '../i18n/languageStore.ts';
import { formatChf } from '../money.ts';

const LONGEST_TEXT = 80;

/** A few words on what a waiting write is about. Tips are not part of the amount. */
export function summarizePayload(body: unknown, t: Translate): string {
  if (!body) return '—';
  try {
    const { items, payments, tableNumber } = body as Record<string, unknown>;
    const parts = [
      Array.isArray(items) && `${items.length} ${t('offline_queue_items_label')}`,
      Array.isArray(payments) &&
        formatChf(payments.reduce((total, payment) => total + (Number(payment.amountCents) || 0), 0)),
      tableNumber && `${t('offline_queue_table_label')} ${tableNumber}`,
    ].filter(Boolean);
    return parts.join(' · ') || JSON.stringify(body).slice(0, LONGEST_TEXT);
  } catch {
    return '—';
  }
}
