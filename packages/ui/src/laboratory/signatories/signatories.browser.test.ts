/*
 * Drives scenes of the signatories screen in a browser and checks both what the user sees and what
 * was sent to the server. `open` loads a scene and waits until it is ready, and `sent` gives the
 * arguments of the latest saved department list. Where timing or a refusal matters, a test first
 * calls `hold` for a request, then triggers it, and ends it with `answer` or `refuse`. The hold
 * has to come before the click that sends the request.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { REPORT_SETUP } from '../../../page/made-up-report.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = async (scene = 'Departments') => {
  const opened = await openScene(`laboratory/signatories/${scene}`);
  await opened.getByRole('table').waitFor();
  return opened;
};
/**
 * Listed in the order in which they sign for `HAEM` at the start, which the expected lists below
 * build on.
 */
const [MEERA, RAJESH, BIJOY] = [701, 712, 714].map(idOf);
/**
 * `exact` is needed because a looser match for "Signatory" would also find "New signatory".
 */
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * Gives the department code and the ids of the last call, or undefined if there was none yet, so
 * it can be polled.
 */
const sent = async (scene: SceneWindow) => (await scene.calls('setPatientInvoiceReportDepartmentSignatories')).at(-1);

test('signatories move in printing order, even if the table is sorted otherwise, and the button keeps the focus', async () => {
  const scene = await open();
  // Sorts the table by this column. The move below must still count from the printing position, so
  // Bijoy goes from third to second.
  await button(scene, 'Signatory').click();
  await button(scene, 'Move Dr Bijoy Mathew up').click();
  // The row's name starts with the printing position. Waiting for it makes sure that the change
  // has arrived before the request is checked.
  await scene.getByRole('row', { name: /^2 Dr Bijoy/ }).waitFor();
  expect(await sent(scene)).toEqual(['HAEM', [MEERA, BIJOY, RAJESH]]);
  // Enter goes to whatever has the focus, so the second move succeeds only if the focus stayed on
  // Bijoy's button.
  await scene.keyboard.press('Enter');
  await scene.getByRole('row', { name: /^1 Dr Bijoy/ }).waitFor();
  expect(await sent(scene)).toEqual(['HAEM', [BIJOY, MEERA, RAJESH]]);
  await button(scene, 'Remove Dr Meera Nair').click();
  await scene.getByText('2 of 6').waitFor();
  expect(await sent(scene)).toEqual(['HAEM', [BIJOY, RAJESH]]);
});

test('moving a signatory keeps another one who was added on another computer meanwhile', async () => {
  const scene = await open();
  // Held after the screen has loaded, so it catches the fresh read that precedes the save and not
  // the first one.
  await scene.hold('getReportSetup');
  await button(scene, 'Move Dr Bijoy Mathew up').click();
  // The server's list by now has 799 as a fourth signatory, whom the screen hasn't seen. The names
  // can stay empty because the change works on ids.
  const signers = [701, 712, 714, 799].map(number => ({
    id: idOf(number),
    name: '',
    qualifications: null,
    signatureAssetId: null,
  }));
  await scene.answer('getReportSetup', {
    ...REPORT_SETUP,
    departments: [{ code: 'HAEM', patientInvoiceReportSignatories: signers }],
  });
  // Polled because the save starts some time after the answer. Bijoy and Rajesh have swapped
  // places, and 799 is still last.
  await expect.poll(() => sent(scene)).toEqual(['HAEM', [MEERA, BIJOY, RAJESH, idOf(799)]]);
});

test('a signatory is added at the end of the open department’s list, and a refusal says why', async () => {
  const scene = await open();
  await scene.getByRole('button', { name: 'Microbiology' }).click();
  await scene.hold('setPatientInvoiceReportDepartmentSignatories');
  // Several signatories can be added to this department, so `first` picks one of the matching
  // buttons.
  await button(scene, 'Add to Microbiology').first().click();
  await scene.refuse('setPatientInvoiceReportDepartmentSignatories', 'UNKNOWN_DEPARTMENT');
  await scene.getByText('The server does not know that department. Refresh and try again.').waitFor();
  await button(scene, 'Add to Microbiology').first().click();
  await scene.refuse('setPatientInvoiceReportDepartmentSignatories', 'OFFLINE');
  // After the failure `OFFLINE`, the screen allows no changes and hides these buttons, unlike
  // after the refusal above, where the same button could be pressed again.
  expect([await button(scene, 'Add to Microbiology').count(), await button(scene, 'New signatory').count()]).toEqual([0, 0]);
  // The pressed button has disappeared, so another button of its card has the focus.
  expect(await scene.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toMatch(/^Edit /);
  // Loading successfully brings back the buttons for changes.
  await button(scene, 'Try again').click();
  await button(scene, 'New signatory').waitFor();
});

test('a department that no longer matches the filter stays open for its next signatory', async () => {
  const scene = await open();
  // The number in the button's name is the count of departments without a signatory.
  await button(scene, 'No signatory 3').click();
  // This gives Microbiology its first signatory, so it no longer matches the chosen filter.
  await button(scene, 'Add to Microbiology').first().click();
  await scene.getByText('1 of 6').waitFor();
  // There is no `first` here, so the click also requires that just one signatory is left to add.
  // It must land on Microbiology, not on a department that took its place.
  await button(scene, 'Add to Microbiology').click();
  await scene.getByText('2 of 6').waitFor();
  expect(await sent(scene)).toEqual(['MICR', [MEERA, RAJESH]]);
  // Microbiology contains an "o" too, but it has signatories now and fails the filter. The new
  // search lets it go, and Histopathology opens.
  await scene.getByRole('searchbox').first().fill('o');
  await scene.getByRole('region', { name: 'Department card' }).getByText('Histopathology').waitFor();
});

test('a department also stays open if it leaves the filter because a retired signatory is brought back', async () => {
  const scene = await open();
  await button(scene, 'No signatory 3').click();
  await button(scene, 'Edit Dr Anitha Thomas').click();
  // Holds the reload that follows "Bring back", so that the test can decide what the server says
  // about the departments.
  await scene.hold('getReportSetup');
  await button(scene, 'Bring back').click();
  const back = { id: idOf(713), name: 'Dr Anitha Thomas', qualifications: null, signatureAssetId: null };
  // Anitha now counts for Microbiology, which takes it out of the filter "No signatory". Its card
  // must show her all the same.
  await scene.answer('getReportSetup', {
    ...REPORT_SETUP,
    departments: [{ code: 'MICR', patientInvoiceReportSignatories: [back] }],
  });
  await scene.getByRole('region', { name: 'Department card' }).getByText('1 of 6').waitFor();
});

test('only the changed fields of a signatory are sent', async () => {
  const scene = await open();
  await button(scene, 'Edit Dr Meera Nair').press('Enter');
  // The focus is in the field "Qualifications", not on the button "Retire".
  await scene.keyboard.press('Control+A');
  await scene.keyboard.press('Delete');
  await button(scene, 'Save').click();
  // The dialog has to be gone before the next step, which opens it anew with the reloaded
  // signatory.
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await button(scene, 'Edit Dr Meera Nair').click();
  await scene.getByRole('checkbox', { name: 'Remove the signature on file' }).check();
  await button(scene, 'Save').click();
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  // The emptied field is sent as null, not as an empty text. Neither request has a `staffId`,
  // because the person wasn't changed.
  expect(await scene.calls('savePatientInvoiceReportSignatory')).toEqual([
    [{ id: MEERA, qualifications: null }],
    [{ id: MEERA, signature: null }],
  ]);
});

test('another person doesn’t inherit the signature and qualifications', async () => {
  const scene = await open();
  const person = scene.getByLabel('Member of staff');
  const qualifications = scene.getByLabel('Qualifications');
  await button(scene, 'Edit Dr Meera Nair').click();
  const own = await qualifications.inputValue();
  await person.selectOption('Asha Pillai');
  await scene.getByText('Saving removes the signature and qualifications of Dr Meera Nair.').waitFor();
  expect(await qualifications.inputValue()).toBe('');
  // `idOf(1)` is Meera's own staff id. Going back to her restores her qualifications and takes the
  // warning away.
  await person.selectOption(idOf(1));
  expect([await qualifications.inputValue(), await scene.getByText('Saving removes').count()]).toEqual([own, 0]);
  // Qualifications that were typed before the person was chosen belong to the new person.
  await qualifications.fill('MD Pathology');
  await person.selectOption('Asha Pillai');
  await button(scene, 'Save').click();
  // The typed text goes to the new person, while `signature: null` removes the picture that
  // belonged to Meera.
  await expect
    .poll(() => scene.calls('savePatientInvoiceReportSignatory'))
    .toEqual([[{ id: MEERA, staffId: idOf(2), qualifications: 'MD Pathology', signature: null }]]);
});

test('only staff who don’t sign yet can become new signatories', async () => {
  const scene = await open();
  await button(scene, 'New signatory').click();
  // Meera signs already, and Bijoy is deactivated.
  expect(await scene.getByRole('option').allInnerTexts()).toEqual(['Asha Pillai', 'Ravi Menon']);
  // The first person in the list is preselected, and that alone doesn't count as unsaved typing.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
  await scene.getByLabel('Signature (PNG').setInputFiles({ name: 'a.svg', mimeType: 'image/svg+xml', buffer: Buffer.from('x') });
  await scene.getByText('That file isn’t a PNG or JPEG picture. Choose another.').waitFor();
  await scene.hold('savePatientInvoiceReportSignatory');
  await button(scene, 'Save').click();
  // A request that is running can't be cancelled.
  await scene.keyboard.press('Escape');
  expect(await button(scene, 'Cancel').isDisabled()).toBe(true);
  await scene.refuse('savePatientInvoiceReportSignatory', 'STAFF_ALREADY_SIGNS');
  await scene.getByText('That person already signs reports. Edit their signatory instead.').waitFor();
  // Asha was preselected, so her id is sent. The rejected file and the empty qualifications are
  // left out of the request.
  expect(await scene.calls('savePatientInvoiceReportSignatory')).toEqual([[{ staffId: idOf(2) }]]);
});

test('if an older server doesn’t say who a signatory is, saving assigns the signature to nobody else', async () => {
  const scene = await open('OlderServer');
  await button(scene, 'Edit Dr Meera Nair').click();
  // Changes something other than the person, which would be enough to save if the server had said
  // who the signatory is.
  await scene.getByLabel('Qualifications').fill('MD');
  await button(scene, 'Save').click();
  await scene.getByText('Choose the member of staff who signs.').waitFor();
  expect(await scene.calls('savePatientInvoiceReportSignatory')).toEqual([]);
});

test('retiring a signatory asks for confirmation, and bringing one back doesn’t', async () => {
  const scene = await open();
  await button(scene, 'Edit Dr Meera Nair').click();
  await button(scene, 'Retire').click();
  // The button "Retire" merely opens this question. The request is sent after the second button.
  await scene.getByRole('dialog', { name: 'Retire Dr Meera Nair?' }).getByRole('button', { name: 'Retire signatory' }).click();
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await button(scene, 'Edit Dr Anitha Thomas').click();
  await button(scene, 'Bring back').click();
  await expect
    .poll(() => scene.calls('savePatientInvoiceReportSignatory'))
    .toEqual([[{ id: MEERA, retired: true }], [{ id: idOf(713), retired: false }]]);
  // Bringing someone back leaves their dialog open, whereas retiring closes it first.
  await scene.getByRole('dialog', { name: 'Dr Anitha Thomas' }).waitFor();
});
