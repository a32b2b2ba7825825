// The shop's cash recycler: what it counts, decides and remembers. How it is reached is the business of recyclerServer.ts.
import { sum } from '../goods/prices.ts';
import { francs } from '../html.ts';

export const recyclerTroubles = {
  lostStart: 'Antwort auf den Start geht verloren',
  refusing: 'Nimmt keine Verbindung an',
  forgetful: 'Kennt die Zahlung beim Warten nicht',
  jammed: 'Note klemmt nach dem Zählen',
  noChange: 'Kein Kleingeld mehr',
  slow: 'Bewegung dauert zu lange',
} as const;
export type RecyclerTrouble = keyof typeof recyclerTroubles;

export const signIn = { user: 'kasse', password: 'gipfeli', device: 'Theke' };

/** In Rappen. */
export const denominations = [20000, 10000, 5000, 2000, 1000, 500, 200, 100, 50, 20, 10, 5] as const;
const SMALLEST_NOTE = 1000;
/** Below these, somebody should bring change. */
const limits: Record<string, number> = { 2000: 1, 1000: 2, 500: 2, 200: 3, 100: 4, 50: 3, 20: 4, 10: 4, 5: 3 };

type Status = [status: number, text: string];
const FINISHED: Status = [0, 'Finished'];
const CANCELLED: Status = [3, 'Cancelled'];
const JAMMED: Status = [7, 'Note jam'];
const OUT_OF_COINS: Status = [9, 'Out of coins'];
const OUT_OF_CASH: Status = [10, 'Not enough cash'];

interface Transaction {
  seqNo: string;
  kind: 'transaction' | 'refund' | 'collect' | 'replenish';
  amountCents: number;
  /** The pieces that went in, in Rappen. */
  inserted: number[];
  outCents: number;
  status: Status;
}

/** What outlives a power cut. */
export interface RecyclerMemory {
  /** The shop's registers work with it. */
  isOn: boolean;
  /** Pieces by value in Rappen. */
  cash: Record<string, number>;
  transactions: Transaction[];
  /** What lies in the tray until the guest takes it. */
  trayCents: number;
}

/** Its first cash came out of the drawer. */
export const recyclerMemory: RecyclerMemory = {
  isOn: false,
  cash: { 2000: 4, 1000: 6, 500: 6, 200: 10, 100: 15, 50: 12, 20: 15, 10: 15, 5: 10 },
  transactions: [],
  trayCents: 0,
};

export interface MachineCall {
  method: string;
  /** With its query. */
  path: string;
  headers: Record<string, string | undefined>;
  body: string;
}

interface MachineAnswer {
  status: number;
  headers?: Record<string, string>;
  body?: unknown;
}

interface World {
  now: () => number;
  sleep: (ms: number) => Promise<unknown>;
}

/** Longer than any register waits for a movement. */
const TOO_LONG_MS = 130_000;

const refusal = (status: number, error: string): MachineAnswer => ({ status, body: { error } });
const isRunning = ({ status: [code] }: Transaction): boolean => code === -1;
const inCentsOf = ({ inserted }: Transaction): number => sum(inserted);

const recordOf = (transaction: Transaction): MachineAnswer => ({
  status: 200,
  body: {
    // A number, as the machine counts: leading zeros are gone.
    seqNo: Number(transaction.seqNo),
    status: transaction.status[0],
    statusTxt: transaction.status[1],
    inTotal: inCentsOf(transaction) / 100,
    outTotal: transaction.outCents / 100,
  },
});

export class CashRecycler {
  readonly troubles = new Set<RecyclerTrouble>();
  private readonly world: World;
  private readonly memoryNow: () => RecyclerMemory;
  private readonly sessions = new Set<string>();
  /** Calls that are held until something changes. */
  private waiting: (() => void)[] = [];

  constructor(world: World, memory: () => RecyclerMemory) {
    this.world = world;
    this.memoryNow = memory;
  }

  get memory(): RecyclerMemory {
    return this.memoryNow();
  }

  get cashCents(): number {
    return sum(Object.entries(this.memory.cash).map(([value, pieces]) => Number(value) * pieces));
  }

  /** The payment that it takes cash for. */
  get payment(): Transaction | undefined {
    return this.memory.transactions.find((each) => each.kind === 'transaction' && isRunning(each));
  }

  /** The guest puts a note or coin in. False: the machine takes nothing now, and it stays with the guest. */
  insert(valueCents: number): boolean {
    const { payment } = this;
    if (!payment) return false;
    this.add(valueCents, 1);
    payment.inserted.push(valueCents);
    const changeCents = inCentsOf(payment) - payment.amountCents;
    if (this.troubles.has('jammed') && valueCents >= SMALLEST_NOTE) this.end(payment, JAMMED);
    else if (changeCents >= 0) {
      const hasChange = changeCents === 0 || (!this.troubles.has('noChange') && this.payOut(changeCents));
      if (hasChange) this.end(payment, FINISHED, changeCents);
      else this.giveBack(payment, OUT_OF_COINS);
    }
    this.tellChange();
    return true;
  }

  /** The key on the machine, or the register's. */
  cancel(): void {
    if (this.payment) this.giveBack(this.payment, CANCELLED);
    this.tellChange();
  }

  takeChange(): void {
    this.memory.trayCents = 0;
  }

  /** Null: it does not answer. */
  async answer(call: MachineCall): Promise<MachineAnswer | null> {
    if (this.troubles.has('refusing')) return null;
    const { pathname, searchParams } = new URL(call.path, 'http://machine');
    const [, root, name = '', seqNo = ''] = pathname.split('/');
    if (root !== 'api') return refusal(404, 'not_found');
    const signedIn = this.checkSignIn(call, name);
    if (signedIn) return signedIn;
    if ((searchParams.get('device') ?? signIn.device) !== signIn.device) return refusal(404, 'unknown_device');
    return call.method === 'GET' ? this.tell(name, seqNo) : this.carryOut(name, JSON.parse(call.body || '{}'));
  }

  private checkSignIn({ headers }: MachineCall, name: string): MachineAnswer | undefined {
    const expected = `Basic ${Buffer.from(`${signIn.user}:${signIn.password}`).toString('base64')}`;
    if (headers.authorization !== expected) return refusal(401, 'wrong_password');
    if (name === 'login') {
      const session = `s${this.world.now()}`;
      this.sessions.add(session);
      return { status: 200, headers: { 'set-cookie': `session=${session}; Path=/; HttpOnly` }, body: {} };
    }
    const [, session = ''] = /session=([^;]+)/.exec(headers.cookie ?? '') ?? [];
    return this.sessions.has(session) ? undefined : refusal(401, 'sign_in_first');
  }

  private async tell(name: string, seqNo: string): Promise<MachineAnswer> {
    if (name === 'ping') return { status: 200 };
    if (name === 'status') {
      const isBusy = this.memory.transactions.some(isRunning);
      return { status: 200, body: isBusy ? { status: 2, statusTxt: 'Busy' } : { status: 1, statusTxt: 'Idle' } };
    }
    if (name === 'inventory') return { status: 200, body: this.inventory() };
    if (name === 'watermark')
      return { status: 200, body: this.bySection(Object.keys(limits), (value) => ({ low: limits[value] })) };
    const found = this.memory.transactions.find((each) => Number(each.seqNo) === Number(seqNo));
    if (!found || (name === 'wait' && this.troubles.has('forgetful'))) return refusal(404, 'unknown_transaction');
    if (name === 'wait' && isRunning(found)) await new Promise<void>((resolve) => this.waiting.push(resolve));
    return recordOf(found);
  }

  private async carryOut(
    name: string,
    { seqNo, amount }: { seqNo?: string; amount?: number },
  ): Promise<MachineAnswer | null> {
    if (name === 'cancel') {
      this.cancel();
      return { status: 200, body: {} };
    }
    if (name !== 'transaction' && name !== 'refund' && name !== 'collect' && name !== 'replenish')
      return refusal(404, 'not_found');
    const amountCents = Math.round(Number(amount) * 20) * 5;
    if (!seqNo || !(amountCents > 0)) return refusal(400, 'invalid_request');
    const { transactions } = this.memory;
    if (transactions.some((each) => isRunning(each) || each.seqNo === seqNo)) return refusal(409, 'busy');
    const wanted: Transaction = { seqNo, kind: name, amountCents, inserted: [], outCents: 0, status: [-1, 'Waiting'] };
    transactions.push(wanted);
    if (name === 'transaction') return this.troubles.has('lostStart') ? null : recordOf(wanted);
    if (this.troubles.has('slow')) await this.world.sleep(TOO_LONG_MS);
    this.move(wanted);
    return recordOf(wanted);
  }

  private move(movement: Transaction): void {
    const { kind, amountCents } = movement;
    if (kind === 'replenish') {
      for (let left = amountCents; left > 0; ) {
        const value = denominations.find((each) => each <= left) ?? left;
        this.add(value, 1);
        movement.inserted.push(value);
        left -= value;
      }
      this.end(movement, FINISHED);
    } else if (this.payOut(amountCents)) this.end(movement, FINISHED, amountCents);
    else this.end(movement, OUT_OF_CASH);
  }

  private end(transaction: Transaction, status: Status, outCents = 0): void {
    Object.assign(transaction, { status, outCents });
    this.memory.trayCents += outCents;
  }

  private giveBack(payment: Transaction, status: Status): void {
    for (const value of payment.inserted) this.add(value, -1);
    this.end(payment, status, inCentsOf(payment));
  }

  private add(value: number, pieces: number): void {
    const { cash } = this.memory;
    cash[value] = (cash[value] ?? 0) + pieces;
  }

  /** Pays this amount with as few pieces as there are; false, and nothing leaves, when they do not suffice. */
  private payOut(cents: number): boolean {
    const pieces: [value: number, count: number][] = [];
    let left = cents;
    for (const value of denominations) {
      const count = Math.min(this.memory.cash[value] ?? 0, Math.floor(left / value));
      pieces.push([value, count]);
      left -= count * value;
    }
    if (left > 0) return false;
    for (const [value, count] of pieces) if (count) this.add(value, -count);
    return true;
  }

  private tellChange(): void {
    for (const proceed of this.waiting.splice(0)) proceed();
  }

  private inventory() {
    const { cash } = this.memory;
    return this.bySection(Object.keys(cash), (value) => {
      const total = cash[value] ?? 0;
      const amount = Number(francs(Number(value) * total));
      return { total, amount, dispensable_amount: amount };
    });
  }

  private bySection(values: string[], detailsOf: (value: string) => object) {
    const section = (isNote: boolean) => ({
      denominations: values
        .filter((value) => Number(value) >= SMALLEST_NOTE === isNote)
        .map((value) => ({ key: `CHF_${value}`, ...detailsOf(value) })),
    });
    return { note: section(true), coin: section(false) };
  }
}
