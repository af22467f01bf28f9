/*
 * Drives a rendered scene to check that leaving a form asks about unsaved text first and that
 * `reportDraft` ends on the right value. Each test opens its own scene, presses buttons by their
 * accessible names, then reads the dialog, the fields or the recorded calls.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const open = () => openScene('saving/leave-guard/TwoEditors');
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name }).click();
const lastReport = async (scene: SceneWindow) => (await scene.calls('reportDraft')).at(-1);

test('an action runs at once if there is no unsaved text', async () => {
  const scene = await open();
  await press(scene, 'Open Ravi');
  expect(await scene.getByRole('dialog').count()).toBe(0);
  expect(await scene.calls('opened')).toEqual([['Ravi']]);
});

test('with unsaved text the user is asked whether to keep it or discard it before the action runs', async () => {
  const scene = await open();
  await scene.getByLabel('Name of Asha').fill('Asha N');
  await press(scene, 'Open Ravi');
  const dialog = scene.getByRole('dialog', { name: 'Leave without saving?' });
  expect(await dialog.innerText()).toContain('You have changes that are not saved. If you go on, they are lost.');
  await press(scene, 'Keep editing');
  expect([await dialog.count(), await scene.getByLabel('Name of Asha').inputValue()]).toEqual([0, 'Asha N']);
  expect(await lastReport(scene)).toEqual([true]);
  await press(scene, 'Open Ravi');
  await press(scene, 'Discard changes');
  const log = await scene.log();
  // `guard` reports false before it runs `go`, so the two entries before `opened` are the typing
  // and its discard. If `opened` is missing, the index is -1 and `slice(-3, 0)` is empty, so the
  // test fails.
  const opened = log.indexOf('opened("Ravi")');
  expect(log.slice(opened - 2, opened + 1)).toEqual(['reportDraft(true)', 'reportDraft(false)', 'opened("Ravi")']);
  expect(await scene.getByLabel('Name of Ravi').inputValue()).toBe('');
});

test('closing one form doesn’t hide the unsaved text of another', async () => {
  const scene = await open();
  await scene.getByLabel('Name of Asha').fill('Asha N');
  await press(scene, 'Reason');
  await press(scene, 'Reason');
  // `reportTyping` removes only the form that closes, so the set still holds Asha's form.
  expect(await lastReport(scene)).toEqual([true]);
  await press(scene, 'Leave the screen');
  expect(await lastReport(scene)).toEqual([false]);
});
