import {
  BadRequestError,
  BatchTooLargeError,
  type CurrentPatient,
  isPatientFromNewerApp,
  LabComputerBlockedError,
  type PushedUnits,
  parsePatientState,
  type RecordRef,
  type ReportPicture,
  type SyncTransport,
  TransportError,
  UpgradeRequiredError,
} from '@orvane/application';
import {
  auditUploadResponseSchema,
  catalogSnapshotSchema,
  currentPatientResponseSchema,
  directorySchema,
  earlierResultsSchema,
  invoicingSetupSchema,
  type LocalAuditLogEvent,
  pullResponseSchema,
  pushResponseSchema,
  recordsResponseSchema,
  reportSetupSchema,
  startResponseSchema,
  syncedEntrySchema,
} from '@orvane/contracts';
import { isObject } from '@orvane/domain';
import type { z } from 'zod';
import { type Backoff, STREAM_BACKOFF, STREAM_STABLE_MS, subscribeToHints } from './hint-stream.ts';
import {
  discard,
  estimateSlowestSendingMs,
  type Fetch,
  fetchWithLimits,
  type LabRequestInit,
  parseWithSchema,
  path,
  REQUEST_TIMEOUT_MS,
  raceAbort,
  responseImageType,
  SilenceTimeOut,
} from './http.ts';
import { readResponseWithLongList } from './long-list.ts';

const MAX_PICTURE_BYTES = 1024 * 1024;
/** The limit for all data that a new computer downloads, measured after unpacking. Half a year at 500 invoices a day is 2 GB. */
const MAX_START_BYTES = 8 * 1024 ** 3;

/** If a response has status 204, the function that checks its body gets this symbol instead of a body. */
export const NO_CONTENT = Symbol('no content');
export const NOT_FOUND = Symbol('not found');

export interface HttpSyncTransportOptions {
  baseUrl: string;
  /** Returns this computer's token. Throws if the computer isn't activated. */
  getToken: () => string | Promise<string>;
  fetch?: Fetch;
  requestTimeoutMs?: number;
  streamBackoff?: Backoff;
  streamStableMs?: number;
}

type Check<Answer> = (body: unknown) => Answer;

interface Request {
  route: string;
  init?: LabRequestInit;
  /** Whether status 404 is a normal response of this route, meaning "no such record". */
  notFoundIsAnswer?: boolean;
  /**
   * Whether the caller can split the request into smaller ones after a timeout. If so, the request gets no extra time for sending
   * a large body.
   */
  hasParts?: boolean;
}

interface Prepared {
  url: URL;
  init: LabRequestInit;
}

const known = (revision: string | number | null): string =>
  revision === null ? '' : `?${new URLSearchParams({ known: String(revision) })}`;

const post = (route: string, body: unknown): Request => ({
  route,
  init: { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) },
});

/** Calls the lab server's sync routes. If a request fails, the sync client decides whether to repeat it. */
export class HttpSyncTransport implements SyncTransport {
  readonly #options: Required<HttpSyncTransportOptions>;
  #clockAheadMs: number | null = null;

  constructor(options: HttpSyncTransportOptions) {
    this.#options = {
      fetch: fetchWithLimits,
      requestTimeoutMs: REQUEST_TIMEOUT_MS,
      streamBackoff: STREAM_BACKOFF,
      streamStableMs: STREAM_STABLE_MS,
      ...options,
    };
  }

  async push(request: PushedUnits) {
    return this.#call({ ...post('/sync/push', request), hasParts: request.units.length > 1 }, by(pushResponseSchema));
  }

  async pull(after: string, limit: number) {
    return this.#call({ route: `/sync/pull?${new URLSearchParams({ after, limit: String(limit) })}` }, by(pullResponseSchema));
  }

  async start() {
    const read = async (answer: Response) => {
      const { rest, items } = await readResponseWithLongList(answer, 'entries', by(syncedEntrySchema));
      return { ...by(startResponseSchema)(rest), entries: items };
    };
    // A new computer can take hours to download a large lab's data on a slow line, so there is no time limit.
    return this.#exchange({ route: '/sync/start', init: { mostBytes: MAX_START_BYTES } }, read, Number.POSITIVE_INFINITY);
  }

  async fetchRecords({ aggregateType, aggregateId }: RecordRef) {
    return this.#call({ route: path('sync', 'records', aggregateType, aggregateId) }, by(recordsResponseSchema));
  }

  async fetchEarlierResults(patientId: string) {
    return this.#call({ route: path('sync', 'patients', patientId, 'earlier-results') }, by(earlierResultsSchema));
  }

  async fetchDirectory() {
    return this.#call({ route: '/sync/directory' }, by(directorySchema));
  }

  async fetchCatalog(revision: string | null) {
    return this.#call({ route: `/sync/catalog${known(revision)}` }, asSent(catalogSnapshotSchema));
  }

  async fetchInvoicingSetup(revision: number | null) {
    return this.#call({ route: `/sync/invoicing${known(revision)}` }, asSent(invoicingSetupSchema));
  }

  async fetchReportSetup(revision: string | null) {
    return this.#call({ route: `/sync/report-setup${known(revision)}` }, asSent(reportSetupSchema));
  }

  async fetchAsset(id: string): Promise<ReportPicture> {
    return this.#exchange({ route: path('sync', 'assets', id), init: { mostBytes: MAX_PICTURE_BYTES } }, readPicture);
  }

  /** Reads a patient's current version, or null if the lab has no such patient. */
  async fetchPatient(patientId: string): Promise<CurrentPatient | null> {
    return this.#call({ route: path('sync', 'patients', patientId), notFoundIsAnswer: true }, body => {
      if (body === NOT_FOUND) return null;
      const { state, changedBy } = by(currentPatientResponseSchema)(body);
      if (isPatientFromNewerApp(state)) throw new UpgradeRequiredError();
      const patient = parsePatientState(state);
      if (patient?.id !== patientId) throw new TransportError('INVALID_RESPONSE');
      return { state: patient, changedBy };
    });
  }

  async pushAudit(events: readonly LocalAuditLogEvent[]) {
    return this.#call(post('/sync/audit-log', { events }), by(auditUploadResponseSchema));
  }

  clockAheadMs(): number | null {
    return this.#clockAheadMs;
  }

  subscribe(onHint: () => void): () => void {
    const { streamBackoff: backoff, streamStableMs: stableMs } = this.#options;
    // The stream stays open as long as the server and this program run, so its total size has no limit.
    const route = {
      route: '/sync/stream',
      init: { headers: { accept: 'text/event-stream' }, mostBytes: Number.POSITIVE_INFINITY },
    };
    return subscribeToHints({ connect: signal => this.#request(route, signal), backoff, stableMs }, onHint);
  }

  #call<Answer>(request: Request, check: Check<Answer>): Promise<Answer> {
    return this.#exchange(request, answer => parse(answer, check));
  }

  /** Sends a request and reads its response. One time-out covers finding the token, sending and reading. */
  async #exchange<Answer>(request: Request, read: (answer: Response) => Promise<Answer>, mostMs?: number): Promise<Answer> {
    const sending = request.hasParts ? 0 : estimateSlowestSendingMs(request.init?.body);
    const timeOut = new SilenceTimeOut(this.#options.requestTimeoutMs, sending, mostMs);
    const { url, init } = await this.#prepare(request, timeOut.signal);
    try {
      return await read(await this.#send({ url, init: { ...init, onHeard: () => timeOut.heard() } }, request));
    } catch (error) {
      if (timeOut.signal.aborted) throw new TransportError('TIMEOUT');
      if (isSyncError(error)) throw error;
      if (isUnreadable(error)) throw new TransportError('INVALID_RESPONSE');
      throw new TransportError('OFFLINE', wasConnected(error));
    }
  }

  async #request(request: Request, signal: AbortSignal): Promise<Response> {
    return this.#send(await this.#prepare(request, signal), request);
  }

  async #prepare({ route, init }: Request, signal: AbortSignal): Promise<Prepared> {
    const token = await raceAbort(Promise.resolve().then(this.#options.getToken), signal);
    const headers = { ...init?.headers, authorization: `Bearer ${token}` };
    return { url: new URL(route, this.#options.baseUrl), init: { ...init, headers, signal } };
  }

  async #send({ url, init }: Prepared, { notFoundIsAnswer }: Request): Promise<Response> {
    const answer = await this.#options.fetch(url, init);
    const date = Date.parse(answer.headers.get('date') ?? '');
    this.#clockAheadMs = Number.isNaN(date) ? null : Date.now() - date;
    if (answer.ok) return answer;
    if (answer.status === 403) throw await forbidden(answer);
    await discard(answer);
    if (answer.status === 404 && notFoundIsAnswer) return answer;
    throw refusal(answer.status);
  }
}

function refusal(status: number): Error {
  if (status === 401) return new LabComputerBlockedError();
  if (status === 426) return new UpgradeRequiredError();
  if (status === 400) return new BadRequestError();
  if (status === 413) return new BatchTooLargeError();
  return new TransportError('SERVER_ERROR');
}

async function forbidden(answer: Response): Promise<Error> {
  const body: unknown = await answer.json().catch(() => null);
  const isRetired = isObject(body) && body.code === 'LAB_COMPUTER_RETIRED';
  return isRetired ? new LabComputerBlockedError('LAB_COMPUTER_RETIRED') : new TransportError('SERVER_ERROR');
}

const isSyncError = (error: unknown): boolean =>
  [BadRequestError, BatchTooLargeError, LabComputerBlockedError, UpgradeRequiredError, TransportError].some(
    type => error instanceof type,
  );

/** Whether a response arrived that isn't JSON or is too large. */
const isUnreadable = (error: unknown): boolean => error instanceof SyntaxError || error instanceof RangeError;

/** Whether an existing connection broke off. `fetch` reports this in the error's cause. */
function wasConnected(error: unknown): boolean {
  const cause = error instanceof Error ? error.cause : null;
  return isObject(cause) && (cause.code === 'UND_ERR_SOCKET' || cause.syscall === 'read' || cause.syscall === 'write');
}

async function parse<Answer>(answer: Response, check: Check<Answer>): Promise<Answer> {
  if (answer.status === 404) return check(NOT_FOUND);
  if (answer.status === 204) return check(NO_CONTENT);
  return check(await answer.json());
}

const by =
  <Answer>(schema: z.ZodType<Answer>): Check<Answer> =>
  body => {
    const read = parseWithSchema(schema, body);
    if (read === undefined) throw new TransportError('INVALID_RESPONSE');
    return read;
  };

/** Checks a snapshot and returns it unchanged. Unknown fields stay, because a later version may need them. */
const asSent =
  <Snapshot>(schema: z.ZodType<Snapshot>): Check<Snapshot | null> =>
  body => {
    if (body === NO_CONTENT) return null;
    by(schema)(body);
    return body as Snapshot;
  };

async function readPicture(answer: Response): Promise<ReportPicture> {
  const contentType = responseImageType(answer);
  if (!contentType) {
    await discard(answer);
    throw new TransportError('INVALID_RESPONSE');
  }
  const bytes = await answer.arrayBuffer();
  if (bytes.byteLength === 0 || bytes.byteLength > MAX_PICTURE_BYTES) throw new TransportError('INVALID_RESPONSE');
  return { contentType, bytes: new Uint8Array(bytes) };
}
