/*
 * Drives the release card in a browser scene, through its radio buttons and the confirmation
 * dialog. The first test follows a change from cancelling to saving to reading the setup again,
 * and the second one a change that is refused.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const mode = (scene: SceneWindow, name: string) => scene.getByRole('radio', { name });
const confirm = (scene: SceneWindow) => scene.getByRole('button', { name: 'Change to manual' });

test('changing how results are released asks for confirmation, and shows the new mode until the page is read again', async () => {
  const scene = await openScene('laboratory/release-card/Release');
  await mode(scene, 'Automatic').click();
  // Automatic is already the mode, so choosing it must not open a dialog.
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await mode(scene, 'Manual').click();
  const dialog = scene.getByRole('dialog', { name: 'Change to manual release?' });
  expect(await dialog.innerText()).toContain('the audit log says who. It applies to tests submitted from now on.');
  await scene.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling must leave the old mode selected and send no request.
  expect([await mode(scene, 'Automatic').isChecked(), await scene.calls('setApprovalMode')]).toEqual([true, []]);

  await mode(scene, 'Manual').click();
  await confirm(scene).click();
  await dialog.waitFor({ state: 'detached' });
  // `[[]]` stands for one call without arguments, so `changed` was reported exactly once.
  expect([await mode(scene, 'Manual').isChecked(), await scene.calls('changed')]).toEqual([true, [[]]]);
  // Another administrator has changed the mode back meanwhile.
  await scene.getByRole('button', { name: 'Read again' }).click();
  expect(await mode(scene, 'Automatic').isChecked()).toBe(true);
});

test('a refused change leaves the mode as it was, and without a connection the mode can’t be changed', async () => {
  const scene = await openScene('laboratory/release-card/Release', { held: ['setApprovalMode'] });
  await mode(scene, 'Manual').click();
  await confirm(scene).click();
  await scene.refuse('setApprovalMode', 'OFFLINE');
  await scene.getByRole('alert').waitFor();
  await scene.keyboard.press('Escape');
  // After the refusal for `OFFLINE`, choosing Manual must neither open the dialog nor move the
  // selection.
  await mode(scene, 'Manual').click();
  expect([await scene.getByRole('dialog').count(), await mode(scene, 'Automatic').isChecked()]).toEqual([0, true]);
});
