/*
 * Checks when an `Autosaver` sends, what it sends and which state it reports, with fake timers
 * instead of real waiting. A test types texts, moves the clock and settles saves by hand, so one
 * save can stay open while more is typed. The texts in `sent` then show which changes were merged,
 * repeated or dropped. A save must have started before it can be settled.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Autosaver, type SaveState } from './use-autosave.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Creates an autosaver whose saves wait until the test settles them, the oldest first. */
function saverAt(delayMs: number | null = 500) {
  const sent: string[] = [];
  const flights: PromiseWithResolvers<void>[] = [];
  const states: SaveState[] = [];
  const save = (what: string) => {
    sent.push(what);
    const flight = Promise.withResolvers<void>();
    flights.push(flight);
    return flight.promise;
  };
  const saver = new Autosaver<string>(save, delayMs, state => states.push(state));
  const settle = async (code?: string) => {
    const flight = flights.shift();
    if (code) flight?.reject(new Error(code));
    else flight?.resolve();
    // Runs the promise callbacks without moving the clock, so the saver has recorded the outcome,
    // and begun a following save if one is due, before the test goes on.
    await vi.advanceTimersByTimeAsync(0);
  };
  return { saver, sent, settle, state: () => states.at(-1), type: (text: string) => saver.schedule(() => text) };
}

it('saves once, half a second after the last of several changes', async () => {
  const { sent, type, settle, state } = saverAt();
  for (const text of ['1', '13', '13.2']) {
    type(text);
    await vi.advanceTimersByTimeAsync(200);
  }
  // The changes came at 0, 200 and 400 ms, and each restarted the delay. It is now 600, so the
  // save is due at 900.
  expect([sent, state()?.status]).toEqual([[], 'waiting']);
  await vi.advanceTimersByTimeAsync(300);
  expect([sent, state()?.status]).toEqual([['13.2'], 'saving']);
  await settle();
  expect(state()).toEqual({ status: 'saved', problem: null });
});

it('runs one save at a time, and sends the newest change half a second after it was made', async () => {
  const { sent, type, settle, state } = saverAt();
  type('1');
  await vi.advanceTimersByTimeAsync(500);
  type('12');
  await vi.advanceTimersByTimeAsync(600);
  // '12' came due at 1000 ms, while '1' was still being saved. This change at 1100 replaces it and
  // waits until 1600, so the end of the first save sends nothing.
  type('123');
  expect([sent, state()?.status]).toEqual([['1'], 'saving']);
  await settle();
  expect([sent, state()?.status]).toEqual([['1'], 'waiting']);
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual(['1', '123']);
});

it('a flush also saves what is typed while it runs, and returns whether everything is saved', async () => {
  const { saver, sent, type, settle } = saverAt();
  expect(await saver.flush()).toBe(true);
  type('1');
  const flushed = saver.flush();
  // `flush` awaits once before it sends. Without this step, '12' would replace '1' before the
  // first save began.
  await vi.advanceTimersByTimeAsync(0);
  type('12');
  await settle();
  await settle();
  expect([await flushed, sent]).toEqual([true, ['1', '12']]);
});

it('without a delay, a change waits until it is sent, and a later one isn’t sent with it', async () => {
  const { saver, sent, type, settle, state } = saverAt(null);
  type('1');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([sent, state()?.status]).toEqual([[], 'waiting']);
  saver.sendWaiting();
  type('12');
  saver.sendWaiting();
  // Replaces '12' and is not yet due itself, although '12' already was.
  type('123');
  await settle();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([sent, state()?.status]).toEqual([['1'], 'waiting']);
  const flushed = saver.flush();
  await vi.advanceTimersByTimeAsync(0);
  await settle();
  expect([await flushed, sent, state()?.status]).toEqual([true, ['1', '123'], 'saved']);
});

it('repeats a failed save with the next change or flush, never by itself', async () => {
  const { saver, sent, type, settle, state } = saverAt();
  type('1');
  await vi.advanceTimersByTimeAsync(500);
  await settle('INTERNAL');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([sent, state()]).toEqual([['1'], { status: 'failed', problem: 'INTERNAL' }]);

  // The failed change was put back as pending, so a flush sends it again. A second failure ends
  // the flush instead of looping.
  const failing = saver.flush();
  await vi.advanceTimersByTimeAsync(0);
  await settle('INTERNAL');
  expect(await failing).toBe(false);
  const flushed = saver.flush();
  await vi.advanceTimersByTimeAsync(0);
  await settle();
  expect([await flushed, sent, state()]).toEqual([true, ['1', '1', '1'], { status: 'saved', problem: null }]);
});

it.each(['LAB_STALE', 'TEST_SPLIT'])('saves nothing more after %s', async code => {
  const { saver, sent, type, settle, state } = saverAt();
  type('1');
  await vi.advanceTimersByTimeAsync(500);
  // Pending when the refusal arrives, so it must be dropped along with its timer.
  type('12');
  await settle(code);
  type('123');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([sent, state()]).toEqual([['1'], { status: 'stopped', problem: code }]);
  expect(await saver.flush()).toBe(false);
});

it('closing the screen does not repeat a failed save that the user gave up, but saves later changes', async () => {
  const { saver, sent, type, settle } = saverAt();
  type('1');
  await vi.advanceTimersByTimeAsync(500);
  await settle('INTERNAL');
  saver.giveUp();
  await saver.close();
  expect(sent).toEqual(['1']);
  // Scheduling reports `waiting`, which also cancels the earlier giving up.
  type('12');
  saver.close();
  await vi.advanceTimersByTimeAsync(0);
  await settle();
  type('123');
  // Has no effect here, because the status is `waiting` and not `failed`.
  saver.giveUp();
  saver.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual(['1', '12', '123']);
});
