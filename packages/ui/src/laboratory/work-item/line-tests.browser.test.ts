/*
 * Drives the invoice's table of tests as a user would, by clicks and keys, and compares both the
 * words on screen and the requests that were sent. Each test opens a scene of its own, so no test
 * depends on what another one did. `hold` keeps a request pending, which leaves time to act in
 * between; `refuse` or `answer` then ends it. A hold must therefore be set before the click or key
 * that sends the request. `calls` gives the arguments of the requests so far, so an expected list
 * also proves that nothing was sent twice.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { pickChoice } from '../../../test/pick-choice.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * The match must be exact, because the row below is named "LFT test details", which also contains
 * "LFT test".
 */
const row = (scene: SceneWindow, code: string) => scene.getByRole('row', { name: `${code} test`, exact: true });
const detail = (scene: SceneWindow, code: string) => scene.getByRole('row', { name: `${code} test details` });

async function choose(scene: SceneWindow, code: string, item: string) {
  await scene.getByRole('button', { name: `More for ${code}`, exact: true }).click();
  await scene.getByRole('menuitem', { name: item }).click();
}

/**
 * The awaited words come from the sample's heading, so the table is drawn before a test reads or
 * counts anything in it.
 */
async function openTable(options?: Parameters<typeof openScene>[1]) {
  const scene = await openScene('laboratory/work-item/EveryState', options);
  await scene.getByText('1 of 2 collected 9:20 am by Ravi Menon').waitFor();
  return scene;
}

test('tests whose sample types differ only in letter case share one heading', async () => {
  const scene = await openTable();
  const headings = scene.getByRole('row', { name: / sample$/ });
  expect(await headings.evaluateAll(rows => rows.map(row => row.ariaLabel))).toEqual(['EDTA whole blood sample', 'Serum sample']);
});

test('only an unfinished STAT test is marked beside its name', async () => {
  const scene = await openTable();
  expect(await row(scene, 'LFT').getByRole('cell').first().innerText()).toContain('Liver function test STAT');
  // The pattern is anchored, so it counts elements whose whole text is the mark, in the entire
  // table and not just in the LFT row.
  expect(
    await scene
      .getByRole('table')
      .getByText(/^(STAT|URGENT)$/)
      .count(),
  ).toBe(1);
});

test('a value, its unit and its flag are on one line', async () => {
  const scene = await openTable();
  // Text that wraps to two lines would be 40 pixels high, so a limit of 30 tells one line from
  // two.
  const result = row(scene, 'TSH').getByRole('button', { name: 'TSH values: 5.2 mIU/L High' });
  // A line is 20 pixels high.
  expect((await result.boundingBox())?.height).toBeLessThan(30);
});

test('a typed reason stays in its box until the change that needs it is saved', async () => {
  const scene = await openTable();
  await choose(scene, 'HBA1C', 'Mark HBA1C not done');
  await scene.getByRole('dialog').getByText('Tell the front desk: the patient may be due a refund.').waitFor();
  const reason = scene.getByLabel('Reason');
  // A reason of spaces counts as empty.
  await reason.fill('   ');
  await scene.keyboard.press('Enter');
  expect(await scene.getByRole('alert').innerText()).toBe('Give a reason.');
  await scene.hold('notDone');
  await reason.fill(' Patient left ');
  await scene.keyboard.press('Enter');
  // The second Enter comes while the first request is still held, and must not send another.
  await scene.keyboard.press('Enter');
  await scene.refuse('notDone', 'TEST_SPLIT');
  // The box keeps the spaces around the text, although the request gets "Patient left" without
  // them.
  expect([await scene.getByRole('alert').innerText(), await reason.inputValue()]).toEqual([
    expect.stringContaining('worked on two computers'),
    ' Patient left ',
  ]);
  // Counted before the retry, so that the difference of 7 below covers just the reads that follow
  // the saved change.
  const reads = (await scene.calls('test')).length;
  await scene.keyboard.press('Enter');
  await scene.answer('notDone', {} as never);
  // Two equal calls: the refused one and the retry. The extra Enter added none.
  expect(await scene.calls('notDone')).toEqual(Array(2).fill(['7 HBA1C collected', 'Patient left']));
  expect([await scene.getByRole('dialog').count(), await scene.calls('changed')]).toEqual([0, [[]]]);
  expect((await scene.calls('test')).length).toBe(reads + 7);

  await choose(scene, 'LFT', 'Add a reason LFT is late');
  // A locator finds its element anew at each use, so `reason` now means the box in the second
  // dialog.
  await reason.fill('Analyser down');
  await scene.hold('sloBreachReason');
  await scene.keyboard.press('Enter');
  await scene.refuse('sloBreachReason', 'NOT_BREACHED');
  expect(await scene.getByRole('alert').innerText()).toBe('That test is not late.');
});

test('a test moves to another source at once, and a refusal is explained below the test', async () => {
  const scene = await openTable({ held: ['changeTestSource'] });
  // The name stops before the source, so the locator still matches when another source is shown.
  const runsOn = scene.getByRole('button', { name: 'HBA1C runs on: ' });
  // The title has the full name, because the narrow column cuts it off.
  expect(await runsOn.getAttribute('title')).toBe('Biochemistry analyser');
  await pickChoice(scene, 'HBA1C runs on', 'Metro Reference Labs');
  // This second move is picked while the first is pending. The single call expected below shows
  // that it sends nothing.
  await pickChoice(scene, 'CBC runs on', 'Metro Reference Labs');
  await scene.refuse('changeTestSource', 'SOURCE_NOT_AVAILABLE');
  expect(await detail(scene, 'HBA1C').innerText()).toContain('This test can’t run there');
  expect(await scene.calls('changeTestSource')).toEqual([[['7 HBA1C collected'], idOf(502)]]);
  // After the refusal, the button shows the earlier source again.
  expect(await runsOn.innerText()).toBe('Biochemistry analyser');

  await choose(scene, 'LFT', 'Change where LFT ran…');
  // Nothing else was selected, so pressing Change sends no request and the count stays at 1.
  await scene.getByRole('dialog').getByRole('button', { name: 'Change' }).click();
  expect((await scene.calls('changeTestSource')).length).toBe(1);
  await choose(scene, 'LFT', 'Change where LFT ran…');
  await scene.getByLabel('Ran on').selectOption('Metro Reference Labs');
  await scene.keyboard.press('Enter');
  await scene.answer('changeTestSource', []);
  expect(await scene.calls('changed')).toEqual([[]]);
  // The successful move of LFT also clears the refusal under HBA1C. Without anything to show, the
  // detail row is gone.
  expect(await detail(scene, 'HBA1C').count()).toBe(0);
  // The menu item is offered even if the test has no other place to run.
  await choose(scene, 'ELEC', 'Change where ELEC ran…');
});

test('pressing Enter twice on the menu of an unknown source does not move the test', async () => {
  const scene = await openScene('laboratory/worklist/Alike');
  await scene.getByRole('button', { name: /^All/ }).click();
  await scene.getByRole('button', { name: /^URE runs on/ }).press('Enter');
  await lookUp(scene);
  // This key goes to whatever has the focus after the first Enter, so it must not land on a source
  // that would be picked.
  await scene.keyboard.press('Enter');
  expect([await scene.getByRole('menu').count(), await scene.calls('changeTestSource')]).toEqual([0, []]);
});

test('for a test worked on by two computers, the only action is to choose whose work to keep', async () => {
  const scene = await openTable();
  const creatinine = row(scene, 'CREAT');
  // The full list is compared, so a menu, a source button or a result button in this row would
  // fail the test.
  expect(await creatinine.getByRole('button').allInnerTexts()).toEqual(['Choose which stands']);
  await creatinine.getByRole('button').click();
  const there = scene.getByRole('region', { name: 'Work 2' });
  expect(await there.innerText()).toContain('Released — a report may have been printed from it');
  expect(await scene.getByRole('region', { name: 'Work 1' }).innerText()).toContain('Not released');
  // The collection is missing, because it was made before the work of the two computers differed. "OLD" is a parameter that the
  // test no longer has.
  expect(await there.getByRole('row').allInnerTexts()).toEqual([
    'CREAT\t4.1\t',
    'OLD\t2\t',
    'Results entered\tsomeone not on this computer\t8 Nov 2026, 10:20 am',
    'Released\tRavi Menon\t8 Nov 2026, 10:40 am',
  ]);
  await scene.hold('chooseChain');
  await there.getByRole('button', { name: 'Choose this one' }).click();
  // Escape must not close the dialog while the choice is being saved. The alert and the button
  // used next are still in it.
  await scene.keyboard.press('Escape');
  await scene.refuse('chooseChain', 'OFFLINE');
  expect(await scene.getByRole('alert').innerText()).toBe('Choosing needs the network. Connect this computer and try again.');
  await there.getByRole('button', { name: 'Choose this one' }).click();
  await scene.answer('chooseChain', undefined);
  // Both attempts send the same choice, but `changed` is called once, since the refused attempt
  // changed nothing.
  expect([await scene.getByRole('dialog').count(), await scene.calls('chooseChain'), await scene.calls('changed')]).toEqual([
    0,
    Array(2).fill(['7 CREAT collected', 'there']),
    [[]],
  ]);
});

test('the values of a test open under it, each with its mark', async () => {
  const scene = await openTable();
  await scene.getByRole('button', { name: 'ELEC values: No check ran 1/3' }).click();
  // A row's text has a tab between cells, so a tab at the end means an empty mark. Only K of the
  // three values has one, which fits the "1/3" on the button.
  expect(await scene.getByRole('table', { name: 'ELEC values' }).getByRole('row').allInnerTexts()).toEqual([
    'NA\t140 mmol/L\t',
    'K\t>10 mmol/L\tNo check ran',
    'CL\t102 mmol/L\t',
  ]);
});

test('the flags of all tests of an invoice are read with one request', async () => {
  const scene = await openTable();
  const flags = scene.getByRole('region', { name: 'Flags on this record' });
  // `nth` counts from 0, so this waits for the fourth banner. `count` doesn't wait, and could
  // otherwise run too early.
  await flags.nth(3).waitFor();
  expect([await flags.count(), (await scene.calls('listFlags')).length]).toEqual([4, 1]);
});
