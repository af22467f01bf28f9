/*
 * Plays the update notice through prepared scenes: offer, download, question and install. The
 * tests find out where the notice stands from the text in its status region, press buttons by
 * their exact names, and read the calls recorded by the scene to see which requests the buttons
 * caused.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
/**
 * Waits for the text, so the next press happens only once the notice has reached that state.
 */
const says = (scene: SceneWindow, text: string) => scene.getByRole('status').getByText(text, { exact: true }).waitFor();

test('on Windows the user is asked before the application closes to install an update', async () => {
  const scene = await openScene('sync/update/OnWindows');
  await says(scene, 'Orvane 1.5.0 is available.');
  await press(scene, 'Download and install');
  await says(scene, 'Orvane will close to install 1.5.0. Everything you saved is kept.');
  await press(scene, 'Cancel');
  await says(scene, 'Orvane 1.5.0 is ready to install.');
  await press(scene, 'Install');
  // After a cancelled question, Install must ask again. No request may go out before the user
  // confirms.
  expect(await scene.calls('installUpdate')).toEqual([]);
  await press(scene, 'Close and install');
  expect(await scene.calls('installUpdate')).toEqual([[]]);
});

test('on a Mac the installer opens after the download, and the user quits the application', async () => {
  const scene = await openScene('sync/update/OnMac');
  await press(scene, 'Download and install');
  await says(
    scene,
    'Quit Orvane, then drag Orvane from the window that opened into Applications, replacing the old one, and open it again.',
  );
  await press(scene, 'Quit Orvane');
  expect(await scene.calls('quitForUpdate')).toEqual([[]]);
});

test('an update that was put off isn’t offered again after a lock, unless the server requires it', async () => {
  const scene = await openScene('sync/update/OnWindows');
  await press(scene, 'Later');
  expect(await scene.getByRole('status').count()).toBe(0);
  await scene.reload();
  // An empty page proves nothing until the status has been requested, because the notice can't
  // appear before that.
  await expect.poll(async () => (await scene.calls('updateStatus')).length).toBeGreaterThan(0);
  expect(await scene.getByRole('status').count()).toBe(0);

  // Continues in the same window, so the required update is met by a user who has already pressed
  // Later.
  await scene.goto(scene.url().replace('OnWindows', 'Required'));
  await says(scene, 'This computer must be updated to sync. Orvane 1.5.0 is ready to download.');
  expect(await scene.getByRole('button', { name: 'Later' }).count()).toBe(0);
});

test('a download shows its progress, and can be repeated if it fails', async () => {
  const downloading = await openScene('sync/update/Downloading');
  await says(downloading, 'Downloading Orvane 1.5.0… 47%');
  const damaged = await openScene('sync/update/Damaged');
  await says(damaged, 'The download was damaged. Try again.');
  // One press repeats the download and leads straight to the question about closing, as a first
  // download does.
  await press(damaged, 'Try again');
  await says(damaged, 'Orvane will close to install 1.5.0. Everything you saved is kept.');
});
