/*
 * Reads the list of unbooked cash from storage and, if it holds entries, shows one alert with
 * their number, sum and details. It changes nothing in storage, so a later call names the same
 * entries again.
 */
import { amountOf, formatChf } from '../../cart/money.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';

/**
 * The fields are unknown because they come from stored JSON whose shape is not checked.
 */
interface UnbookedCash {
  seqNo?: unknown;
  amountCents?: unknown;
  cashInCents?: unknown;
}

/**
 * The second amount counts only when the first is null or missing; a 0 in the first stands.
 */
const takenCents = ({ amountCents, cashInCents }: UnbookedCash): number => amountOf(amountCents ?? cashInCents);

function readUnbooked(stored: string | null): UnbookedCash[] {
  const list: unknown = JSON.parse(stored ?? '[]');
  return Array.isArray(list) ? list.filter((entry) => typeof entry === 'object' && entry !== null) : [];
}

/** Names the cash that the recycler took in and that no sale was booked for. */
export async function warnOfUnbookedCash(): Promise<void> {
  // Text that is not JSON throws inside readUnbooked, and the catch turns this, like a failed
  // read, into an empty list.
  const unbooked = await storage
    .get('cashrecycler_unbooked')
    .then(readUnbooked)
    .catch(() => []);
  if (!unbooked.length) return;
  const sumCents = unbooked.reduce((sum, entry) => sum + takenCents(entry), 0);
  const { t } = useLanguageStore.getState();
  showAlert(
    t('cashrecycler_unbooked_boot_title'),
    [
      t('cashrecycler_unbooked_boot_msg'),
      '',
      `${unbooked.length}× — ${formatChf(sumCents)}`,
      ...unbooked.map((entry) => `• seqNo ${entry.seqNo}: ${formatChf(takenCents(entry))}`),
    ].join('\n'),
  );
}
