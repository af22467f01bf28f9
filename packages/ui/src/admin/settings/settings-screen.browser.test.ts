/*
 * Drives the settings screen in a browser through prepared scenes, and checks both what the user
 * sees and which calls reach the api. A scene can hold a method, so that its calls wait until the
 * test answers them. The tests of saving use this to change the server's settings, or type more,
 * between the click and the request.
 */
import { expect, test } from 'vitest';
import { LAB_SETTINGS } from '../../../page/made-up-report.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`admin/settings/${scene}`);
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * A label given as plain text also matches as part of a longer label, so these words need not be
 * the whole label.
 */
const minutes = (scene: SceneWindow) => scene.getByLabel('Minutes before a computer locks');
const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('a save keeps what another administrator has changed, and what is typed during the save stays in the form', async () => {
  const scene = await open('Settings');
  await minutes(scene).fill('20');
  // The form has been filled by now, so its first load is over and the hold catches only the later
  // reads: one before the save and one for the reload after it.
  await scene.hold('getSettings');
  await minutes(scene).press('Enter');
  // This second Enter comes while the first save still waits for its answer. The single
  // saveSettings call expected below shows that it must not start another save.
  await minutes(scene).press('Enter');
  await scene.getByLabel('Phone').fill('0495 1');
  // The first answer is what the save merges into, so the 3 days go into the request though the
  // form loaded another number. The second answer is the reload, which brings the 3 into the
  // untouched field.
  await scene.answer('getSettings', { ...LAB_SETTINGS, offlineDays: 3 });
  await scene.answer('getSettings', { ...LAB_SETTINGS, offlineDays: 3, lockMinutes: 20 });
  expect(await scene.calls('saveSettings')).toEqual([[{ offlineDays: 3, lockMinutes: 20 }]]);
  expect([await scene.getByLabel('Phone').inputValue(), await scene.getByLabel('Days a computer').inputValue()]).toEqual([
    '0495 1',
    '3',
  ]);
  // The last report must still be true: the saved minutes are settled, but the phone number is an
  // unsaved change.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  // The phone number, typed during the save, isn't saved yet.
  expect(await scene.getByText('Settings saved.').count()).toBe(0);
});

test('a save keeps another administrator’s newer settings, including the other address lines', async () => {
  const scene = await open('Settings');
  await scene.getByLabel('Address line 4').fill('Kerala');
  await scene.hold('getSettings');
  await button(scene, 'Save settings').click();
  const labDetails = {
    labName: 'Kayal',
    addressLines: ['1 Fort Road', 'Kozhikode'],
    phone: '',
    email: '',
    registrationNumber: '',
  };
  // The server's address has two lines by now, so the text typed in the fourth box goes to the end
  // as the third line.
  await scene.answer('getSettings', { ...LAB_SETTINGS, lockMinutes: 20, labDetails });
  await expect
    .poll(() => scene.calls('saveSettings'))
    .toMatchObject([[{ lockMinutes: 20, labDetails: { ...labDetails, addressLines: ['1 Fort Road', 'Kozhikode', 'Kerala'] } }]]);
});

test('an error message gets the focus, and “Settings saved.” is shown until the next change', async () => {
  const scene = await open('NewLab');
  await scene.getByLabel('Phone').fill('0495 1');
  // Two things are wrong at once: a phone number without a lab name, and 0 minutes. The name is
  // checked first, so its message is the one to wait for.
  await minutes(scene).fill('0');
  await button(scene, 'Save settings').click();
  const problem = scene.getByText('Enter the lab’s name: it heads the letterhead.');
  await problem.waitFor();
  // The focus goes to the box around the message, not to the text itself, so the test asks whether
  // the focused element contains the words.
  expect(await problem.evaluate(words => document.activeElement?.contains(words))).toBe(true);
  await scene.getByText('Couldn’t save: see below').waitFor();
  // This brings back the loaded empty text, so the phone must stop counting as a change. Otherwise
  // the lab's name would still be demanded and the save refused.
  await scene.getByLabel('Phone').fill('');
  await minutes(scene).fill('5');
  await button(scene, 'Save settings').click();
  await scene.getByText('Settings saved.').waitFor();
  // Computer settings can be saved even if the lab has no details yet.
  expect(await scene.calls('saveSettings')).toEqual([[{ offlineDays: 7, lockMinutes: 5 }]]);
  await minutes(scene).fill('6');
  expect(await scene.getByText('Settings saved.').count()).toBe(0);
});

test('the same logo can be chosen again after it was removed, and text typed in the other fields stays', async () => {
  const scene = await open('Settings');
  await scene.getByLabel('Phone').fill('0495 1');
  const file = scene.getByLabel(/^Choose a logo/);
  const choose = (buffer: Buffer) => file.setInputFiles({ name: 'logo.png', mimeType: 'image/png', buffer });
  // The name and type claim a PNG but the bytes don't, so the refusal has to come from the file's
  // content.
  await choose(Buffer.from('GIF89a'));
  await scene.getByText('That file isn’t a PNG or JPEG picture. Choose another.').waitFor();
  expect(await button(scene, 'Save logo').isDisabled()).toBe(true);
  // The second round chooses the same file under the same name. Waiting for each message keeps the
  // four calls in the order that is checked below.
  for (const _ of [1, 2]) {
    await choose(Buffer.from(PIXEL, 'base64'));
    await scene.getByRole('img', { name: 'Chosen logo' }).waitFor();
    await button(scene, 'Save logo').click();
    await scene.getByText('Logo saved.').waitFor();
    await button(scene, 'Remove logo').click();
    await scene.getByText('Logo removed.').waitFor();
  }
  expect(await scene.calls('setLabLogo')).toMatchObject([[{ base64: PIXEL }], [null], [{ base64: PIXEL }], [null]]);
  // Each logo change reloads the settings, and none of these reloads may overwrite the typed phone
  // number.
  expect(await scene.getByLabel('Phone').inputValue()).toBe('0495 1');
});

test('each part of the settings shows its own cards, and without the report setup the card “Release” is left out', async () => {
  const headings = async (name: string) => {
    const scene = await open(name);
    // Reading all the texts doesn't wait for anything, so without this line the list could be
    // empty while the settings still load.
    await scene.getByRole('heading', { level: 2 }).first().waitFor();
    return scene.getByRole('heading', { level: 2 }).allInnerTexts();
  };
  expect(await headings('Info')).toEqual(['Lab details', 'Lab logo']);
  expect(await headings('Computers')).toEqual(['Computers', 'Calendar and turnaround']);
  expect(await headings('WithoutReportSetup')).not.toContain('Release');
});

test('an address that is too long for the letterhead shows a warning while it is typed, with a link to the letterheads', async () => {
  const scene = await open('LongAddress');
  const warning = scene.getByText('The letterhead has no room for this address: on reports it prints over what stands below.');
  await warning.waitFor();
  await button(scene, 'Make room on the letterhead ›').click();
  expect(await scene.calls('openEntry')).toEqual([['setup', 'letterheads']]);
  // Emptying one line is enough here, and the warning must go without a save because it follows
  // the typed text.
  await scene.getByLabel('Address line 4').fill('');
  await warning.waitFor({ state: 'detached' });
});
