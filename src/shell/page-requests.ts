import { randomUUID } from 'node:crypto';
import { promisify } from 'node:util';
import { deflateRaw } from 'node:zlib';
import type { Session } from './connection.ts';

/** A request from the page's script. Its `channel` and `payload` haven't been checked yet. */
interface PageRequest {
  channel: unknown;
  payload: unknown;
  isMainFrame: boolean;
}

/**
 * Gives the bridge script a function `request(channel, payload)` that no other script can call. `request` uses a global function
 * that the browser adds to the page. Before the page's own scripts run, this function is saved in a local variable, and the
 * global one is deleted. Responses arrive as an event with a secret random name.
 */
export async function connectPageRequests(
  page: Session,
  mainFrame: string,
  bridgeScript: string,
  answer: (request: PageRequest) => Promise<unknown>,
): Promise<void> {
  const name = `answer-${randomUUID()}`;
  const frames = new Map<number, string>();

  page.on('Runtime.executionContextsCleared', () => frames.clear());
  page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => frames.delete(executionContextId));
  page.on('Runtime.executionContextCreated', ({ context }) => frames.set(context.id, context.auxData?.frameId));

  page.on('Runtime.bindingCalled', async ({ payload: message, executionContextId: contextId }) => {
    const request = readRequest(message);
    if (!request) return;
    const { id, channel, payload } = request;
    const detail = await answer({ channel, payload, isMainFrame: frames.get(contextId) === mainFrame })
      .then(answer => pack({ id, answer }))
      // If the response can't be converted to text, the page gets an error instead. For example, the response may be too long for
      // a string.
      .catch(() => pack({ id, failure: 'INTERNAL' }));
    const expression = `void dispatchEvent(new CustomEvent('${name}', { detail: ${JSON.stringify(detail)} }))`;
    page.post('Runtime.evaluate', { expression, contextId });
  });

  await Promise.all([
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: requestScript(name, bridgeScript) }),
  ]);
}

/**
 * The maximum length of a request, in characters. It must be enough to export a year's table. Escaping by the browser can make a
 * request six times longer. Even then, the request must be shorter than `LONGEST_MESSAGE`.
 */
const LONGEST_REQUEST = 20_000_000;

/** Parses a request from the page. Returns undefined if the request is too long, isn't valid JSON or has no numeric id. */
function readRequest(message: string): { id: number; channel?: unknown; payload?: unknown } | undefined {
  if (message.length > LONGEST_REQUEST) return undefined;
  try {
    const request = JSON.parse(message);
    return typeof request?.id === 'number' ? request : undefined;
  } catch {
    return undefined;
  }
}

/** From this length on, compressing a message is quicker than sending it uncompressed through the browser's pipe. */
const PACKED_FROM = 32 * 1024;
const deflate = promisify(deflateRaw);

type Packed = { text: string } | { deflated: string };

async function pack(message: { id: number; answer: unknown } | { id: number; failure: string }): Promise<Packed> {
  const text = JSON.stringify(message);
  return text.length < PACKED_FROM ? { text } : { deflated: (await deflate(text, { level: 1 })).toString('base64') };
}

const requestScript = (name: string, bridgeScript: string) => `(() => {
  const send = globalThis['${name}'];
  delete globalThis['${name}'];
  const waiting = new Map();
  let lastId = 0;
  const bytesOf = text => Uint8Array.fromBase64?.(text) ?? Uint8Array.from(atob(text), sign => sign.charCodeAt(0));
  const unpack = deflated =>
    new Response(new Blob([bytesOf(deflated)]).stream().pipeThrough(new DecompressionStream('deflate-raw'))).text();
  addEventListener('${name}', async ({ detail: { text, deflated } }) => {
    const { id, answer, failure } = JSON.parse(text ?? (await unpack(deflated)));
    const { resolve, reject } = waiting.get(id);
    waiting.delete(id);
    if (failure) reject(new Error(failure));
    else resolve(answer);
  });
  const request = (channel, payload) => new Promise((resolve, reject) => {
    const message = JSON.stringify({ id: ++lastId, channel, payload });
    if (message.length > ${LONGEST_REQUEST}) throw new Error('INVALID_REQUEST');
    waiting.set(lastId, { resolve, reject });
    send(message);
  });
  ${bridgeScript}
})()`;
