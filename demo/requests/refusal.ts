/** Thrown by a route, it becomes the answer: a status and a body whose `error` says why. */
export class Refusal extends Error {
  readonly statusCode: number;
  readonly body: { error: string; [detail: string]: unknown };

  constructor(statusCode: number, error: string, details: object = {}) {
    super(error);
    this.statusCode = statusCode;
    this.body = { error, ...details };
  }
}
