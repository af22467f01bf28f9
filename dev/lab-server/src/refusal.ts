/** An error that is sent to the caller as an HTTP status, with an error code if there is one. */
export class Refusal extends Error {
  readonly status: 400 | 401 | 403 | 404 | 409 | 413 | 422 | 426 | 429 | 500 | 503;
  readonly code: string | null;
  /** Further fields of the response besides the code. */
  readonly more: object;

  constructor(status: Refusal['status'], code: string | null = null, more: object = {}) {
    super(code ?? String(status));
    this.status = status;
    this.code = code;
    this.more = more;
  }
}

/** A refusal with HTTP status 409: the request contradicts the lab's data. The error code in `code` says why. */
export const conflict = (code: string): Refusal => new Refusal(409, code);

export const notFound = (): Refusal => new Refusal(404, 'NOT_FOUND');

export function known<Row extends { id: string }>(rows: readonly Row[], id: string, refusal = notFound()): Row {
  const row = rows.find(one => one.id === id);
  if (!row) throw refusal;
  return row;
}
