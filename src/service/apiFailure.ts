import { fieldsOf, filledText } from '../platform/outsideData.ts';

export interface ApiAnswer<Body = unknown> {
  status: number;
  statusText: string;
  /** The parsed JSON. */
  data: Body;
  headers: Record<string, string>;
}

/**
 * A request that did not succeed. With an answer of the service it carries that as `response`; without one, a `code`:
 * "ERR_NETWORK", "ECONNABORTED" after a time-out, "ERR_CANCELED" when the caller ended it.
 */
export class ApiFailure extends Error {
  readonly code: string | undefined;
  readonly response: ApiAnswer | undefined;

  constructor(message: string, { code, response }: { code?: string; response?: ApiAnswer }) {
    super(message);
    this.name = 'ApiFailure';
    this.code = code;
    this.response = response;
  }
}

export const noAnswer = () => new ApiFailure('Network Error', { code: 'ERR_NETWORK' });

/** The status that the service refused with; none without an answer. */
export const statusOf = (error: unknown): number | undefined =>
  error instanceof ApiFailure ? error.response?.status : undefined;

/** The service's own word for what went wrong, such as "token_expired". */
export function errorCodeOf(error: unknown): string | undefined {
  return filledText(fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined).error) ?? undefined;
}

/** No answer came: the network failed, or the time was up. Nobody knows whether the request was carried out. */
export const isNetworkFailure = (error: unknown): boolean =>
  error instanceof ApiFailure && (error.code === 'ERR_NETWORK' || error.code === 'ECONNABORTED');

/** An answer that says nothing of the request itself, only that it should come again later. */
export const isServerUnavailable = (error: unknown): boolean =>
  [408, 429, 502, 503, 504].includes(statusOf(error) ?? 0);

const EXPIRED_SESSION_CODES = [
  'unauthorized',
  'token_revoked',
  'invalid_token_purpose',
  'token_expired',
  'invalid_token',
];

/** The service no longer knows the session: a 401 without a code of its own, or with one that says so. */
export function isExpiredSession(error: unknown): boolean {
  const code = errorCodeOf(error);
  return statusOf(error) === 401 && (code === undefined || EXPIRED_SESSION_CODES.includes(code));
}
