/*
 * Drives the loading placeholders on the demo page in a browser and checks what is visible at
 * which moment. Tests that pass `CLOCK` run on a stopped page clock, so time moves only when they
 * run it forward, and their sums of milliseconds are exact. They rest on the limits in
 * `useLoadPhase`: 300 ms until a placeholder shows, 400 ms for which it stays at least, and 8000
 * ms until the slow message.
 */
import { expect, test } from 'vitest';
import { type Kit, openKit } from '../../test/kit.ts';

const CLOCK = { clockAt: '2026-11-12T10:00:00Z' };

const clock = (kit: Kit) => {
  const part = kit.specimen('Wait clock');
  return {
    press: (name: string) => part.getByRole('button', { name }).click(),
    // The selector asks for a `span`, because `Loading` and `LoadSlow` give the role `status` to a
    // `p` and a `div`.
    phase: () => part.locator('span[role=status]').innerText(),
    after: (ms: number) => kit.clock.runFor(ms),
  };
};

test('a fast response shows no placeholder, and a placeholder stays for its minimum time', async () => {
  const kit = await openKit('waits', CLOCK);
  const { press, phase, after } = clock(kit);
  await press('Read');
  await after(200);
  expect(await phase()).toBe('quiet');
  await press('Answer');
  expect(await phase()).toBe('idle');

  // The placeholder appears at 300 ms, so an answer at 350 ms leaves 350 of its 400 ms. After 340
  // of these it is still shown.
  await press('Read');
  await after(350);
  expect(await phase()).toBe('shown');
  await press('Answer');
  await after(340);
  expect(await phase()).toBe('shown');
  // Reading again in the last 10 ms must cancel the pending hide timer, or it would end the new
  // wait early.
  await press('Read');
  expect(await phase()).toBe('quiet');
  await after(350);
  await press('Answer');
  await after(400);
  expect(await phase()).toBe('idle');
});

test('the message about a slow server disappears when the response arrives', async () => {
  const kit = await openKit('waits', CLOCK);
  const { press, phase, after } = clock(kit);
  const slow = kit.specimen('Wait clock').getByText('The server is slow; you can keep working.');
  await press('Read');
  await after(8000);
  expect([await phase(), await slow.count()]).toEqual(['slow', 1]);
  // Shown since 300 ms, the placeholder is long past its minimum, so the answer removes it without
  // the clock moving.
  await press('Answer');
  expect([await phase(), await slow.count()]).toEqual(['idle', 0]);
});

test('a table shows neither rows nor "Nothing to show" when loading begins', async () => {
  const kit = await openKit('waits', CLOCK);
  const seen = await kit.evaluate(async () => {
    const table = document.querySelector('table[aria-label="Invoices read"]');
    const texts: string[] = [];
    // The callback runs once for each batch of changes, so a flash of old rows or of the empty
    // text would be recorded.
    const watcher = new MutationObserver(() => texts.push(table?.querySelector('tbody')?.textContent ?? ''));
    watcher.observe(table as Element, { subtree: true, childList: true, characterData: true });
    const read = [...document.querySelectorAll('button')].find(button => button.textContent === 'Read');
    read?.click();
    // Waits for microtasks only, so the table is read before a timer can change it.
    await new Promise(resolve => queueMicrotask(() => resolve(null)));
    return { texts, busy: table?.getAttribute('aria-busy') };
  });
  expect(seen).toEqual({ texts: [''], busy: 'true' });
});

test('a loading record is announced by its label only, and has a "Try again" button once it is slow', async () => {
  const kit = await openKit('waits', CLOCK);
  const part = kit.specimen('Loading');
  await part.getByRole('button', { name: 'Record' }).click();
  expect(await part.getByText('Loading…').count()).toBe(0);
  await kit.clock.runFor(300);
  expect(await part.getByRole('status').filter({ hasText: 'Loading…' }).innerText()).toBe('Loading…');
  // Together with the 300 ms above, this reaches the 8000 ms of the slow phase.
  await kit.clock.runFor(7700);
  await part.getByText('Something is wrong on this computer.').waitFor();
  await part.getByRole('button', { name: 'Try again' }).click();
  expect(await part.getByRole('status').first().innerText()).toBe('Reported: "again"');
});

test('nothing is animated if the system asks for reduced motion', async () => {
  const kit = await openKit('waits', { reducedMotion: 'reduce' });
  // This page has a real clock, so `waitFor` below bridges the quiet phase.
  await kit.specimen('Loading').getByRole('button', { name: 'Line' }).click();
  await kit.getByText('Loading…', { exact: true }).waitFor();
  expect(await kit.evaluate(() => document.getAnimations().length)).toBe(0);
});
