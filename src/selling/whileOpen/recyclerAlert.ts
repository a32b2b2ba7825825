import { readUnbookedRecords, type UnbookedCash } from '../../cart/collected/unbookedCash.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { surely } from '../../platform/surely.ts';

const takenCents = ({ amountCents, cashInCents }: Partial<UnbookedCash>): number =>
  amountOf(amountCents ?? cashInCents);

/** Names the cash that the recycler took in and that no sale was booked for. */
export async function warnOfUnbookedCash(): Promise<void> {
  const unbooked = await surely(readUnbookedRecords);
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
