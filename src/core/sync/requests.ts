// How the login, activation and administration clients ask the lab's server. What a refusal means, each of them says itself:
// a 401 never means here, as it does to the sync, that this computer is blocked.
import { AccessError } from '@orvane/application';
import { isObject } from '@orvane/domain';
import type { z } from 'zod';
import { type Fetch, type LabRequestInit, REQUEST_TIMEOUT_MS, readAs, SilenceTimeOut, sendingMs } from './http.ts';

export interface ServerOptions {
  baseUrl: string;
  fetch: Fetch;
  timeoutMs?: number;
}

export interface ComputerOptions extends ServerOptions {
  /** Fails while this computer is not activated. */
  getLabComputerToken: () => string | Promise<string>;
}

export interface LabRequest {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** A path from the root of the server's host, with its query. */
  route: string;
  /** Sent as JSON; a request without one says nothing of its content. */
  body?: unknown;
}

export const get = (route: string): LabRequest => ({ method: 'GET', route });
export const post = (route: string, body?: unknown): LabRequest => ({ method: 'POST', route, body });
export const put = (route: string, body: unknown): LabRequest => ({ method: 'PUT', route, body });
export const patch = (route: string, body: unknown): LabRequest => ({ method: 'PATCH', route, body });
export const remove = (route: string): LabRequest => ({ method: 'DELETE', route });

/** The server's answer, whatever it says. Without one (no connection, a time-out, a redirect) it fails with `OFFLINE`. */
export async function ask(
  { baseUrl, fetch, timeoutMs = REQUEST_TIMEOUT_MS }: ServerOptions,
  { method, route, body }: LabRequest,
  headers: Record<string, string> = {},
): Promise<Response> {
  const text = JSON.stringify(body);
  const timeOut = new SilenceTimeOut(timeoutMs, sendingMs(text));
  const init = {
    method,
    signal: timeOut.signal,
    onHeard: () => timeOut.heard(),
    ...(text === undefined ? { headers } : { headers: { ...headers, 'content-type': 'application/json' }, body: text }),
  } satisfies LabRequestInit;
  const url = new URL(route, baseUrl);
  try {
    return await fetch(url, init);
  } catch {
    // What went wrong is left out: it may quote a header, and so a token.
    throw new AccessError('OFFLINE');
  }
}

/** The same with this computer's token and, for a person who has one, theirs. */
export async function askAsComputer(options: ComputerOptions, request: LabRequest, token?: string): Promise<Response> {
  let computerToken: string;
  try {
    computerToken = await options.getLabComputerToken();
  } catch {
    throw new AccessError('OFFLINE');
  }
  return ask(options, request, {
    'x-lab-computer-token': computerToken,
    ...(token !== undefined && { authorization: `Bearer ${token}` }),
  });
}

/** The answer's body as the schema reads it; undefined when it cannot be read so. */
export async function readBody<Schema extends z.ZodType>(answer: Response, schema: Schema) {
  const body: unknown = await answer.json().catch(() => undefined);
  return readAs(schema, body);
}

/** What a refusal says, which may be nothing. */
export async function readRefusal(answer: Response): Promise<{ code?: unknown; problems?: unknown }> {
  const body: unknown = await answer.json().catch(() => undefined);
  return isObject(body) ? body : {};
}

/** The filters that are set, as a query. */
export function queryOf(filters: Readonly<Record<string, string | number | null | undefined>>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(filters)) {
    if (value !== undefined && value !== null) query.set(name, String(value));
  }
  return query.size > 0 ? `?${query}` : '';
}
