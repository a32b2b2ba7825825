import { wholeCents, wholeNumberOf } from '../../money.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';

/** What the machine says of a payment or movement. Amounts are kept in Rappen here, the machine speaks of francs. */
export interface MachineTransaction {
  /** 0: done. Null when the machine gave none. */
  status: number | null;
  /** The machine's own words. */
  statusTxt: string;
  cashInCents: number;
  cashOutCents: number;
  raw: unknown;
}

export function readTransaction(raw: unknown): MachineTransaction {
  const { status, statusTxt, inTotal, outTotal } = fieldsOf(raw);
  return {
    status: wholeNumberOf(status),
    statusTxt: textOf(statusTxt),
    cashInCents: wholeCents(Number(inTotal) * 100),
    cashOutCents: wholeCents(Number(outTotal) * 100),
    raw,
  };
}

/** What of the money that went in the machine still has. */
export const keptCents = ({ cashInCents, cashOutCents }: Pick<MachineTransaction, 'cashInCents' | 'cashOutCents'>) =>
  Math.max(0, cashInCents - cashOutCents);

const AT_WORK = 'running busy count progress wait idle start change dispens escrow verif inventory return prepar'.split(
  ' ',
);
const WORDLESS_END_MS = 45_000;

/** Whether the machine is through with it, well or not. A code without words is believed only after a while. */
export function hasEnded({ status, statusTxt }: MachineTransaction, runningMs: number): boolean {
  if (status === 0) return true;
  const text = statusTxt.toLowerCase();
  if (text) return !AT_WORK.some((word) => text.includes(word));
  return status !== null && status !== -1 && runningMs > WORDLESS_END_MS;
}

export interface CashRecyclerResult {
  success: boolean;
  statusTxt: string;
  seqNo: string;
  /** What was asked for. */
  amountCents: number;
  cashInCents: number;
  cashOutCents: number;
  raw: unknown;
  /** The machine's code for what went wrong, or "UNRESOLVED" when nobody knows whether money moved. */
  errorCode?: string;
}

export function mapLog(seqNo: string, amountCents: number, transaction: MachineTransaction): CashRecyclerResult {
  const { status, statusTxt, cashInCents, cashOutCents, raw } = transaction;
  const { seqNo: answered, status: code } = fieldsOf(raw);
  return {
    success: status === 0,
    statusTxt: statusTxt || 'Unknown',
    seqNo: textOf(answered) || seqNo,
    amountCents,
    cashInCents,
    cashOutCents,
    raw: raw ?? null,
    ...(status !== 0 && { errorCode: textOf(code) }),
  };
}
