/** A refusal that reaches the caller as a status and a code. */
export class Refusal extends Error {
  readonly status: 400 | 401 | 403 | 404 | 409 | 413 | 422 | 426 | 429 | 500 | 503;
  readonly code: string | null;
  /** What the answer says beside the code. */
  readonly more: object;

  constructor(status: Refusal['status'], code: string | null = null, more: object = {}) {
    super(code ?? String(status));
    this.status = status;
    this.code = code;
    this.more = more;
  }
}

/** A request that goes against what the lab holds, by the code that says why. */
export const conflict = (code: string): Refusal => new Refusal(409, code);

export const notFound = (): Refusal => new Refusal(404, 'NOT_FOUND');

/** What an id of a request names, or a refusal. */
export function known<Row extends { id: string }>(rows: readonly Row[], id: string, refusal = notFound()): Row {
  const row = rows.find(one => one.id === id);
  if (!row) throw refusal;
  return row;
}
