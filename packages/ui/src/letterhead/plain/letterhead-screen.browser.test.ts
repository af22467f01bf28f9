/*
 * Checks the screen of the plain letterhead: saving the form, losing the connection, changing the
 * pictures, and logging in offline. The tests hold bridge calls to act between a request and its
 * answer, and then compare the calls that were sent with what the screen shows. The form reads the
 * settings before it saves them, so a held save needs an answer for `getSettings` before
 * `saveSettings` is called.
 */
import { expect, test } from 'vitest';
import { LAB_SETTINGS } from '../../../page/made-up-report.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = async () => {
  const opened = await openScene('laboratory/letterhead/Letterhead');
  // The form appears only when the settings have been read, so each test starts after that.
  await opened.getByLabel('Footer text').waitFor();
  return opened;
};
const footer = (scene: SceneWindow) => scene.getByLabel('Footer text');
const save = (scene: SceneWindow) => scene.getByRole('button', { name: 'Save letterhead' });
const saved = (scene: SceneWindow) => scene.getByText('Letterhead saved.');
const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

test('saving sends the changed fields as typed, and the others as the server has them now', async () => {
  const scene = await open();
  // Typing in the footer must keep its line breaks.
  await footer(scene).press('End');
  // “End” goes to the end of the first line, not of the whole text, so the “!” lands before the
  // line break.
  await scene.keyboard.type('!');
  await scene.getByRole('checkbox', { name: 'Email' }).check();
  // The screen can report a draft several times, and the last report is the one that counts.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  await scene.hold('getSettings', 'saveSettings');
  await save(scene).click();
  // Someone else's options, saved since the form opened. The user changed only email and the
  // footer, so those two must win, and the other three ticks must be taken from here.
  const theirs = { show: { address: true, phone: false, email: false, registrationNumber: true }, footerText: '' };
  await scene.answer('getSettings', { ...LAB_SETTINGS, lockMinutes: 5, letterheadOptions: theirs });
  const options = {
    show: { ...theirs.show, email: true },
    footerText: 'Results relate only to the sample tested.!\nPlease read them with your doctor.',
  };
  // This is typed while the save is still unanswered, so it isn't part of what was sent.
  await footer(scene).press('Control+End');
  await scene.keyboard.type(' Thank you.');
  await scene.answer('saveSettings', { ...LAB_SETTINGS, letterheadOptions: options });
  // The 5 minutes come from the answer to the read just before the save, which shows that the form
  // doesn't send its older copy.
  expect(await scene.calls('saveSettings')).toEqual([[{ offlineDays: 7, lockMinutes: 5, letterheadOptions: options }]]);
  // The settings are read again. What was typed meanwhile stays in the box and still counts as unsaved.
  await scene.answer('getSettings', { ...LAB_SETTINGS, letterheadOptions: options });
  // The 0 means that “Letterhead saved.” isn't shown, because the footer already differs from what
  // was saved.
  expect([await footer(scene).inputValue(), await saved(scene).count()]).toEqual([`${options.footerText} Thank you.`, 0]);
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
});

test('the letterhead counts as saved until a field differs from what was saved', async () => {
  const scene = await open();
  // Nothing was changed, but the form can be saved all the same.
  await save(scene).click();
  await saved(scene).waitFor();
  const address = scene.getByRole('checkbox', { name: 'Address' });
  await address.uncheck();
  expect(await saved(scene).count()).toBe(0);
  // Ticking the box again brings back the saved values, so the message returns without a second
  // save.
  await address.check();
  await saved(scene).waitFor();
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('if the settings can’t be read before a save, nothing is saved and changes are off until the server responds', async () => {
  const scene = await open();
  // This holds the read that comes before the save. When it fails, nothing may be sent, because
  // the form can't know what the server has now.
  await scene.hold('getSettings');
  await save(scene).click();
  await scene.refuse('getSettings', 'OFFLINE');
  await scene.getByText('No connection. Changes are turned off until the server can be reached.').waitFor();
  expect([await save(scene).isDisabled(), await scene.calls('saveSettings')]).toEqual([true, []]);
  await scene.getByRole('button', { name: 'Try again' }).click();
  // The hold still applies, so the read started by “Try again” needs an answer too.
  await scene.answer('getSettings', LAB_SETTINGS);
  expect(await save(scene).isEnabled()).toBe(true);
});

test('a letterhead picture can be saved and removed', async () => {
  const scene = await open();
  await scene.getByText('A header image is on file.').waitFor();
  await scene.getByRole('button', { name: 'Remove header image' }).click();
  await scene.getByText('No header image on file.').waitFor();
  expect(await scene.getByRole('button', { name: 'Remove header image' }).count()).toBe(0);
  const saveFooter = scene.getByRole('button', { name: 'Save footer image' });
  // The label is matched by its beginning, so the rest of its text can be left out.
  const file = scene.getByLabel('Footer image (PNG');
  // `Buffer.concat` fills the buffer with zeros up to the given length. 1 MB is 1,048,576 bytes,
  // so this file is one byte too large.
  await file.setInputFiles({ name: 'big.png', mimeType: 'image/png', buffer: Buffer.concat([PIXEL], 1_048_577) });
  await scene.getByText('That picture is over 1 MB. Choose a smaller one.').waitFor();
  expect(await saveFooter.isDisabled()).toBe(true);
  await file.setInputFiles({ name: 'footer.png', mimeType: 'image/png', buffer: PIXEL });
  await scene.getByRole('img', { name: 'Footer image preview' }).waitFor();
  await saveFooter.click();
  await scene.getByText('Footer image saved.').waitFor();
  await scene.getByText('A footer image is on file.').waitFor();
  // The first call removed the header image, so the last one is the footer. The picture must
  // arrive with its type and unchanged bytes.
  expect((await scene.calls('setLetterheadImage')).at(-1)).toEqual([
    'footer',
    { type: 'image/png', base64: PIXEL.toString('base64') },
  ]);
});

test('after an offline login only a sample can be printed', async () => {
  const scene = await openScene('laboratory/letterhead/LoggedInOffline');
  await scene.getByText('The letterhead needs the internet to change. Log out and log in online.').waitFor();
  await scene.getByRole('button', { name: 'Print a sample' }).click();
  await scene.getByText('Sample opened in the PDF viewer. Print it from there.').waitFor();
  // After an offline login the settings aren't even requested, and the form with its save button
  // is left out.
  expect([await scene.calls('getSettings'), await scene.getByRole('button', { name: 'Save letterhead' }).count()]).toEqual([
    [],
    0,
  ]);
});
