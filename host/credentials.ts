import { open, readFile, rename } from 'node:fs/promises';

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
          const file = await open(`${path}.new`, 'w', 0o600);
          try {
            await file.writeFile(JSON.stringify(value === null ? others : { ...others, [key]: value }));
            await file.sync();
          } finally {
            await file.close();
          }
          await rename(`${path}.new`, path);
        });
      last = next;
      return next;
    },
  };
}
