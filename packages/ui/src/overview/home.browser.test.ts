/*
 * Tests the Home page in a browser, in prepared scenes for different users. A scene can hold back
 * API calls and then answer or refuse them one by one, which lets the tests control the order of
 * responses. It also logs the calls, so the tests can check what was requested as well as what is
 * shown. Several tests simulate a finished sync, because that makes Home reload part of its data.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * For the tests that move the clock forward themselves.
 */
const AT = { clockAt: '2026-11-08T06:30:00Z' };
/**
 * Finds a row by the name that screen readers announce, in the form "label: value, detail" that
 * `figureName` produces.
 */
const row = (scene: SceneWindow, name: string) => scene.getByRole('button', { name });

test('each card loads on its own: a failed reload keeps its figures, and the next successful one clears the error', async () => {
  const scene = await openScene('overview/home/FrontDesk', AT);
  const day = scene.getByRole('region', { name: 'Your day' });
  await expect.poll(() => day.innerText()).toContain('Cash ₹11,200 · UPI ₹950');
  // Held back before the sync, so that the reload stays open until the test refuses it.
  await scene.hold('myDay');
  await scene.finishSync();
  await scene.refuse('myDay', 'INTERNAL');
  expect(await day.getByRole('alert').innerText()).toBe('This could not be read. Try again soon.');
  // The total of the earlier figures, ₹11,200 + ₹950. It is still there next to the error, because
  // `Block` shows a problem and existing data together.
  expect(await day.innerText()).toContain('₹12,150');
  await row(scene, 'To collect: 3, Invoices with money owed').waitFor();

  await scene.clock.runFor(60_000);
  await scene.answer('myDay', { resultsEntered: 2 });
  // Compares all lines of the card, so a leftover error or an old cash figure would fail the test.
  expect((await day.innerText()).split('\n')).toEqual(['Your day', 'Results entered', '2']);
});

test('an older response never replaces a newer one', async () => {
  const scene = await openScene('overview/home/FrontDesk', { held: ['toCollect'] });
  await row(scene, 'To collect: —, Reading…').waitFor();
  // The number of calls so far is also the index of the next call, the one that the sync causes.
  // The test answers that newer call first with 5, then the first call with 7; the row must still
  // show 5.
  const askedBefore = (await scene.calls('toCollect')).length;
  await scene.finishSync();
  await scene.answer('toCollect', { rows: [], total: 5 }, askedBefore);
  await scene.answer('toCollect', { rows: [], total: 7 }, 0);
  await row(scene, 'To collect: 5, Invoices with money owed').waitFor();
});

test('Home only requests what the user may see, and a sync doesn’t reload what a sync can’t change', async () => {
  const bench = await openScene('overview/home/Bench');
  await row(bench, 'To test: 3, 1 late now').waitFor();
  // Cuts each logged call down to its name, then removes duplicates and sorts, so that arguments,
  // repetitions and the order of the requests don't matter.
  const asked = async (scene: SceneWindow) => [...new Set((await scene.log()).map(call => call.replace(/\(.*/, '')))].sort();
  expect(await asked(bench)).toEqual(['listConflicts', 'listFlags', 'myDay', 'worklist']);

  const manager = await openScene('overview/home/Manager');
  await manager.getByRole('img', { name: /^Net sales, 26 Oct to 8 Nov: .* 5 Nov -₹350, .* today ₹38,750$/ }).waitFor();
  // Marks the end of the log before the sync, so that `slice` below returns only the requests made
  // after it.
  const before = (await manager.log()).length;
  await manager.finishSync();
  // Waits for a new request first. Otherwise the log could be read too early, and the check for
  // unwanted requests would pass without proving anything.
  await expect.poll(async () => (await manager.log()).length).toBeGreaterThan(before);
  const again = (await manager.log()).slice(before).join();
  expect(again).toContain('worklist');
  expect(again).not.toMatch(/listDiscountRequests|cashMismatches|salesSummary|turnaround/);
});

test('after an offline login Home neither shows nor requests data from the server', async () => {
  const scene = await openScene('overview/home/DiscountsOffline');
  expect(await scene.getByText('Log in online to see discount requests.').count()).toBe(1);
  expect(await scene.log()).toEqual([]);
});

test('each row and figure opens the page with its details', async () => {
  const scene = await openScene('overview/home/Manager');
  await row(scene, 'Cash mismatches: 1').click();
  await row(scene, 'On time: 60%, 1 late now').click();
  await row(scene, 'Collected: ₹29,062.50').click();
  await row(scene, 'Day book').click();
  await row(scene, 'Open the checklist').click();
  await row(scene, 'New patient').click();
  // Keeps only the calls that open something, without those starting with `openWork`. They must be
  // in the order of the clicks above.
  expect((await scene.log()).filter(call => call.startsWith('open') && !call.startsWith('openWork'))).toEqual([
    'openEntry("home", "cash", "cash-count")',
    'openEntry("home", "worklist")',
    'openTarget({"kind":"collection","day":"2026-11-08"})',
    'openEntry("money", "day-book")',
    'openEntry("setup", "readiness")',
    'openTarget({"kind":"new-patient"})',
  ]);
});

test('the lab’s figures say what was cancelled and paid back today, and nothing of it on a day without', async () => {
  const scene = await openScene('overview/home/ManagerAfterACancellation');
  await row(scene, 'Sales: ₹1,290, 5 invoices · ₹430 cancelled').waitFor();
  await row(scene, 'Collected: ₹967.50, Taken today · ₹180 paid back').waitFor();
  const quiet = await openScene('overview/home/Manager');
  // The `$` at the end matters: it makes the test fail if anything about cancelled or repaid money
  // follows.
  await quiet.getByRole('button', { name: /^Sales: .*, 14 invoices$/ }).waitFor();
  await quiet.getByRole('button', { name: /^Collected: .*, Taken today$/ }).waitFor();
});

test('Home shows the next three setup steps of a new lab, and none once the lab is ready', async () => {
  const scene = await openScene('overview/home/Manager');
  const ready = scene.getByRole('region', { name: 'Getting this lab ready' });
  await ready.getByText('3 of 6 done').waitFor();
  // Three of the six steps are done, and the other three are listed.
  expect(await ready.getByRole('listitem').allInnerTexts()).toHaveLength(3);
  // `getSettings` stays unanswered here, so this checks the card while it is still loading: it is
  // absent after 200 ms and present after 400 ms. A quick answer therefore doesn't make the
  // heading flash up.
  const quiet = await openScene('overview/home/ManagerOnAQuietDay', { held: ['getSettings'], ...AT });
  await quiet.clock.runFor(200);
  const heading = quiet.getByRole('region', { name: 'Getting this lab ready' });
  expect(await heading.count()).toBe(0);
  await quiet.clock.runFor(200);
  expect(await heading.count()).toBe(1);
});
