import { sleep } from './clock.ts';
import { host } from './host.ts';

/**
 * The device's key-value store of texts. A write is on disk when its promise resolves; a write or read that fails
 * rejects.
 */
export const storage = {
  get: async (key: string): Promise<string | null> => host().read(key),
  /** Repeats a failed read until it succeeds: for what must not be taken as absent because of one bad read. */
  getSurely: async (key: string): Promise<string | null> => {
    for (;;) {
      try {
        return await host().read(key);
      } catch {
        await sleep(500);
      }
    }
  },
  /** All keys with this beginning and their values. */
  getAll: async (prefix: string): Promise<Record<string, string>> => host().readAll(prefix),
  set: async (key: string, value: string): Promise<void> => host().write({ [key]: value }),
  remove: async (key: string): Promise<void> => host().write({ [key]: null }),
  /** Writes several keys and removes those given as null, in one step: all of them or none. */
  change: async (changes: Record<string, string | null>): Promise<void> => host().write(changes),
};
