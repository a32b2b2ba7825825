import { readFile } from 'node:fs/promises';
import { replaceFile } from './durableFile.ts';

/** Secrets in a file of their own, readable by the register's user alone. */
export function createCredentialFile(path: string) {
  const readFileNow = async (): Promise<Record<string, string>> => {
    try {
      return JSON.parse(await readFile(path, 'utf8'));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
      throw error;
    }
  };
  let last: Promise<unknown> = Promise.resolve();
  return {
    read: async (key: string): Promise<string | null> => {
      await last.catch(() => {});
      return (await readFileNow())[key] ?? null;
    },
    /** null removes the secret. */
    write: (key: string, value: string | null): Promise<void> => {
      const next = last
        .catch(() => {})
        .then(async () => {
          const { [key]: _old, ...others } = await readFileNow();
          await replaceFile(path, JSON.stringify(value === null ? others : { ...others, [key]: value }));
        });
      last = next;
      return next;
    },
  };
}
