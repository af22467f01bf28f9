/*
 * Checks that a request is judged by its sender first and by its channel second. The fake desktop
 * keeps the registered listener in `answer`, so `ask` can send requests straight to it.
 */
import { expect, it, vi } from 'vitest';
import type { WindowRequest } from '../../shell/index.ts';
import { registerIpcHandlers } from './register.ts';

const startup = vi.fn(async () => ({ ok: true }) as const);
let answer: (request: WindowRequest) => Promise<unknown> = async () => undefined;
registerIpcHandlers({ onRequest: added => (answer = added) }, { 'computers:startup': startup }, sender => sender.isMainFrame);
const ask = (channel: unknown, isMainFrame: boolean) =>
  answer({ channel, payload: 1, sender: { isMainFrame, window: {} as never } });

it('a request that doesn’t come from the window’s page is refused before any handler runs', async () => {
  expect(await ask('computers:startup', false)).toEqual({ ok: false, code: 'FORBIDDEN' });
  expect(startup).not.toHaveBeenCalled();
});

it('a request only reaches the handler of its channel', async () => {
  expect(await ask('computers:startup', true)).toEqual({ ok: true });
  expect(startup).toHaveBeenCalledExactlyOnceWith(1);
  // `constructor` is inherited by plain objects, so a lookup without the own-key check would find
  // it. The object can't be converted to a key without throwing.
  for (const channel of ['constructor', undefined, { toString: 1 }]) {
    expect(await ask(channel, true)).toEqual({ ok: false, code: 'INVALID_REQUEST' });
  }
});
