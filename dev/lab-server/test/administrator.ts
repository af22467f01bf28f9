// Lets automated tests send requests to the server through `HttpAdminServer`, as the application does. This class also checks the
// server's responses.
import { randomUUID } from 'node:crypto';
import { APP_VERSION_HEADER, loginResponseSchema } from '@orvane/contracts';
import { type Fetch, withAppVersion } from '../../../src/core/sync/http.ts';
import { HttpAdminServer } from '../../../src/core/sync/http-admin-server.ts';
import { APP_VERSION, enrol } from '../../../src/core/sync/test/enrol.ts';
import { DEMO_PASSWORD } from '../src/demo/index.ts';
import type { LabServer } from '../src/index.ts';

type WithoutToken<Member> = Member extends (token: string, ...input: infer Input) => infer Answer
  ? (...input: Input) => Answer
  : never;

/** The methods of `HttpAdminServer` without their first parameter, the session token. */
export type Administrator = { [Name in keyof HttpAdminServer]: WithoutToken<HttpAdminServer[Name]> };

export interface Desk {
  labComputerId: string;
  labComputerToken: string;
  /** Logs a person in, and returns functions that send requests to the server as this person. */
  as: (username: string, password?: string) => Promise<Administrator>;
  /** Returns the functions that send requests to the server, for a person who is already logged in. */
  inSession: (token: string) => Administrator;
  /** Sends any request, including those that the client would never send. */
  ask: (token: string, method: string, path: string, body?: unknown) => Promise<{ status: number; body: unknown }>;
  login: (username: string, password?: string) => Promise<string>;
}

/** Requests uncompressed responses. The server runs in this same process, so compression would only take time. */
export const fetchPlain: Fetch = (url, init) => {
  const headers = new Headers(init?.headers);
  headers.set('accept-encoding', 'identity');
  return fetch(url, { ...init, headers });
};

/** Activates a new computer for the lab, so that people can log in on it. */
export async function openDesk(
  server: LabServer,
  name = `Desk ${randomUUID().slice(0, 4)}`,
  code: string | null = null,
): Promise<Desk> {
  const { labComputerId, labComputerToken } = await enrol(server, name, code);
  const client = new HttpAdminServer({
    baseUrl: server.url,
    fetch: withAppVersion(fetchPlain, APP_VERSION),
    getLabComputerToken: () => labComputerToken,
  });
  const ask: Desk['ask'] = async (token, method, path, body) => {
    const headers = {
      'x-lab-computer-token': labComputerToken,
      authorization: `Bearer ${token}`,
      [APP_VERSION_HEADER]: APP_VERSION,
    };
    const answer = await fetchPlain(new URL(server.url + path), {
      method,
      headers,
      body: body === undefined ? null : JSON.stringify(body),
    });
    const text = await answer.text();
    return { status: answer.status, body: text ? JSON.parse(text) : undefined };
  };
  const login: Desk['login'] = async (username, password = DEMO_PASSWORD) => {
    const answer = loginResponseSchema.parse((await ask('', 'POST', '/auth/login', { username, password })).body);
    if (answer.status !== 'ok' || !answer.token) throw new Error(`${username} was not let in`);
    return answer.token;
  };
  const inSession: Desk['inSession'] = token => {
    const members = Object.entries(client).map(([member, call]) => [member, (...input: unknown[]) => call(token, ...input)]);
    return Object.fromEntries(members);
  };
  const as: Desk['as'] = async (username, password) => inSession(await login(username, password));
  return { labComputerId, labComputerToken, as, inSession, ask, login };
}
