import { constants, openSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';

/** Opens a file for one process alone. Node hands these to the system, but has no names for them. */
const ALONE: Partial<Record<NodeJS.Platform, number>> = { darwin: 0x20 | constants.O_NONBLOCK, win32: 0x10000000 };

/**
 * Takes a folder for this process, until it ends in whatever way; false when another one has it. Nothing is left behind
 * that could keep the register from starting after a power cut.
 */
export async function lockFolder(folder: string): Promise<boolean> {
  if (process.platform !== 'linux') {
    try {
      openSync(join(folder, 'lock'), constants.O_RDWR | constants.O_CREAT | (ALONE[process.platform] ?? 0), 0o600);
      return true;
    } catch (error) {
      if (/^(EAGAIN|EBUSY)$/.test(String((error as NodeJS.ErrnoException).code))) return false;
      throw error;
    }
  }
  // A name without a file, which goes with its process. It is the same whatever path leads to the folder.
  const { dev, ino } = statSync(folder);
  return new Promise((resolve, reject) => {
    createServer((caller) => caller.destroy())
      .once('error', (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error)))
      .listen(`\0register-${dev}-${ino}`, () => resolve(true))
      .unref();
  });
}
