import type { SecretKind, SecretVerdict } from '../../host/acceptedSecrets.ts';
import { host } from './host.ts';

export type { SecretKind, SecretVerdict };

/** What the service accepted here lately. The host keeps it, tells it to nobody, and counts the tries. */
export const acceptedSecrets = {
  /** `account`: with what the service answered. Without it, only getting in without the service will not work. */
  keep: (userId: string, kind: SecretKind, secret: string, account: unknown): void =>
    void host()
      .keepSecret(userId, kind, secret, JSON.stringify(account))
      .catch(() => {}),
  check: async (userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> =>
    host().checkSecret(userId, kind, secret),
  /** The service has refused it. */
  forget: (userId: string, kind: SecretKind, secret: string): void =>
    void host()
      .forgetSecret(userId, kind, secret)
      .catch(() => {}),
};
