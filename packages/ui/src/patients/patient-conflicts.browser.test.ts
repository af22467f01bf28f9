/*
 * Drives the conflict panels in prepared scenes and checks both the text on the page and the calls
 * that were recorded. `hold` keeps the named calls pending until `answer` or `refuse` settles
 * them, so a test can look at the page between two steps. A hold therefore has to be placed before
 * the click that causes the call.
 */
import { expect, test } from 'vitest';
import { IN_STEP } from '../../page/made-up-lab.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * `first()` picks the upper panel when a patient has several refused changes, because their panels
 * share the same label.
 */
const conflict = (scene: SceneWindow, name = 'Conflict for Asha Pillai') => scene.getByRole('region', { name }).first();
const press = (scene: SceneWindow, name: string) => conflict(scene).getByRole('button', { name }).click();

test('a choice sends the version that the user saw, and resolving a change discards its typed reason', async () => {
  const scene = await openScene('flags/screen/OneConflict');
  await conflict(scene).getByText('Last changed by Ravi Menon').waitFor();
  await conflict(scene).getByText('If these are two people, cancel the wrong invoice and make a new one.').waitFor();
  // Two spaces already count as a draft, because the panel compares the untrimmed text with an
  // empty string. When the choice is sent, the reason is trimmed to nothing and becomes
  // `undefined`.
  await conflict(scene).getByLabel('Why (optional)').fill('  ');
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  await scene.hold('listConflicts');
  await press(scene, 'Apply my version');
  await scene.answer('listConflicts', []);
  expect(await conflict(scene).count()).toBe(0);
  const [[id, choice, expected, reason] = []] = await scene.calls('resolveConflict');
  expect([id, choice, reason]).toEqual(['0192f3a1-0000-7000-8000-000000000050', 'apply-mine', undefined]);
  // The name here is the server's spelling, not the one in the panel's label, because `toExpected`
  // takes the version that was loaded from the server.
  expect(expected).toEqual({
    version: 4,
    details: {
      name: 'Asha Pilla',
      sex: 'female',
      birth: { year: 1984, month: 6, day: 14 },
      phone: null,
      address: 'Mele Veedu, Varkala\nThiruvananthapuram 695141',
    },
  });
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
  expect((await scene.calls('statusChanged')).length).toBe(1);
});

test('if a patient has changed meanwhile, the newer version is shown before the user chooses again', async () => {
  const scene = await openScene('flags/screen/OneConflict');
  await conflict(scene).getByText('Last changed by Ravi Menon').waitFor();
  // Both calls are held, because a choice refused with `CONFLICT_CHANGED` makes the panel load the
  // server's version again.
  await scene.hold('resolveConflict', 'conflictCurrent');
  await press(scene, 'Keep the current version');
  await scene.refuse('resolveConflict', 'CONFLICT_CHANGED');
  // There is no alert yet. The panel waits for the new version before it passes the error on, so
  // the message can't claim that a newer version is shown too early.
  expect(await conflict(scene).getByRole('alert').count()).toBe(0);
  // The answer `null` stands for a patient that the server doesn't have. The panel then shows a
  // second problem notice above the message about the choice, which is why the next check takes
  // the last alert.
  await scene.answer('conflictCurrent', null);
  expect(await conflict(scene).getByRole('alert').last().innerText()).toBe(
    'This patient changed while you were deciding. The newer version is shown; choose again.',
  );
  expect(await conflict(scene).innerText()).toContain('Not available from the server');
});

test('without a connection, the copy saved on this computer is shown and nothing can be chosen', async () => {
  const scene = await openScene('flags/screen/ConflictOffline');
  await scene.getByText('No connection. The current version shown is the one saved on this computer').waitFor();
  expect(await conflict(scene).innerText()).toContain('Saved on this computer; may be out of date');
  for (const name of ['Keep the current version', 'Apply my version']) {
    expect(await conflict(scene).getByRole('button', { name }).isDisabled()).toBe(true);
  }
});

test('a refused registration says what else discarding it removes, and a later change must wait for an earlier one', async () => {
  const scene = await openScene('flags/screen/ConflictsAlone');
  const refused = conflict(scene, 'Refused change for Baby of Lakshmi Iyer');
  await refused.getByText('along with 2 later changes.').waitFor();
  expect(await refused.innerText()).not.toContain('Differs');
  expect(await refused.getByRole('button', { name: 'Discard this change' }).isEnabled()).toBe(true);
  // The second panel for the same patient is the later change. Its buttons stay disabled until the
  // earlier one is resolved.
  const later = scene.getByRole('region', { name: 'Conflict for Asha Pillai' }).nth(1);
  expect(await later.getByRole('button', { name: 'Keep the current version' }).isDisabled()).toBe(true);

  await scene.getByRole('button', { name: 'Resolve Baby of Lakshmi Iyer' }).click();
  expect(await refused.evaluate(part => part === document.activeElement)).toBe(true);
});

test('the refused registration of a patient with invoices can’t be discarded, only copied into a new edit', async () => {
  const scene = await openScene('flags/screen/ConflictsAlone');
  const refused = conflict(scene, 'Refused change for Kannan Iyer');
  await refused.getByText('This patient has invoices, so the record can’t be discarded.').waitFor();
  const isOff = (name: string) => refused.getByRole('button', { name }).isDisabled();
  // Invoices block only the discard button. The other choice keeps the record, so it stays
  // enabled.
  expect([await isOff('Discard this change'), await isOff('Copy into a new edit')]).toEqual([true, false]);
});

test('the list is read again after a sync has changed something', async () => {
  const scene = await openScene('flags/screen/OneConflict');
  await conflict(scene).waitFor();
  const before = (await scene.calls('listConflicts')).length;
  // The pause shows that the list isn't read again while the sync status stays the same. Without
  // it, the check after the status change could pass through plain repeated reading.
  await scene.waitForTimeout(200);
  expect((await scene.calls('listConflicts')).length).toBe(before);
  await scene.hold('syncStatus');
  await scene.answer('syncStatus', { ...IN_STEP, conflicts: 1 });
  await expect.poll(async () => (await scene.calls('listConflicts')).length).toBeGreaterThan(before);
});
