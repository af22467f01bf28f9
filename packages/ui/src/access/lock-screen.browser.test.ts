/*
 * Tests the lock screen in a real browser: choosing a user, unlocking with a PIN or password, and
 * going to the login page and back. Requests named in `held` wait until the test refuses them.
 * Much of it is done by keyboard without clicking a field, so the tests also depend on where the
 * focus is.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });

test('users select themselves on the lock screen, and an error is only shown to the user who caused it', async () => {
  const scene = await openScene('start/LockedByMany', { held: ['unlockWithPin', 'unlockWithPassword'] });
  await scene.getByText('Choose who you are.').waitFor();
  // The first user's button has the focus when the list appears, so Enter chooses Meera Chirakkal.
  await scene.keyboard.press('Enter');
  await scene.getByRole('heading', { name: 'Meera Chirakkal' }).waitFor();
  await scene.keyboard.type('12-34');
  await scene.keyboard.press('Enter');
  await scene.refuse('unlockWithPin', 'PIN_UNAVAILABLE');
  await scene.getByText('The PIN can’t be used right now. Enter the password.').waitFor();
  expect(await scene.getByLabel('PIN').inputValue()).toBe('');

  await button(scene, 'Use password instead').click();
  // The attempt belongs to the lock screen, not to the form, so an error would stay unless
  // switching to the password cleared it. The same goes for choosing another user below.
  expect(await scene.getByRole('alert').count()).toBe(0);
  await scene.keyboard.type('wrong');
  await scene.keyboard.press('Enter');
  await scene.refuse('unlockWithPassword', 'INVALID_LOGIN');
  expect(await scene.getByRole('alert').innerText()).toMatch(/^That password is not right\./);
  await button(scene, 'Not you?').click();
  await button(scene, 'Suresh Vettath').click();
  expect(await scene.getByRole('alert').count()).toBe(0);
  // This user has no PIN, so only the password can be entered.
  const password = scene.getByRole('textbox', { name: 'Password' });
  expect([await password.inputValue(), await button(scene, 'Use PIN instead').count()]).toEqual(['', 0]);
  expect(await scene.calls('unlockWithPin')).toHaveLength(1);
});

test('a password typed before a user is selected doesn’t select anyone', async () => {
  const scene = await openScene('start/LockedByMany');
  await scene.getByText('Choose who you are.').waitFor();
  // The first button has the focus here, so the space in this text, or either Enter after it,
  // would press it if the list didn't ignore typed text.
  await scene.keyboard.type('my 1234');
  for (const _ of [1, 2]) await scene.keyboard.press('Enter');
  expect(await button(scene, 'Meera Chirakkal').count()).toBe(1);
  // Escape ends the ignoring, so the next Enter chooses a user again.
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  await scene.getByRole('heading', { name: 'Meera Chirakkal' }).waitFor();
});

test.each(['INVALID_LOGIN', 'CONNECT_TO_LOG_IN'])(
  'a password that only the server can check leads to the login: %s',
  async code => {
    const scene = await openScene('start/LockedWithoutPin', { held: ['unlockWithPassword'] });
    await scene.getByRole('textbox', { name: 'Password' }).fill('a temporary one');
    // The button is offered only after a refused password, so it must be absent before the first
    // try.
    expect(await button(scene, 'Log in online').count()).toBe(0);
    await scene.keyboard.press('Enter');
    await scene.refuse('unlockWithPassword', code);
    await button(scene, 'Log in online').click();
    await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  },
);

test('another user can get to the login from the lock screen, and back', async () => {
  const scene = await openScene('start/Locked');
  // The form for one user is open from the start here, so the list with "Someone else" is reached
  // through "Not you?".
  await button(scene, 'Not you?').click();
  await button(scene, 'Someone else').click();
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  await button(scene, 'Back to the lock screen').click();
  await scene.getByRole('heading', { name: 'Locked' }).waitFor();
});
