import { PassThrough } from 'node:stream';
import { setImmediate as moment } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { Connection, Session } from './connection.ts';
import { reopenCrashedPage } from './crashed-page.ts';

afterEach(() => void vi.useRealTimers());

it('opens a crashed page at once, and one that crashes again when the minute is over or someone asks for it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const [toBrowser, fromBrowser] = [new PassThrough({ encoding: 'utf8' }), new PassThrough()];
  reopenCrashedPage(new Session(new Connection(toBrowser, fromBrowser)));
  async function timesOpened(event: 'targetCrashed' | 'targetReloadedAfterCrash' | null, afterMs: number): Promise<number> {
    if (event) fromBrowser.write(`{"method":"Inspector.${event}"}\0`);
    await moment();
    vi.advanceTimersByTime(afterMs);
    return String(toBrowser.read() ?? '').split('Page.navigate').length - 1;
  }

  expect(await timesOpened('targetCrashed', 0)).toBe(1);
  expect(await timesOpened('targetReloadedAfterCrash', 10_000)).toBe(0);
  expect(await timesOpened('targetCrashed', 49_000)).toBe(0);
  expect(await timesOpened(null, 1000)).toBe(1);
  expect(await timesOpened('targetCrashed', 1000)).toBe(0);
  expect(await timesOpened('targetReloadedAfterCrash', 0)).toBe(1);
  // What has been typed since isn't lost to the timer.
  expect(await timesOpened(null, 120_000)).toBe(0);
  expect(await timesOpened('targetCrashed', 0)).toBe(1);
});
