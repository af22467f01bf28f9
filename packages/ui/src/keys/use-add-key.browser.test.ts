/*
 * Presses Ctrl+N in a scene with an invoice page and a patient page, and reads which adds were
 * recorded. The recorded calls pile up in one list, so a list that hasn't grown proves that the
 * presses in between added nothing.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('Ctrl+N adds one record on the visible page, and does nothing in date fields and dialogs', async () => {
  const scene = await openScene('keys/add-key/TwoScreens');
  const added = async () => (await scene.calls('added')).flat();
  await scene.getByLabel('Search invoice').focus();
  await scene.keyboard.down('Control');
  await scene.keyboard.down('n');
  await scene.keyboard.down('n'); // held
  await scene.keyboard.up('n');
  await scene.keyboard.up('Control');
  expect(await added()).toEqual(['invoice']);
  await scene.keyboard.press('Control+Shift+N');
  await scene.getByLabel('Day of invoice').focus();
  await scene.keyboard.press('Control+n');
  await scene.getByRole('button', { name: 'Open a dialog' }).first().click();
  await scene.keyboard.press('Control+n');
  // The first Esc closes the notice that Ctrl+N was ignored.
  for (const _ of ['notice', 'dialog']) await scene.keyboard.press('Escape');
  // Still one entry: the presses with Shift, in the date field and in the dialog added nothing.
  expect(await added()).toEqual(['invoice']);
  await scene.getByRole('button', { name: 'Go to patients' }).click();
  await scene.keyboard.press('Control+n');
  expect(await added()).toEqual(['invoice', 'patient']);
});
