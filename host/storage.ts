import { ABORT, open } from 'lmdb';

// Without overlapping sync a write is on disk, not only committed, when its promise resolves.
const openStore = (path: string) => open<string, string>({ path, encoding: 'string', overlappingSync: false });

/** Goes through all that a storage holds and through its free room. Damage throws, or ends the process. */
export function checkStorage(path: string): void {
  const store = openStore(path);
  for (const { value } of store.getRange()) value.at(-1);
  store.transactionSync(() => {
    store.put('check', 'x'.repeat(100_000));
    return ABORT;
  });
}

export function openStorage(path: string) {
  const store = openStore(path);
  let isOpen = true;
  // A read that the database gets while it closes makes it throw later, where nobody can catch it.
  const mustBeOpen = () => {
    if (!isOpen) throw new Error('The storage is closed');
  };
  return {
    read: async (key: string): Promise<string | null> => {
      mustBeOpen();
      return store.get(key) ?? null;
    },
    readAll: async (prefix: string): Promise<Record<string, string>> => {
      mustBeOpen();
      const found: Record<string, string> = {};
      for (const { key, value } of store.getRange({ start: prefix, end: `${prefix}\uffff` })) found[key] = value;
      return found;
    },
    write: async (changes: Record<string, string | null>): Promise<void> => {
      await store.batch(() => {
        for (const [key, value] of Object.entries(changes)) {
          if (value === null) store.remove(key);
          else store.put(key, value);
        }
      });
    },
    close: () => {
      isOpen = false;
      return store.close();
    },
  };
}
