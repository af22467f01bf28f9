/*
 * Runs `closeOnQuit` with a fake desktop and records the steps of quitting as text in one list, so
 * that their order can be compared. `start` keeps the callback registered with `onQuit`, and
 * `quit` calls it as the desktop would. Closing goes on asynchronously after that call, so tests
 * that expect an exit wait until it is the last entry.
 */
import { hash } from 'node:crypto';
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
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
      closeWindow: async () => void events.push('close window'),
      exit(code, lastStep) {
        // The last step runs before the exit is recorded, so a failed installer start is logged
        // ahead of `exit 0`.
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

it('closes the database once, even if asked to quit several times', async () => {
  // Stays unresolved until both quits were made, so the second arrives while the first is still
  // closing.
  const closed = Promise.withResolvers<void>();
  const close = vi.fn(() => closed.promise);
  const app = start({ close });
  app.quit();
  app.quit();
  expect(app.events).toEqual(['stop waiting', 'hold', 'close window', 'stop waiting', 'hold']);
  closed.resolve();
  await vi.waitFor(() => expect(app.events.at(-1)).toBe('exit 0'), 20_000);
  expect(close).toHaveBeenCalledOnce();
});

it('exits with code 1 if the database can’t be closed', async () => {
  const app = start({ close: () => Promise.reject(new Error('disk full')) });
  app.quit();
  await vi.waitFor(() => expect(app.events.slice(-2)).toEqual(['The database did not close cleanly.', 'exit 1']), 20_000);
});

it('after an uncaught error, closes the database and exits with code 1, without logging the error’s message', async () => {
  const close = vi.fn(async () => {});
  const app = start({ close });
  app.endAfter(new SyntaxError('"password":"hunter2" is not valid JSON'));
  // A string has no error name, so `unknown` is logged. Closing has already begun and isn't
  // started again.
  app.endAfter('another while it closes');
  app.quit();
  await vi.waitFor(() => expect(app.events.at(-1)).toBe('exit 1'), 20_000);
  expect(close).toHaveBeenCalledOnce();
  expect(app.events.filter(event => event.startsWith('The app'))).toEqual([
    'The app ends, since nothing caught a failure (SyntaxError).',
    'The app ends, since nothing caught a failure (unknown).',
  ]);
});

it('doesn’t delay quitting if the database was never opened', () => {
  const app = start();
  app.quit();
  // Quitting isn't held here, so no window is closed and `exit` isn't called.
  expect(app.events).toEqual(['stop waiting']);
});

it.runIf(process.platform !== 'win32')(
  'starts a downloaded installer at the very end, even if the start failed, but never one that has changed',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'orvane-quit-'));
    const path = join(folder, 'installer');
    const script = `#!/bin/sh\necho ran >> '${folder}/ran'\n`;
    const installer = { path, size: script.length, sha256: hash('sha256', script) };
    const quitWith = async (content: string, mode = 0o755) => {
      writeFileSync(path, content);
      chmodSync(path, mode);
      const app = start();
      // A remembered installer makes quitting hold even without a database; closing nothing then
      // gives code 0.
      app.installOnExit(installer);
      app.quit();
      await vi.waitFor(() => expect(app.events.at(-1)).toBe('exit 0'), 20_000);
      return app.events;
    };
    // `bad` is as long as `ran`, so the size still matches and only the hash differs.
    expect(await quitWith(script.replace('ran >>', 'bad >>'))).toContain('The installer could not be started.');
    // The content is right this time, but without execute permission the process can't start and
    // has no pid.
    expect(await quitWith(script, 0o644)).toContain('The installer could not be started.');
    expect(await quitWith(script)).not.toContain('The installer could not be started.');
    await vi.waitFor(() => expect(existsSync(join(folder, 'ran'))).toBe(true), 20_000);
    // `>>` appends, so a single line shows that neither earlier attempt ran.
    expect(readFileSync(join(folder, 'ran'), 'utf8')).toBe('ran\n');
    rmSync(folder, { recursive: true });
  },
);
