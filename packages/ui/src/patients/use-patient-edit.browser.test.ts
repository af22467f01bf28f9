/*
 * Drives the Edit scene in a browser to check how a patient is read again, edited and saved. Where
 * the order or outcome of replies matters, a test holds the api calls and then answers or refuses
 * them by hand. The recorded calls show what was sent, and the page shows what the user would see.
 */
import { expect, test } from 'vitest';
import { idOf, listedPatient } from '../../page/made-up-lab.ts';
import { openScene } from '../../test/scene.ts';
import { NOT_LOADED } from './use-patient-edit.tsx';

const EDIT = 'patients/form/Edit';

test('an edit is based on the patient as just read, and stays in the dialog if another computer was faster', async () => {
  const scene = await openScene(EDIT);
  const open = scene.getByRole('button', { name: 'Edit patient' });
  await open.click();
  await scene.getByLabel('Phone').fill('');
  // Held before Enter is pressed, so that the save stays pending until the test refuses it.
  await scene.hold('updatePatient');
  await scene.keyboard.press('Enter');
  await scene.refuse('updatePatient', 'PATIENT_CHANGED');
  await scene.getByText('Close this, click Edit on the patient to load the latest details').waitFor();
  await scene.keyboard.press('Enter');
  await scene.refuse('updatePatient', 'SERVER_ERROR');
  await scene.getByText('The patient could not be saved. Please try again.').waitFor();
  expect(await scene.calls('saved')).toEqual([]);
  await scene.keyboard.press('Enter');
  await scene.answer('updatePatient', undefined);
  expect(await scene.getByRole('dialog').count()).toBe(0);
  expect(await scene.calls('saved')).toHaveLength(1);
  // Index 2 is the third attempt, after the two refused ones. The emptied phone is sent as null,
  // while the expected state still has the phone and version that were read at the start.
  const [id, expected, entry] = (await scene.calls('updatePatient'))[2] ?? [];
  expect([id, expected, entry]).toMatchObject([idOf(61), { version: 4, details: { phone: '98470 12345' } }, { phone: null }]);
});

test('a patient who is not found by phone is searched by name, and a message appears if both fail', async () => {
  const scene = await openScene(EDIT, { held: ['listPatients'] });
  const open = scene.getByRole('button', { name: 'Edit patient' });
  await open.click();
  // Ravi shares the phone number but has id 60 instead of 61, so this match doesn't count and the
  // search by name follows.
  await scene.answer('listPatients', [listedPatient(60, 'Ravi')]);
  await scene.answer('listPatients', []);
  await scene.getByText(NOT_LOADED).waitFor();
  await open.click();
  expect(await scene.getByText(NOT_LOADED).count()).toBe(0);
  await scene.answer('listPatients', []);
  await scene.answer('listPatients', [listedPatient(61, 'Asha Pillai')]);
  await scene.getByRole('dialog').waitFor();
  // Two clicks with two searches each, by phone first and then by name.
  expect(await scene.calls('listPatients')).toEqual(
    ['98470 12345', 'Asha Pillai', '98470 12345', 'Asha Pillai'].map(search => [{ search, limit: 500 }]),
  );
});

test('if two edits are requested, the last one opens, even if its response arrives first', async () => {
  const scene = await openScene(EDIT, { held: ['listPatients'] });
  for (const _ of ['before', 'last']) await scene.getByRole('button', { name: 'Edit patient' }).click();
  const asha = listedPatient(61, 'Asha Pillai');
  // The second request is answered first. The older reply then brings the original phone, which
  // must not replace the form that is already open.
  await scene.answer('listPatients', [{ ...asha, phone: '98470 99999' }], 1);
  await scene.answer('listPatients', [asha]);
  expect(await scene.getByLabel('Phone').inputValue()).toBe('98470 99999');
});

test('the warning about another name is announced once, and doesn’t hinder saving', async () => {
  const scene = await openScene(EDIT);
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  const warning = scene.getByRole('dialog').getByRole('status');
  // The observer has to be in place before the typing starts, or the first change of the text
  // would be missed.
  const announced = await warning.evaluateHandle(element => {
    const texts: string[] = [];
    new MutationObserver(() => texts.push(element.textContent)).observe(element, { childList: true, subtree: true });
    return texts;
  });
  await scene.getByLabel('Name').pressSequentially(' Nair');
  await warning.getByText('cancel the wrong invoice and make a new one').waitFor();
  // Five characters were typed, but the text may change only once, or a screen reader could repeat
  // it at each letter.
  expect(await announced.evaluate(texts => texts.length)).toBe(1);
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('saved')).toHaveLength(1);
});
