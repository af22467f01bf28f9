/*
 * Drives the panel for recording collected samples in a browser, by keyboard and mouse, and checks
 * which requests it sends and what it shows afterwards. Each test opens its own scenes, so ticks,
 * focus and recorded calls don't carry over. `scene.calls` lists the arguments of the calls of one
 * name, and an empty list shows that a key recorded nothing. A held request stays open until the
 * test refuses or answers it, so keys can be pressed in between. Much depends on the focus,
 * because the panel handles only keys pressed inside its own section.
 */
import { expect, test } from 'vitest';
import { at } from '../../../page/made-up-invoices.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { pickChoice } from '../../../test/pick-choice.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * `ME` and `NOW` are what the panel sends if neither the collector nor the time is changed.
 */
const ME = idOf(3);
const NOW = at('09:30');
/**
 * Both tests are made from one sample, so a single request carries the two ids.
 */
const EDTA = ['7 CBC waiting', '7 ESR waiting'];

const problem = (scene: SceneWindow) => scene.getByRole('alert').innerText();

/** Sends the repeated event of a key that is held down. */
const holdDown = (scene: SceneWindow, key: string) =>
  scene.evaluate(
    key => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, repeat: true, bubbles: true })),
    key,
  );

test('C collects a single kind of sample once, and the shortcuts still work after a refusal', async () => {
  const scene = await openScene('laboratory/collection/OneSample', { held: ['collect'] });
  await scene.getByRole('button', { name: /^Collect 1 sample/ }).waitFor();
  // A key that is still held down keeps repeating its event. Repeats must not record a sample, so
  // only a fresh press counts.
  await holdDown(scene, 'Enter');
  await holdDown(scene, 'c');
  expect(await scene.calls('collect')).toEqual([]);
  await scene.keyboard.press('c');
  // The request sent by C is still open here. If this Enter sent another, the list of calls below
  // would have a third entry.
  await scene.keyboard.press('Enter');
  await scene.refuse('collect', 'ALREADY_COLLECTED');
  expect(await problem(scene)).toBe('One of those tests was collected already. It now shows what is current.');
  expect(await scene.calls('refused')).toHaveLength(1);
  await scene.keyboard.press('c');
  await scene.answer('collect', []);
  // One entry is the refused request, the other comes from the C after it. Both name the same
  // tests, so the refusal left the ticks as they were.
  expect(await scene.calls('collect')).toEqual([
    [EDTA, ME, NOW],
    [EDTA, ME, NOW],
  ]);
  // Only the accepted request is reported as collected.
  expect(await scene.calls('collected')).toEqual([[EDTA]]);
  // The invoice still lists these tests as waiting for a sample.
  await scene.getByRole('region', { name: 'EDTA whole blood taken' }).waitFor();
  await scene.getByText('No test on this invoice is waiting for a sample.').waitFor();
});

test('another collector and another time are recorded as chosen', async () => {
  const scene = await openScene('laboratory/collection/OneSample');
  await pickChoice(scene, 'Collected by', 'Asha Pillai');
  const time = scene.getByLabel('Collected at (Asia/Kolkata)');
  expect(await time.inputValue()).toBe('2026-11-08T09:30');
  // The panel has the focus again.
  await scene.keyboard.press('Space');
  expect(await scene.getByRole('checkbox', { name: 'CBC' }).evaluate(tick => tick === document.activeElement)).toBe(true);
  // C works as a shortcut only while the collector is the user. Somebody else is chosen here, so
  // it takes Enter to record the sample.
  await scene.keyboard.press('c');
  expect(await scene.calls('collect')).toEqual([]);
  // One minute after `NOW` is already too late. No request goes out for it, as the only call at
  // the end is the one for 09:12.
  await time.fill('2026-11-08T09:31');
  await time.press('Enter');
  expect(await problem(scene)).toBe('That time is later than now. Pick a time that has passed.');
  await time.fill('2026-11-08T09:12');
  await time.press('Enter');
  expect(await scene.calls('collect')).toEqual([[EDTA, idOf(2), at('09:12')]]);
});

// The field starts at 2026-11-08T09:30, and parts that aren't typed mostly keep their value. The
// day comes before the month, so “5/1/2026” is 5 January. “1.11” alone is a date, 1 November at
// the old 09:30, but “1.10 pm” is a time, 13:10 on the old day. An hour without minutes starts at
// :00, so “1pm” gives 13:00. Four Tabs lead to the minutes, where “5p” sets 05 and leaves the hour
// in the morning.
test.each([
  { typed: '8/11/2026 9:12 am', gives: '2026-11-08T09:12' },
  { typed: '5/1/2026→1:05p', gives: '2026-01-05T13:05' },
  { typed: '05/01/2026 1:05 PM', gives: '2026-01-05T13:05' },
  { typed: '050120260912', gives: '2026-01-05T09:12' },
  { typed: '→→→1:05', gives: '2026-11-08T01:05' },
  { typed: '→→→1.30 pm', gives: '2026-11-08T13:30' },
  { typed: '→→→130 pm', gives: '2026-11-08T13:30' },
  { typed: '→→→2.10', gives: '2026-11-08T02:10' },
  { typed: '→→→1pm', gives: '2026-11-08T13:00' },
  { typed: '→→→→5p', gives: '2026-11-08T09:05' },
  { typed: '11 am', gives: '2026-11-08T11:00' },
  { typed: '1.10 pm', gives: '2026-11-08T13:10' },
  { typed: '05/01/2026 1.30 PM', gives: '2026-01-05T13:30' },
  { typed: '1.11', gives: '2026-11-01T09:30' },
  { typed: '1/11→1.30 pm', gives: '2026-11-01T13:30' },
])('a time of collection typed as "$typed", with → for Tab, is $gives', async ({ typed, gives }) => {
  const scene = await openScene('laboratory/collection/OneSample');
  const time = scene.getByLabel('Collected at (Asia/Kolkata)');
  await time.focus();
  // The keys are pressed one by one, because `fill` would set the whole value at once and test
  // nothing about typing.
  for (const key of typed) await scene.keyboard.press(key === '→' ? 'Tab' : key);
  expect(await time.inputValue()).toBe(gives);
});

test('of several samples only those ticked are taken', async () => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByText('3 samples to take').waitFor();
  // C is no shortcut while three samples wait, since it wouldn't say which one is meant. The only
  // call at the end comes from Enter.
  await scene.keyboard.press('c');
  await lookUp(scene);
  // The panel itself has the focus, and Space leads from there to the ticks.
  await scene.keyboard.press('Space');
  expect(
    await scene
      .getByRole('checkbox')
      .first()
      .evaluate(tick => tick === document.activeElement),
  ).toBe(true);
  // CBC stays ticked. One ticked test is enough for a card to say “To take”, and a card without
  // any says “Not now”.
  for (const code of ['HBA1C', 'FBS', 'CULTURE']) await scene.getByRole('checkbox', { name: code }).uncheck();
  const cards = scene.getByRole('region', { name: / to take$/ });
  expect(await cards.allInnerTexts()).toEqual([
    expect.stringContaining('To take'),
    expect.stringContaining('Not now'),
    expect.stringContaining('Not now'),
  ]);
  await scene.keyboard.press('Enter');
  expect(await scene.calls('collect')).toEqual([[['7 CBC waiting'], ME, NOW]]);
  // Tests that were left out keep waiting and stay unticked. The pane's button is disabled at a
  // count of 0, so a new tick is needed first.
  await scene.getByRole('checkbox', { name: 'HBA1C' }).waitFor();
  await scene.getByText('No sample ticked').waitFor();
  expect(await scene.getByRole('button', { name: /^Collect 0 samples/ }).isDisabled()).toBe(true);
});

// The first Space only moves the focus to the first checkbox. This happens while the key is
// handled, so the second Space already reaches the checkbox. There is deliberately no wait between
// the two.
test('Space pressed twice unticks the first test, however quickly it is pressed', async () => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByText('3 samples to take').waitFor();
  for (const key of ['Space', 'Space']) await scene.keyboard.press(key);
  expect(await scene.getByRole('checkbox').first().isChecked()).toBe(false);
});

test.each(['by-heart/Collect', 'collection/InDialog'])(
  '%s: an arrow key on a checkbox, then Space and Enter, collects no sample',
  async address => {
    const scene = await openScene(`laboratory/${address}`);
    await scene.locator('[data-row], dialog').first().click();
    await scene.getByRole('checkbox').first().waitFor();
    // The arrow key doesn't lead to the next checkbox, so the panel ignores typing for a while.
    // Otherwise the second Space would change the wrong test and Enter would record the rest.
    for (const key of ['Space', 'ArrowDown', 'Space', 'Enter']) await scene.keyboard.press(key);
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await scene.calls('collect')).toEqual([]);
  },
);

test('rejecting a sample names the other tests made from it, and Enter in the dialog collects nothing', async () => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByRole('button', { name: 'Reject LFT' }).click();
  const dialog = scene.getByRole('dialog');
  await dialog.getByText('Also from this sample: TSH. Reject them too if the sample was wrong.').waitFor();
  await dialog.getByText('Released from Serum already: CREAT. What is released can be revised').waitFor();
  await dialog.getByLabel('Reason').selectOption('Wrong container');
  await scene.hold('reject');
  await dialog.getByLabel('More detail (optional)').fill(' plain tube ');
  // React passes this key on to the panel too, which must ignore it because the dialog's field
  // lies outside the panel's own element.
  await scene.keyboard.press('Enter');
  await scene.refuse('reject', 'TEST_SPLIT');
  expect(await problem(scene)).toContain('worked on two computers');
  // The dialog stays open after the refusal and keeps its values, so Enter alone sends the same
  // rejection again. The detail is sent without its outer spaces, joined to the reason with a
  // colon.
  await scene.keyboard.press('Enter');
  await scene.answer('reject', {} as never);
  await scene.getByRole('status').waitFor();
  expect(await scene.getByRole('status').innerText()).toBe('LFT: sample rejected. It is waiting for a sample again.');
  expect(await scene.calls('reject')).toEqual(Array(2).fill(['7 LFT collected', 'Wrong container: plain tube']));
  expect([await dialog.count(), await scene.calls('changed'), await scene.calls('collect')]).toEqual([
    0,
    [['7 LFT collected']],
    [],
  ]);
});

// Three samples are ticked at first, so a second Enter pressed out of habit could record them all.
// After a rejection or an undo nothing is ticked any more, and that Enter only brings up a
// message.
test.each(['Reject', 'Undo'])('%s: the next Enter records none of the samples that are still missing', async way => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByText('3 samples to take').waitFor();
  if (way === 'Reject') {
    await scene.getByRole('button', { name: 'Reject LFT' }).click();
    await scene.getByRole('dialog').getByLabel('Reason').waitFor();
  } else {
    await scene.getByRole('button', { name: 'More for LFT' }).click();
  }
  await scene.keyboard.press('Enter');
  await scene.getByText('It is waiting for a sample again.').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  expect(await problem(scene)).toBe('Tick at least one test to collect.');
  expect(await scene.calls('collect')).toEqual([]);
});

test('the question about a rejection says that results are deleted, also if a colleague enters them meanwhile', async () => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByRole('button', { name: 'Reject TSH' }).click();
  const warning = scene.getByRole('dialog').getByText('Rejecting the sample deletes the value of TSH.');
  await scene.getByRole('dialog').getByText('Also from this sample: LFT.').waitFor();
  // `count` doesn't wait, so the line above first makes sure that the dialog's text is there.
  expect(await warning.count()).toBe(0);
  // The colleague's value arrives while the dialog is open, and the warning has to appear without
  // reopening it.
  await scene.finishSync();
  await warning.waitFor();
});

test('only a collection of the user’s own, without values, can be undone', async () => {
  const scene = await openScene('laboratory/collection/Pane');
  await scene.getByRole('button', { name: 'More for LFT' }).click();
  expect(await scene.getByRole('button', { name: 'More for TSH' }).count()).toBe(0);
  await scene.getByRole('menuitem', { name: 'Undo LFT collection' }).click();
  await scene.getByText('LFT: collection undone. It is waiting for a sample again.').waitFor();
  // Unlike a rejection, an undo sends no reason, just the test's id.
  expect(await scene.calls('undoCollection')).toEqual([['7 LFT collected']]);
});

test('the dialog says if nothing is ticked, and without a staff list the user counts as the collector', async () => {
  const scene = await openScene('laboratory/collection/InDialog');
  const ticks = scene.getByRole('checkbox');
  for (const tick of await ticks.all()) await tick.uncheck();
  // The dialog's button stays enabled with nothing ticked, unlike the pane's, so the click gets an
  // explanation. `exact` is needed because the name “Collected by” also contains “Collect”.
  await scene.getByRole('button', { name: 'Collect', exact: true }).click();
  expect(await problem(scene)).toBe('Tick at least one test to collect.');

  const alone = await openScene('laboratory/collection/NoStaffList');
  await alone.getByText('This computer holds no staff list, so the sample is recorded as collected by you.').waitFor();
  await alone.getByRole('button', { name: 'Collected by: Me' }).click();
  // The user is the only choice left.
  expect(await alone.getByRole('menuitemradio').allInnerTexts()).toEqual([expect.stringMatching(/Me$/)]);
});
