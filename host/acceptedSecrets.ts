import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { createCredentialFile } from './credentials.ts';

export type SecretKind = 'pin' | 'password';

/** "unknown": none of this kind was accepted from this person. "wait": after too many wrong tries none is looked at. */
export type SecretVerdict = 'right' | 'wrong' | 'unknown' | 'wait';

interface Accepted {
  userId: string;
  /** Salt and hash of each kind, in base 64. */
  hashes: Partial<Record<SecretKind, { salt: string; hash: string }>>;
}

const MOST_TRIES = 5;
const WAIT_MS = 60_000;

const hashOf = async (secret: string, salt: Buffer): Promise<Buffer> =>
  (await promisify(scrypt)(secret.normalize(), salt, 32)) as Buffer;

/**
 * The PIN and the password that the service accepted last from whoever is signed in, so that they can unlock the register
 * without it. Nobody can read them here, and a reload or a new start gives nobody more tries.
 */
export function createAcceptedSecrets(path: string, monotonicMs: () => number = () => performance.now()) {
  const file = createCredentialFile(path);
  let known: Accepted | null | undefined;
  let wrongTries = 0;
  let waitUntil = 0;

  async function accepted(): Promise<Accepted | null> {
    if (known !== undefined) return known;
    known = JSON.parse((await file.read('accepted').catch(() => null)) ?? 'null') as Accepted | null;
    wrongTries = Number(await file.read('wrongTries').catch(() => null)) || 0;
    if (wrongTries >= MOST_TRIES) waitUntil = monotonicMs() + WAIT_MS;
    return known;
  }
  /** A full disk keeps nobody out: this host knows it all the same. */
  const keep = async (key: 'accepted' | 'wrongTries', value: string | null): Promise<void> => {
    await file.write(key, value).catch(() => {});
  };
  const count = (tries: number): Promise<void> => {
    wrongTries = tries;
    return keep('wrongTries', tries ? String(tries) : null);
  };

  async function check(userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> {
    const of = await accepted();
    const expected = of?.userId === userId && of.hashes[kind];
    if (!expected) return 'unknown';
    if (monotonicMs() < waitUntil) return 'wait';
    // Counted before it is looked at: whoever ends the host right then has tried all the same.
    await count((wrongTries % MOST_TRIES) + 1);
    if (
      timingSafeEqual(await hashOf(secret, Buffer.from(expected.salt, 'base64')), Buffer.from(expected.hash, 'base64'))
    ) {
      await count(0);
      return 'right';
    }
    if (wrongTries >= MOST_TRIES) waitUntil = monotonicMs() + WAIT_MS;
    return 'wrong';
  }

  let last: Promise<unknown> = Promise.resolve();
  /** One after the other, so that no two tries count as one. */
  const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> => {
    const next = last.then(work);
    last = next.catch(() => {});
    return next;
  };

  return {
    keep: (userId: string, kind: SecretKind, secret: string): Promise<void> =>
      inTurn(async () => {
        const before = await accepted();
        const salt = randomBytes(16);
        const hash = await hashOf(secret, salt);
        const hashes = before?.userId === userId ? before.hashes : {};
        const entry = { salt: salt.toString('base64'), hash: hash.toString('base64') };
        known = { userId, hashes: { ...hashes, [kind]: entry } };
        waitUntil = 0;
        await count(0);
        await keep('accepted', JSON.stringify(known));
      }),
    check: (userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> =>
      inTurn(() => check(userId, kind, secret)),
    forget: (): Promise<void> =>
      inTurn(async () => {
        known = null;
        await keep('accepted', null);
      }),
  };
}
