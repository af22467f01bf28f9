/*
 * These tests drive the flags page in a browser and check what the user sees as well as which
 * calls the page makes. Several hold the answers to `listFlags` and release them later, so that an
 * answer arrives at a chosen moment: after a flag was settled, or while one is selected. Others
 * refuse calls or open a scene with fewer rights. The order of hold, sync, action and answer is
 * what each race depends on, so those steps can't be rearranged freely.
 */
import { expect, test } from 'vitest';
import { flag } from '../../page/made-up-flags.ts';
import { idOf } from '../../page/made-up-lab.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const list = (scene: SceneWindow) => scene.getByRole('list', { name: 'Flags' });
const detail = (scene: SceneWindow) => scene.getByRole('region', { name: 'Detail' });
async function titles(scene: SceneWindow) {
  const rows = list(scene).getByRole('button');
  // Reading all the texts doesn't wait for rows to appear, so without this line the result could
  // be an empty list.
  await rows.first().waitFor();
  // Keeps the first line of a row up to the dash: 'Paid more than due — ₹150 over' becomes 'Paid
  // more than due'.
  return (await rows.allInnerTexts()).map(text => text.split('\n')[0]?.split(' — ')[0]);
}

test('a settled flag stays selected and in its place, counts as settled, and isn’t reopened by an older response', async () => {
  const scene = await openScene('flags/screen/Flags');
  // The `s` flag lets the dot match line breaks, so the pattern can span the rows between the two
  // headings.
  expect(await list(scene).innerText()).toMatch(/^Open · 4\n.*Settled · 1\n/s);
  await list(scene)
    .getByRole('button', { name: /^Discount over the limit/ })
    .click();
  // Held before the sync, so that the load started by the sync is still unanswered when the flag
  // is settled.
  await scene.hold('listFlags');
  await scene.finishSync();
  await scene.getByRole('button', { name: /^Mark settled: Discount over the limit/ }).click();
  // The spaces around the note are deliberate: the call checked below must contain the trimmed
  // text.
  await scene.getByLabel('Note').fill('  Talked to Ravi ');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  // The delayed answer holds a single flag, in its unsettled state. If the page accepted it, the
  // counts below would be wrong.
  await scene.answer('listFlags', [flag(2)]);

  expect(await scene.calls('settleFlag')).toEqual([['0192f3a1-0000-7000-8000-000000000002', 'Talked to Ravi']]);
  expect((await scene.calls('statusChanged')).length).toBe(1);
  // Settling one flag moves the counts from 4 and 1 to 3 and 2, so the total stays 5.
  expect(await list(scene).innerText()).toMatch(/Open · 3\n.*Settled · 2\n/s);
  expect(await detail(scene).innerText()).toContain('Talked to Ravi');
  expect(await scene.getByRole('button', { name: /^Mark settled/ }).count()).toBe(0);
  // Shows that the settled flag kept its place: the row above it is still the one that was above
  // it before.
  await scene.keyboard.press('ArrowUp');
  expect(await list(scene).locator('[aria-current]').innerText()).toContain('Paid more than due — ₹150 over');
});

test('a settled flag moves to the settled ones after five seconds without input, and the focus follows it', async () => {
  const scene = await openScene('flags/screen/Flags', { clockAt: '2026-11-08T06:30:00Z' });
  // With no fresh list arriving, the move checked below can only come from the time that passes.
  await scene.hold('listFlags');
  await scene.getByRole('button', { name: /^Mark settled: Paid more/ }).click();
  await scene.getByLabel('Note').fill('Refunded');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  expect((await titles(scene))[0]).toBe('Paid more than due');
  // Just over the five seconds, on the controlled clock, so the test doesn't really wait.
  await scene.clock.runFor(5500);
  // Three open flags remain at the indexes 0 to 2, so the settled ones start at 3.
  expect((await titles(scene)).indexOf('Paid more than due')).toBe(3);
  // Focus and selection must be on the same row. If the focus were lost in the move, the arrow
  // keys would no longer continue from there.
  expect(await scene.evaluate(() => document.activeElement?.matches('[data-row][aria-current]'))).toBe(true);
});

test('a new flag above the open one doesn’t replace it, so the right flag is settled', async () => {
  const scene = await openScene('flags/screen/Flags');
  // Waits until the first flag is selected. Holding the calls earlier would also hold back the
  // first load.
  await detail(scene).getByText('Payment on R1-081126-1432-007').waitFor();
  await scene.hold('listFlags');
  await scene.finishSync();
  // The new flag 9 comes before flag 1, so a selection kept by position would now point at the
  // wrong flag.
  await scene.answer('listFlags', [flag(9, { aggregateId: idOf(9) }), flag(1, { detail: { overPaise: 15_000 } })]);
  await scene.getByRole('button', { name: /^Mark settled: / }).click();
  expect(await scene.getByRole('dialog').innerText()).toContain('Payment on R1-081126-1432-007');
  // Types without choosing a field first, so this also relies on the dialog putting the focus in
  // the note.
  await scene.keyboard.type('Refunded');
  await scene.keyboard.press('Enter');
  expect(await scene.calls('settleFlag')).toEqual([[idOf(1), 'Refunded']]);
});

test('a note typed for one flag doesn’t appear in the dialog of another flag', async () => {
  const scene = await openScene('flags/screen/Flags');
  // The name given as a string matches part of a button's name, so the title without its amount is
  // enough.
  const noteOn = async (flag: string) => {
    await list(scene).getByRole('button', { name: flag }).click();
    await scene.getByRole('button', { name: `Mark settled: ${flag}` }).click();
    return scene.getByLabel('Note');
  };
  await (await noteOn('Paid more than due')).fill('Refunded');
  await scene.keyboard.press('Escape');
  // Closing the dialog keeps the draft for the same flag; only another flag starts with an empty
  // note.
  expect(await (await noteOn('Paid more than due')).inputValue()).toBe('Refunded');
  await scene.keyboard.press('Escape');
  expect(await (await noteOn('Discount over the limit')).inputValue()).toBe('');
});

test('open flags come before settled ones in every sort order', async () => {
  const scene = await openScene('flags/screen/Flags');
  const raised = ['Paid more than due', 'Discount over the limit', 'Worked on two computers', 'Flag: SOMETHING_NEW'];
  // The settled flag is last here and again after sorting by record, while the four open ones
  // change places among themselves.
  expect(await titles(scene)).toEqual([...raised, 'Expected cash differs']);
  await scene.getByLabel('Sort').selectOption('Record');
  const byRecord = ['Worked on two computers', 'Paid more than due', 'Discount over the limit', 'Flag: SOMETHING_NEW'];
  expect(await titles(scene)).toEqual([...byRecord, 'Expected cash differs']);
});

test('a flag opens its record if this computer has it, and users who can’t settle flags still see how to fix them', async () => {
  const scene = await openScene('flags/screen/MaySeeOnly');
  await scene.getByRole('button', { name: 'Open Payment on R1-081126-1432-007' }).click();
  // Compares only the listed properties, so the id and the number in the target aren't checked.
  expect(await scene.calls('openTarget')).toMatchObject([[{ kind: 'patient-invoice', tab: 'Invoice' }]]);
  expect(await detail(scene).innerText()).toContain('Refund the amount over to the patient.');
  expect(await scene.getByRole('button', { name: /^Mark settled/ }).count()).toBe(0);
  await list(scene)
    .getByRole('button', { name: /^Flag: / })
    .click();
  // This flag offers neither a way to open a record nor one to settle it, so no button may be left
  // in the detail.
  expect(await detail(scene).getByRole('button').count()).toBe(0);
});

test('the status bar warns while the flags or the conflicts can’t be loaded', async () => {
  const scene = await openScene('flags/screen/Flags', { held: ['listFlags', 'listConflicts'] });
  // Takes only the latest report, since the page may report more than once while it loads.
  const told = async () => (await scene.calls('reportReadProblem')).at(-1);
  const answerAll = async () => {
    // Counts the calls so far in order to address the latest one; the index starts at 0.
    const asked = (await scene.calls('listFlags')).length;
    await scene.refuse('listFlags', 'INTERNAL', asked - 1);
    await scene.answer('listConflicts', [], (await scene.calls('listConflicts')).length - 1);
  };
  await answerAll();
  // The conflicts were loaded and only the flags failed, so one failure is enough for the warning.
  expect(await told()).toEqual([true]);
  await scene.finishSync();
  // Here `length - 2` picks the call before the latest one, unlike in `answerAll`. An empty list
  // is a successful load, so it clears the warning.
  await scene.answer('listFlags', [], (await scene.calls('listFlags')).length - 2);
  expect(await told()).toEqual([false]);
  expect(await list(scene).innerText()).toBe('No flags.');
});

test('if another lab’s server can’t be reached, the page says so and doesn’t show this computer’s own flags', async () => {
  const scene = await openScene('flags/screen/Away');
  await scene.getByText('Could not reach the server. Check this computer’s connection and try again.').waitFor();
  // Counting doesn't wait, so the message has to be awaited first; otherwise the zeros could come
  // from a page that is still loading.
  expect([await list(scene).count(), await scene.getByRole('region', { name: /^Conflict for/ }).count()]).toEqual([0, 0]);
});
