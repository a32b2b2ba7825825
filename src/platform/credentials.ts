import { host } from './host.ts';
import { surely } from './surely.ts';

/** Secrets of the device: the login token and the passwords of devices. They never go into `storage` or a log. */
export const credentials = {
  get: async (key: string): Promise<string | null> => host().readCredential(key),
  /** Repeats a failed read until it succeeds. */
  getSurely: (key: string): Promise<string | null> => surely(() => credentials.get(key)),
  set: async (key: string, value: string): Promise<void> => host().writeCredential(key, value),
  remove: async (key: string): Promise<void> => host().writeCredential(key, null),
};
