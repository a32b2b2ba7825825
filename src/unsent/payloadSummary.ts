import type { Translate } from '../i18n/languageStore.ts';
import { formatChf } from '../money.ts';

/** A few words on what a waiting write is about. Tips are not part of the amount. */
export function summarizePayload(body: unknown, t: Translate): string {
  if (!body) return '—';
  try {
    const { items, payments, tableNumber, reason } = body as Record<string, unknown>;
    const parts = [
      Array.isArray(items) && `${items.length} ${t('offline_queue_items_label', { count: items.length })}`,
      Array.isArray(payments) &&
        formatChf(payments.reduce((total, payment) => total + (Number(payment.amountCents) || 0), 0)),
      tableNumber && `${t('offline_queue_table_label')} ${tableNumber}`,
      reason,
    ].filter(Boolean);
    return parts.join(' · ') || '—';
  } catch {
    return '—';
  }
}
