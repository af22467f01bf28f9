import { randomUUID } from 'node:crypto';
import type { Session } from './connection.ts';

/** A request as the page's script sent it, with the frame that it came from. */
interface PageRequest {
  channel: string;
  payload: unknown;
  isMainFrame: boolean;
}

/**
 * Gives the bridge script its one way out, `request(channel, payload)`. The browser's raw function is taken from the page
 * before any script of the page runs, and answers come as an event under a name that only the two ends know.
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
    const { id, channel, payload } = JSON.parse(message);
    const detail = await answer({ channel, payload, isMainFrame: frames.get(contextId) === mainFrame });
    const event = JSON.stringify(JSON.stringify({ id, answer: detail }));
    page.post('Runtime.evaluate', {
      expression: `void dispatchEvent(new CustomEvent('${name}', { detail: ${event} }))`,
      contextId,
    });
  });

  await Promise.all([
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: requestScript(name, bridgeScript) }),
  ]);
}

const requestScript = (name: string, bridgeScript: string) => `(() => {
  const send = globalThis['${name}'];
  delete globalThis['${name}'];
  const waiting = new Map();
  let lastId = 0;
  addEventListener('${name}', event => {
    const { id, answer } = JSON.parse(event.detail);
    waiting.get(id)?.(answer);
    waiting.delete(id);
  });
  const request = (channel, payload) => new Promise(resolve => {
    waiting.set(++lastId, resolve);
    send(JSON.stringify({ id: lastId, channel, payload }));
  });
  ${bridgeScript}
})()`;
