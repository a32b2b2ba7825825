import { open } from 'lmdb';

export function openStorage(path: string) {
  // Without overlapping sync a write is on disk, not only committed, when its promise resolves.
  const store = open<string, string>({ path, encoding: 'string', overlappingSync: false });
  return {
    read: async (key: string): Promise<string | null> => store.get(key) ?? null,
    readAll: async (prefix: string): Promise<Record<string, string>> => {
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
    close: () => store.close(),
  };
}
