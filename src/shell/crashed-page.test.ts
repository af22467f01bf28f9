/*
 * Plays the browser's side of the pipes with crash events and counts the `Page.navigate` commands
 * that come back, on a clock that the test moves by hand.
 */
import { PassThrough } from 'node:stream';
import { setImmediate as moment } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { Connection, Session } from './connection.ts';
import { reopenPageAfterEveryCrash } from './crashed-page.ts';

afterEach(() => void vi.useRealTimers());

it('reloads a crashed page at once, and after another crash when a minute has passed or the user asks for it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const [toBrowser, fromBrowser] = [new PassThrough({ encoding: 'utf8' }), new PassThrough()];
  reopenPageAfterEveryCrash(new Session(new Connection(toBrowser, fromBrowser)));
  async function timesOpened(event: 'targetCrashed' | 'targetReloadedAfterCrash' | null, afterMs: number): Promise<number> {
    if (event) fromBrowser.write(`{"method":"Inspector.${event}"}\0`);
    // Streams deliver on the real event loop, so `setImmediate` stays unfaked and the event
    // arrives before the clock moves.
    await moment();
    vi.advanceTimersByTime(afterMs);
    // Reading empties the stream, so each count covers only the commands since the previous one.
    return String(toBrowser.read() ?? '').split('Page.navigate').length - 1;
  }

  expect(await timesOpened('targetCrashed', 0)).toBe(1);
  expect(await timesOpened('targetReloadedAfterCrash', 10_000)).toBe(0);
  // This crash comes at second 10; 49 more make 59, and the next step completes the minute since
  // the first reopening.
  expect(await timesOpened('targetCrashed', 49_000)).toBe(0);
  expect(await timesOpened(null, 1000)).toBe(1);
  expect(await timesOpened('targetCrashed', 1000)).toBe(0);
  expect(await timesOpened('targetReloadedAfterCrash', 0)).toBe(1);
  // After the user has reloaded the page, the timer must not reload it again, or typed text would be lost.
  expect(await timesOpened(null, 120_000)).toBe(0);
  expect(await timesOpened('targetCrashed', 0)).toBe(1);
});
