import { rm, statfs, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** "failing": it refuses writes for another reason than that it is full, such as a worn-out card. */
export type DiskState = 'working' | 'full' | 'failing';

/** Less room than this is none: the next sales would fill it. */
const SAMPLE = Buffer.alloc(1024 * 1024);

/**
 * Fails unless something large leaves as much room as it takes: nothing that can wait may fill the disk that sales need. A
 * storage never gives back what it has grown by.
 */
export async function checkRoom(folder: string, bytes: number): Promise<void> {
  const { bavail, bsize } = await statfs(folder);
  if (bavail * bsize < 2 * bytes + SAMPLE.length) throw new Error(`No room for ${bytes} bytes beside the sales.`);
}

/** Watches the disk from a write that failed on until it takes writes again. */
export function createDiskWatch(folder: string, report: (state: DiskState) => void, lookAgainMs = 5000) {
  const sample = join(folder, 'disk-sample');
  let state: DiskState = 'working';
  let looking = false;
  let stopped = false;
  let timer: NodeJS.Timeout | undefined;

  const look = async () => {
    if (looking) return;
    looking = true;
    // The storage only says that it could not write. A file of its own finds out why, and when it is over.
    const found = await writeFile(sample, SAMPLE, { mode: 0o600 }).then(
      () => 'working' as const,
      ({ code }) => (['ENOSPC', 'EDQUOT', 'EFBIG'].includes(code) ? 'full' : 'failing'),
    );
    await rm(sample, { force: true }).catch(() => {});
    if (stopped) return;
    looking = false;
    clearTimeout(timer);
    if (found !== 'working') timer = setTimeout(look, lookAgainMs).unref();
    if (found === state) return;
    state = found;
    console.warn(`[Host] The disk is ${state}.`);
    report(state);
  };

  return {
    state: () => state,
    /** Takes note of a write that failed. */
    failed: () => void look(),
    /** Passes a write on, and takes note when it fails. */
    watched: async <Value>(write: Promise<Value>): Promise<Value> => {
      try {
        return await write;
      } catch (error) {
        void look();
        throw error;
      }
    },
    stop: () => {
      stopped = true;
      clearTimeout(timer);
    },
  };
}
