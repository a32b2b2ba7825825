import { every, now, sleep } from '../../platform/clock.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { askMachine, type MachineRequest, machineStatusOf, machineUrl } from './machineRequest.ts';
import {
  type CashRecyclerResult,
  hasEnded,
  type MachineTransaction,
  mapLog,
  readTransaction,
} from './machineTransaction.ts';
import type { CashRecyclerConfig } from './recyclerConfig.ts';

const DEFAULT_TIMEOUT_MS = 15_000;
const WAIT_TIMEOUT_MS = 60_000;
const READ_TIMEOUT_MS = 10_000;
const POLL_MS = 1000;
const BETWEEN_WAITS_MS = 200;
const POLL_TIMEOUT_MS = 2500;
const LONGEST_PAYMENT_MS = 300_000;
const LONGEST_MOVEMENT_MS = 120_000;
const MOVEMENT_READS = 5;

export interface PayProgress {
  cashInCents: number;
  cashOutCents: number;
  status: number;
  statusTxt: string;
}

/** Hears the transaction's number before the machine does; that waits until the answer is there. */
type BeforeSend = (seqNo: string) => Promise<unknown>;

let counter = 0;

/** Names a transaction in all calls about it. */
export function newSeqNo(): string {
  counter = (counter + 1) % 100;
  return String((Math.floor(now()) % 1_000_000_000) * 100 + counter).padStart(11, '0');
}

const inFrancs = (cents: number): number => Math.round(cents) / 100;

/** The machine that takes notes and coins and gives the change back, for one operation. */
export class CashRecyclerClient {
  private readonly config: CashRecyclerConfig;

  constructor(config: CashRecyclerConfig) {
    this.config = config;
  }

  buildUrl(path: string): string {
    return machineUrl(this.config, path);
  }

  rawRequest(method: string, path: string, body?: object, timeoutMs = DEFAULT_TIMEOUT_MS): Promise<unknown> {
    return askMachine(this.config, { method, path, body, timeoutMs });
  }

  /** The same, with a sign-in where the machine asks for one. */
  async request(...request: Parameters<CashRecyclerClient['rawRequest']>): Promise<unknown> {
    try {
      return await this.rawRequest(...request);
    } catch (error) {
      if (![401, 403].includes(machineStatusOf(error) ?? 0) || request[1] === '/login') throw error;
      await this.login();
      return this.rawRequest(...request);
    }
  }

  private get = (path: string, timeoutMs: MachineRequest['timeoutMs']): Promise<unknown> =>
    this.request('GET', path, undefined, timeoutMs);

  async login(): Promise<void> {
    await this.rawRequest('GET', '/login', undefined, 10_000);
  }

  ping(): Promise<boolean> {
    return this.get('/ping', 8000).then(
      () => true,
      () => false,
    );
  }

  status(): Promise<unknown> {
    return this.get('/status', 8000);
  }

  /** Why the machine can do nothing now, as the key of a text; null when it can. */
  async whyNotReady(): Promise<'cashrecycler_not_ready' | 'cashrecycler_close_offline' | null> {
    try {
      const { status, statusTxt } = fieldsOf(await this.status());
      return status === 1 || textOf(statusTxt).toLowerCase().includes('idle') ? null : 'cashrecycler_not_ready';
    } catch {
      return 'cashrecycler_close_offline';
    }
  }

  isIdle = async (): Promise<boolean> => (await this.whyNotReady()) === null;

  inventory(): Promise<unknown> {
    return this.get('/inventory', DEFAULT_TIMEOUT_MS);
  }

  watermark(): Promise<unknown> {
    return this.get('/watermark', READ_TIMEOUT_MS).catch(() => null);
  }

  /** What the machine says of a transaction; null when it knows none of this number. Rejects without an answer. */
  async transaction(seqNo: string, timeoutMs = READ_TIMEOUT_MS): Promise<MachineTransaction | null> {
    try {
      return readTransaction(await this.get(`/transaction/${seqNo}`, timeoutMs));
    } catch (error) {
      if (machineStatusOf(error) === 404) return null;
      throw error;
    }
  }

  /**
   * Takes cash for a sale and gives the change back; completes when the machine is through with it. Rejects when it could
   * not be asked or followed: money may be in it all the same.
   */
  async pay(
    amountCents: number,
    comments: string,
    onProgress?: (progress: PayProgress) => void,
    beforeSend?: BeforeSend,
  ): Promise<CashRecyclerResult> {
    const seqNo = newSeqNo();
    await beforeSend?.(seqNo);
    await this.request('POST', '/transaction', { seqNo, amount: inFrancs(amountCents), async: true, comments });
    const stopPolling = onProgress ? this.followProgress(seqNo, onProgress) : () => {};
    try {
      return mapLog(seqNo, amountCents, await this.waitForCompletion(seqNo));
    } finally {
      stopPolling();
    }
  }

  private followProgress(seqNo: string, onProgress: (progress: PayProgress) => void): () => void {
    let reading = false;
    let stopped = false;
    const read = async () => {
      if (reading) return;
      reading = true;
      const found = await this.transaction(seqNo, POLL_TIMEOUT_MS).catch(() => null);
      reading = false;
      if (!found || stopped) return;
      const { cashInCents, cashOutCents, status, statusTxt } = found;
      onProgress({ cashInCents, cashOutCents, status: status ?? Number.NaN, statusTxt });
    };
    const stop = every(POLL_MS, () => void read());
    return () => {
      stopped = true;
      stop();
    };
  }

  /** Most machines hold each of these calls until something changes. One that answers at once is not asked without end. */
  private async waitForCompletion(seqNo: string): Promise<MachineTransaction> {
    const begin = now();
    let last: MachineTransaction | null = null;
    do {
      let isHeld = true;
      let found: MachineTransaction | null;
      try {
        found = readTransaction(await this.get(`/wait/${seqNo}`, WAIT_TIMEOUT_MS));
      } catch (error) {
        if (machineStatusOf(error) === 404) throw error;
        isHeld = false;
        found = await this.transaction(seqNo).catch(() => null);
      }
      if (found && hasEnded(found, now() - begin)) return found;
      last = found ?? last;
      await sleep(isHeld ? BETWEEN_WAITS_MS : POLL_MS);
    } while (now() - begin < LONGEST_PAYMENT_MS);
    return last ?? readTransaction({ status: -1, statusTxt: 'Timeout' });
  }

  /** Ends whatever runs at the machine, perhaps another register's payment: make sure that it is yours. */
  async cancel(): Promise<void> {
    await this.request('POST', '/cancel', {}).catch(() => {});
  }

  refund(amountCents: number, beforeSend?: BeforeSend): Promise<CashRecyclerResult> {
    return this.moneyMove('/refund', amountCents, beforeSend);
  }

  /** Takes cash out of the machine. */
  collect(amountCents: number, beforeSend?: BeforeSend): Promise<CashRecyclerResult> {
    return this.moneyMove('/collect', amountCents, beforeSend);
  }

  /** Puts cash into it. */
  replenish(amountCents: number, beforeSend?: BeforeSend): Promise<CashRecyclerResult> {
    return this.moneyMove('/replenish', amountCents, beforeSend);
  }

  /** Rejects only when `beforeSend` does. */
  private async moneyMove(path: string, amountCents: number, beforeSend?: BeforeSend): Promise<CashRecyclerResult> {
    const seqNo = newSeqNo();
    await beforeSend?.(seqNo);
    const body = { seqNo, amount: inFrancs(amountCents), async: false };
    try {
      return mapLog(seqNo, amountCents, readTransaction(await this.request('POST', path, body, LONGEST_MOVEMENT_MS)));
    } catch {
      const found = await this.readAfterMovement(seqNo);
      if (found?.status === 0) return mapLog(seqNo, amountCents, found);
      return {
        success: false,
        statusTxt: found ? found.statusTxt || 'Unknown' : 'RefundUnresolved',
        seqNo,
        amountCents,
        cashInCents: 0,
        cashOutCents: found?.cashOutCents ?? 0,
        raw: found?.raw ?? null,
        errorCode: 'UNRESOLVED',
      };
    }
  }

  private async readAfterMovement(seqNo: string): Promise<MachineTransaction | null> {
    for (let read = 0; read < MOVEMENT_READS; read += 1) {
      const found = await this.transaction(seqNo).catch(() => null);
      if (found) return found;
    }
    return null;
  }
}
