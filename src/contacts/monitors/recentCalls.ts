import { now } from '../../platform/clock.ts';

const REMEMBERED_MS = 15_000;

/** A telephone line tells of one call several times. Answers whether none of these keys was seen in the last 15 seconds. */
export function rememberCalls(): (...keys: string[]) => boolean {
  const seen = new Map<string, number>();
  return (...keys) => {
    const at = now();
    for (const [key, since] of seen) if (at - since > REMEMBERED_MS) seen.delete(key);
    if (keys.some((key) => seen.has(key))) return false;
    for (const key of keys) seen.set(key, at);
    return true;
  };
}
