import { type Fields, fieldsOf } from '../platform/outsideData.ts';
import { uuid } from '../platform/uuid.ts';
import { api, currentLocationId } from './api.ts';
import { errorCodeOf, statusOf } from './apiFailure.ts';
import { isOutcomeOpen, isSurelyRefused } from './openChoices.ts';
import { isPermanentClientError } from './queue/replayRules.ts';

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/**
 * Keys of what may be at the service although nobody has said so. Whoever leaves a form before that, and fills in the same
 * once more, means the same record.
 */
const unconfirmed = new Map<string, string>();

/** Paths of what is deleted, also where nobody has said so yet. */
const deletions = new Set<string>();

/**
 * Creates one record at the service, however often somebody has to press for it. After an open outcome the first request
 * is repeated as it was, under its key; `isAsAsked` is false when what has been asked for since still has to follow.
 */
export function newRecord<Body extends object>(path: string) {
  let open: { body: Body; key: string } | undefined;
  const nameOf = (body: Body): string => JSON.stringify([currentLocationId(), path, body]);

  async function create(body: Body): Promise<{ stored: Fields; sent: Body; isAsAsked: boolean }> {
    const earlierKey = open?.key ?? unconfirmed.get(nameOf(body));
    const sent = open ?? { body, key: earlierKey ?? uuid() };
    open = undefined;
    unconfirmed.set(nameOf(sent.body), sent.key);
    try {
      const headers = { 'Idempotency-Key': sent.key };
      const stored = fieldsOf((await api.post(path, sent.body, { headers, unclearIsNoAnswer: true })).data);
      unconfirmed.delete(nameOf(sent.body));
      // The service has told again of what an earlier try made, and somebody has deleted that since.
      if (deletions.has(`${path}/${stored.id}`)) return create(body);
      return { stored, sent: sent.body, isAsAsked: isSame(sent.body, body) };
    } catch (error) {
      // A service that fails may do so after its work.
      if (!isPermanentClientError(statusOf(error)) || !isSurelyRefused(error, !!earlierKey)) {
        open = sent;
        throw error;
      }
      unconfirmed.delete(nameOf(sent.body));
      if (!isSame(sent.body, body)) return create(body);
      throw error;
    }
  }
  return { create, isOpen: () => open !== undefined };
}

/** The service names what it does not find. An older one that does not know such records at all names nothing. */
const namesMissing = (error: unknown): boolean =>
  statusOf(error) === 404 && /\w_not_found$/.test(errorCodeOf(error) ?? '');

/**
 * Deletes what is at this path; some records are closed by a request of their own. It may be gone already: since an earlier
 * try whose outcome was open, or since another register has deleted it.
 */
export async function deleteRecord(
  path: string,
  close = () => api.delete(path, { unclearIsNoAnswer: true }),
): Promise<void> {
  try {
    await close();
  } catch (error) {
    if (isOutcomeOpen(error)) deletions.add(path);
    if (!namesMissing(error) && !(deletions.has(path) && statusOf(error) === 404)) throw error;
  }
  deletions.add(path);
}
