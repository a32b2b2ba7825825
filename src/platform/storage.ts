import { host } from './host.ts';
import { parsedJson } from './outsideData.ts';
import { surely } from './surely.ts';

/**
 * The device's key-value store of texts. A write is on disk when its promise resolves; a write or read that fails
 * rejects.
 */
export const storage = {
  get: async (key: string): Promise<string | null> => host().read(key),
  /**
   * What is stored as JSON; null when there is none or it cannot be read. Only for what nothing is lost with: lists,
   * tables and markers that are changed have their home in `storedValues.ts`.
   */
  getJson: (key: string): Promise<unknown> => storage.get(key).then(parsedJson, () => null),
  /** Repeats a failed read until it succeeds. */
  getSurely: (key: string): Promise<string | null> => surely(() => storage.get(key)),
  /** For a text so long that it would hold up the page. */
  getBlob: async (key: string): Promise<Blob | null> => host().readBlob(key),
  /** All keys with this beginning and their values. */
  getAll: async (prefix: string): Promise<Record<string, string>> => host().readAll(prefix),
  set: async (key: string, value: string): Promise<void> => host().write({ [key]: value }),
  setBlob: async (key: string, text: Blob): Promise<void> => host().writeBlob(key, text),
  remove: async (key: string): Promise<void> => host().write({ [key]: null }),
  /** Writes several keys and removes those given as null, in one step: all of them or none. */
  change: async (changes: Record<string, string | null>): Promise<void> => host().write(changes),
};
