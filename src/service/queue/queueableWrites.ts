import { isRecord } from '../../platform/outsideData.ts';

const NEVER_QUEUED = [/^\/pos\/orders\/[^/]+\/(refund|pay)([/?].*)?$/, /^\/pos\/tickets\/expire(\?.*)?$/];

const QUEUED = [
  /^\/pos\/(orders|printers|cash-book|tickets)(\/.*)?$/,
  /^\/pos\/loyalty\/stamp$/,
  /^\/pos\/tables\/.+\/(open|close|status)$/,
  /^\/pos\/cashrecycler\/inventory$/,
  /^\/pos\/hardware\/drawer-opened$/,
  /^\/pos\/register\/open$/,
];

/** Whether a request without answer is queued and sent again later. The path counts whole, its query included. */
export const isQueueable = (method: string, path: string): boolean =>
  ['POST', 'PUT', 'DELETE', 'PATCH'].includes(method.toUpperCase()) &&
  !NEVER_QUEUED.some((pattern) => pattern.test(path)) &&
  QUEUED.some((pattern) => pattern.test(path));

const REPORTS = [
  /^\/pos\/orders\/[^/]+\/(print-log|pager|display|split-refused\/ack)(\?.*)?$/,
  /^\/pos\/printers\/[^/]+\/heartbeat$/,
  /^\/pos\/cashrecycler\/inventory$/,
  /^\/pos\/hardware\/drawer-opened$/,
];

/** Whether a write only tells the service something: it carries no money, and nobody reads the answer or misses it. */
export const isReport = (path: string): boolean => REPORTS.some((pattern) => pattern.test(path));

/** Leaves out what only counts while a person waits for the answer: whose table it is. */
export function stripInteractiveOnlyFields(body: unknown): unknown {
  if (!isRecord(body) || !('enforceTableAccess' in body)) return body;
  const { enforceTableAccess: _, ...rest } = body;
  return rest;
}

/** The key under which the service recognises a repeated write: the caller's header, else the body's `clientId`. */
export function idempotencyKeyOf(
  options: { headers?: Record<string, string> } | undefined,
  body: unknown,
): string | undefined {
  const header = Object.entries(options?.headers ?? {}).find(([name]) => name.toLowerCase() === 'idempotency-key')?.[1];
  const clientId = isRecord(body) ? body.clientId : undefined;
  return [header, clientId].map((key) => (typeof key === 'string' ? key.trim() : '')).find((key) => key !== '');
}

/** What the client answers for a write that it has queued; `id` is the key under which it will be sent. */
export interface QueuedAnswer {
  queued: true;
  id: string;
  _offline: true;
}

export const isQueuedOffline = (body: unknown): body is QueuedAnswer =>
  isRecord(body) && body.queued === true && body._offline === true;
