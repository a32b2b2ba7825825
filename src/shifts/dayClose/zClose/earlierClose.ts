import { every, type Stop } from '../../../platform/clock.ts';
import { surely } from '../../../platform/surely.ts';
import { once, useRunningWork } from '../../runningWork.ts';
import { tellFailed } from './doZClose.ts';
import { offerReport, wasSealed } from './sealedDay.ts';
import { zCloseRecord } from './zCloseRecord.ts';

const ASK_MS = 10_000;

/**
 * Finds out what became of a close that an earlier run of the register left unfinished, as soon as the service answers.
 * Nothing prints by itself. A close that still runs is left alone.
 */
export function settleEarlierClose(): Stop {
  if (useRunningWork.getState().closing) return () => {};
  const stop = every(ASK_MS, () => void settle());
  const settle = () =>
    once('closing', async () => {
      const record = await surely(zCloseRecord.read);
      const isSealed = record && (record.sealed ?? (await wasSealed(record)));
      if (record && isSealed === null) return;
      stop();
      if (!record) return;
      if (isSealed) return offerReport({ ...record, sealed: true });
      await zCloseRecord.change(() => null);
      tellFailed();
    });
  void settle();
  return stop;
}
