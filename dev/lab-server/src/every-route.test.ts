/*
 * Starts a lab server with the demo setup, logs in, and calls the functions of the application's
 * own client with meaningless arguments. The client sends its requests through a fetch that notes
 * each failed answer without a proper refusal code, and the test expects that list to stay empty.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { z } from 'zod';
import { HttpAdminServer } from '../../../src/core/sync/http-admin-server.ts';
import { type Desk, openDesk } from '../test/administrator.ts';
import { demoSetup } from './demo/index.ts';
import { type LabServer, startLabServer } from './index.ts';

let server: LabServer;
let desk: Desk;
let token: string;
beforeAll(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  desk = await openDesk(server);
  token = await desk.login('anjali');
});
afterAll(() => server.close());

const isRefusal = z.object({ code: z.string().refine(code => code !== 'SERVER_ERROR') });

test('the server knows every route that the application calls, and never fails with an error', async () => {
  const missing: string[] = [];
  // The requests contain invalid data. A refusal with a code is enough to show that the route exists.
  const asking = async (url: URL, init?: RequestInit): Promise<Response> => {
    const answer = await fetch(url, init);
    // A response body can be read once, so the check reads a copy and leaves the original to the
    // client.
    const said: unknown = await answer
      .clone()
      .json()
      .catch(() => null);
    if (!answer.ok && !isRefusal.safeParse(said).success) missing.push(`${init?.method} ${url.pathname}`);
    return answer;
  };
  const client = new HttpAdminServer({ baseUrl: server.url, getLabComputerToken: () => desk.labComputerToken, fetch: asking });
  // Refusals reject the call and are ignored here, because the fetch above has already judged the
  // answer.
  for (const call of Object.values(client)) await call(token, 'x', 'x', 'x', 'x').catch(() => undefined);
  expect(missing).toEqual([]);
});
