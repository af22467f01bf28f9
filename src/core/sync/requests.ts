// Sends requests for login, activation and administration. Unlike in a sync, status 401 doesn't mean that the server has blocked
// this computer.
import { AccessError } from '@orvane/application';
import { isObject } from '@orvane/domain';
import type { z } from 'zod';
import {
  estimateSlowestSendingMs,
  type Fetch,
  type LabRequestInit,
  parseWithSchema,
  REQUEST_TIMEOUT_MS,
  SilenceTimeOut,
} from './http.ts';

export interface ServerOptions {
  baseUrl: string;
  fetch: Fetch;
  timeoutMs?: number;
}

export interface ComputerOptions extends ServerOptions {
  /** Returns this computer's token. Throws if the computer isn't activated. */
  getLabComputerToken: () => string | Promise<string>;
}

export interface LabRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** The path on the server, with its query. */
  route: string;
  /** The request's body, which is sent as JSON. Without a body, the request has no content type. */
  body?: unknown;
}

export const get = (route: string): LabRequest => ({ method: 'GET', route });
export const post = (route: string, body?: unknown): LabRequest => ({ method: 'POST', route, body });
export const put = (route: string, body: unknown): LabRequest => ({ method: 'PUT', route, body });
export const patch = (route: string, body: unknown): LabRequest => ({ method: 'PATCH', route, body });
export const remove = (route: string): LabRequest => ({ method: 'DELETE', route });

/**
 * Sends a request and returns the response, even if it has an error status. Throws `OFFLINE` after a lost connection, a time-out
 * or a redirect. Redirects are never followed.
 */
export async function fetchFromLabServer(
  { baseUrl, fetch, timeoutMs = REQUEST_TIMEOUT_MS }: ServerOptions,
  { method, route, body }: LabRequest,
  headers: Record<string, string> = {},
): Promise<Response> {
  const text = JSON.stringify(body);
  const timeOut = new SilenceTimeOut(timeoutMs, estimateSlowestSendingMs(text));
  const init = {
    method,
    signal: timeOut.signal,
    onHeard: () => timeOut.heard(),
    ...(text === undefined ? { headers } : { headers: { ...headers, 'content-type': 'application/json' }, body: text }),
  } satisfies LabRequestInit;
  const url = new URL(route, baseUrl);
  try {
    return await fetch(url, init);
  } catch (error) {
    // The original error is left out, because it may quote a header with a token.
    throw new AccessError('OFFLINE', hasFailedToConnect(error));
  }
}

/** Whether a request failed before there was a connection to send it. `fetch` reports this in the error's cause. */
function hasFailedToConnect(error: unknown): boolean {
  const cause = error instanceof Error ? error.cause : null;
  // If the server has several addresses, there is one error for each.
  const causes: unknown[] = cause instanceof AggregateError ? cause.errors : [cause];
  return causes.every(
    one =>
      isObject(one) && (one.syscall === 'connect' || one.syscall === 'getaddrinfo' || one.code === 'UND_ERR_CONNECT_TIMEOUT'),
  );
}

/** Sends a request with this computer's token, and with the user's token if there is one. */
export async function sendRequestAsComputer(options: ComputerOptions, request: LabRequest, token?: string): Promise<Response> {
  let computerToken: string;
  try {
    computerToken = await options.getLabComputerToken();
  } catch {
    throw new AccessError('OFFLINE', true);
  }
  return fetchFromLabServer(options, request, {
    'x-lab-computer-token': computerToken,
    ...(token !== undefined && { authorization: `Bearer ${token}` }),
  });
}

/** Reads and checks the response body. Returns undefined if the schema refuses it. */
export async function readBodyIfValid<Schema extends z.ZodType>(answer: Response, schema: Schema) {
  const body: unknown = await answer.json().catch(() => undefined);
  return parseWithSchema(schema, body);
}

/** Reads the error code and the problems from a refusal. Both may be missing. */
export async function readRefusal(answer: Response): Promise<{ code?: unknown; problems?: unknown }> {
  const body: unknown = await answer.json().catch(() => undefined);
  return isObject(body) ? body : {};
}

export function queryOf(filters: Readonly<Record<string, string | number | null | undefined>>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(filters)) {
    if (value !== undefined && value !== null) query.set(name, String(value));
  }
  return query.size > 0 ? `?${query}` : '';
}
