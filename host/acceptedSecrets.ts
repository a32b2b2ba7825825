import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { createCredentialFile } from './credentials.ts';

export type SecretKind = 'pin' | 'password';

/**
 * The account of whoever typed the right one, as it was when the service accepted it last. "unknown": none of this kind was
 * accepted from this person lately. "wait": after too many wrong tries none is looked at.
 */
export type SecretVerdict = { account: string } | 'wrong' | 'unknown' | 'wait';

interface Accepted {
  userId: string;
  account: string;
  /** Salt and hash of each kind, in base 64, and when the service accepted it. */
  hashes: Partial<Record<SecretKind, { salt: string; hash: string; at: number }>>;
}

const MOST_PEOPLE = 20;
const LONGEST_MS = 7 * 24 * 60 * 60_000;
const MOST_TRIES = 5;
const WAIT_MS = 60_000;

const hashOf = async (secret: string, salt: Buffer): Promise<Buffer> =>
  (await promisify(scrypt)(secret.normalize(), salt, 32)) as Buffer;

/**
 * The PINs and passwords that the service accepted here in the last days, so that people can work without it. Nobody can
 * read them here, and a reload or a new start gives nobody more tries.
 */
export function createAcceptedSecrets(
  path: string,
  monotonicMs: () => number = () => performance.now(),
  now: () => number = () => Date.now(),
) {
  const file = createCredentialFile(path);
  /** Who came last stands first. */
  let people: Accepted[] | undefined;
  /** For whom something wrong was typed. Somebody's own PIN takes back only what was typed for them: it buys no tries at others'. */
  let wrongTries: string[] = [];
  let waitUntil = 0;

  const listIn = async <Item>(key: string): Promise<Item[]> => {
    const list: unknown = JSON.parse((await file.read(key).catch(() => null)) ?? 'null');
    return Array.isArray(list) ? list : [];
  };
  async function accepted(): Promise<Accepted[]> {
    if (people) return people;
    wrongTries = await listIn('wrongTries');
    if (wrongTries.length >= MOST_TRIES) waitUntil = monotonicMs() + WAIT_MS;
    people = await listIn('accepted');
    return people;
  }
  /** A full disk keeps nobody out: this host knows it all the same. */
  const keep = async (key: 'accepted' | 'wrongTries', list: unknown[]): Promise<void> => {
    await file.write(key, list.length ? JSON.stringify(list) : null).catch(() => {});
  };
  const count = (tries: string[]): Promise<void> => {
    wrongTries = tries;
    return keep('wrongTries', tries);
  };
  const forgive = (userId: string): Promise<void> => count(wrongTries.filter((id) => id !== userId));
  const keepPeople = (next: Accepted[]): Promise<void> => {
    people = next;
    return keep('accepted', next);
  };

  /** What is kept of somebody, and whether this is it. */
  async function find(userId: string, kind: SecretKind) {
    const person = (await accepted()).find((each) => each.userId === userId);
    const expected = person?.hashes[kind];
    if (!person || !expected || now() - expected.at > LONGEST_MS) return undefined;
    const isRight = async (secret: string) =>
      timingSafeEqual(await hashOf(secret, Buffer.from(expected.salt, 'base64')), Buffer.from(expected.hash, 'base64'));
    return { account: person.account, isRight };
  }

  async function check(userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> {
    const found = await find(userId, kind);
    if (!found) return 'unknown';
    if (monotonicMs() < waitUntil) return 'wait';
    // Counted before it is looked at: whoever ends the host right then has tried all the same.
    await count([...(wrongTries.length < MOST_TRIES ? wrongTries : []), userId]);
    if (await found.isRight(secret)) {
      await forgive(userId);
      return { account: found.account };
    }
    if (wrongTries.length >= MOST_TRIES) waitUntil = monotonicMs() + WAIT_MS;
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
    /** The service has accepted this, and answered with this account. */
    keep: (userId: string, kind: SecretKind, secret: string, account: string): Promise<void> =>
      inTurn(async () => {
        const before = await accepted();
        const salt = randomBytes(16);
        const hash = await hashOf(secret, salt);
        const entry = { salt: salt.toString('base64'), hash: hash.toString('base64'), at: now() };
        const hashes = { ...before.find((each) => each.userId === userId)?.hashes, [kind]: entry };
        const others = before.filter((each) => each.userId !== userId);
        await forgive(userId);
        await keepPeople([{ userId, account, hashes }, ...others].slice(0, MOST_PEOPLE));
      }),
    check: (userId: string, kind: SecretKind, secret: string): Promise<SecretVerdict> =>
      inTurn(() => check(userId, kind, secret)),
    /** The service has refused this. What somebody mistyped leaves their right one. */
    forget: (userId: string, kind: SecretKind, secret: string): Promise<void> =>
      inTurn(async () => {
        if (await (await find(userId, kind))?.isRight(secret))
          await keepPeople((await accepted()).filter((each) => each.userId !== userId));
      }),
  };
}
