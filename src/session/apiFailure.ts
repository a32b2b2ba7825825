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

/** The status that the service refused with; none without an answer. */
export const statusOf = (error: unknown): number | undefined =>
  error instanceof ApiFailure ? error.response?.status : undefined;

/** The service's own word for what went wrong, such as "token_expired". */
export function errorCodeOf(error: unknown): string | undefined {
  const body = error instanceof ApiFailure ? error.response?.data : undefined;
  const code = typeof body === 'object' && body !== null && 'error' in body ? body.error : undefined;
  return typeof code === 'string' ? code : undefined;
}
