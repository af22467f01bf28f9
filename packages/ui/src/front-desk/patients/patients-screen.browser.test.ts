/*
 * Drives the patients screen as a user would and checks which patient is open, what happens to
 * typed text and where the focus goes. Many tests hold a request by its name, act while it is
 * pending, and then settle it with `answer` or `refuse`, which gives them control over the order
 * of typing and replies. The screen also reads its list again every few seconds, so expectations
 * that depend on a later reading are polled, often with one more held `listPatients` settled per
 * attempt.
 */
import { expect, test } from 'vitest';
import { dayPage } from '../../../page/made-up-invoices.ts';
import { idOf, listedPatient } from '../../../page/made-up-lab.ts';
import { historyPage, visit } from '../../../page/made-up-visits.ts';
import { drawn, letPass, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`front-desk/patients/${scene}`);
/**
 * Without `exact`, any region whose name merely contains "patient" would match too. Tests in which
 * the card may be missing use `allInnerTexts` instead, which gives an empty list rather than
 * waiting for a card.
 */
const shownName = (scene: SceneWindow) => scene.getByRole('region', { name: 'Patient', exact: true }).innerText();
/**
 * The exact name keeps the row for "Asha Pillai" apart from a button such as "Back to Asha
 * Pillai".
 */
const row = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * The pattern is open at its end because the tab is called "Details, not saved" while there is
 * unsaved text.
 */
const openDetails = (scene: SceneWindow) => scene.getByRole('tab', { name: /^Details/ }).click();
const save = (scene: SceneWindow) => scene.getByRole('button', { name: 'Save' }).click();

/**
 * Asha has the id of the scene's own patient of that name, so a changed copy of her in a later
 * list counts as the same patient. Zara isn't one of the patients with whom the scene starts.
 */
const ASHA = listedPatient(61, 'Asha Pillai', { lastVisitDay: '2026-11-08' });
const OTHER = listedPatient(80, 'Zara Varma', { lastVisitDay: '2026-11-09' });
const UNNI = listedPatient(63, 'Unni');
/**
 * Shows the scene again in the same window instead of opening a new one, so a test can check what
 * the screen remembers about the open patient.
 */
const refresh = (scene: SceneWindow) => scene.evaluate(() => window.showScene('front-desk/patients/Desk'));

test('the open patient stays open while other patients are billed and the list changes', async () => {
  const scene = await open('Desk');
  // After a refresh the same patient is open again. Choosing another patient afterwards must still work.
  await row(scene, 'Unni').click();
  await refresh(scene);
  await row(scene, 'Asha Pillai').click();
  await scene.getByText('Owes ₹350 on R1-100').waitFor();
  await scene.hold('listPatients');
  await scene.answer('listPatients', [OTHER, UNNI, { ...ASHA, phone: '1' }]);
  // The text is split into lines so that the new phone number "1" has to stand on a line of its
  // own. As a mere substring it would also be found in "R1-100".
  expect((await shownName(scene)).split('\n')).toEqual(expect.arrayContaining(['Asha Pillai', '1']));
  // The patient also stays open after other patients have pushed them out of the list.
  await scene.answer('listPatients', [OTHER]);
  expect(await shownName(scene)).toContain('Asha Pillai');
  await scene.getByRole('button', { name: 'New invoice' }).click();
  // Asha has no row any more at this point, so the invoice must get the copy of her that was read
  // last, the one with phone "1".
  expect(await scene.calls('openNewPatientInvoice')).toMatchObject([[{ id: ASHA.id, phone: '1' }]]);

  // Late results of an older search don't open another patient.
  const asked = async () => (await scene.calls('listPatients')).length;
  // Waits until one more reading of the list has been requested, so that an older request is still
  // pending when the search is typed. The answer with "Someone else" then belongs to that older
  // request and must not count as a result for "Zara".
  const before = await asked();
  await expect.poll(asked).toBeGreaterThan(before);
  await scene.getByLabel('Search patients').fill('Zara');
  await scene.answer('listPatients', [listedPatient(81, 'Someone else')]);
  expect(await shownName(scene)).toContain('Asha Pillai');
  // The test can't tell which pending request belongs to the search, so each attempt settles one
  // more and looks again.
  const searched = async () => {
    await scene.answer('listPatients', [OTHER]);
    return shownName(scene);
  };
  await expect.poll(searched).toContain('Zara Varma');
  // A patient who was found by a search stays open after the search is emptied.
  await scene.getByLabel('Search patients').fill('');
  // Once Zara's row is gone, the list of the emptied search has been drawn. Checking the card
  // before that would prove nothing, because her row would still be there to keep her open.
  const emptied = async () => {
    await scene.answer('listPatients', [ASHA]);
    return row(scene, 'Zara Varma').count();
  };
  await expect.poll(emptied).toBe(0);
  expect(await shownName(scene)).toContain('Zara Varma');
});

test('names that differ only at their end can be told apart in the list', async () => {
  const scene = await open('Desk');
  await scene.hold('listPatients');
  const ends = ['Kareem 1', 'Kareem 2', '(1st twin)', '(2nd twin)'];
  // The four names begin with the same 36 letters and spaces or so, and share a visit day, which
  // leaves the end as the part that tells the rows apart.
  const nameOf = (end: string) => `Thekkekuttukaran Fathima Suhara Abdul ${end}`;
  const twins = ends.map((end, at) => listedPatient(81 + at, nameOf(end), { lastVisitDay: '2026-11-09' }));
  await scene.answer('listPatients', twins);
  for (const text of ends) {
    // The row is found by its full name, and inside it the end must be an element with exactly
    // this text. Its position can then be measured separately from the rest of the name.
    const end = row(scene, nameOf(text)).getByText(text, { exact: true });
    // A point that is cut off belongs to another element.
    const isShown = end.evaluate(end => {
      const { left, right, top, bottom } = end.getBoundingClientRect();
      return document.elementFromPoint((left + right) / 2, (top + bottom) / 2) === end;
    });
    expect(await isShown).toBe(true);
  }
});

test('after a search is emptied, the arrows don’t open patients from its old results', async () => {
  const scene = await open('Desk');
  const search = scene.getByLabel('Search patients');
  await search.fill('as');
  await row(scene, 'Unni').waitFor({ state: 'detached' });
  const found = await shownName(scene);
  // The wait above made sure that the results for "as" are drawn. Holding the list now keeps those
  // old results from being replaced, and the arrow is pressed in exactly that gap.
  await scene.hold('listPatients');
  await search.fill('');
  await scene.keyboard.press('ArrowDown');
  expect(await shownName(scene)).toBe(found);
});

test('whoever presses ↓ and Enter after a search for one patient gets no notice', async () => {
  const scene = await open('Desk');
  await scene.getByLabel('Search patients').fill('Bindu');
  await row(scene, 'Unni').waitFor({ state: 'detached' });
  // The search has left one patient, so these keys have no other row to go to. They must still
  // count as used, or the notice would appear for somebody who did nothing wrong.
  for (const key of ['Enter', 'ArrowDown', 'Enter']) await scene.keyboard.press(key);
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(0);
  expect(await shownName(scene)).toContain('Bindu Thomas');
});

test('a full list says that there may be more patients', async () => {
  const scene = await open('Desk');
  const footer = scene.getByText(/^\d+ patients/);
  expect(await footer.innerText()).toBe('4 patients');
  await scene.hold('listPatients');
  // With 200 rows the list counts as full and the footer adds its hint. With the 4 patients at the
  // start it gave the bare number.
  await scene.answer(
    'listPatients',
    Array.from({ length: 200 }, (_, index) => listedPatient(100 + index, `Patient ${index}`)),
  );
  expect(await footer.innerText()).toBe('200 patients · search for others');
});

test('unsaved text stays with its patient, and leaving it asks first', async () => {
  const scene = await open('Desk');
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  expect(await scene.getByLabel('Name').evaluate(name => name === document.activeElement)).toBe(true);
  await scene.hold('listPatients');
  // Nothing has been typed yet, so the form takes over version 2 and its phone "2". This version
  // becomes the basis of the edit that follows.
  await scene.answer('listPatients', [{ ...ASHA, phone: '2', version: 2 }]);
  const phone = scene.getByLabel('Phone');
  await expect.poll(() => phone.inputValue()).toBe('2');
  await phone.fill('3');
  // The changed name of the tab shows that the screen knows about the typing. Only then does
  // version 3 with phone "4" arrive, which must leave the typed "3" alone.
  await scene.getByRole('tab', { name: 'Details, not saved' }).waitFor();
  await scene.answer('listPatients', [OTHER, { ...ASHA, phone: '4', version: 3 }]);
  expect(await phone.inputValue()).toBe('3');

  // Both ways out, the new form and another patient's row, have to ask first. Escape and "Keep
  // editing" must each lead back to the typed text.
  await scene.keyboard.press('Control+n');
  await scene.getByRole('dialog', { name: 'Leave without saving?' }).waitFor();
  await scene.keyboard.press('Escape');
  await row(scene, 'Zara Varma').click();
  await scene.getByRole('button', { name: 'Keep editing' }).click();
  expect(await phone.inputValue()).toBe('3');

  // The save names the version on which the edit was based, so it doesn't overwrite the change made by the other computer.
  await scene.hold('updatePatient');
  await save(scene);
  await scene.refuse('updatePatient', 'PATIENT_CHANGED');
  await scene.getByText('This patient was changed on another computer. Your edit was not saved.').waitFor();
  // Version 3 has been read in the meantime, but the request still names version 2 with phone "2"
  // as its basis and "3" as the change. Naming version 3 would hide that the user never saw phone
  // "4" in the box.
  expect(await scene.calls('updatePatient')).toMatchObject([[ASHA.id, { version: 2, details: { phone: '2' } }, { phone: '3' }]]);
  // Discarding takes the box to the newest phone, "4", and not back to the "2" from which the edit
  // began. The focus must not fall back to the page body, and the last report to the shell must
  // say that no draft is left.
  await scene.getByRole('button', { name: 'Discard changes' }).click();
  expect(await phone.inputValue()).toBe('4');
  expect(await scene.evaluate(() => document.activeElement === document.body)).toBe(false);
  await expect.poll(async () => (await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('a refused edit gets the focus back, even if the user has already requested a new patient', async () => {
  const scene = await open('Desk');
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  await scene.getByLabel('Address').fill('1 Hill Road');
  await scene.hold('updatePatient');
  await save(scene);
  // The shortcut is pressed while the save is still pending. When the refusal arrives, the edit
  // matters more than the requested form, so the focus belongs on "Save", where the user can try
  // again.
  await scene.keyboard.press('Control+n');
  await scene.refuse('updatePatient', 'INTERNAL');
  await expect.poll(() => scene.evaluate(() => document.activeElement?.textContent)).toBe('Save');
});

test('after a refused edit the patient is found again, even with a new phone number and outside the list', async () => {
  const scene = await open('Desk');
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  await scene.getByLabel('Address').fill('1 Hill Road');
  await scene.hold('updatePatient');
  await save(scene);
  // Holding and counting happen in one step inside the page, so no reading of the list can slip in
  // between. The count is then also the index of the first call that gets its answer from this
  // test.
  let answered = await scene.evaluate(() => {
    window.madeUp?.bridge.hold('listPatients');
    return window.madeUp?.bridge.calls.filter(({ name }) => name === 'listPatients').length ?? 0;
  });
  await scene.refuse('updatePatient', 'PATIENT_CHANGED');
  await scene.getByText('This patient was changed on another computer. Your edit was not saved.').waitFor();
  // Waits until the list has been read once more, as happens every few seconds.
  await expect.poll(async () => (await scene.calls('listPatients')).length).toBeGreaterThan(answered + 1);
  // Settles one held reading per attempt and fits the reply to what was asked. A request with her
  // name gets Asha with phone "5", any other gets just Zara, so Asha is found through her name
  // alone. `answered` must grow with each reply, because it pairs the next request with the next
  // answer and relies on held calls being settled in the order in which they were made.
  const shownAfterReading = async () => {
    const next = (await scene.calls('listPatients'))[answered];
    if (next) {
      answered++;
      // The quotation marks are part of the search text, so the name has to be a complete string
      // in the request and not a piece of a longer one.
      const isByName = JSON.stringify(next).includes('"Asha Pillai"');
      await scene.answer('listPatients', [isByName ? { ...ASHA, phone: '5', version: 2 } : OTHER]);
    }
    return (await shownName(scene)).split('\n');
  };
  await expect.poll(shownAfterReading).toContain('5');
  await scene.getByRole('button', { name: 'Discard changes' }).click();
  expect(await scene.getByLabel('Phone').inputValue()).toBe('5');
});

test('a patient who no longer matches the search after an edit stays open, and can be edited again', async () => {
  const scene = await open('Desk');
  await scene.getByLabel('Search patients').fill('Bindu');
  await expect.poll(() => shownName(scene)).toContain('Bindu Thomas');
  await openDetails(scene);
  // The new name no longer matches "Bindu", so the search finds nobody from now on. The patient's
  // card must stay open beside that message.
  await scene.getByLabel('Name').fill('Asha Thomas');
  await scene.keyboard.press('Enter');
  await expect.poll(() => shownName(scene)).toContain('Asha Thomas');
  await scene.getByText('No patient matches “Bindu”. Register them with New patient.').waitFor();
  await scene.getByLabel('Address').fill('1 Hill Road');
  await save(scene);
  await expect.poll(() => shownName(scene)).toContain('1 Hill Road');
  // Both buttons of the form are disabled by now, but the focus must not be lost.
  await expect.poll(() => scene.evaluate(() => document.activeElement === document.body)).toBe(false);
  // The first edit is based on version 1 and the second on version 2. The form must therefore have
  // taken over the stored patient after the first save, even though the list no longer contains
  // her.
  expect((await scene.calls('updatePatient')).map(([, expected]) => expected)).toMatchObject([{ version: 1 }, { version: 2 }]);
});

test('a new patient opens once registered, even if the list does not show them', async () => {
  const scene = await open('Desk');
  await row(scene, 'Unni').click();
  // Pressing "n" three times without releasing it imitates a key that is held down and repeats.
  // The form must open once and be ready for the name that is typed right afterwards.
  await scene.keyboard.down('Control');
  for (let times = 0; times < 3; times++) await scene.keyboard.down('n');
  await scene.keyboard.up('n');
  await scene.keyboard.up('Control');
  await scene.keyboard.type('Zara');
  // The form keeps its text while the user looks at other patients.
  await row(scene, 'Bindu Thomas').click();
  await expect.poll(() => shownName(scene)).toContain('Bindu Thomas');
  // The draft is still reported while Bindu is shown, because the text of the new patient is kept
  // and could be lost.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  await scene.keyboard.press('Control+n');
  expect(await scene.getByLabel('Name').inputValue()).toBe('Zara');
  await save(scene);
  await scene.getByText('Enter the age as a whole number.').waitFor();
  expect(await scene.getByRole('button', { name: 'Save' }).evaluate(button => button === document.activeElement)).toBe(true);
  await scene.getByLabel('Age', { exact: true }).fill('34');
  // With this search in the box, the list won't contain Zara after she is saved, so the screen has
  // to look her up separately.
  await scene.getByLabel('Search patients').fill('Unni');
  await scene.hold('registerPatient');
  await save(scene);
  // Submits the form directly, without going through the "Save" button, while the first request is
  // pending. The count below must stay at one, or the patient would be registered twice.
  await scene.getByRole('form', { name: 'New patient' }).evaluate((form: HTMLFormElement) => form.requestSubmit());
  await scene.refuse('registerPatient', 'INTERNAL');
  await scene.getByText('The patient could not be saved. Please try again.').waitFor();
  expect(await scene.calls('registerPatient')).toHaveLength(1);

  await scene.hold('listPatients');
  await save(scene);
  await scene.answer('registerPatient', { patientId: idOf(70) });
  // Until a request names Zara, the poll below answers with Unni, as the search in the box would.
  // The exact list of one text also makes sure that a single card is shown at the end.
  const isLookedUp = async () => JSON.stringify(await scene.calls('listPatients')).includes('"Zara"');
  await expect
    .poll(async () => {
      await scene.answer('listPatients', [(await isLookedUp()) ? listedPatient(70, 'Zara') : listedPatient(63, 'Unni')]);
      return scene.getByRole('region', { name: 'Patient', exact: true }).allInnerTexts();
    })
    .toEqual([expect.stringContaining('Zara')]);
  await scene.getByRole('status').getByText('Saved.').waitFor();
  await expect.poll(async () => (await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('if “New patient” brings back somebody typed earlier, this is said, and the user can go on typing at once', async () => {
  const scene = await open('Desk');
  const earlier = scene.getByText('This patient was typed earlier. To add someone else, press Cancel first.');
  const name = scene.getByLabel('Name');
  await scene.keyboard.press('Control+n');
  await scene.keyboard.type('Zara');
  await scene.getByLabel('Phone').fill('98470 99999');
  // The notice must not appear while the patient is being typed for the first time. It belongs to
  // the return to the form after Bindu was opened.
  expect(await earlier.count()).toBe(0);
  await row(scene, 'Bindu Thomas').click();
  await scene.keyboard.press('Control+n');
  await earlier.waitFor();
  // No box is clicked before typing. Name and Phone are already filled, and the digits must land
  // in Age, which is still empty, instead of being added to the name.
  await scene.keyboard.type('34');
  expect(await scene.getByLabel('Age', { exact: true }).inputValue()).toBe('34');
  await scene.getByRole('button', { name: 'Cancel' }).click();
  await lookUp(scene);
  await scene.keyboard.press('Control+n');
  // Cancel has emptied the form, so opening it again brings neither the old name nor the notice.
  expect([await name.inputValue(), await earlier.count()]).toEqual(['', 0]);
});

test.each(['Enter', 'ArrowDown'])(
  'a new patient is shown after saving, even if a search had found nobody and %s was pressed',
  async key => {
    // The clock stands still, so that the list isn't read every few seconds.
    const scene = await openScene('front-desk/patients/Desk', { clockAt: '2026-11-08T07:00:00Z' });
    await scene.getByLabel('Search patients').fill('Zara');
    await scene.getByText('No patient matches “Zara”.').waitFor();
    // The key is pressed while the list is empty, so there is no row for it to open. Three seconds
    // then pass before the form is requested, and the earlier key must not affect what opens after
    // the save.
    await scene.keyboard.press(key);
    await letPass(scene, 3000);
    await scene.keyboard.press('Control+n');
    await scene.keyboard.type('Sara');
    await scene.getByLabel('Age', { exact: true }).fill('34');
    await scene.hold('registerPatient', 'listPatients');
    await scene.keyboard.press('Enter');
    await scene.refuse('registerPatient', 'INTERNAL');
    await scene.getByText('The patient could not be saved. Please try again.').waitFor();
    await save(scene);
    await scene.answer('registerPatient', { patientId: idOf(70) });
    // The first reading after the save finds nobody, and Sara appears in the second. One empty
    // reply must not make the screen give up on her.
    await scene.answer('listPatients', []);
    await scene.answer('listPatients', [listedPatient(70, 'Sara')]);
    expect(await shownName(scene)).toContain('Sara');
  },
);

test('a patient searched for while a new one is being saved opens, and no typed letter is lost', async () => {
  const scene = await open('Desk');
  await scene.keyboard.press('Control+n');
  await scene.keyboard.type('Zara');
  await scene.getByLabel('Age', { exact: true }).fill('34');
  await scene.hold('registerPatient');
  await save(scene);
  const search = scene.getByLabel('Search patients');
  await search.click();
  // The word is typed in two halves, with the end of the save between them. The second half is
  // typed without clicking the box again, so closing the form must not take the focus away from
  // the search.
  await scene.keyboard.type('Un');
  await scene.answer('registerPatient', { patientId: idOf(70) });
  await scene.getByRole('form', { name: 'New patient' }).waitFor({ state: 'detached' });
  await scene.hold('listPatients');
  await scene.keyboard.type('ni');
  expect(await search.inputValue()).toBe('Unni');
  // The list is held, so the search is still running. It may open somebody else, and until then
  // the details of the patient on the screen can't be opened.
  expect(await scene.getByRole('tab', { name: 'Details' }).isDisabled()).toBe(true);
  const answered = async () => {
    await scene.answer('listPatients', [listedPatient(63, 'Unni')]);
    return shownName(scene);
  };
  await expect.poll(answered).toContain('Unni');
});

const ignoredKeysNotice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
/**
 * Types without clicking a box first, so it relies on the focus being in Name when the form opens.
 * It doesn't wait for the save, which lets a test hold `registerPatient` and act in the meantime.
 */
const typeNew = async (scene: SceneWindow, typed: string) => {
  await scene.keyboard.press('Control+n');
  await scene.keyboard.type(typed);
  await scene.getByLabel('Age', { exact: true }).fill('34');
  await scene.keyboard.press('Enter');
};

test('Ctrl+N while a new patient is being saved opens an empty form afterwards, and text typed before that brings the notice', async () => {
  const scene = await open('Desk');
  await scene.hold('registerPatient');
  await typeNew(scene, 'Celin');
  await scene.keyboard.press('Control+n');
  await drawn(scene);
  // Celin's save is still pending and no empty form exists yet, so "Bina" has nowhere to go. The
  // letters are dropped with a notice and must not end up in Celin's name.
  await scene.keyboard.type('Bina');
  await ignoredKeysNotice(scene).waitFor();
  await scene.answer('registerPatient', { patientId: idOf(71) });
  await expect.poll(() => scene.getByLabel('Name').inputValue()).toBe('');
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('Bina');
  expect(await scene.getByLabel('Name').inputValue()).toBe('Bina');
  // Arrays must also agree in length here, so this proves that there was one registration and that
  // it carried the name as typed before the second Ctrl+N.
  expect(await scene.calls('registerPatient')).toMatchObject([[{ name: 'Celin' }]]);
});

test('a user who has left a new patient during a slow save can use other patients without waiting again', async () => {
  const scene = await openScene('front-desk/patients/Desk', { clockAt: '2026-11-08T07:00:00Z' });
  await scene.hold('registerPatient');
  await typeNew(scene, 'Celin');
  // The user goes to Bindu while Celin is still being saved, and after four seconds presses
  // "Leave". The answer that arrives later must neither open Celin nor remove the address that is
  // being typed for Bindu.
  await row(scene, 'Bindu Thomas').click();
  await letPass(scene, 4000);
  await scene.getByRole('button', { name: 'Leave' }).click();
  await letPass(scene, 1000);
  await openDetails(scene);
  await scene.getByLabel('Address').fill('1 Hill Road');
  await scene.answer('registerPatient', { patientId: idOf(71) });
  await letPass(scene, 1000);
  expect(await scene.getByLabel('Address').inputValue()).toBe('1 Hill Road');
});

test('if a new patient couldn’t be saved, Ctrl+N shows this, and the next patient’s details don’t mix with theirs', async () => {
  const scene = await open('Desk');
  // Checks one return to the refused patient. "Bina" is typed blindly, as by a user who expects an
  // empty form, and must not reach any of the three boxes. Phone is included because it was left
  // empty and could take up stray letters unnoticed.
  const isCelin = async () => {
    await ignoredKeysNotice(scene).waitFor();
    await scene.keyboard.type('Bina');
    await scene.getByText('The patient could not be saved. Please try again.').waitFor();
    const boxes = ['Name', 'Age', 'Phone'].map(label => scene.getByLabel(label, { exact: true }).inputValue());
    expect(await Promise.all(boxes)).toEqual(['Celin', '34', '']);
    await lookUp(scene);
    await scene.keyboard.press('Escape');
  };
  await scene.hold('registerPatient');
  await typeNew(scene, 'Celin');
  // The refused patient is brought back in three ways: by a Ctrl+N pressed during the save, by
  // another one while the form is open, and by one after a visit to Bindu.
  await scene.keyboard.press('Control+n');
  await scene.refuse('registerPatient', 'INTERNAL');
  await isCelin();
  await scene.keyboard.press('Control+n');
  await isCelin();
  await row(scene, 'Bindu Thomas').click();
  await scene.keyboard.press('Control+n');
  await isCelin();
  await scene.getByRole('button', { name: 'Cancel' }).click();
  // Bindu was opened before the last return to the form, so Cancel leads back to her.
  expect(await shownName(scene)).toContain('Bindu Thomas');
  await expect.poll(async () => (await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test.each([
  ['whose age is missing', '', 'Enter the age as a whole number.'],
  ['with half a date of birth', '12', 'Enter the date of birth as a whole date, or clear it and type the age.'],
])('a new patient %s is not given the age of the next one', async (_, birthday, problem) => {
  const scene = await open('Desk');
  await scene.keyboard.press('Control+n');
  // The date is typed key by key so that it can be left half entered.
  await scene.getByLabel('Date of birth').pressSequentially(birthday);
  await scene.getByLabel('Name').fill('Celin');
  await scene.keyboard.press('Enter');
  // The first Enter saved nothing because the age is missing, but the user types on as if it had.
  // If "34", meant for Bina, went into the age box, the next Enter would register Celin with the
  // wrong age. Age must therefore stay empty and no request may be sent.
  await scene.keyboard.press('Control+n');
  await scene.keyboard.type('Bina');
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('34');
  await scene.keyboard.press('Enter');
  await ignoredKeysNotice(scene).waitFor();
  await scene.getByText(problem).waitFor();
  expect([await scene.getByLabel('Name').inputValue(), await scene.getByLabel('Age', { exact: true }).inputValue()]).toEqual([
    'Celin',
    '',
  ]);
  expect(await scene.calls('registerPatient')).toEqual([]);
});

test('an invoice opens below its patient, and Esc leads back to the patient and then to the list', async () => {
  const scene = await open('Desk');
  await scene.getByRole('button', { name: 'Open invoice R1-100' }).click();
  await scene.getByRole('button', { name: 'Take payment (P)' }).waitFor();
  // Opens the payment first, so that there is something for Escape to close. The first Escape must
  // leave the invoice open, which the button back to Asha shows, and the second one leads to the
  // patient.
  await scene.keyboard.press('p');
  await scene.keyboard.press('Escape');
  await scene.getByRole('button', { name: 'Back to Asha Pillai' }).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.getByRole('tab', { name: 'Visits' }).waitFor();
  // The arrow key works without a click into the list, so leaving the invoice must have put the
  // keyboard back there.
  await scene.keyboard.press('ArrowDown');
  expect(await shownName(scene)).toContain('Thekkekuttukaranveettil');
});

test('an invoice with its lab work uses the whole width, and P opens its payment at once', async () => {
  const scene = await open('WithWork');
  await scene.getByRole('button', { name: 'Open invoice R1-100' }).click();
  await scene.getByRole('button', { name: /^Take ₹350/ }).waitFor();
  expect(await scene.getByLabel('Search patients').count()).toBe(0);
  // The row that was used to get here is gone together with the list. The focus has to move into
  // the invoice, or the keys pressed next might not reach it.
  expect(await scene.evaluate(() => document.activeElement === document.body)).toBe(false);
  await scene.keyboard.press('p');
  await scene.keyboard.press('Enter');
  await scene.getByText('Payment ₹350 · Cash').waitFor();
  // The visit is read again, because the payment has changed it.
  await expect.poll(async () => (await scene.calls('patientRecord')).at(-1)).toEqual([ASHA.id, 0]);
  await scene.keyboard.press('Escape');
  await scene.getByRole('tab', { name: 'Visits' }).waitFor();
  await scene.keyboard.press('ArrowDown');
  expect(await shownName(scene)).toContain('Thekkekuttukaranveettil');
});

test('an invoice stays open after a payment, though another computer has added one for the patient', async () => {
  const scene = await open('WithWork');
  // Joins the pages at offsets 0, 10 and 20 into all 25 visits. Index 9 is the last visit of the
  // first page, so one newer invoice is enough to push it onto the second.
  const earlier = [0, 10, 20].flatMap(offset => historyPage(25, offset).earlier);
  const [latest, last] = [earlier[0], earlier[9]];
  if (!latest || !last) throw new Error('There are no made-up visits.');
  await scene.getByRole('button', { name: `Open invoice ${last.dayNumber}` }).click();
  await scene.getByRole('button', { name: /^Take ₹350/ }).waitFor();
  const { length } = await scene.calls('patientRecord');
  await scene.hold('patientRecord');
  await scene.keyboard.press('p');
  await scene.keyboard.press('Enter');
  await expect.poll(async () => (await scene.calls('patientRecord')).length).toBe(length + 1);
  // The reply is cut to the offset that the screen really asked for. With the added visit in
  // front, the paid one moves from index 9 to 10. A page read at offset 0 holds indexes 0 to 9 and
  // no longer contains it, but the invoice must stay open all the same.
  const [, offset] = (await scene.calls('patientRecord')).at(-1) as [string, number];
  const visits = [{ ...latest, patientInvoiceId: idOf(999) }, ...earlier];
  await scene.answer('patientRecord', { ...historyPage(26, offset), earlier: visits.slice(offset, offset + 10) });
  await lookUp(scene);
  expect(await scene.getByText(`${last.dayNumber} · ${last.patient.name}`).count()).toBe(1);
});

test('after a sync, an open invoice shows what another computer has changed', async () => {
  const scene = await open('WithWork');
  await scene.getByRole('button', { name: 'Open invoice R1-100' }).click();
  await scene.getByText('R1-100 · Patient 100').waitFor();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  const changed = visit(0);
  // The reply holds the same visit with another patient name, so the changed heading can only come
  // from the reading that followed the sync.
  await scene.answer('workInvoiceList', dayPage([{ ...changed, patient: { ...changed.patient, name: 'Asha Menon' } }]));
  await scene.getByText('R1-100 · Asha Menon').waitFor();
});

test('after a sync, the card no longer shows a debt that was paid at another counter, and all loaded visits stay', async () => {
  const scene = await open('Desk');
  await scene.getByText('Owes ₹350 on R1-100').waitFor();
  await scene.getByRole('button', { name: /^Show older/ }).click();
  await scene.getByText('25 visits · 20 shown').waitFor();
  // The visits are hidden from here on but stay mounted, so the sync can still refresh them and
  // the debt in the card above.
  await scene.getByRole('tab', { name: 'Details' }).click();
  await scene.hold('patientRecord');
  await scene.finishSync();
  // Builds a page on which every visit is paid. `owing` has to be emptied as well, because the
  // card takes the debt from it and not from the single visits.
  const paid = (offset: number) => {
    const page = historyPage(25, offset);
    return { ...page, earlier: page.earlier.map(visit => ({ ...visit, balanceDuePaise: 0 })), owing: [] };
  };
  // Two pages had been loaded, so the refresh must read both, first offset 0 and then offset 10.
  // Reading just the first would shrink the list from 20 visits to 10.
  await scene.answer('patientRecord', paid(0));
  await scene.answer('patientRecord', paid(10));
  await scene.getByText('Owes ₹350 on R1-100').waitFor({ state: 'detached' });
  await scene.getByRole('tab', { name: 'Visits' }).click();
  await scene.getByText('25 visits · 20 shown').waitFor();

  // While the user types, nothing above the boxes changes.
  await scene.getByRole('tab', { name: 'Details' }).click();
  await scene.getByLabel('Phone').fill('9');
  const { length } = await scene.calls('patientRecord');
  await scene.finishSync();
  // `hasTyping` is true now, so the card ignores the sync and no further request is made.
  expect(await scene.calls('patientRecord')).toHaveLength(length);
});

test('when the screen opens again, its list and open patient appear at once, even a patient found only by a search', async () => {
  const scene = await open('ComeBackTo');
  await scene.getByText('25 visits · 10 shown').waitFor();
  await scene.getByLabel('Search patients').fill('Unni');
  await expect.poll(() => shownName(scene)).toContain('Unni');
  await scene.getByRole('button', { name: 'Leave' }).click();
  await scene.hold('listPatients');
  await scene.getByRole('button', { name: 'Come back' }).click();
  // The list is held, so Unni can only come from what the screen kept when it was closed. Asha's
  // row shows that the list without the search was kept too, not the results for "Unni".
  expect(await shownName(scene)).toContain('Unni');
  await row(scene, 'Asha Pillai').waitFor();
  await scene.answer('listPatients', [OTHER, ASHA]);
  await row(scene, 'Zara Varma').waitFor();
  await scene.getByRole('button', { name: 'New invoice' }).click();
  // The list that has just arrived doesn't contain Unni, but the invoice must still be for the
  // patient on the screen.
  expect(await scene.calls('openNewPatientInvoice')).toMatchObject([[{ name: 'Unni' }]]);
});

test('after a refresh, no other patient opens in place of one missing from the list, until the user searches', async () => {
  const scene = await openScene('front-desk/patients/Desk', { held: ['listPatients'] });
  await scene.answer('listPatients', [UNNI]);
  await expect.poll(() => shownName(scene)).toContain('Unni');
  await refresh(scene);
  // Neither of these replies contains Unni, who was open before the refresh. Opening the first row
  // instead could lead the user to bill the wrong patient, so the screen asks for a choice.
  await scene.answer('listPatients', [ASHA]);
  await scene.answer('listPatients', [OTHER, ASHA]);
  await row(scene, 'Zara Varma').waitFor();
  await scene.getByText('Choose a patient to see them').waitFor();
  await scene.getByLabel('Search patients').fill('Asha');
  const searched = async () => {
    await scene.answer('listPatients', [ASHA]);
    return scene.getByRole('region', { name: 'Patient', exact: true }).allInnerTexts();
  };
  await expect.poll(searched).toEqual([expect.stringContaining('Asha Pillai')]);
});

test('while a search is running, no invoice or edit can be started for the patient who is still open', async () => {
  const scene = await open('Desk');
  const isOff = () => Promise.all(['New invoice', 'Edit patient'].map(name => scene.getByRole('button', { name }).isDisabled()));
  await scene.hold('listPatients');
  await scene.getByLabel('Search patients').fill('Bindu');
  expect(await isOff()).toEqual([true, true]);
  // Each attempt lets one more reading fail. Once the search itself has failed it is no longer
  // running, so the buttons of the patient who stayed open must work again.
  const afterFailing = async () => {
    await scene.refuse('listPatients', 'INTERNAL');
    return isOff();
  };
  await expect.poll(afterFailing).toEqual([false, false]);
});

test('a search without results closes the patient, who opens again when the search is emptied', async () => {
  const scene = await open('Desk');
  await row(scene, 'Unni').click();
  await scene.getByLabel('Search patients').fill('Zara');
  await scene.getByText('No patient matches “Zara”.').waitFor();
  expect(await scene.getByRole('button', { name: 'New invoice' }).count()).toBe(0);
  await scene.getByLabel('Search patients').fill('');
  await expect.poll(() => shownName(scene)).toContain('Unni');

  await scene.getByLabel('Search patients').fill('Zara');
  await scene.getByText('No patient matches “Zara”.').waitFor();
  // Another computer has registered the patient meanwhile.
  await scene.hold('listPatients');
  // The text in the search box is unchanged, but it had found nobody so far. It therefore still
  // counts as a new search, and its first match opens.
  await scene.answer('listPatients', [OTHER]);
  expect(await shownName(scene)).toContain('Zara Varma');
});

test('a link opens its patient, or says that the patient is not in the list', async () => {
  const linked = await open('Linked');
  await expect.poll(() => shownName(linked)).toContain('Bindu Thomas');
  const lost = await open('LinkedToNobody');
  await lost.getByText('That patient isn’t in the list here.').waitFor();
  // A link to an unknown patient doesn't leave the screen empty: Asha is open next to the message.
  expect(await shownName(lost)).toContain('Asha Pillai');
  await lost.getByLabel('Search patients').fill('');
  expect(await lost.getByText('That patient isn’t in the list here.').count()).toBe(0);
});

test('when another screen requests the form for a new patient, its first box has the focus', async () => {
  const scene = await open('NewAsked');
  await scene.getByRole('form', { name: 'New patient' }).waitFor();
  await scene.keyboard.type('Bindu');
  expect(await scene.getByLabel('Name').inputValue()).toBe('Bindu');
});

test('users who may not edit patients see the details without any way to change them', async () => {
  const scene = await open('MayLook');
  await openDetails(scene);
  const details = scene.getByText('14 Mar 1992');
  await details.waitFor();
  await scene.keyboard.press('Control+n');
  // Without the right to write, Ctrl+N must do nothing. A Name box would mean that either the edit
  // form or the form for a new patient had opened.
  expect([await scene.getByLabel('Name').count(), await scene.getByRole('button', { name: 'New patient' }).count()]).toEqual([
    0, 0,
  ]);
});

test('even in a small window the details scroll above a completely visible save bar', async () => {
  const scene = await openScene('front-desk/patients/Desk', { viewport: { width: 1024, height: 400 } });
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  const detail = scene.getByRole('region', { name: 'Detail' });
  // Makes sure that the window is really too small for the details. If everything fitted, the
  // position of the bar below would prove nothing about scrolling.
  expect(await detail.evaluate(pane => pane.scrollHeight > pane.clientHeight)).toBe(true);
  const [pane, bar] = await Promise.all([detail.boundingBox(), scene.getByRole('group', { name: 'Save' }).boundingBox()]);
  // Compares the lower edges. If the pane starts at 60 and is 340 high, it ends at 400, and a bar
  // 50 high must start at 350.
  expect(bar && bar.y + bar.height).toBe(pane && pane.y + pane.height);
});
