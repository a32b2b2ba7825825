import { useCartStore } from '../../cart/cartStore.ts';
import { openLegsOfEarlierRun } from '../../cart/collected/interruptedLegs.ts';
import { readUnbookedRecords, recyclerNumbersOf, type UnbookedCash } from '../../cart/collected/unbookedCash.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import { settleUncertainCash } from '../../payment/recycler/uncertainCash.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { surely } from '../../platform/surely.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';

const keptCents = ({ amountCents, cashInCents, cashOutCents, uncertain }: Partial<UnbookedCash>): number =>
  uncertain ? Math.max(0, amountOf(cashInCents) - amountOf(cashOutCents)) : amountOf(amountCents ?? cashInCents);

/** Cash that a sale will be booked with: collected money, open or in the cart, and bookings on their way. */
async function cashOnItsWay(): Promise<string[]> {
  const earlier = await openLegsOfEarlierRun();
  const { queue, failed, load } = useOfflineQueueStore.getState();
  await load();
  return [
    ...earlier.map(({ legs }) => legs),
    useCartStore.getState().paidSplitLegs,
    ...[...queue, ...failed].map(({ data }) => fieldsOf(data).payments),
  ].flatMap(recyclerNumbersOf);
}

/** What was told since the start: a warning that comes again and again is read by nobody. */
const told = new Set<string>();

async function tellUnbookedCash(): Promise<void> {
  await settleUncertainCash();
  const onItsWay = await cashOnItsWay();
  const unbooked = (await surely(readUnbookedRecords)).filter(({ seqNo }) => !onItsWay.includes(String(seqNo)));
  // A payment at the machine has begun meanwhile: its record is no news.
  if (!unbooked.some(({ seqNo }) => !told.has(String(seqNo))) || isCardPaymentActive()) return;
  for (const { seqNo } of unbooked) told.add(String(seqNo));
  const sumCents = unbooked.reduce((sum, entry) => sum + keptCents(entry), 0);
  const { t } = useLanguageStore.getState();
  showAlert(
    t('cashrecycler_unbooked_boot_title'),
    [
      t('cashrecycler_unbooked_boot_msg'),
      '',
      `${unbooked.length}× — ${formatChf(sumCents)}`,
      ...unbooked.map((entry) => `• seqNo ${entry.seqNo}: ${formatChf(keptCents(entry))}`),
    ].join('\n'),
  );
}

let running: Promise<void> | undefined;

/** Names the cash that the recycler took in and that no sale was booked for. */
export async function warnOfUnbookedCash(): Promise<void> {
  if (isCardPaymentActive()) return;
  running ??= tellUnbookedCash().finally(() => {
    running = undefined;
  });
  await running;
}
