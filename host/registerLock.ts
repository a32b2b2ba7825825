import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { uptime } from 'node:os';

/** Tells this start of the device from all others. */
function startOfDevice(): string {
  try {
    return readFileSync('/proc/sys/kernel/random/boot_id', 'utf8').trim();
  } catch {
    return String(Math.round(Date.now() / 1000 - uptime()));
  }
}

/** Where only the time tells, it comes out a little different each time. */
const isSameStart = (one: string, other: string): boolean =>
  one === other || Math.abs(Number(one) - Number(other)) < 60;

/**
 * Whether the register is locked, for as long as the device runs and whichever page asks. After a power cut it is open:
 * the page that starts then finds whoever was signed in.
 */
export function createRegisterLock(path: string, onFailure: () => void) {
  const start = startOfDevice();
  let isLocked = false;
  try {
    isLocked = isSameStart(readFileSync(path, 'utf8'), start);
  } catch {
    // It was open.
  }
  return {
    isLocked: async (): Promise<boolean> => isLocked,
    setLocked: async (locked: boolean): Promise<void> => {
      isLocked = locked;
      try {
        if (locked) {
          writeFileSync(`${path}.new`, start, { mode: 0o600 });
          renameSync(`${path}.new`, path);
        } else rmSync(path, { force: true });
      } catch {
        onFailure(); // this host knows it all the same
      }
    },
  };
}
