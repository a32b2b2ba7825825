import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { Unreadable } from './setAside.ts';

/** Signals that end a process which meets damage in a storage. */
const CRASHES = ['SIGBUS', 'SIGSEGV', 'SIGABRT'];

/** `checkProgram` is the built `storageCheck.ts`. */
function isStorageDamaged(path: string, checkProgram: string): boolean {
  if (!existsSync(join(path, 'data.mdb'))) return false;
  const { status, signal } = spawnSync(process.execPath, [checkProgram, path], { stdio: 'ignore' });
  return status === 3 || CRASHES.includes(String(signal));
}

function isTextDamaged(path: string): boolean {
  if (!existsSync(path)) return false;
  try {
    const content = JSON.parse(readFileSync(path, 'utf8'));
    return typeof content !== 'object' || content === null;
  } catch (error) {
    return error instanceof SyntaxError;
  }
}

/**
 * Sets aside what in a data folder cannot be read, so that the register starts without it. Nothing is deleted: a storage
 * may hold sales that were never sent. Only whoever holds the folder may do this.
 */
export function setDamagedAside(folder: string, checkProgram: string): { what: Unreadable; path: string }[] {
  const found: [Unreadable, string, boolean][] = [
    ['storage', 'store', isStorageDamaged(join(folder, 'store'), checkProgram)],
    ['credentials', 'credentials.json', isTextDamaged(join(folder, 'credentials.json'))],
    ['demonstration', 'demo-books.json', isTextDamaged(join(folder, 'demo-books.json'))],
  ];
  return found
    .filter(([, , damaged]) => damaged)
    .map(([what, name]) => {
      const path = join(folder, `${name}-unreadable-${new Date().toISOString().replace(/\W/g, '')}`);
      renameSync(join(folder, name), path);
      return { what, path };
    });
}
