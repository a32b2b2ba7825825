import { host } from './host.ts';

/** Secrets of the device: the login token and the passwords of devices. They never go into `storage` or a log. */
export const credentials = {
  get: async (key: string): Promise<string | null> => host().readCredential(key),
  set: async (key: string, value: string): Promise<void> => host().writeCredential(key, value),
  remove: async (key: string): Promise<void> => host().writeCredential(key, null),
};
