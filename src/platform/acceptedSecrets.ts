import type { SecretKind, SecretVerdict } from '../../host/acceptedSecrets.ts';
import { host } from './host.ts';

export type { SecretKind, SecretVerdict };

/** What the service accepted last from whoever is signed in. The host keeps it, tells it to nobody, and counts the tries. */
export const acceptedSecrets = {
  /** Without it, only unlocking without the service will not work. */
  keep: (userId: string, kind: SecretKind, secret: string): void =>
    void host()
      .keepSecret(userId, kind, secret)
      .catch(() => {}),
  check: async (userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> =>
    host().checkSecret(userId, kind, secret),
  forget: async (): Promise<void> => host().forgetSecrets(),
};
