import { uuid } from '../platform/uuid.ts';
import { isNetworkFailure, isServerUnavailable } from './apiFailure.ts';

/** Whether the service may have carried a request out although it said nothing of it. */
export const isOutcomeOpen = (error: unknown): boolean => isNetworkFailure(error) || isServerUnavailable(error);

/** What was last chosen for something, while nobody knows whether the service has done it. */
const open = new Map<string, { choice: string; key: string }>();

/**
 * Sends what somebody has chosen for something. After an open outcome the same choice goes out under the same key and gets
 * the first result, so that nothing is done twice. A clear answer ends that key, and so does another choice.
 */
export async function sendChoice<Result>(
  about: string,
  choice: unknown,
  send: (headers: Record<string, string>) => Promise<Result>,
): Promise<Result> {
  const chosen = JSON.stringify(choice);
  const before = open.get(about);
  const mine = before?.choice === chosen ? before : { choice: chosen, key: uuid() };
  open.set(about, mine);
  const end = () => {
    if (open.get(about) === mine) open.delete(about);
  };
  try {
    const result = await send({ 'Idempotency-Key': mine.key });
    end();
    return result;
  } catch (error) {
    if (!isOutcomeOpen(error)) end();
    throw error;
  }
}
