import {
  forgetUnbookedRecords,
  readUnbookedRecords,
  type UnbookedCash,
  updateUnbookedRecord,
} from '../../cart/collected/unbookedCash.ts';
import { amountOf } from '../../money.ts';
import { surely } from '../../platform/surely.ts';
import { CashRecyclerClient } from '../../terminals/recycler/cashRecyclerClient.ts';
import { endTransaction } from '../../terminals/recycler/endTransaction.ts';
import {
  type CashRecyclerConfig,
  isUsableRecycler,
  resolveCashRecyclerConfig,
} from '../../terminals/recycler/recyclerConfig.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { cashOutcomeOf } from './cashOutcome.ts';

type Uncertain = Partial<UnbookedCash> & Pick<UnbookedCash, 'seqNo'>;

const isUncertain = (record: Partial<UnbookedCash>): record is Uncertain => !!record.uncertain && !!record.seqNo;

/** Another machine knows nothing of it. */
const isFrom =
  ({ host, device }: CashRecyclerConfig) =>
  (record: Uncertain): boolean =>
    record.host === host.trim() && (record.device ?? '') === device.trim();

/** Asks the machine how a payment ended that nobody waits for any more, and ends it if it still runs. */
async function settle(config: CashRecyclerConfig, record: Uncertain): Promise<void> {
  const { seqNo } = record;
  const reported = { cashInCents: amountOf(record.cashInCents), cashOutCents: amountOf(record.cashOutCents) };
  const startedAt = Date.parse(record.ts ?? '') || 0;
  const ending = await endTransaction(new CashRecyclerClient(config), seqNo, startedAt, () => !isCardPaymentActive());
  const { kind, isSure, cashInCents, cashOutCents } = cashOutcomeOf(ending, reported, amountOf(record.amountCents));
  if (kind === 'nothing' && isSure) await forgetUnbookedRecords([seqNo]);
  else if (ending.last) await updateUnbookedRecord(seqNo, { cashInCents, cashOutCents });
}

/** Finds out what the machine kept of payments that were interrupted. */
export async function settleUncertainCash(): Promise<void> {
  const uncertain = (await surely(readUnbookedRecords)).filter(isUncertain);
  if (!uncertain.length) return;
  const config = await surely(resolveCashRecyclerConfig);
  // The record of a payment that has begun meanwhile is its own business.
  if (!isUsableRecycler(config) || isCardPaymentActive()) return;
  await Promise.all(uncertain.filter(isFrom(config)).map((record) => settle(config, record)));
}
