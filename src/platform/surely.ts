import { now, sleep } from './clock.ts';

/** Repeats a failed read until it succeeds: for what must not be taken as absent because of one bad read. */
export async function surely<Value>(read: () => Promise<Value>): Promise<Value> {
  for (;;) {
    try {
      return await read();
    } catch {
      await sleep(500);
    }
  }
}

const INSIST_MS = 1000;
const INSIST_AGAIN_MS = 50;

/**
 * Repeats a failed write for a moment, since the connection to the host may just have broken. Where somebody waits for it,
 * `isHopeless` tells which failures would only come again.
 */
export async function insist<Result>(
  write: () => Promise<Result>,
  isHopeless: (error: unknown) => boolean = () => false,
): Promise<Result> {
  for (const end = now() + INSIST_MS; ; await sleep(INSIST_AGAIN_MS)) {
    try {
      return await write();
    } catch (error) {
      if (isHopeless(error) || now() >= end) throw error;
    }
  }
}

const BRIEFLY_MS = 1000;

/** Waits for the disk, but no guest waits longer than this for one that does not answer. */
export const briefly = (write: Promise<unknown>): Promise<unknown> => Promise.race([write, sleep(BRIEFLY_MS)]);
