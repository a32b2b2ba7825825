import { host } from './host.ts';

/**
 * The device's key-value store of texts. A write is on disk when its promise resolves; a write or read that fails
 * rejects.
 */
export const storage = {
  get: (key: string): Promise<string | null> => host().read(key),
  /** All keys with this beginning and their values. */
  getAll: (prefix: string): Promise<Record<string, string>> => host().readAll(prefix),
  set: (key: string, value: string): Promise<void> => host().write({ [key]: value }),
  remove: (key: string): Promise<void> => host().write({ [key]: null }),
  /** Writes several keys and removes those given as null, in one step: all of them or none. */
  change: (changes: Record<string, string | null>): Promise<void> => host().write(changes),
};
