import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdir, open, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { checkRoom } from './disk.ts';

export interface UpdateSettings {
  /** Address of the JSON file that names the newest version. */
  versionsFile?: string | undefined;
  /** The program of this device that installs a package; it gets the package's path. */
  installer?: string | undefined;
}

/** The newest version of the register, as its service publishes it. */
export interface OfferedUpdate {
  version: string;
  url: string;
  /** For people to read, such as "48 MB"; empty when not told. */
  size: string;
  /** Without it the package can be offered, but not installed. */
  sha256: string;
}

const PROGRESS_EVERY_MS = 100;

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Reads which version there is, fetches its package, and installs only what it has itself fetched and checked. */
export function createUpdates(
  folder: string,
  progress: (received: number, total: number) => void,
  { versionsFile, installer }: UpdateSettings,
) {
  const digests = new Map<string, string>();
  let running: AbortController | undefined;
  let checked: string | undefined;

  const offered = async (): Promise<OfferedUpdate | null> => {
    if (!versionsFile) return null;
    const answer = await fetch(versionsFile, { cache: 'no-store', signal: AbortSignal.timeout(15_000) });
    const { pos } = (await answer.json()) as { pos?: Record<string, unknown> };
    if (typeof pos?.version !== 'string') return null;
    const update = { version: pos.version, url: text(pos.url), size: text(pos.size), sha256: text(pos.sha256) };
    digests.set(update.url, update.sha256);
    return update;
  };

  const fetchPackage = async (url: string, sha256: string, signal: AbortSignal): Promise<string> => {
    // The digest counts only as the service published it, whatever the page says.
    if (!digests.has(url)) await offered();
    if (!sha256 || digests.get(url) !== sha256) throw new Error('The package has no published SHA-256 digest.');
    const answer = await fetch(url, { signal, headers: { 'accept-encoding': 'identity' } });
    if (!answer.ok || !answer.body) throw new Error(`The package's address answered ${answer.status}.`);
    const total = Number(answer.headers.get('content-length')) || 0;
    await rm(folder, { recursive: true, force: true });
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const path = join(folder, basename(new URL(url).pathname).replace(/[^\w.-]/g, '_') || 'package');
    const file = await open(path, 'w', 0o600);
    try {
      const digest = createHash('sha256');
      let received = 0;
      let reported = 0;
      for await (const part of answer.body) {
        await checkRoom(folder, Math.max(total - received, part.length)); // not every package tells its size
        digest.update(part);
        await file.writeFile(part);
        received += part.length;
        if (performance.now() - reported < PROGRESS_EVERY_MS) continue;
        reported = performance.now();
        progress(received, total);
      }
      progress(received, total);
      if (digest.digest('hex') !== sha256.toLowerCase())
        throw new Error('The package does not match its published SHA-256 digest.');
      await file.sync();
    } finally {
      await file.close();
    }
    return path;
  };

  return {
    /** Rejects when the versions file cannot be read; null when it names no version. */
    offered,
    canInstall: async (): Promise<boolean> => installer !== undefined,
    /** Answers with the path of the checked package. */
    download: async (
      url: string,
      sha256: string,
    ): Promise<{ path: string } | { failed: string; cancelled: boolean }> => {
      running?.abort();
      const own = new AbortController();
      running = own;
      checked = undefined;
      try {
        const path = await fetchPackage(url, sha256, own.signal);
        own.signal.throwIfAborted();
        checked = path;
        return { path };
      } catch (error) {
        const cancelled = own.signal.aborted;
        own.abort();
        // A part of a package is of no use, and takes room. A newer download clears the folder itself.
        if (running === own) await rm(folder, { recursive: true, force: true }).catch(() => {});
        return { failed: error instanceof Error ? error.message : String(error), cancelled };
      }
    },
    cancel: async (): Promise<void> => running?.abort(),
    /** Hands the package to the device's installer; rejects unless that took it. */
    install: (path: string): Promise<void> =>
      new Promise((resolve, reject) => {
        if (!installer) throw new Error('This device has no installer for updates.');
        if (path !== checked) throw new Error('Only a package that was downloaded and checked can be installed.');
        // On its own, since an installer may end the register to replace it.
        const program = spawn(installer, [path], { stdio: 'ignore', detached: true });
        program.once('error', reject);
        program.once('exit', (code) =>
          code === 0 ? resolve() : reject(new Error(`The installer ended with code ${code}.`)),
        );
      }),
  };
}
