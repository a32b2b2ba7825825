import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { closeSync, constants, openSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';

/** Opens a file for one process alone. Node hands these to the system, but has no names for them. */
const ALONE: Partial<Record<NodeJS.Platform, number>> = { darwin: 0x20 | constants.O_NONBLOCK, win32: 0x10000000 };

const isHeard = (path: string): Promise<boolean> =>
  new Promise((resolve) => {
    const caller = connect(path, () => {
      caller.destroy();
      resolve(true);
    });
    caller.on('error', ({ code }: NodeJS.ErrnoException) => resolve(!/^(ECONNREFUSED|ENOENT)$/.test(String(code))));
  });

/**
 * Whoever wants the folder listens at a socket in it, which no other account can reach, and then looks for others that are
 * heard: the later of two always finds the earlier one, so that never both have it. Perhaps neither, and they ask again.
 * A process that ends is heard no more, and the name it leaves behind is never used again.
 */
async function lockOnLinux(folder: string): Promise<boolean> {
  // By way of this a name is short enough for a socket, wherever the folder is.
  const opened = openSync(folder, constants.O_RDONLY);
  const at = (name: string) => `/proc/self/fd/${opened}/${name}`;
  const own = `lock-${randomUUID()}`;
  const server = createServer((caller) => caller.destroy()).listen(at(`${own}.new`));
  await once(server, 'listening');
  renameSync(at(`${own}.new`), at(own));

  const others = readdirSync(folder).filter((name) => /^lock-[^.]+$/.test(name) && name !== own);
  const heard = await Promise.all(others.map((name) => isHeard(at(name))));
  for (const [index, name] of others.entries()) if (!heard[index]) rmSync(at(name), { force: true });
  if (!heard.includes(true)) {
    server.unref();
    return true;
  }
  server.close();
  rmSync(at(own));
  closeSync(opened);
  return false;
}

/**
 * Takes a folder for this process, until it ends in whatever way; false when another one has it. Nothing is left behind
 * that could keep the register from starting after a power cut.
 */
export async function lockFolder(folder: string): Promise<boolean> {
  if (process.platform === 'linux') return lockOnLinux(folder);
  try {
    openSync(join(folder, 'lock'), constants.O_RDWR | constants.O_CREAT | (ALONE[process.platform] ?? 0), 0o600);
    return true;
  } catch (error) {
    if (/^(EAGAIN|EBUSY)$/.test(String((error as NodeJS.ErrnoException).code))) return false;
    throw error;
  }
}
