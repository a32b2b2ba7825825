import { after, type Stop } from './clock.ts';
import { messageOf } from './errorMessage.ts';
import { isHostLost } from './host.ts';
import { isRecord, parsedJson } from './outsideData.ts';
import { storage } from './storage.ts';
import { insist } from './surely.ts';

/*
 * The home of lists, tables and markers that the register keeps on its device as JSON. Each has one constant in the
 * file that owns it, and nobody else touches its key:
 *
 *   const unbooked = storedList('cashrecycler_unbooked', readUnbookedCash);
 *   await unbooked.change((records) => [...records, record]);   // true: it is on disk
 *   await unbooked.read();                                      // rejects when the storage cannot be read
 *
 * A change says what becomes of the value, whatever the disk holds by then. It holds in memory at once, and is written
 * after a good read only: a failed read never counts as "nothing there". What did not reach the disk goes there with
 * the next change, or by itself after a while; so never make a change again that was answered with false, unless twice
 * is the same as once.
 *
 * What is true only together reaches the disk in one step, all of it or nothing:
 *
 *   await inOneStep(() => {
 *     pending.change(without(settled));
 *     refused.change(withOne(refusal));
 *   });
 *
 * The reader is given each stored record, and answers it typed, or undefined when it is of no use. A value that is not
 * wholly readable is copied to its key plus "_unreadable" in the write that replaces it.
 */

export interface Stored<Value> {
  /** What this run knows of it, without waiting: complete once it was read. */
  current: () => Value;
  /** What is on the disk, with each change made so far. Rejects when the storage cannot be read. */
  read: () => Promise<Value>;
  /** Answers whether the change is on disk; never rejects. */
  change: (change: (value: Value) => Value) => Promise<boolean>;
}

type Reader<Item> = (value: unknown) => Item | undefined;

/** A record that trips its reader up is of no use either. */
const careful =
  <Item>(readItem: Reader<Item>): Reader<Item> =>
  (value) => {
    try {
      return readItem(value);
    } catch {
      return undefined;
    }
  };

export const storedList = <Item>(key: string, readItem: Reader<Item>): Stored<Item[]> =>
  createStored<Item[]>(key, [], (stored) => {
    if (!Array.isArray(stored)) return undefined;
    const value = stored.flatMap((each) => careful(readItem)(each) ?? []);
    return { value, whole: value.length === stored.length };
  });

export const storedTable = <Item>(key: string, readItem: Reader<Item>): Stored<Record<string, Item>> =>
  createStored<Record<string, Item>>(key, {}, (stored) => {
    if (!isRecord(stored)) return undefined;
    const entries = Object.entries(stored);
    const good = entries.flatMap(([name, each]) => {
      const item = careful(readItem)(each);
      return item === undefined ? [] : [[name, item] as const];
    });
    return { value: Object.fromEntries(good), whole: good.length === entries.length };
  });

const createMarker = <Item>(key: string, readItem: Reader<Item>) =>
  createStored<Item | null>(key, null, (stored) => {
    const value = careful(readItem)(stored);
    return value === undefined ? undefined : { value, whole: true };
  });

/** One record, or null for none. */
export const storedMarker: <Item>(key: string, readItem: Reader<Item>) => Stored<Item | null> = createMarker;

/** Records of one kind that lie apart on the disk, each under its name behind a prefix: a change writes its own alone. */
export interface StoredRecords<Item> {
  /** Those that this run knows of; all once they were read. */
  names: () => string[];
  current: (name: string) => Item | null;
  /** Rejects when the storage cannot be read. */
  read: () => Promise<void>;
  /** Null removes the record. */
  change: (name: string, change: (item: Item | null) => Item | null) => Promise<boolean>;
}

export function storedRecords<Item>(prefix: string, readItem: Reader<Item>): StoredRecords<Item> {
  const records = new Map<string, ReturnType<typeof createMarker<Item>>>();
  const recordOf = (name: string) => {
    const record = records.get(name) ?? createMarker(prefix + name, readItem);
    records.set(name, record);
    return record;
  };
  const current = (name: string) => records.get(name)?.current() ?? null;
  return {
    names: () => [...records.keys()].filter((name) => current(name) !== null),
    current,
    read: () =>
      inTurn(async () => {
        for (const [key, text] of Object.entries(await insist(() => storage.getAll(prefix))))
          if (!key.endsWith(UNREADABLE)) recordOf(key.slice(prefix.length)).know(text);
      }),
    change: (name, change) => recordOf(name).change(change),
  };
}

/** What a value needs written: the new texts by key, and what to do once they are on disk. */
interface Draft {
  texts: Record<string, string | null>;
  written: () => void;
}

const RETRY_MS = 2000;
/** Ends the key of what could not be read. */
const UNREADABLE = '_unreadable';

/** One for each value with changes that are not on disk. */
const unwritten = new Set<() => Promise<Draft>>();
let lastTurn: Promise<unknown> = Promise.resolve();
let nextWrite: Promise<boolean> | undefined;
let stopRetry: Stop = () => {};

/** Reads and writes run one after the other, so that none works with what another has just replaced. */
function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = lastTurn.then(work);
  lastTurn = result.catch(() => {});
  return result;
}

/** Writes all that has changed until now, and these keys with it, in one step. */
async function writeAll(more?: Record<string, string | null>): Promise<void> {
  stopRetry();
  try {
    const drafting = [...unwritten].map((draft) => draft());
    await Promise.allSettled(drafting);
    const drafts = await Promise.all(drafting);
    await insist(
      () => storage.change(Object.assign({}, ...drafts.map(({ texts }) => texts), more)),
      // A guest waits for these keys, at each step of a payment anew, and a full disk does not take them a moment later.
      more && ((error) => !isHostLost(error)),
    );
    for (const { written } of drafts) written();
  } catch (error) {
    console.warn('[Speicher] Schreiben fehlgeschlagen:', messageOf(error));
    if (unwritten.size) stopRetry = after(RETRY_MS, () => void write());
    throw error;
  }
}

function write(): Promise<boolean> {
  nextWrite ??= inTurn(() => {
    nextWrite = undefined;
    return writeAll();
  }).then(
    () => true,
    () => false,
  );
  return nextWrite;
}

/**
 * Makes these changes one step on the disk: a kill at any moment leaves all of them or none. Answers whether they are there.
 * What is changed has to be known by then, so there is nothing to wait for inside.
 */
export function inOneStep(change: () => undefined): Promise<boolean> {
  change();
  return write();
}

/**
 * Writes keys that do not lie here, never before what was changed here until now: for what is true only together with it.
 * Rejects when the storage does not take it.
 */
export const writeWithChanges = (changes: Record<string, string | null>): Promise<void> =>
  inTurn(() => writeAll(changes));

/** Whether something that was changed here is not on the disk yet, or not surely. */
export const isUnwritten = (): boolean => unwritten.size > 0;

/**
 * Waits until all that was changed here is on the disk: for a step that moves money and is to leave a trace. A full disk
 * keeps nobody from it. Rejects when there is no host, so that nothing is known of the disk.
 */
export const traceOnDisk = (): Promise<void> =>
  writeWithChanges({}).catch((error) => {
    if (isHostLost(error)) throw error;
  });

function createStored<Value>(
  key: string,
  none: Value,
  check: (stored: unknown) => { value: Value; whole: boolean } | undefined,
) {
  type Change = (value: Value) => Value;
  let current = none;
  /** Changes that no write has taken up yet. */
  let waiting: Change[] = [];
  /** What the last write wanted, until one succeeds: it may be on disk although it failed. */
  let wanted: Awaited<ReturnType<typeof load>> | undefined;
  const applied = (changes: Change[], value: Value) => changes.reduce((before, change) => change(before), value);

  const load = async () => readText(await insist(() => storage.get(key)));
  function readText(text: string | null) {
    const found = text === null ? { value: none, whole: true } : check(parsedJson(text));
    return { value: found?.value ?? none, unreadable: found?.whole ? null : text };
  }

  async function draft(): Promise<Draft> {
    // What is changed from here on belongs to the next write, together with what is changed beside it.
    const count = waiting.length;
    const { value, unreadable } = wanted ?? (await load());
    const next = applied(waiting.slice(0, count), value);
    waiting = waiting.slice(count);
    wanted = { value: next, unreadable };
    return {
      texts: {
        [key]: next === null ? null : JSON.stringify(next),
        ...(unreadable !== null && { [key + UNREADABLE]: unreadable }),
      },
      written: () => {
        wanted = undefined;
        if (waiting.length === 0) unwritten.delete(draft);
        current = applied(waiting, next);
      },
    };
  }

  const know = ({ value }: ReturnType<typeof readText>): Value => {
    current = applied(waiting, value);
    return current;
  };

  return {
    current: () => current,
    read: () => inTurn(async () => know(wanted ?? (await load()))),
    /** What somebody else has just read of it. */
    know: (text: string) => void know(wanted ?? readText(text)),
    change: (change: Change) => {
      current = change(current);
      waiting.push(change);
      unwritten.add(draft);
      return write();
    },
  };
}
