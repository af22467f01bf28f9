/*
 * Drives the login page in a real browser scene and compares what the user sees with the calls
 * that reached the back end. A request named in `held` stays unanswered until the test settles it
 * with `refuse` or `answer`, which lets a test look at the page while a login is still running.
 * Tests that pass `clockAt` move the time by hand, so minutes of inactivity take no real waiting.
 * The helpers below find the fields by label or role and follow the page when it changes steps.
 */
import { expect, test } from 'vitest';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const username = (scene: SceneWindow) => scene.getByLabel('Username');
/**
 * The choice between password and PIN has a radio button that is labelled `Password` too, so the
 * role is needed to reach the text field alone.
 */
const password = (scene: SceneWindow) => scene.getByRole('textbox', { name: 'Password' });
/**
 * Gives the label of the focused input, or undefined if the focus is elsewhere, so a test can name
 * the field it expects.
 */
const focused = (scene: SceneWindow) =>
  scene.evaluate(() => document.querySelector<HTMLInputElement>('input:focus')?.labels?.[0]?.textContent);

test('a refused login keeps the username, clears the password and returns the focus to the form', async () => {
  const scene = await openScene('start/Login', { held: ['login'] });
  await username(scene).fill(' meera ');
  await password(scene).fill(' secret ');
  await scene.evaluate(() => {
    // Submits twice without waiting in between. The single `login` call expected below proves that
    // the second submit is dropped while the first is running.
    for (const _ of [1, 2]) document.querySelector('form')?.requestSubmit();
  });
  await scene.refuse('login', 'CLOCK_BEHIND');
  expect(await scene.getByRole('alert').innerText()).toMatch('This computer’s clock looks wrong.');
  expect([await username(scene).inputValue(), await password(scene).inputValue()]).toEqual([' meera ', '']);
  // The username is sent trimmed, as `meera`, although the field keeps the typed spaces. The
  // password is sent exactly as typed, because spaces can be part of it.
  expect([await focused(scene), await scene.calls('login')]).toEqual(['Username', [['meera', ' secret ']]]);
});

test('pressing Enter on the button that shows the password logs in and doesn’t reveal the password', async () => {
  const scene = await openScene('start/Login', { held: ['login'] });
  await username(scene).waitFor();
  // Nothing is clicked here: the username has the focus from the start, the first Tab leads to the
  // password and the second to the button that shows it.
  for (const keys of ['anjali', 'the password']) {
    await scene.keyboard.type(keys);
    await scene.keyboard.press('Tab');
  }
  await scene.keyboard.press('Space');
  expect(await password(scene).getAttribute('type')).toBe('text');
  await lookUp(scene);
  // This second Space hides the password again. If Enter then pressed the button instead of
  // submitting the form, the type would end as `text` and the last expectation would fail.
  await scene.keyboard.press('Space');
  await scene.keyboard.press('Enter');
  expect(await scene.calls('login')).toEqual([['anjali', 'the password']]);
  expect(await password(scene).getAttribute('type')).toBe('password');
});

test('changing between password and PIN clears the secret and the error, but keeps the username', async () => {
  const scene = await openScene('start/Login', { held: ['login', 'loginWithPin'] });
  await username(scene).fill('meera');
  await password(scene).fill('secret');
  await scene.getByRole('radio', { name: 'PIN' }).check();
  await scene.getByRole('textbox', { name: 'PIN' }).fill('123');
  await scene.keyboard.press('Enter');
  await scene.refuse('loginWithPin', 'INVALID_PIN');
  expect([await scene.getByRole('alert').innerText(), await scene.calls('loginWithPin')]).toEqual([
    'That PIN is not right.',
    [['meera', '123']],
  ]);
  // Going back must empty the password typed before the PIN was chosen, not only the PIN. The
  // username belongs to both ways of logging in, so it stays.
  await scene.getByRole('radio', { name: 'Password' }).check();
  expect([await username(scene).inputValue(), await password(scene).inputValue()]).toEqual(['meera', '']);
  expect(await scene.getByRole('alert').count()).toBe(0);
});

test('a required new password must be typed twice, and is then used to log in', async () => {
  // `login` is not held here: the scene answers it by itself, and this temporary password leads to
  // the step for a new one.
  const scene = await openScene('start/Login', { held: ['changeRequiredPassword'] });
  await username(scene).fill('meera');
  await password(scene).fill('temporary');
  await scene.keyboard.press('Enter');
  await scene.getByRole('heading', { name: 'Choose a new password' }).waitFor();

  // Without `exact`, this label would also match `New password again`.
  const first = scene.getByLabel('New password', { exact: true });
  const again = scene.getByLabel('New password again');
  // The focus must return to the first field after the second failed attempt too.
  for (const typed of ['one password', 'another one']) {
    await first.fill(typed);
    await again.fill('something else');
    await scene.keyboard.press('Enter');
    await scene.getByText('The two passwords do not match. Enter them again.').waitFor();
    expect([await first.inputValue(), await again.inputValue(), await focused(scene)]).toEqual(['', '', 'New password']);
  }
  // Both mismatches were found on the page itself, so neither may have reached the back end.
  expect(await scene.calls('changeRequiredPassword')).toEqual([]);

  // Typing without a click works only because the failed attempt put the focus back in the first
  // field. One Tab must then lead straight to the second field.
  await scene.keyboard.type('a good new one');
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('a good new one');
  await scene.keyboard.press('Enter');
  await scene.answer('changeRequiredPassword', undefined);
  await scene.getByText('Log in again with your new password.').waitFor();
  expect([await username(scene).inputValue(), await password(scene).inputValue()]).toEqual(['meera', '']);
  // The temporary password goes along as the first argument, so the page has to keep it while the
  // new one is being chosen.
  expect(await scene.calls('changeRequiredPassword')).toEqual([['temporary', 'a good new one']]);
});

test('if the login has ended on the server before a new password is saved, a message explains how to continue', async () => {
  const scene = await openScene('start/Login', { held: ['changeRequiredPassword'] });
  await username(scene).fill('meera');
  await password(scene).fill('temporary');
  await scene.keyboard.press('Enter');
  for (const field of ['New password', 'New password again'])
    await scene.getByLabel(field, { exact: true }).fill('a good new one');
  await scene.keyboard.press('Enter');
  await scene.refuse('changeRequiredPassword', 'NEEDS_ONLINE_LOGIN');
  expect(await scene.getByRole('alert').innerText()).toBe('That login has ended. Start again.');
  await scene.getByRole('button', { name: 'Start again' }).click();
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

// Each row holds the scene to open, the text that says what is wrong with the computer, and the
// start of the message expected after a failed login.
test.each([
  [
    'start/LoginBlocked',
    'This computer is not allowed to sync. Ask your administrator. Your data is safe here.',
    /^Use the password/,
  ],
  [
    'start/LoginRetired',
    'This computer was retired, so nothing more can be saved on it. Use another computer.',
    /^Use the password/,
  ],
  ['start/LoginHeldForUpdate', 'This computer needs an update.', /^This login did not work\. Until this computer is updated/],
])('%s: a computer that the server refuses says so, instead of calling the password wrong', async (address, why, problem) => {
  const scene = await openScene(address, { held: ['login'] });
  // The reason appears once the sync status has been read. Logging in earlier could show the
  // ordinary words for a wrong password.
  await scene.getByText(why).waitFor();
  await username(scene).fill('rekha');
  await password(scene).fill('the right one');
  await scene.keyboard.press('Enter');
  await scene.refuse('login', 'INVALID_LOGIN');
  expect(await scene.getByRole('alert').innerText()).toMatch(problem);
  // The reason must still stand there exactly once: the message about the failed login neither
  // replaces it nor repeats it.
  expect(await scene.getByText(why).count()).toBe(1);
});

test('a login form left alone is cleared, and a password change that is still open is cancelled in the back end', async () => {
  const scene = await openScene('start/Login', { clockAt: '2026-11-08T04:30:00Z' });
  await username(scene).fill('meera');
  await password(scene).fill('temporary');
  await scene.keyboard.press('Enter');
  await scene.getByLabel('New password', { exact: true }).fill('half a new pass');
  await scene.clock.runFor(4 * 60_000);
  await scene.mouse.move(5, 5);
  // The form has now been open for 8 min 59 s, but the mouse moved 4 min 59 s ago. No lock yet
  // proves that the movement started the count again. The next two seconds bring it to 5 min 1 s,
  // past the limit.
  await scene.clock.runFor(5 * 60_000 - 1000);
  expect(await scene.calls('lock')).toEqual([]);
  await scene.clock.runFor(2000);
  expect([await username(scene).inputValue(), await password(scene).inputValue()]).toEqual(['', '']);
  expect(await scene.calls('lock')).toEqual([[]]);
});

test('time during which the computer sleeps counts as inactive, and the key that wakes it has no other effect', async () => {
  const scene = await openScene('start/Login', { clockAt: '2026-11-08T04:30:00Z' });
  await username(scene).fill('meera');
  // Sets the clock forward without running any timers, as if the computer had slept.
  await scene.clock.setSystemTime('2026-11-08T06:00:00Z');
  // The clock jumped by 90 minutes and no timer fired, so this key press is the first chance to
  // notice the gap. It must clear the form and call `lock` once.
  await scene.keyboard.press('Enter');
  expect([await username(scene).inputValue(), await scene.calls('lock')]).toEqual(['', [[]]]);
});

test('a slow check is explained after two seconds, or immediately if the computer is known to be offline', async () => {
  const slow = 'Checking. This can take up to a minute when this computer is offline.';
  for (const [address, waits] of [
    ['start/Login', true],
    ['start/LoginOffline', false],
  ] as const) {
    const scene = await openScene(address, { held: ['login'], clockAt: '2026-11-08T04:30:00Z' });
    await username(scene).fill('meera');
    await password(scene).fill('secret');
    await scene.keyboard.press('Enter');
    // Waits until the attempt is running, so that the time moved below counts from its start.
    await scene.getByRole('button', { name: 'Checking…' }).waitFor();
    // 1900 ms is just short of the two seconds and the next 200 ms pass them. When the computer is
    // known to be offline, the text must be there at both moments.
    await scene.clock.runFor(1900);
    expect(await scene.getByText(slow).count()).toBe(waits ? 0 : 1);
    await scene.clock.runFor(200);
    expect(await scene.getByText(slow).count()).toBe(1);
  }
});
