import { now, sleep } from '../../platform/clock.ts';
import type { CashRecyclerClient } from './cashRecyclerClient.ts';
import { hasEnded, type MachineTransaction } from './machineTransaction.ts';

const LONGEST_MS = 30_000;
const ASK_AGAIN_MS = 1000;
const ANSWER_MS = 5000;

export interface Ending {
  /** "unknown": the machine has never heard of it. "open": it still runs, or the machine does not answer. */
  state: 'ended' | 'unknown' | 'open';
  /** What the machine said last, if anything. */
  last: MachineTransaction | null;
}

/**
 * Finds out how a payment at the machine ended, and ends it while it runs: nobody waits for it any more. A cancelled one
 * may still be completed.
 */
export async function endTransaction(
  client: CashRecyclerClient,
  seqNo: string,
  startedAt: number,
  mayCancel: () => boolean = () => true,
): Promise<Ending> {
  const begin = now();
  let last: MachineTransaction | null = null;
  do {
    const found = await client.transaction(seqNo, ANSWER_MS).catch(() => undefined);
    if (found === null) return { state: 'unknown', last };
    if (found) {
      last = found;
      if (hasEnded(found, now() - startedAt)) return { state: 'ended', last };
      if (mayCancel()) await client.cancel();
    }
    await sleep(ASK_AGAIN_MS);
  } while (now() - begin < LONGEST_MS);
  return { state: 'open', last };
}
