/*
 * Checks in a real browser how pages from separate files open: at once when the file was read
 * earlier, and with an error that a later attempt can clear.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name }).click();

test('a page whose file has already loaded is shown immediately', async () => {
  const scene = await openScene('frame/screen-file/Files');
  await press(scene, 'Read all');
  await expect.poll(() => scene.calls('read')).toHaveLength(1);
  // The click and the check run inside one call in the browser, with only a microtask between
  // them. A placeholder shown even briefly would make the test fail.
  const shown = await scene.evaluate(() => {
    const open = [...document.querySelectorAll('button')].find(button => button.textContent === 'Open');
    open?.click();
    return new Promise(resolve => queueMicrotask(() => resolve(document.body.textContent.includes('The report'))));
  });
  expect(shown).toBe(true);
});

// Both attempts use the same scene, so the second one proves that the first error isn't kept.
test('a page whose file can’t be loaded shows an error without affecting the others, and opens once it can be loaded', async () => {
  const scene = await openScene('frame/screen-file/Files');
  await press(scene, 'Open');
  await scene.getByText('The report').waitFor();
  expect(await scene.getByRole('alert').innerText()).toBe('This screen could not be shown. Refresh it to try again.');
  await press(scene, 'Bring the file back');
  await press(scene, 'Open');
  await scene.getByText('Found again').waitFor();
});
