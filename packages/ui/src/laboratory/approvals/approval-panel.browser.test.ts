/*
 * Plays an approver's work on a list of lab tests, and compares the recorded `approve` and
 * `sendBack` calls with what was on the screen. Keys go to the focused test of the list until a
 * dialog opens, and then to the dialog. Requests that are held wait until `answer` or `refuse`
 * settles them, which lets a test act while one is still running. Several tests type a whole
 * password where no dialog may open, to show that its letters don't work as shortcuts.
 */
import { expect, test } from 'vitest';
import { bloodCount, glucose, withDeletedValues } from '../../../page/made-up-approvals.ts';
import { result } from '../../../page/made-up-bench.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Waits for the first test to be drawn, because a key pressed earlier would find no test to act
 * on.
 */
const open = async (scene: string) => {
  const opened = await openScene(`laboratory/approval-panel/${scene}`);
  await opened
    .getByRole('button', { name: /^Choose / })
    .first()
    .waitFor();
  return opened;
};
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
const secret = (scene: SceneWindow) => scene.getByRole('textbox', { name: 'Password or PIN' });
/** A password whose first letter is also the shortcut of "Send back". */
const PASSWORD = ['b', 'l', 'u', 'e', '7', 'Enter'];
const ignoredKeysNotice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
/**
 * Reduces each call to the ids of its tests and the secret, for example `[['7 CBC', '7 URINE'],
 * 'sunbird-7a']`.
 */
const approved = async (scene: SceneWindow) =>
  (await scene.calls('approve')).map(([tests, secret]) => [(tests as { labTestId: string }[]).map(one => one.labTestId), secret]);

test('an approver ticks two of four tests by keys, and releases only them', async () => {
  const scene = await open('Mixed');
  expect(await focused(scene)).toBe('Choose CBC of R1-007');
  // The list is CBC, FBS, URINE, PAP. Space ticks CBC, two Downs lead to URINE, and Space ticks
  // it. The next Down reaches PAP, and the last one stays there because no test follows.
  for (const key of ['Space', 'ArrowDown', 'ArrowDown', 'Space', 'ArrowDown', 'ArrowDown']) await scene.keyboard.press(key);
  expect(await focused(scene)).toBe('Choose PAP of R1-007');
  const dialog = scene.getByRole('dialog', { name: 'Approve 2 tests' });
  const listed = () => dialog.getByRole('listitem').allInnerTexts();
  await scene.getByRole('button', { name: 'Approve 2 ticked' }).click();
  expect(await listed()).toEqual(['CBC of R1-007 Patient 7', 'URINE of R1-007 Patient 7']);
  // PAP is the test that nobody signs, and it isn't ticked, so the dialog has nothing to say about
  // signatures.
  expect(await dialog.getByText('No signature').count()).toBe(0);
  await scene.keyboard.press('Escape');
  // PAP has the focus but no tick. A still means the ticked tests, so the dialog lists the same
  // two as before.
  await scene.getByRole('button', { name: 'Choose PAP of R1-007' }).press('a');
  expect(await listed()).toEqual(['CBC of R1-007 Patient 7', 'URINE of R1-007 Patient 7']);
  // The letters of the password don't trigger the shortcuts of the list behind the dialog.
  await scene.keyboard.type('sunbird-7a');
  await scene.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  expect(await approved(scene)).toEqual([[['7 CBC', '7 URINE'], 'sunbird-7a']]);
  expect(await scene.getByRole('status').innerText()).toBe('2 tests of R1-007 Patient 7 approved and released.');
  // Two approved tests make one `changed` call. The button offers all tests again, so the ticks
  // are gone after the approval.
  expect([
    (await scene.calls('changed')).length,
    await scene.getByRole('button', { name: 'Approve all 4 tests' }).count(),
  ]).toEqual([1, 1]);
});

test('the dialog names the tests that nobody signs', async () => {
  const scene = await open('Mixed');
  await scene.getByRole('button', { name: 'Approve all 4 tests' }).click();
  await scene.getByText('No signature on the report for PAP.').waitFor();
});

test('Tab leads from a test to its button “Approve” first, and back', async () => {
  const scene = await open('Mixed');
  for (const name of ['CBC', 'FBS']) {
    await scene.getByRole('button', { name: `Choose ${name} of R1-007` }).focus();
    await scene.keyboard.press('Tab');
    expect(await focused(scene)).toBe(`Approve (A) ${name} of R1-007`);
    // Going back matters too, because the arrow keys and Space are used on the test's own button.
    await scene.keyboard.press('Shift+Tab');
    expect(await focused(scene)).toBe(`Choose ${name} of R1-007`);
  }
});

test.each([
  ['NotChecked', 'no reference rule of this test covers this patient’s age and sex.'],
  ['Limit', 'a result with < or > is not compared with the reference range.'],
  ['RangesNotInForce', 'the ranges of this test were not active when it was ordered.'],
])('an approver reads why no value of %s was checked', async (name, why) => {
  const scene = await open(name);
  expect(await scene.getByText('No value was checked').innerText()).toBe(
    `No value was checked: ${why} Read each value against its reference.`,
  );
});

test('if values were not checked for different reasons, each of them is marked instead', async () => {
  const scene = await open('NotCheckedForTwoReasons');
  // One sentence above the table can't give two reasons, so each of the two values has its own
  // mark and the sentence is left out.
  expect(await scene.getByRole('cell', { name: 'Not checked' }).count()).toBe(2);
  expect(await scene.getByText('No value was checked').count()).toBe(0);
});

test('an approver reads which tests an outside lab did', async () => {
  const scene = await open('Outlab');
  await scene.getByRole('region', { name: 'FBS of R1-007' }).getByText('Ran at Sahyadri Reference Laboratory').waitFor();
  expect(await scene.getByText('Ran at').count()).toBe(1);
});

test('the question before an approval names critical values, which may be further down the page', async () => {
  const scene = await open('Mixed');
  const dialog = scene.getByRole('dialog');
  await scene.getByRole('button', { name: /^Approve all/ }).click();
  expect(await dialog.getByText('Critical').allInnerTexts()).toEqual(['Critical: Haemoglobin 2.1 g/dL']);
  await scene.keyboard.press('Escape');
  await scene.getByRole('button', { name: 'Approve (A) FBS of R1-007' }).click();
  // Waits until the dialog shows FBS. Without this, the count below would also be 0 if no dialog
  // had opened yet.
  await dialog.getByText('FBS').waitFor();
  expect(await dialog.getByText('Critical').count()).toBe(0);
});

test('a wrong password approves nothing and is asked for again', async () => {
  const scene = await open('OneTest');
  // Holds the approval so that the keys below are pressed while it is still running.
  await scene.hold('approve');
  await scene.getByRole('button', { name: 'Approve FBS' }).click();
  await scene.keyboard.type('wrong');
  await scene.keyboard.press('Enter');
  // The approval is already running, so it can't be cancelled.
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Escape');
  expect(await scene.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true);
  await scene.refuse('approve', 'WRONG_SECRET');
  expect(await scene.getByRole('alert').innerText()).toBe(
    'That password or PIN is not right. Nothing was approved. If it was your PIN, try your password.',
  );
  // The wrong password is cleared, and the second Enter didn't send another approval.
  expect([await secret(scene).inputValue(), (await scene.calls('approve')).length]).toEqual(['', 1]);
  expect(await secret(scene).evaluate(box => box === document.activeElement)).toBe(true);
});

const CHANGED =
  'Someone else acted on a test first. The list now shows what is current. Press Cancel to go on with the current list.';

test('values that changed since they were shown can’t be approved until the new ones are shown', async () => {
  const scene = await open('OneTest');
  // Reading a test is held as well, because a refusal as stale makes the list read the test again.
  await scene.hold('approve', 'test');
  await scene.keyboard.press('Space');
  await scene.keyboard.press('a');
  await scene.keyboard.type('right');
  await scene.keyboard.press('Enter');
  await scene.refuse('approve', 'LAB_STALE');
  const changed = glucose(7, '290');
  // The new value comes with a new `latestId`. An approval names the `latestId` it is meant for,
  // so one for the old values can be told from one for the new.
  await scene.answer('test', { ...changed, state: { ...changed.state, latestId: 'corrected' } });
  await scene.getByText(CHANGED, { exact: true }).waitFor();
  // The open dialog still approves the values that were shown when it opened.
  await scene.keyboard.type('right');
  await scene.keyboard.press('Enter');
  await scene.refuse('approve', 'LAB_STALE');
  await scene.keyboard.press('Escape');
  await scene.getByText('1 out of range').waitFor();
  // The changed values have lost their tick, so the button no longer says "Approve 1 ticked".
  await scene.getByRole('button', { name: 'Approve FBS', exact: true }).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('a');
  await scene.keyboard.type('right');
  await scene.keyboard.press('Enter');
  await scene.answer('approve', []);
  // The two approvals from the first dialog both name the old values. Only the one from the dialog
  // opened after Cancel names `corrected`.
  const expected = (await scene.calls('approve')).map(
    ([tests]) => (tests as { expectedLatestId: string }[])[0]?.expectedLatestId,
  );
  expect(expected).toEqual(['7 FBS submitted', '7 FBS submitted', 'corrected']);
});

test('a test can only be sent back to the bench with a note', async () => {
  const scene = await open('Mixed');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('b');
  // A note of spaces alone counts as empty: it brings the alert, and nothing is sent.
  await scene.keyboard.type('   ');
  await scene.keyboard.press('Enter');
  expect(await scene.getByRole('alert').innerText()).toBe('Write a note saying what to do again.');
  expect(await scene.calls('sendBack')).toEqual([]);
  // These words follow the three spaces in the field, and end with another. The call below has
  // `Repeat it`, so the note is trimmed at both ends.
  await scene.keyboard.type('Repeat it ');
  await scene.keyboard.press('Enter');
  await scene.getByText('FBS of R1-007 sent back.').waitFor();
  expect(await scene.calls('sendBack')).toEqual([['7 FBS', 'Repeat it']]);
});

test('a test that a colleague has changed can be sent back once its new values are shown', async () => {
  const scene = await open('OneTest');
  await scene.hold('test');
  const changed = glucose(7, '290');
  const current = { ...changed, state: { ...changed.state, latestId: 'corrected' } };
  await scene.keyboard.press('b');
  await scene.keyboard.type('Repeat it');
  await scene.keyboard.press('Enter');
  // The first request checks whether the test has changed. The second one reads it again for the list.
  for (const _ of ['check', 'list']) await scene.answer('test', current);
  await scene.getByText(CHANGED, { exact: true }).waitFor();
  // The check found `corrected` instead of the `latestId` that was on the screen, so it stopped
  // before anything was sent.
  expect(await scene.calls('sendBack')).toEqual([]);

  await scene.getByRole('button', { name: 'Cancel' }).click();
  await scene.getByText('1 out of range').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('b');
  await scene.keyboard.type('Repeat it');
  await scene.keyboard.press('Enter');
  // This time the check finds the same `latestId` that the list shows, so the test is sent back.
  await scene.answer('test', current);
  expect(await scene.calls('sendBack')).toEqual([['7 FBS', 'Repeat it']]);
});

test('if a colleague decides the test while an approver types a password, the password stays and no other invoice opens', async () => {
  const scene = await open('OneTest');
  await scene.getByRole('button', { name: 'Choose FBS of R1-007' }).focus();
  await scene.keyboard.press('a');
  await scene.keyboard.type('sun');
  await scene.finishSync();
  // `attached` only asks for the text to be in the document, whether or not it is visible.
  await scene
    .getByText('No test of this invoice is waiting for approval. FBS: Released', { exact: true })
    .waitFor({ state: 'attached' });
  // Continues the password that was begun before the sync. The field holds `sunbird` only if it
  // kept both its text and the focus while the list behind it changed.
  await scene.keyboard.type('bird');
  expect(await secret(scene).inputValue()).toBe('sunbird');
  await scene.keyboard.press('Escape');
  await secret(scene).waitFor({ state: 'detached' });
  // No `decided` call was made, even after the dialog was closed, so the approver stays on this
  // invoice.
  expect(await scene.calls('decided')).toEqual([]);
});

test('a test that can’t be read doesn’t hold up the others', async () => {
  // The reads are held from the start, so that two of the tests can be answered and the other two
  // refused.
  const scene = await openScene('laboratory/approval-panel/Mixed', { held: ['test'] });
  // React's strict mode runs each effect twice, so the first four requests are obsolete.
  for (const view of [bloodCount(7), glucose(7)]) await scene.answer('test', view, 4);
  for (const code of ['TEST_NOT_FOUND', 'PATIENT_NOT_HELD']) await scene.refuse('test', code, 4);
  expect(await scene.getByRole('alert').allInnerTexts()).toEqual([
    'URINE of R1-007 could not be read. That test is no longer on this computer.',
    expect.stringContaining('PAP of R1-007 could not be read. The patient is not on this computer yet'),
  ]);
  // Only CBC and FBS could be read, so the button counts two tests instead of four.
  await scene.getByRole('button', { name: 'Approve all 2 tests' }).waitFor();
});

test('users who may not approve can read the values, but can’t decide', async () => {
  const scene = await open('ReadOnly');
  // The buttons are missing for these users, and the shortcut keys must not get round that by
  // opening a dialog.
  await scene.keyboard.press('a');
  await scene.keyboard.press('b');
  expect([
    await scene.getByRole('dialog').count(),
    await scene.getByRole('button', { name: /^(Approve|Send back)/ }).count(),
  ]).toEqual([0, 0]);
  await scene.getByText('Approving needs an approver. These tests wait for one.').waitFor();
  await scene.getByRole('table', { name: 'CBC of R1-007' }).waitFor();
});

test('values deleted after the submit are pointed out beside the test, in its table and before the approval', async () => {
  const scene = await open('DeletedValues');
  const card = scene.getByRole('region', { name: 'LFT of R1-007' });
  await card.getByText('2 values deleted').waitFor();
  const rows = await card
    .getByRole('row')
    .filter({ hasText: /empty|deleted/i })
    .allInnerTexts();
  // The cells of a row are separated by tabs in its text, and the first two are the name and the
  // value. Bilirubin is empty but not deleted, which is why three rows are found beside a count of
  // 2.
  expect(rows.map(row => row.split(/\s*\t\s*/).slice(0, 2))).toEqual([
    ['Bilirubin', 'Empty'],
    ['Albumin', 'Deleted'],
    ['Albumin share', 'Deleted'],
  ]);
  await scene.getByRole('button', { name: 'Approve all 2 tests' }).click();
  expect(await scene.getByRole('dialog').getByRole('listitem').allInnerTexts()).toEqual([
    'LFT of R1-007 Patient 7 · 2 values deleted',
    'FBS of R1-007 Patient 7',
  ]);
});

test('a deleted value that was measured again is shown once the approver pauses', async () => {
  const scene = await openScene('laboratory/approval-panel/DeletedValues', {
    held: ['test'],
    asShipped: true,
    clockAt: '2026-11-08T07:00:00Z',
  });
  const deleted = withDeletedValues(7);
  for (const view of [deleted, glucose(7)]) await scene.answer('test', view);
  await scene.getByText('2 values deleted').waitFor();
  // Moves the clock on by six seconds without a key or click. Both tests are then read again, and
  // the answers below are for those reads.
  await scene.clock.runFor(6000);
  // The new result is put after the earlier ones, which stay in the list. The table has to show
  // the later value, 3.6.
  const results = [...deleted.state.results, result('ALB', '3.6')];
  for (const view of [{ ...deleted, state: { ...deleted.state, results } }, glucose(7)]) await scene.answer('test', view);
  await scene.getByRole('cell', { name: '3.6' }).waitFor();
  expect(await scene.getByText('values deleted').count()).toBe(0);
});

test.each([
  ['whose values were deleted at the bench', 'Emptied', 'FBS'],
  ['with a text without its end', 'WithoutEnd', 'PAP'],
])('a test %s can only be sent back', async (_, name, shortCode) => {
  const scene = await open(name);
  // A can't open a dialog for this test, so the password is typed into the list. Its first letter
  // is B, which would open "Send back" if the keys after the unused A still counted.
  for (const key of ['a', ...PASSWORD]) await scene.keyboard.press(key);
  await ignoredKeysNotice(scene).waitFor();
  expect(await scene.getByRole('dialog').count()).toBe(0);
  // Once Escape has been pressed, B works again and opens the dialog.
  for (const key of ['Escape', 'b']) await scene.keyboard.press(key);
  await scene.getByRole('dialog', { name: `Send ${shortCode} of R1-007 back` }).waitFor();
});

test.each([
  // Another test is ticked here, so A would open the dialog for approving that one.
  { what: 'B on a test that can’t be sent back', name: 'TwoComputers', keys: ['ArrowDown', 'Space', 'ArrowUp', 'b'] },
  { what: 'Space on a test that can’t be ticked', name: 'TwoComputers', keys: ['Space', 'ArrowDown'] },
  { what: 'the Down key on the last test', name: 'Mixed', keys: ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown'] },
  { what: 'the Up key on the first test', name: 'Mixed', keys: ['ArrowUp'] },
])(
  'after $what, quick typing approves nothing and sends nothing back, and brings the notice about ignored keys',
  async ({ name, keys }) => {
    const scene = await open(name);
    // The last of `keys` has no effect in each case. The keys typed right after it must be ignored
    // as well: otherwise A would open the dialog, and the password with its Enter would approve
    // tests that the user didn't mean.
    for (const key of [...keys, 'a', ...PASSWORD]) await scene.keyboard.press(key);
    await ignoredKeysNotice(scene).waitFor();
    expect(await scene.getByRole('dialog').count()).toBe(0);
  },
);

test('after each test was ticked with Space and the Down key, A and the password approve them at once', async () => {
  const scene = await open('Mixed');
  // The last Down has no test to go to, just like the fourth Down in the case above. Here it
  // follows a tick on the last test, and it must not cause A and the password to be ignored.
  for (let test = 0; test < 4; test++) for (const key of ['Space', 'ArrowDown']) await scene.keyboard.press(key);
  for (const key of ['a', ...PASSWORD]) await scene.keyboard.press(key);
  // Polls because the call is recorded some time after Enter. The secret is `blue7`: A opened the
  // dialog, and Enter sent it.
  await expect.poll(() => approved(scene)).toEqual([[['7 CBC', '7 FBS', '7 URINE', '7 PAP'], 'blue7']]);
});

test('a long previous text is shown below the value, where it has room', async () => {
  const scene = await open('LongPreviousText');
  const row = scene.getByRole('row', { name: /High-grade lesion/ });
  // A long text squeezed into a narrow cell would wrap into many lines and make the row much
  // taller than this.
  expect((await row.boundingBox())?.height).toBeLessThan(250);
});

test('a test that was changed on two computers can’t be approved, but the others can', async () => {
  const scene = await open('TwoComputers');
  await scene.getByText('This test was worked on two computers.').waitFor();
  // The button names CBC alone and the dialog counts 1 test, so the test with two versions is left
  // out of the approval.
  await scene.getByRole('button', { name: 'Approve CBC', exact: true }).click();
  await scene.getByRole('dialog', { name: 'Approve 1 test' }).waitFor();
});
