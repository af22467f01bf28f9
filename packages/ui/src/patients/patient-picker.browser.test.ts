/*
 * Drives the patient picker with keys and clicks, and checks what it reports through recorded
 * calls such as `picked` and `drafting`. Many tests hold `listPatients` and answer it by hand,
 * which fixes whether results come before or after a key press. Most of the cases concern Enter:
 * when it chooses, when it waits, and when it must choose nobody. Where the time between two
 * presses matters, the test runs on its own clock and moves it with `letPass`.
 */
import { expect, test } from 'vitest';
import { idOf, listedPatient } from '../../page/made-up-lab.ts';
import { letPass, lookUp, openScene, openWithOwnClock, type SceneWindow } from '../../test/scene.ts';

const PICKER = 'patients/picker/Picker';

/**
 * The end of the heading for several equal matches. It disappears once an arrow key has moved the
 * mark.
 */
const HOW_TO_CHOOSE = 'Press ↑ or ↓ to choose one, or Enter twice for the marked one.';
/**
 * The name is quoted as it is stored: typing `deepa` or `98470` leads to the same sentence.
 */
const SAME_NAME = `Several patients are called “Deepa Nair”. ${HOW_TO_CHOOSE}`;

/**
 * A recorded call is its list of arguments, of which the patient is the first. An empty result
 * means that nobody was chosen.
 */
const picked = async (scene: SceneWindow) => (await scene.calls('picked')).map(([patient]) => patient);
/**
 * Looks inside the list only, so the button for a new patient below it isn't counted.
 */
const rows = (scene: SceneWindow) => scene.getByRole('list', { name: 'Matching patients' }).getByRole('button');

test('a phone number finds everyone who uses it and what they owe, and the arrows and Enter choose a patient', async () => {
  const scene = await openScene(PICKER);
  // The number is searched and quoted without the typed space, as `984701`.
  await scene.keyboard.type('98470 1');
  await scene.getByText(`Several patients match “984701”. ${HOW_TO_CHOOSE}`).waitFor();
  // Polls, because the amount owed may reach a row later than the heading appears.
  await expect
    .poll(() => rows(scene).evaluateAll(all => all.map(row => row.getAttribute('aria-label'))))
    .toEqual(['Asha Pillai · 34 years female · owes ₹450', 'Ravi Pillai · 6 days male']);
  // One row more than the 20 that fit is requested, which reveals whether there are further
  // matches.
  expect((await scene.calls('listPatients')).at(-1)).toEqual([{ search: '984701', limit: 20, extra: 1 }]);
  for (const key of ['ArrowUp', 'ArrowDown', 'ArrowDown', 'Enter']) await scene.keyboard.press(key);
  // `toEqual` also proves that the other fields of a listed patient, such as the last visit, are
  // not passed on.
  expect(await picked(scene)).toEqual([
    { id: idOf(502), name: 'Ravi Pillai', phone: '98470 12345', sex: 'male', age: { value: 6, unit: 'days' } },
  ]);
});

test('Enter pressed before the results arrive waits for them, and chooses one patient however often it is pressed', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  // The box is still empty, so this Enter must neither search nor choose.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('As');
  await scene.keyboard.press('Enter');
  // The second press starts a new wait and makes the first one outdated, so the answer leads to
  // one pick instead of two.
  await scene.keyboard.press('Enter');
  // Answers the search for `A`, which is outdated because `As` has been typed since.
  await scene.answer('listPatients', [listedPatient(1, 'Ammu')]);
  expect(await rows(scene).count()).toBe(0);
  await scene.answer('listPatients', [listedPatient(2, 'Asha'), listedPatient(3, 'Asif')]);
  expect(await picked(scene)).toMatchObject([{ name: 'Asha' }]);
  // One search for each typed letter. The presses of Enter reused the running one.
  expect(await scene.calls('listPatients')).toHaveLength(2);
});

test('results of an older search are never shown, and change nothing in an open form', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.type('As');
  // The index 1 answers the newer search first, so the older answer arrives late and must not
  // replace it.
  await scene.answer('listPatients', [listedPatient(2, 'Asha')], 1);
  await scene.answer('listPatients', [listedPatient(1, 'Ammu')]);
  expect(await rows(scene).allInnerTexts()).toEqual([expect.stringContaining('Asha')]);

  await scene.keyboard.type('i');
  // This Enter waits for the result of `Asi`. Opening the form by the button calls `beginPick`,
  // which makes that wait outdated, so Asif is not chosen behind the form.
  await scene.keyboard.press('Enter');
  await scene.getByRole('button', { name: 'New patient' }).click();
  await scene.answer('listPatients', [listedPatient(3, 'Asif')]);
  expect(await picked(scene)).toEqual([]);
  expect(await scene.getByLabel('Name').inputValue()).toBe('Asi');
});

test('if a slow search found nobody, no form opens for them once the user has typed another name', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  // `insertText` enters the whole name at once and so starts a single search, while `type` starts
  // one per letter.
  await scene.keyboard.insertText('Meera');
  await scene.keyboard.press('Enter');
  // The Enter for Meera is still waiting when the text changes, so her empty result must not open
  // a form.
  await scene.getByRole('searchbox').fill('Asha');
  await scene.answer('listPatients', []);
  await scene.answer('listPatients', [listedPatient(2, 'Asha')]);
  await rows(scene).first().waitFor();
  expect([await scene.getByRole('dialog').count(), await picked(scene)]).toEqual([0, []]);
  // Nobody has typed a new patient's details, so leaving must not ask about them.
  expect(await scene.calls('drafting')).not.toContainEqual([true]);
});

test('an Enter that ends a word composed with an input method chooses no patient', async () => {
  const scene = await openScene(PICKER);
  await scene.keyboard.type('As');
  await rows(scene).first().waitFor();
  // While a word is being composed, Enter only confirms it, so `act` returns before it looks at
  // the key.
  await scene.getByRole('searchbox').dispatchEvent('keydown', { key: 'Enter', isComposing: true });
  // With Ctrl held, `act` leaves the key alone for other shortcuts.
  await scene.keyboard.press('Control+Enter');
  expect(await picked(scene)).toEqual([]);
});

test('a refused search shows the reason until another search succeeds', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.type('A');
  await scene.refuse('listPatients', 'FORBIDDEN');
  const words = scene.getByText('You don’t have permission to look up patients. Ask your administrator.');
  await words.waitFor();
  // The refusal left no rows, so this Enter searches again for the same text, and the next answer
  // belongs to that search.
  await scene.keyboard.press('Enter');
  await scene.answer('listPatients', [listedPatient(2, 'Asha')]);
  expect(await picked(scene)).toMatchObject([{ name: 'Asha' }]);
});

test('a new patient is registered from the typed name, and is passed on with the stored age', async () => {
  const scene = await openScene(PICKER);
  await scene.keyboard.type('Meera');
  await scene.getByText('No patient matches “Meera”. Press Enter to add them as a new patient.').waitFor();
  await scene.keyboard.press('Enter');
  // The name is already filled in, and the focus is in the age box. The 40 is found there again
  // further down.
  await scene.keyboard.type('40');
  await scene.getByLabel('Days').check();
  // Escape closes the form but keeps what was typed, which still counts as a draft.
  await scene.keyboard.press('Escape');
  expect(await scene.calls('drafting')).toEqual(expect.arrayContaining([[true]]));

  // A half-typed form is kept only for its own search text, so it never fills the form of another patient.
  await scene.getByRole('searchbox').fill('Sita');
  await scene.getByRole('button', { name: '+ Someone new' }).click();
  expect(await scene.getByLabel('Name').inputValue()).toBe('Sita');
  expect(await scene.getByLabel('Age', { exact: true }).inputValue()).toBe('');
  await scene.keyboard.press('Escape');
  await scene.getByRole('searchbox').fill('Meera');
  await scene.getByRole('button', { name: '+ Someone new' }).click();
  expect(await scene.getByLabel('Age', { exact: true }).inputValue()).toBe('40');
  // From here on the test decides when the registration and the search are answered.
  await scene.hold('registerPatient', 'listPatients');
  await scene.keyboard.press('Enter');
  // A second press while the registration is running must not send it again.
  await scene.keyboard.press('Enter');
  await scene.refuse('registerPatient', 'FORBIDDEN');
  await scene.getByText('You don’t have permission to add patients. Ask your administrator.').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  // Simulates a user who presses Enter again, now in the search box.
  await scene.keyboard.press('Enter');
  await scene.answer('registerPatient', { patientId: idOf(599) });
  // The stored age is 1 month, where 40 days were typed. The pick must carry the stored one.
  await scene.answer('listPatients', [listedPatient(599, 'Meera', { age: { value: 1, unit: 'months' } })]);
  expect(await picked(scene)).toEqual([
    { id: idOf(599), name: 'Meera', phone: null, sex: 'female', age: { value: 1, unit: 'months' } },
  ]);
  // One call was refused and one succeeded. The surplus presses of Enter sent nothing.
  expect(await scene.calls('registerPatient')).toHaveLength(2);
  // The last report must be false, or the finished patient would still count as unsaved typing.
  expect((await scene.calls('drafting')).at(-1)).toEqual([false]);
});

test('if the form for a new patient opens with somebody typed earlier, this is said until the form is emptied', async () => {
  const scene = await openScene(PICKER);
  const open = () => scene.getByRole('button', { name: 'New patient' }).click();
  const earlier = scene.getByText('This patient was typed earlier. To add someone else, press Clear form first.');
  // A locator looks for its element only when it is used, so these can be made before the form
  // opens.
  const [name, phone] = ['Name', 'Phone'].map(label => scene.getByLabel(label, { exact: true }));
  await open();
  await name?.fill('Zara');
  await phone?.fill('98470 99999');
  // While the details are being typed for the first time, the notice would be wrong. It belongs to
  // a form that is opened again.
  expect(await earlier.count()).toBe(0);
  await scene.keyboard.press('Escape');
  await open();
  await earlier.waitFor();
  await scene.getByRole('button', { name: 'Clear form' }).click();
  // Typed without a click, so clearing the form must also put the focus into the name box.
  await scene.keyboard.type('Leela');
  expect([await name?.inputValue(), await phone?.inputValue(), await earlier.count()]).toEqual(['Leela', '', 0]);
});

test('a name typed in another order finds the patient with what she owes, and she is chosen with ↓ and Enter', async () => {
  const scene = await openScene(PICKER);
  await scene.keyboard.type('pillai asha');
  await scene
    .getByText('No patient matches “pillai asha” exactly. ↓ to pick a similar name, Enter twice to add a new patient.')
    .waitFor();
  await rows(scene).filter({ hasText: 'Owes ₹450' }).waitFor();
  // A similar name is not chosen by Enter alone. The arrow key makes it the user's own choice.
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Enter');
  expect(await picked(scene)).toMatchObject([{ name: 'Asha Pillai' }]);
});

test.each([
  ['Mrs Kiran', ['Kiran Nair']],
  ['KP Deepa', ['K.P. Deepa', 'KP Deepak']],
])(
  'Enter after “%s” chooses the patient who is stored with other titles or other signs between initials',
  async (typed, names) => {
    const scene = await openScene(PICKER, { held: ['listPatients'] });
    await scene.keyboard.insertText(typed);
    await scene.answer(
      'listPatients',
      names.map((name, at) => listedPatient(at + 1, name)),
    );
    // The pattern accepts one or several matches. It also rules out the heading for similar names,
    // which starts with “No patient”.
    await scene.getByText(/^\d patients? match(es)? “/).waitFor();
    await scene.keyboard.press('Enter');
    expect(await picked(scene)).toMatchObject([{ name: names[0] }]);
  },
);

test('Enter after “Mrs Manoj” doesn’t choose Manoj, who may be her husband', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.insertText('Mrs Manoj');
  // The stored sex contradicts the typed “Mrs”, so this row counts as only similar, unlike Kiran
  // above.
  await scene.answer('listPatients', [listedPatient(1, 'Manoj', { sex: 'male' })]);
  await scene.getByText('No patient matches “Mrs Manoj” exactly.').waitFor();
  await scene.keyboard.press('Enter');
  expect(await picked(scene)).toEqual([]);
});

test('if only similar names are found, the first Enter does nothing and the second one adds a new patient', async () => {
  const scene = await openScene(PICKER);
  await scene.keyboard.type('pillai asha');
  await rows(scene).first().waitFor();
  // `noteNobodyChosen` remembers this press together with the search text. The next Enter for the
  // same text then opens the form.
  await scene.keyboard.press('Enter');
  expect([await picked(scene), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  await scene.keyboard.press('Enter');
  expect(await scene.getByLabel('Name').inputValue()).toBe('pillai asha');
});

test('Enter pressed before similar names arrive only lists them, and the second Enter adds a new patient', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.insertText('anu pillai');
  // This press counts as the first one although it came before the rows, so a single further Enter
  // opens the form.
  await scene.keyboard.press('Enter');
  await scene.answer('listPatients', [listedPatient(1, 'Anu R Pillai')]);
  await rows(scene).filter({ hasText: 'Anu R Pillai' }).waitFor();
  expect([await picked(scene), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  await scene.keyboard.press('Enter');
  expect(await scene.getByLabel('Name').inputValue()).toBe('anu pillai');
});

test.each(['deepa', 'Deepa Nair', '98470'])('Enter after “%s” chooses none of two patients with the same name', async typed => {
  const scene = await openScene('patients/picker/Namesakes');
  await scene.keyboard.type(typed);
  await scene.getByText(SAME_NAME).waitFor();
  // The second press follows too quickly for the user to have read the reason, so it chooses
  // nobody either.
  for (const key of ['Enter', 'Enter']) await scene.keyboard.press(key);
  expect([await picked(scene), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  // The first row is already marked, so the arrow moves to the second patient, 512.
  for (const key of ['ArrowDown', 'Enter']) await scene.keyboard.press(key);
  expect(await picked(scene)).toMatchObject([{ id: idOf(512) }]);
});

test.each(['Deepa Nair', '98470'])(
  'after “%s”, which several patients have, the first one is marked, and a second Enter chooses it once the user has read why',
  async typed => {
    const scene = await openWithOwnClock('patients/picker/Namesakes');
    await scene.keyboard.type(typed);
    await scene.getByText(HOW_TO_CHOOSE).waitFor();
    const marked = rows(scene).and(scene.locator('[aria-current]'));
    // The single `true` proves two things: only one row is marked, and it is the first button of
    // its list.
    expect(await marked.evaluateAll(all => all.map(row => row === row.closest('ul')?.querySelector('button')))).toEqual([true]);
    // Enter is pressed at 0 and at 500 ms, and the clock then stands at 900 ms. Neither press may
    // choose.
    for (const ms of [500, 400]) {
      await scene.keyboard.press('Enter');
      await letPass(scene, ms);
    }
    expect(await picked(scene)).toEqual([]);
    // Now 1100 ms have passed since the first press. The wait is measured from there, because
    // `noteNobodyChosen` keeps the first time for an unchanged text.
    await letPass(scene, 200);
    await scene.keyboard.press('Enter');
    expect(await picked(scene)).toMatchObject([{ id: idOf(511) }]);
  },
);

test('a second after Enter chose none of two patients with the same name, the user can type on', async () => {
  const scene = await openWithOwnClock('patients/picker/Namesakes');
  await scene.keyboard.type('deepa');
  await scene.getByText(SAME_NAME).waitFor();
  await scene.keyboard.press('Enter');
  // Typing is ignored for `READS_MS` after such an Enter. After a second it must work again.
  await letPass(scene, 1000);
  await scene.keyboard.type(' nair');
  expect(await scene.getByRole('searchbox').inputValue()).toBe('deepa nair');
});

// ArrowUp chooses Asha, the first row, although she was marked before. What lets Enter choose at
// once is that the user pressed an arrow.
test.each([
  ['98470 12345', 'ArrowUp', 'Asha Pillai'],
  ['98470', 'ArrowDown', 'Ravi Pillai'],
])('Enter after %s, which two patients use, chooses nobody, and %s chooses %s', async (typed, arrow, name) => {
  // Runs with immediate and with late answers, so that Enter is tried both after and before the
  // results.
  for (const lateMs of [0, 300]) {
    const scene = await openScene(PICKER);
    await scene.answerLate(lateMs);
    await scene.keyboard.type(typed);
    const reason = scene.getByText(HOW_TO_CHOOSE);
    for (const key of ['Enter', 'Enter']) await scene.keyboard.press(key);
    await reason.waitFor();
    await scene.keyboard.press('Enter');
    expect([await picked(scene), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
    await scene.keyboard.press('Escape');
    await lookUp(scene);
    // Entering the same text again clears the remembered Enter, so the search starts afresh.
    await scene.getByRole('searchbox').fill(typed);
    await reason.waitFor();
    await scene.keyboard.press(arrow);
    expect(await reason.count()).toBe(0);
    await scene.keyboard.press('Enter');
    await expect.poll(() => picked(scene)).toMatchObject([{ name }]);
  }
});

test('a test’s code typed after a shared name is not added to the name, and the notice says so', async () => {
  const scene = await openScene('patients/picker/Namesakes', { held: ['listPatients'] });
  await scene.keyboard.type('de');
  await scene.keyboard.press('Enter');
  // Answers the search for `de`. With two equal names the waiting Enter chooses nobody, and the
  // keys that follow are dropped.
  await scene.answer('listPatients', [listedPatient(1, 'Deepa Nair'), listedPatient(2, 'Deepa Nair')], 1);
  for (const key of ['t', 's', 'h', 'Enter']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect([await scene.getByRole('searchbox').inputValue(), await picked(scene)]).toEqual(['de', []]);
});

test('a patient whose name contains the typed one only inside a word isn’t chosen by Enter', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.type('mi');
  // “mi” stands in the middle of Ammini, not at the start of a word, so the row is only similar.
  await scene.answer('listPatients', [listedPatient(1, 'Ammini Kuttanad')], 1);
  await scene.getByText('No patient matches “mi” exactly. ↓ to pick a similar name, Enter twice to add a new patient.').waitFor();
  await scene.keyboard.press('Enter');
  expect([await picked(scene), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  await scene.keyboard.press('Enter');
  expect(await scene.getByLabel('Name').inputValue()).toBe('mi');
});

test('initials typed with full stops also find similar names', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.insertText('r.anu');
  await scene.answer('listPatients', [listedPatient(1, 'Anu R')]);
  await scene.getByText(/^No patient matches “r.anu” exactly/).waitFor();
  // The typed text stays whole in `search`, while `inAnyOrder` lets Anu R be found for `r.anu`.
  expect(await scene.calls('listPatients')).toEqual([[{ search: 'r.anu', limit: 20, extra: 1, inAnyOrder: true }]]);
});

test('similar names are listed below the exact matches, from which Enter chooses', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.insertText('anu pillai');
  // Only the first row is exact, so the heading counts 1, and the second row goes below the
  // “Similar names” line.
  await scene.answer('listPatients', [listedPatient(1, 'Anu Pillai'), listedPatient(2, 'Anu R Pillai')]);
  await scene.getByText('1 patient matches “anu pillai” · ↑ ↓ to move, Enter to pick').waitFor();
  await scene.getByText('Similar names').waitFor();
  await scene.keyboard.press('Enter');
  expect(await picked(scene)).toMatchObject([{ name: 'Anu Pillai' }]);
});

test('a phone number pasted with its country code is not used as a name', async () => {
  const scene = await openScene(PICKER);
  await scene.keyboard.insertText('+91 98950-77777');
  await scene.getByRole('button', { name: '+ Someone new with this phone' }).click();
  // The number goes into the phone box just as it was pasted, with its plus sign, space and
  // hyphen.
  expect([await scene.getByLabel('Name').inputValue(), await scene.getByLabel('Phone').inputValue()]).toEqual([
    '',
    '+91 98950-77777',
  ]);
});

test('users who may not register patients see no button for it, and Enter opens no form', async () => {
  const scene = await openScene('patients/picker/LookUpOnly');
  await scene.keyboard.type('Meera');
  // `exact` matters here, because the heading with the advice to press Enter begins with the same
  // words.
  await scene.getByText('No patient matches “Meera”.', { exact: true }).waitFor();
  await scene.keyboard.press('Enter');
  // Counts all buttons, so it covers the one beside the search box as well as the one below the
  // list.
  expect(await scene.getByRole('button').count()).toBe(0);
  expect(await scene.getByRole('dialog').count()).toBe(0);
});

test('if there are more matches than the list can show, it says so', async () => {
  const scene = await openScene(PICKER, { held: ['listPatients'] });
  await scene.keyboard.type('Anu');
  const many = Array.from({ length: 21 }, (_, index) => listedPatient(index + 1, `Anu ${index}`));
  // One answer for each of `A`, `An` and `Anu`. The last has exactly 20 rows, which makes the
  // count “20 or more” but doesn't prove that any are left out.
  for (const found of [[], [], many.slice(0, 20)]) await scene.answer('listPatients', found);
  await scene.getByText('20 or more patients match “Anu” · ↑ ↓ to move, Enter to pick').waitFor();
  const leftOut = scene.getByText('These are not all matches. Type the phone number to find others.');
  expect(await leftOut.count()).toBe(0);
  // The space alone starts no new search, so the single answer below belongs to `Anu 1`.
  await scene.keyboard.type(' ');
  await scene.keyboard.type('1');
  await scene.answer('listPatients', many);
  await leftOut.waitFor();
  // The 21st patient only shows that there are more, and gets no row.
  expect(await rows(scene).count()).toBe(20);
});
