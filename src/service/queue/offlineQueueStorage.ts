import { after, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { isHostLost } from '../../platform/host.ts';
import { parsedJson } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { writeWithChanges } from '../../platform/storedValues.ts';
import { insist } from '../../platform/surely.ts';
import { uuid } from '../../platform/uuid.ts';
import { type FailedEntry, type OfflineQueueEntry, readEntry, readFailedEntry } from './offlineQueueEntry.ts';

const QUEUE_KEY = 'pos_offline_queue_v1';
const FAILED_KEY = 'pos_offline_failed_v1';
/** Writes under way, each under a key of its own: on disk before their first send, whatever becomes of the queue. */
const COPY_PREFIX = 'pos_write_under_way:';
const RETRY_MS = 2000;

export interface OfflineLists {
  queue: OfflineQueueEntry[];
  failed: FailedEntry[];
}

export interface Found extends OfflineLists {
  /** The writes that were under way when the register ended, oldest first. */
  left: OfflineQueueEntry[];
  /** Something else was there that makes no sense; it is kept aside. */
  hasUnreadable: boolean;
}

/** Keeps both lists of the store, and the writes under way, on the disk. */
export function createOfflineQueueStorage(current: () => OfflineLists) {
  /** What the disk holds; nothing is written before it is known. */
  let stored: OfflineLists | undefined;
  /** Copies that this run wrote before the load: what else that finds, an earlier run left there. */
  const ownCopies = new Set<string>();
  /** Copies that leave the disk in the same step in which the queue, now with their writes, is stored. */
  const queuedCopies = new Set<string>();
  /** Copies that should be gone already: left there, a refused sale would come back and be booked beside its next try. */
  const deadCopies = new Set<string>();

  let writing: Promise<unknown> = Promise.resolve();
  let next: Promise<boolean> | undefined;
  let stopRetry = () => {};

  /**
   * Writes what has changed, one write at a time. Answers whether it is on disk; after a failure it goes on trying by
   * itself.
   */
  function save(): Promise<boolean> {
    next ??= writing.then(() => {
      const write = writeChanges();
      writing = write;
      next = undefined;
      return write;
    });
    return next;
  }

  async function writeChanges(): Promise<boolean> {
    if (!stored) return false;
    const { queue, failed } = current();
    const copies = [...queuedCopies, ...deadCopies];
    const changes = removalOf(copies);
    if (queue !== stored.queue) changes[QUEUE_KEY] = JSON.stringify(queue);
    if (failed !== stored.failed) changes[FAILED_KEY] = JSON.stringify(failed);
    stopRetry();
    try {
      // One step: an entry that moves between the lists, or from its copy to the queue, is never in neither.
      if (Object.keys(changes).length > 0) await insist(() => storage.change(changes));
    } catch {
      stopRetry = after(RETRY_MS, () => void save());
      return false;
    }
    stored = { queue, failed };
    for (const key of copies) {
      queuedCopies.delete(key);
      deadCopies.delete(key);
    }
    return true;
  }

  return {
    save,

    /** Hands over what an earlier run left. A failed read is repeated until it succeeds. */
    async load(take: (found: Found) => void): Promise<void> {
      for (;;) {
        try {
          const queue = await readList(QUEUE_KEY, readEntry);
          const failed = await readList(FAILED_KEY, readFailedEntry);
          const copies = Object.entries(await storage.getAll(COPY_PREFIX)).filter(([key]) => !ownCopies.has(key));
          const left = copies.flatMap(([, text]) => readEntry(parsedJson(text)) ?? []);
          const hasUnreadable = !queue.whole || !failed.whole || left.length < copies.length;
          await keepAside(copies.filter(([, text]) => !readEntry(parsedJson(text))));
          for (const [key] of copies) queuedCopies.add(key);
          // In one step: a write of the lists in between would lose what was found.
          stored = { queue: queue.entries, failed: failed.entries };
          take({ ...stored, left: left.sort((a, b) => a.createdAt - b.createdAt), hasUnreadable });
          return;
        } catch (error) {
          console.warn('[offline] Warteschlange laden fehlgeschlagen:', messageOf(error));
          await sleep(RETRY_MS);
        }
      }
    },

    /**
     * Puts a write on disk before its first send, never before what the register has noted about it. Answers the copy's key, or none when the disk does not take it; fails
     * when there is no host.
     */
    async keepCopy(entry: OfflineQueueEntry): Promise<string | undefined> {
      const key = `${COPY_PREFIX}${uuid()}`;
      if (!stored) ownCopies.add(key);
      const dead = [...deadCopies];
      try {
        await writeWithChanges({ ...removalOf(dead), [key]: JSON.stringify(entry) });
        for (const each of dead) deadCopies.delete(each);
        return key;
      } catch (error) {
        // It may be there all the same, when only the host's answer was lost.
        deadCopies.add(key);
        void save();
        if (isHostLost(error)) throw error;
        return undefined;
      }
    },

    async removeCopy(key: string): Promise<void> {
      try {
        await storage.remove(key);
      } catch {
        deadCopies.add(key);
        void save();
      }
    },

    removeCopyWithQueue(key: string): void {
      queuedCopies.add(key);
      void save();
    },
  };
}

const removalOf = (keys: string[]): Record<string, string | null> => Object.fromEntries(keys.map((key) => [key, null]));

async function readList<Entry>(
  key: string,
  read: (value: unknown) => Entry | undefined,
): Promise<{ entries: Entry[]; whole: boolean }> {
  const text = await storage.get(key);
  if (text === null) return { entries: [], whole: true };
  const values = parsedJson(text);
  const entries = Array.isArray(values) ? values.flatMap((value) => read(value) ?? []) : [];
  const whole = Array.isArray(values) && entries.length === values.length;
  if (!whole) await keepAside([[key, text]]);
  return { entries, whole };
}

/** Copies what cannot be read for a person to look at: the next write replaces or removes it. */
async function keepAside(texts: [key: string, text: string][]): Promise<void> {
  const aside = texts.map(([key, text]) => [`${key.replace(COPY_PREFIX, `${QUEUE_KEY}:`)}_unreadable`, text]);
  if (aside.length > 0) await storage.change(Object.fromEntries(aside));
}
