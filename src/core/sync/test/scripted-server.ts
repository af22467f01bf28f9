// A fake lab server for tests, reached over a real connection. The test decides its responses.
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { fetchWithLimits, withAppVersion } from '../http.ts';

type Answer = (response: ServerResponse, request: IncomingMessage) => void;

export const saying =
  (status: number, body?: unknown): Answer =>
  response =>
    response.writeHead(status, { 'content-type': 'application/json' }).end(body === undefined ? '' : JSON.stringify(body));

export async function startScriptedServer() {
  const server = createServer(async (request, response) => {
    const { method, url, headers } = request;
    script.seen.push({ method, url, headers, body: await text(request) });
    script.answer(response, request);
  });
  const script = {
    answer: saying(500),
    seen: [] as Pick<IncomingMessage & { body: string }, 'method' | 'url' | 'headers' | 'body'>[],
    /**
     * The options for creating a client of this server. `baseUrl` is set when the server has started. It includes a path, to test
     * that clients ignore the path.
     */
    options: {
      baseUrl: '',
      getLabComputerToken: () => 'computer token',
      fetch: withAppVersion(fetchWithLimits, '4.5.6'),
      timeoutMs: 2000,
    },
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  script.options.baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/lab/app/`;
  return script;
}

export type ScriptedServer = Awaited<ReturnType<typeof startScriptedServer>>;
