// A proxy to the lab server that causes network faults, to test the sync. Some requests and responses are lost, cut off or
// delayed, and some requests are sent twice.
import { createServer, type IncomingHttpHeaders, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

interface Answer {
  status: number;
  headers: IncomingHttpHeaders;
  body: Buffer;
}

type Way = 'whole' | 'lost' | 'half' | 'late' | 'answer lost' | 'answer half' | 'answer late' | 'twice' | 'again later';

/** What can happen to a request, chosen at random. Most requests arrive completely, and each fault is equally likely. */
const WAYS: readonly Way[] = [
  ...Array<Way>(12).fill('whole'),
  'lost',
  'half',
  'late',
  'answer lost',
  'answer half',
  'answer late',
  'twice',
  'again later',
];

export interface UnreliableProxy {
  url: string;
  /** How often each fault happened. */
  seen: Map<Way, number>;
  setFaulty(faulty: boolean): void;
  close(): Promise<void>;
}

/**
 * Starts a proxy that causes network faults at random. `random` returns numbers from 0 up to 1, and delays last up to `latestMs`
 * milliseconds.
 */
export async function startUnreliableProxy(target: string, random: () => number, latestMs: number): Promise<UnreliableProxy> {
  const seen = new Map<Way, number>();
  let isFaulty = true;
  const { hostname, port } = new URL(target);
  const open = ({ method, url, headers }: IncomingMessage) => request({ hostname, port, method, path: url, headers });

  const send = (incoming: IncomingMessage, body: Buffer): Promise<Answer> =>
    new Promise((resolve, reject) => {
      const outgoing = open(incoming);
      outgoing.on('error', reject);
      outgoing.on('response', answer => {
        const { statusCode: status = 502, headers } = answer;
        readWhole(answer).then(body => resolve({ status, headers, body }), reject);
      });
      outgoing.end(body);
    });

  /**
   * Passes on the stream in which the server announces changes. If `isFaulty` is true, the stream is cut off after a random time.
   */
  const stream = async (incoming: IncomingMessage, outgoing: ServerResponse) => {
    const upstream = open(incoming);
    upstream.on('response', answer => answer.pipe(outgoing.writeHead(answer.statusCode ?? 502, answer.headers)));
    upstream.on('error', () => outgoing.destroy());
    outgoing.on('close', () => upstream.destroy());
    upstream.end();
    if (!isFaulty) return;
    await wait(random() * 20 * latestMs);
    outgoing.destroy();
  };

  const deliver = async (incoming: IncomingMessage, outgoing: ServerResponse, way: Way) => {
    const body = await readWhole(incoming);
    const late = () => wait(random() * latestMs);
    if (way === 'lost') return outgoing.destroy();
    if (way === 'half') {
      const upstream = open(incoming);
      upstream.on('error', () => {});
      upstream.write(body.subarray(0, body.length / 2), () => upstream.destroy());
      return outgoing.destroy();
    }
    if (way === 'late') await late();
    if (way === 'twice') await send(incoming, body);
    if (way === 'again later')
      void late()
        .then(() => send(incoming, body))
        .catch(() => {});
    const answer = await send(incoming, body);
    if (way === 'answer lost') return outgoing.destroy();
    if (way === 'answer late') await late();
    const { 'transfer-encoding': _, ...headers } = answer.headers;
    outgoing.writeHead(answer.status, { ...headers, 'content-length': answer.body.length });
    if (way === 'answer half') outgoing.write(answer.body.subarray(0, answer.body.length / 2), () => outgoing.destroy());
    else outgoing.end(answer.body);
  };

  const server = createServer((incoming, outgoing) => {
    if (incoming.url === '/sync/stream') return void stream(incoming, outgoing);
    const way = (isFaulty && WAYS[Math.floor(random() * WAYS.length)]) || 'whole';
    seen.set(way, (seen.get(way) ?? 0) + 1);
    deliver(incoming, outgoing, way).catch(() => outgoing.destroy());
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    seen,
    setFaulty(faulty) {
      isFaulty = faulty;
    },
    close: () =>
      new Promise(resolve => {
        server.closeAllConnections();
        server.close(() => resolve());
      }),
  };
}

async function readWhole(message: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of message) chunks.push(chunk);
  return Buffer.concat(chunks);
}
