import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { CashRecyclerClient } from '../../terminals/recycler/cashRecyclerClient.ts';
import type { CashRecyclerConfig } from '../../terminals/recycler/recyclerConfig.ts';

/** Tries the machine with what is typed, saved or not, and tells how it went. */
export async function testCashRecycler(typed: CashRecyclerConfig): Promise<void> {
  const { t } = useLanguageStore.getState();
  const machine = new CashRecyclerClient(typed);
  const isReached = await machine.ping().catch(() => false);
  if (!isReached) return showAlert(t('cashrecycler_test_failed'));
  showAlert(t('cashrecycler_test_ok'), (await machine.isIdle()) ? undefined : t('cashrecycler_not_ready'));
}
