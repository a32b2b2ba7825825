import { sleep } from '../platform/clock.ts';
import { uuid } from '../platform/uuid.ts';
import { PATIENCE_MS } from './api.ts';
import { errorCodeOf, isExpiredSession, isNetworkFailure, statusOf } from './apiFailure.ts';
import { isFault, isPermanentClientError } from './queue/replayRules.ts';

/** Whether the service may have carried a request out although it did not say so: a fault may come after the work. */
export const isOutcomeOpen = (error: unknown): boolean => isNetworkFailure(error) || isFault(error);

/**
 * The answer to something that is done once. Where it got lost, `look` reads from what the service has by now whether it was
 * done: null, and nothing, say that it was not. On a silent line nobody waits for that as long again. `doneWord` is what the
 * service refuses it with once it is done: an earlier try, whose answer could not be looked for either, may have done it.
 */
export async function answerOrFound<Answer>(
  answer: Promise<Answer>,
  look: () => Promise<Answer | null | undefined>,
  doneWord?: string,
): Promise<Answer> {
  try {
    return await answer;
  } catch (error) {
    const mayBeDone = isOutcomeOpen(error) || (doneWord && errorCodeOf(error) === doneWord);
    const found = mayBeDone && (await Promise.race([look().catch(() => null), sleep(PATIENCE_MS)]));
    if (!found) throw error;
    return found;
  }
}

/** What was last chosen for something, while nobody knows whether the service has done it. */
const open = new Map<string, { choice: string; key: string; isUnclear?: boolean }>();

/** Somebody else has signed in meanwhile, or the day is closed: that is asked before the service looks at the request. */
const isOfTheMoment = (error: unknown): boolean => isExpiredSession(error) || [403, 423].includes(statusOf(error) ?? 0);

/** Whether it is certain now that the service has not done it. After an open outcome only a refusal of the request itself says so. */
export const isSurelyRefused = (error: unknown, wasOpen: boolean | undefined): boolean =>
  !isOutcomeOpen(error) && (!wasOpen || (isPermanentClientError(statusOf(error)) && !isOfTheMoment(error)));

/**
 * Sends what somebody has chosen for something. After an open outcome the same choice goes out under the same key and gets
 * the first result, so that nothing is done twice. A clear answer ends that key, and so does another choice. `isRepeated`:
 * the result may be of an earlier time, and others may have undone it since.
 */
export async function sendChoice<Result>(
  about: string,
  choice: unknown,
  send: (headers: Record<string, string>, isRepeated: boolean) => Promise<Result>,
): Promise<Result> {
  const chosen = JSON.stringify(choice);
  const before = open.get(about);
  const mine: NonNullable<typeof before> = before?.choice === chosen ? before : { choice: chosen, key: uuid() };
  open.set(about, mine);
  const end = () => {
    if (open.get(about) === mine) open.delete(about);
  };
  try {
    const result = await send({ 'Idempotency-Key': mine.key }, mine === before);
    end();
    return result;
  } catch (error) {
    if (isSurelyRefused(error, mine.isUnclear)) end();
    else mine.isUnclear = true;
    throw error;
  }
}
