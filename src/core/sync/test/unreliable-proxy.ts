// A way to the lab server on which everything that can happen to a request does: it is lost, cut in the middle, late, sent
// twice, or its answer is.
import { createServer, type IncomingHttpHeaders, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

interface Answer {
  status: number;
  headers: IncomingHttpHeaders;
  body: Buffer;
}

type Way = 'whole' | 'lost' | 'half' | 'late' | 'answer lost' | 'answer half' | 'answer late' | 'twice' | 'again later';

/** Most requests get through whole; in between, each fault comes as often as the others. */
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
  /** How often each thing happened. */
  seen: Map<Way, number>;
  /** From here on nothing happens to a request any more, or again. */
  setFaulty(faulty: boolean): void;
  close(): Promise<void>;
}

/** `random` answers numbers from 0 up to 1; what is late is so by up to `latestMs`. */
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

  /** The stream of hints has no end to wait for: it flows until one side, or a fault, ends it. */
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
