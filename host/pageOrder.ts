import { readFileSync, renameSync, writeFileSync } from 'node:fs';

const REMEMBERED = 1000;

/**
 * Knows in which order pages took the register, also after a restart of the host: only the newest may hold it, since
 * what an older one has in memory is old.
 */
export function createPageOrder(path: string, onFailure: () => void) {
  let pages: string[] = [];
  try {
    const noted = JSON.parse(readFileSync(path, 'utf8'));
    if (Array.isArray(noted)) pages = noted;
  } catch {
    // The first start, or a file that a power cut spoilt: whoever comes next is the newest.
  }
  return {
    /** Whether this page may hold the register. A page that was never here takes it. */
    admit: (id: string): boolean => {
      if (pages.includes(id)) return pages.at(-1) === id;
      pages = [...pages, id].slice(-REMEMBERED);
      try {
        writeFileSync(`${path}.new`, JSON.stringify(pages));
        renameSync(`${path}.new`, path);
      } catch {
        onFailure(); // this host knows it all the same
      }
      return true;
    },
  };
}
