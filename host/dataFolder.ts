import { accessSync, chmodSync, constants, mkdirSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { setDamagedAside } from './damage.ts';
import { lockFolder } from './folderLock.ts';
import { findRunning } from './running.ts';
import { SET_ASIDE, type Unreadable } from './setAside.ts';
import { openStorage } from './storage.ts';

/** How long a host that was told to end may take for it. */
const ENDING_MS = 5000;

/** Takes the folder for this process alone. */
async function hold(folder: string): Promise<void> {
  for (const end = Date.now() + ENDING_MS; !(await lockFolder(folder)); await sleep(50 + Math.random() * 100)) {
    const running = await findRunning(folder);
    if (running) throw new Error(`The register is already running at ${running}`);
    if (Date.now() > end) throw new Error('The register is already being started.');
  }
}

/** What the host reads and writes there. Copies that somebody else has made are nobody's business. */
const OWN_FILES = /^(store|update|locked|(credentials|accepted|pages|running|demo-books)\.json(\.new)?)$/;

function closedFiles(path: string): string[] {
  try {
    accessSync(path, constants.R_OK | constants.W_OK);
    return statSync(path).isDirectory() ? readdirSync(path).flatMap((name) => closedFiles(join(path, name))) : [];
  } catch {
    return [path];
  }
}

const sentences: Record<Unreadable, (path: string) => string> = {
  storage: (path) =>
    `The register's storage could not be read and now lies in "${path}". Keep it: sales that were never sent may be in it.`,
  credentials: (path) =>
    `The saved sign-in and passwords of devices could not be read and now lie in "${path}". Enter them again.`,
  demonstration: (path) =>
    `The demonstration's books could not be read and now lie in "${path}". The shop begins anew.`,
};

/**
 * Makes the data folder ready for this host: it belongs to no other one, and all in it can be read. Fails with a sentence
 * for whoever starts the register.
 */
export async function prepareDataFolder(folder: string, checkProgram: string): Promise<void> {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
  } catch {
    throw new Error(
      `The data folder "${folder}" cannot be written. Allow it for this account, or name another with DATA=…`,
    );
  }
  try {
    chmodSync(folder, 0o700); // it may have been there before, open to all
  } catch {
    console.warn(`The data folder "${folder}" belongs to another account, which can read what is in it.`);
  }
  await hold(folder);
  const own = readdirSync(folder).filter((name) => OWN_FILES.test(name));
  const closed = own.flatMap((name) => closedFiles(join(folder, name)));
  if (closed.length)
    throw new Error(`These files belong to another account: ${closed.join(', ')}. Allow them for this one.`);

  const found = setDamagedAside(folder, checkProgram);
  if (!found.length) return;
  for (const { what, path } of found) console.warn(sentences[what](path));
  const storage = openStorage(join(folder, 'store'));
  await storage.write(Object.fromEntries(found.map(({ what, path }) => [SET_ASIDE + path, what]))).catch(() => {});
  await storage.close();
}
