import { readFile } from 'node:fs/promises';
import { replaceFile } from './durableFile.ts';

/** Secrets in a file of their own, readable by the register's user alone. */
export function createCredentialFile(path: string) {
  /** What the file holds, once it was read: nobody else writes it, and every request asks for the login token. */
  let known: Record<string, string> | undefined;
  const secrets = async (): Promise<Record<string, string>> => {
    try {
      known ??= (JSON.parse(await readFile(path, 'utf8')) ?? {}) as Record<string, string>;
    } catch (error) {
      // What is no JSON has nothing left to lose. A file that cannot be read just now has.
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT' && !(error instanceof SyntaxError)) throw error;
      known = {};
    }
    return known;
  };
  let last: Promise<unknown> = Promise.resolve();
  return {
    read: async (key: string): Promise<string | null> => {
      await last.catch(() => {});
      return (await secrets())[key] ?? null;
    },
    /** null removes the secret. */
    write: (key: string, value: string | null): Promise<void> => {
      const next = last
        .catch(() => {})
        .then(async () => {
          const { [key]: _old, ...others } = await secrets();
          const changed = value === null ? others : { ...others, [key]: value };
          await replaceFile(path, JSON.stringify(changed));
          known = changed;
        });
      last = next;
      return next;
    },
  };
}
