import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { closeOnQuit } from './quit.ts';

function start(core?: { close(): Promise<void> }) {
  const events: string[] = [];
  let hook: (quit: { hold(): void }) => void = () => {};
  const quitting = closeOnQuit({
    desktop: {
      onQuit: added => (hook = added),
      exit(code, lastStep) {
        lastStep?.();
        return events.push(`exit ${code}`) as never;
      },
    },
    log: { error: message => events.push(message) },
    stopWaiting: () => events.push('stop waiting'),
    core: () => core,
  });
  return { events, ...quitting, quit: () => hook({ hold: () => events.push('hold') }) };
}

it('closes the database once, however often it is asked to quit', async () => {
  const closed = Promise.withResolvers<void>();
  const close = vi.fn(() => closed.promise);
  const app = start({ close });
  app.quit();
  app.quit();
  expect(app.events).toEqual(['stop waiting', 'hold', 'stop waiting', 'hold']);
  closed.resolve();
  await vi.waitFor(() => expect(app.events.at(-1)).toBe('exit 0'), 20_000);
  expect(close).toHaveBeenCalledOnce();
});

it('ends with 1 when the database does not close', async () => {
  const app = start({ close: () => Promise.reject(new Error('disk full')) });
  app.quit();
  await vi.waitFor(() => expect(app.events.slice(-2)).toEqual(['The database did not close cleanly.', 'exit 1']), 20_000);
});

it('lets the quit go on after a refused start', () => {
  const app = start();
  app.quit();
  expect(app.events).toEqual(['stop waiting']);
});

it('starts a waiting installer last, also after a refused start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-quit-'));
  const installer = join(folder, 'installer');
  writeFileSync(installer, `#!/bin/sh\necho ran > '${folder}/ran'\n`, { mode: 0o755 });
  const app = start();
  app.installOnExit(installer);
  app.quit();
  await vi.waitFor(() => expect(app.events.at(-1)).toBe('exit 0'), 20_000);
  await vi.waitFor(() => expect(existsSync(join(folder, 'ran'))).toBe(true), 20_000);
  rmSync(folder, { recursive: true });
});
