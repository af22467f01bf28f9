import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const open = () => openScene('saving/leave-guard/TwoEditors');
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name }).click();
const lastReport = async (scene: SceneWindow) => (await scene.calls('reportDraft')).at(-1);

test('a step runs at once while nothing is unsaved', async () => {
  const scene = await open();
  await press(scene, 'Open Ravi');
  expect(await scene.getByRole('dialog').count()).toBe(0);
  expect(await scene.calls('opened')).toEqual([['Ravi']]);
});

test('unsaved typing is asked about: kept, or dropped before the step runs', async () => {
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
  const opened = log.indexOf('opened("Ravi")');
  expect(log.slice(opened - 2, opened + 1)).toEqual(['reportDraft(true)', 'reportDraft(false)', 'opened("Ravi")']);
  expect(await scene.getByLabel('Name of Ravi').inputValue()).toBe('');
});

test('a form that closes does not speak for another that still holds typing', async () => {
  const scene = await open();
  await scene.getByLabel('Name of Asha').fill('Asha N');
  await press(scene, 'Reason');
  await press(scene, 'Reason');
  expect(await lastReport(scene)).toEqual([true]);
  await press(scene, 'Leave the screen');
  expect(await lastReport(scene)).toEqual([false]);
});
