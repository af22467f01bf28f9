/*
 * Drives the set-up gate in a browser page whose server answers and clock the tests control. A
 * scene opens with `syncStatus` or `syncNow` held, so a request stays open until the test answers
 * or refuses it, and moving the clock forward lets the next poll go out. The order matters: a poll
 * must have been sent before it can be answered, which is why most answers follow a
 * `runFor(1000)`. The tests cover the normal first sync, a failed status request, slow and failed
 * steps, and a computer that returns after a long time.
 */
import type { FirstSyncStep, SyncStatus } from '@orvane/application';
import { expect, test } from 'vitest';
import { USUAL_ANSWERS } from '../page/usual-answers.ts';
import { openScene, type SceneWindow } from '../test/scene.ts';

const CLOCK = { clockAt: '2026-11-08T04:30:00Z' };
const STATUS = USUAL_ANSWERS.syncStatus as SyncStatus;

/**
 * Builds a status with a first sync in progress. A step's position decides its id, and the given
 * fields are spread last, so they win over the waiting defaults: `copying(DONE, { state: 'busy'
 * })` gives `records` done with count 0 and `staff` busy. Only as many steps exist as are passed,
 * so tests that check "of 5" must pass five.
 */
const copying = (...steps: Partial<FirstSyncStep>[]): SyncStatus => ({
  ...STATUS,
  firstSync: {
    isReturning: false,
    steps: steps.map((step, place) => ({
      id: (['records', 'staff', 'tests', 'invoicing', 'reports'] as const)[place] ?? 'records',
      state: 'waiting',
      count: null,
      busySince: null,
      ...step,
    })),
  },
});
const DONE = { state: 'done', count: 0 } as const;

/** The test page mounts everything twice to test cleanup, so the first request's response is ignored. */
const FIRST_READS = 2;
/**
 * The 1 passes over the ignored first request, which is left unanswered, so each later poll is
 * again the one after it.
 */
const answer = (scene: SceneWindow, status: SyncStatus) => scene.answer('syncStatus', status, 1);

const open = () => openScene('start/FirstCopy', { ...CLOCK, held: ['syncStatus'] });
const progress = (scene: SceneWindow) => scene.getByRole('progressbar').getAttribute('aria-valuenow');

test('the first sync shows each step until the login page opens, and later responses don’t hide the login page', async () => {
  const scene = await open();
  await answer(scene, copying(DONE, { state: 'done', count: 1 }, { state: 'busy' }, {}, {}));
  await scene.getByRole('list', { name: 'Steps' }).waitFor();
  expect(await scene.getByRole('listitem').allTextContents()).toEqual([
    'The lab’s records, done0 records',
    'Staff and roles, done1 person',
    'Tests, prices and packages, under way',
    'Channels, clients and payment modes, waiting',
    'Report setup and pictures, waiting',
  ]);
  // Only finished steps count towards the bar: 2 of 5 is 40. The text names the step under way,
  // which is the third.
  expect([await progress(scene), await scene.getByText('Step 3 of 5').count()]).toEqual(['40', 1]);

  // The next request is sent one second after the response, not earlier.
  await scene.clock.runFor(999);
  // The gate starts its 1000 ms timer when a response arrives, so at 999 ms there are still only
  // the first two requests.
  expect(await scene.calls('syncStatus')).toHaveLength(FIRST_READS);
  await scene.clock.runFor(1);
  // The third request is still unanswered here. Five more seconds must not add a fourth, because
  // the gate sets its next timer only after a response.
  await scene.clock.runFor(5000);
  expect(await scene.calls('syncStatus')).toHaveLength(FIRST_READS + 1);
  await answer(scene, copying(DONE, DONE, DONE, DONE, DONE));
  // With all five steps done, the text must stay at step 5 and not count on to 6.
  expect([await progress(scene), await scene.getByText('Step 5 of 5').count()]).toEqual(['100', 1]);
  await scene.clock.runFor(1000);
  // This status must have no `firstSync`, because that is what makes the gate stop polling and
  // show its children.
  await answer(scene, STATUS);
  // The progress page stays until the file of the login page has loaded.
  await scene.getByRole('button', { name: 'Log in' }).waitFor();
  expect(await scene.getByRole('progressbar').count()).toBe(0);
});

test('after the first sync, the login page shows the logo that the sync has downloaded', async () => {
  const scene = await open();
  await answer(scene, copying(DONE, DONE, DONE, DONE, { state: 'busy' }));
  // Held before the sync ends, so that the start-up request that follows the sync waits for the
  // answer with the logo.
  await scene.hold('startup');
  await scene.clock.runFor(1000);
  await answer(scene, STATUS);
  // The login page must open while the start-up request is still unanswered. The logo is added to
  // a page that is already visible.
  await scene.getByRole('button', { name: 'Log in' }).waitFor();
  const logo = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  await scene.answer('startup', { status: 'ready', labName: 'Kayal Diagnostics', appVersion: '1', computerName: 'A', logo });
  // The SVG has no content, so the test checks only that the image is in the page, not that it can
  // be seen.
  await scene.getByRole('img', { name: 'Kayal Diagnostics' }).first().waitFor({ state: 'attached' });
});

test('if the progress of the first sync can’t be loaded, the login page opens', async () => {
  const scene = await open();
  // The gate turns a refused request into null, which it treats like a status without a first
  // sync.
  await scene.refuse('syncStatus', 'INTERNAL', 1);
  const logIn = scene.getByRole('button', { name: 'Log in' });
  await logIn.waitFor();
  // The login page also requests the sync status, for its own use.
  await answer(scene, copying({ state: 'busy' }));
  // The gate set no timer after the refusal, so even a busy status and five seconds of waiting
  // can't bring the progress page back.
  await scene.clock.runFor(5000);
  expect(await logIn.isVisible()).toBe(true);
});

test('a step is called slow after eight seconds, but no longer once it has failed', async () => {
  const scene = await open();
  const slow = scene.getByText('Taking longer than usual.');
  // Reads the time from the page, because the step's age is measured against the page's clock and
  // not the clock of the test process.
  const busySince = async (agoMs: number) => new Date((await scene.evaluate(() => Date.now())) - agoMs).toISOString();
  await answer(scene, copying({ state: 'busy', busySince: await busySince(7999) }));
  await scene.getByRole('list', { name: 'Steps' }).waitFor();
  expect(await slow.count()).toBe(0);
  await scene.clock.runFor(1000);
  // Exactly 8000 ms already counts as slow, while 7999 ms above does not.
  await answer(scene, copying({ state: 'busy', busySince: await busySince(8000) }));
  expect(await slow.count()).toBe(1);
  await scene.clock.runFor(1000);
  await answer(scene, { ...copying(DONE, { state: 'failed' }), lastError: 'OFFLINE' });
  expect(await slow.count()).toBe(0);
  expect(await scene.getByRole('alert').innerText()).toContain('Couldn’t reach the server. (OFFLINE) What has come down is kept');
});

test('after the first sync has failed, "Try again" runs one attempt at a time', async () => {
  const scene = await openScene('start/FirstCopyStopped', { held: ['syncNow'] });
  await scene.getByText('Tests, prices and packages didn’t come down.').waitFor();
  // `syncNow` is held, so the second click lands while the first attempt is still running and must
  // not start another.
  await scene.getByRole('button', { name: 'Try again' }).dblclick();
  await scene.getByRole('button', { name: 'Trying…' }).waitFor();
  await scene.refuse('syncNow', 'INTERNAL');
  await scene.getByRole('button', { name: 'Try again' }).waitFor();
  // Counted after the refusal, so this also shows that the second click wasn't kept and sent
  // later.
  expect(await scene.calls('syncNow')).toHaveLength(1);
});

test.each([
  // The login page also sends a request of its own, which comes first.
  ['Login', 1],
  ['Locked', 0],
])(
  'if this computer slept for months at the page "%s", the window shows the next sync until it is complete',
  async (page, request) => {
    const scene = await openScene(`start/${page}`, { ...CLOCK, asShipped: true, held: ['syncStatus'] });
    await scene.answer('syncStatus', STATUS);
    const field = scene.getByRole('textbox').first();
    await field.waitFor();

    // The fallback only satisfies the type, because `firstSync` may be empty in a `SyncStatus`.
    // `copying` always fills it, here with five waiting steps.
    const { steps } = copying({}, {}, {}, {}, {}).firstSync ?? { steps: [] };
    const returning = { ...STATUS, lastSyncedAt: '2026-04-02T04:30:00.000Z', firstSync: { isReturning: true, steps } };
    // The page reloads, which may interrupt `answer`.
    await scene.answer('syncStatus', returning, request).catch(() => {});
    await field.waitFor({ state: 'hidden' });
    // After the reload the gate starts afresh and sends its own first request, which needs the
    // same answer again.
    await scene.answer('syncStatus', returning);
    await scene.getByText('This computer last synced on 2 Apr 2026.').waitFor();
    // The gate asks for a sync only at its first response, when no timer exists yet, so later
    // polls don't add calls.
    expect(await scene.calls('syncNow')).toHaveLength(1);
    await scene.clock.runFor(1000);
    await scene.answer('syncStatus', { ...returning, firstSync: null });
    await field.waitFor();
  },
);
