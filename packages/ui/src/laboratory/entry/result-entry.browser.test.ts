/*
 * Drives the laboratory's result entry in a browser and checks it through keys, focus, visible
 * messages and the recorded calls to `save`, `submit`, `test` and `closed`. A test opens a scene,
 * acts as a user would, and then reads the fields and `scene.calls`; where the answer matters, it
 * holds a call and later answers or refuses it. Much turns on time: keys that come too soon after
 * the screen has changed were meant for what the user saw before, so the entry drops them and
 * shows a notice. `lookUp` therefore stands before a key that is to count as deliberate, and
 * `typeOn` where the user types on without looking. Saving and submitting take time, so results
 * are polled or waited for before the next step relies on them.
 */
import type { ResultEntry } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { composeWord } from '../../../../ui-kit/test/kit.ts';
import { letPass } from '../../../../ui-kit/test/let-pass.ts';
import { GLUCOSE, labTestView, record, result } from '../../../page/made-up-bench.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';
import { typeOn } from '../../../test/type-on.ts';

const SAVED = record('1 FBS', 'saved');

/**
 * The name must match exactly. By default Playwright also accepts a part of the name and ignores
 * case, so “Haemoglobin” would find “Mean cell haemoglobin” as well.
 */
const value = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
/**
 * Gives null if the focus is on an element without an aria-label, which is how a test can tell
 * that no value has the focus.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
/**
 * A recorded call is the list of its arguments, and the first argument of `submit` is a list of
 * tests. Two levels are flattened: `[[[{ labTestId: '1 FBS' }]], [[{ labTestId: '1 CBC' }]]]`
 * becomes `['1 FBS', '1 CBC']`, in the order of the submits.
 */
const submittedTests = async (scene: SceneWindow) =>
  ((await scene.calls('submit')) as { labTestId: string }[][][]).flat(2).map(({ labTestId }) => labTestId);
const row = (scene: SceneWindow, name: string) => scene.getByRole('row').filter({ hasText: name });

/** Opens a panel of three tests, with the focus in the first value. */
async function openPanel(options?: Parameters<typeof openScene>[1]) {
  // The options go to `openScene` unchanged, so a test can set the clock or hold calls before the
  // panel loads.
  const scene = await openScene('laboratory/result-entry/Panel', options);
  await scene.getByRole('region', { name: 'Entry' }).waitFor();
  // The region can be there before the focus has arrived. Keys typed until then would not reach
  // the first value, so a test may type only after this.
  await expect.poll(() => focused(scene)).toBe('Glucose, fasting');
  return scene;
}

test('values typed one after the other are marked at once, and each save of a test follows on its last saved record', async () => {
  const scene = await openPanel();
  // The five texts go to glucose, haemoglobin, red cells, packed cell volume and distribution
  // width. No text is given for the mean cell volume: Enter passes over calculated values, and
  // that is why the fifth Enter ends in Vitamin D.
  for (const text of ['118', '16.2', '5', '40', '13']) {
    await scene.keyboard.type(text);
    await scene.keyboard.press('Enter');
  }
  expect(await focused(scene)).toBe('Vitamin D');
  // The arrow compares with the previous value: 118 is above 92. The texts of the cells follow
  // each other without a space, so the mark “High” runs into “Before”.
  expect(await row(scene, 'Glucose, fasting').textContent()).toContain('HighBefore: 92 ↑ (3 Nov');
  // Calculated from the values just typed: 40 / 5 × 10 = 80.
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('80');

  // Two tests have values by now, FBS and CBC. Vitamin D is still empty and has nothing to save.
  await expect.poll(() => scene.getByText('Saved', { exact: true }).count()).toBe(2);
  await scene.getByRole('button', { name: 'Add remark for CBC' }).click();
  await value(scene, 'Remark for CBC').fill('Run twice.');
  await value(scene, 'Packed cell volume').fill('41');
  // A save is recorded as the id of the test, the id of the record it expects to be the latest,
  // the results, and the remark. The filter leaves out the saves of the other tests.
  const saved = () => scene.calls('save').then(calls => calls.filter(([labTestId]) => labTestId === '1 CBC'));
  // Waits for the save that contains the last change: 41 / 5 × 10 = 82. Looking at the calls
  // earlier could miss it, because saving goes on after `fill` has returned.
  await expect.poll(async () => (await saved()).at(-1)?.[2]).toContainEqual(result('MCV', '82'));
  const [first, ...later] = await saved();
  // Nothing was saved of this test before, so its first save expects “collected”. Each later one
  // must expect the id of a record. If it went on with “collected”, the save would not build on
  // what was stored last.
  expect(first?.[1]).toBe('collected');
  expect(later.every(([, expected]) => String(expected).startsWith('record'))).toBe(true);
  expect(later.at(-1)?.[3]).toBe('Run twice.');

  // Enter after the last value has nowhere to go. A digit typed then was meant for another value, so it is dropped.
  await value(scene, 'Vitamin D').fill('40');
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('7');
  expect(await value(scene, 'Vitamin D').inputValue()).toBe('40');
});

// No value was typed for glucose, so Enter in the last field wraps round to it. After it has been
// submitted empty, it is still empty but no longer a place to go, and the focus stays in Vitamin
// D.
test('Enter after the last value moves to the first empty value above, but not into a submitted test', async () => {
  const scene = await openScene('laboratory/result-entry/ApprovedByHand');
  await value(scene, 'Vitamin D').fill('40');
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('Glucose, fasting');

  // Glucose is empty, so the submit asks first. The test answers the question with its button and
  // waits for the message, because the second half needs FBS to be submitted.
  await scene.keyboard.press('Control+Enter');
  await scene.getByRole('button', { name: 'Submit with it empty' }).click();
  await scene.getByRole('status').getByText('Submitted FBS.').waitFor();
  await value(scene, 'Vitamin D').press('Enter');
  expect(await focused(scene)).toBe('Vitamin D');
});

test('a previous value from another year is shown with its year', async () => {
  // The clock stands in January 2027 and the previous value is from November 2026. The longer date
  // must still fit.
  const scene = await openPanel({ clockAt: '2027-01-05T06:30:00Z' });
  const before = row(scene, 'Glucose, fasting').getByRole('cell').last();
  expect(await before.textContent()).toBe('Before: 92 (3 Nov 2026)');
  // The width of the content minus the visible width. Zero means that nothing of the text is cut
  // off at the side.
  expect(await before.evaluate(cell => cell.scrollWidth - cell.clientWidth)).toBe(0);
});

// A remark has several lines, so Enter can't serve as the key to the next value there. The help
// must follow the focus, or it would name a key that does something else.
test('the list of keys names Enter for the next value, but Tab while a remark is typed', async () => {
  const scene = await openPanel();
  const next = scene.getByRole('list', { name: 'Entry keys' }).getByRole('listitem').first();
  expect(await next.innerText()).toBe('EnterNext value');
  await scene
    .getByRole('button', { name: /Add remark/ })
    .first()
    .click();
  // Polled, because the remark field first has to appear and take the focus.
  await expect.poll(() => next.innerText()).toBe('TabNext value');
});

test('after the last value, Tab leads to the button for a remark on each test, and then out of the tests', async () => {
  const scene = await openPanel();
  await value(scene, 'Red cell distribution width').press('Tab');
  expect(await focused(scene)).toBe('Vitamin D');
  // The buttons come from the last test up to the first. They stand after all the values, so Tab
  // from one value to the next never stops at a button.
  for (const code of ['VITD', 'CBC', 'FBS']) {
    await scene.keyboard.press('Tab');
    expect(await focused(scene)).toBe(`Add remark for ${code}`);
  }
  await scene.keyboard.press('Tab');
  // `closest` finds nothing, so the focus has left the entry. A loop that leads back to the first
  // value would fail here.
  expect(await scene.evaluate(() => document.activeElement?.closest('[aria-label=Entry]'))).toBeNull();

  // Two Tabs lead to the button for VITD and on to the one for CBC, and two steps back return to
  // the value. So the order is the same in both directions.
  await value(scene, 'Vitamin D').press('Tab');
  await scene.keyboard.press('Tab');
  await scene.keyboard.press('Shift+Tab');
  await scene.keyboard.press('Shift+Tab');
  expect(await focused(scene)).toBe('Vitamin D');
  await scene.keyboard.press('Tab');
  // Enter on the button opens the remark and puts the focus in it. The text typed next would be
  // lost otherwise.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('Repeated.');
  expect(await scene.getByLabel('Remark for VITD').inputValue()).toBe('Repeated.');
});

test('a result in words is shown whole, and the box of a text grows with it', async () => {
  // How much of a field is out of sight, as width and height. It runs inside the page, so it can
  // use only its own argument and no variable of the test.
  const hidden = (field: HTMLElement) => [field.scrollWidth - field.clientWidth, field.scrollHeight - field.clientHeight];
  const words = await openScene('laboratory/result-entry/ResultsInWords');
  await words.setViewportSize({ width: 1024, height: 768 });
  // Only the width counts here: an answer in words must not be cut off at the side.
  for (const name of ['Malarial parasite', 'HIV 1 and 2 antibodies'])
    await expect.poll(async () => (await value(words, name).evaluate(hidden))[0]).toBe(0);

  const text = await openScene('laboratory/result-entry/StartingAtUrine');
  // Twelve lines are far more than one row. Both numbers must reach zero, so the box has to grow
  // in height and may not scroll instead.
  await value(text, 'Microscopy').fill('No casts\n'.repeat(12));
  await expect.poll(() => value(text, 'Microscopy').evaluate(hidden)).toEqual([0, 0]);
});

// Cut off in its box, the long answer can read as plain “Non-reactive”, which means something
// quite different. The line below shows it in full. When the short answer itself is typed, there
// is nothing to mistake, and the line goes away.
test('an answer is also shown below its box if it is cut off there and looks like another one', async () => {
  const scene = await openScene('laboratory/result-entry/LongAnswer', { viewport: { width: 1024, height: 768 } });
  const below = scene.getByText('Non-reactive (sample haemolysed, not valid)', { exact: true });
  await below.waitFor();
  expect(await below.evaluate(line => line.scrollWidth - line.clientWidth)).toBe(0);
  await value(scene, 'HIV 1 and 2 antibodies').fill('');
  await scene.keyboard.type('Non-reactive');
  await below.waitFor({ state: 'detached' });
  expect(await value(scene, 'HIV 1 and 2 antibodies').inputValue()).toBe('Non-reactive');
  expect(await scene.getByText('Negative', { exact: true }).count()).toBe(0);
});

test('a range that is wider than its column wraps, and doesn’t cover the flag beside it', async () => {
  const scene = await openScene('laboratory/result-entry/LongRange', { viewport: { width: 1024, height: 768 } });
  // Found by its whole range, so the grouping of the digits is part of the check. Text that runs
  // out of the cell would make its content wider than the cell itself.
  const range = scene.getByRole('cell', { name: '1,50,000 - 4,50,000' });
  expect(await range.evaluate(cell => cell.scrollWidth - cell.clientWidth)).toBe(0);
});

// Enter on “98.” leaves the focus where it is. If the field took the keys that follow, it would
// hold “98.104”, a valid number that nobody measured.
test('a value that can’t be saved keeps the focus, and what the user goes on typing without looking is not added to it', async () => {
  const scene = await openPanel();
  await scene.keyboard.type('98.');
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('104');
  await scene.keyboard.press('Enter');
  expect([await focused(scene), await value(scene, 'Glucose, fasting').inputValue()]).toEqual(['Glucose, fasting', '98.']);
  await scene.getByText('98. is not a number.').waitFor();
  // The field has taken none of the later keys. The first Esc only closes the notice about them.
  await scene.keyboard.press('Escape');
  // Removes only the point, so the cursor is still at the end and the text is not selected. “98.”
  // becomes “98”, and with “.5” it becomes “98.5”.
  await scene.keyboard.press('Backspace');
  await scene.keyboard.type('.5');
  await scene.keyboard.press('Enter');
  expect([await focused(scene), await value(scene, 'Glucose, fasting').inputValue()]).toEqual(['Haemoglobin', '98.5']);
  // Esc also leaves the entry, so this shows that the press above was used up by the notice.
  expect(await scene.calls('closed')).toEqual([]);
});

test('a value far outside the range must be confirmed once, and keys typed on without looking don’t confirm it', async () => {
  const scene = await openPanel();
  await scene.keyboard.type('980');
  await scene.keyboard.press('Enter');
  await scene.getByRole('alert').getByText('Is 980 right?').waitFor();
  // The user types the haemoglobin on, believing that the focus has moved. The Enter after it must
  // not answer the question about 980, which has not been read yet.
  await scene.keyboard.type('13.1');
  await scene.keyboard.press('Enter');
  // The focus is on something without an aria-label, so it is neither in glucose nor in
  // haemoglobin.
  expect(await focused(scene)).toBe(null);
  // Esc closes the notice about the ignored keys, and only then does Enter confirm 980.
  // Haemoglobin is empty afterwards, because 13.1 was dropped and not kept for later.
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  expect([await focused(scene), await value(scene, 'Haemoglobin').inputValue()]).toEqual(['Haemoglobin', '']);

  // Back to glucose and on again. 980 is confirmed already, so this Enter moves on at once. The
  // confirmation holds for that value only: 990 brings the question back.
  await scene.keyboard.press('Shift+Enter');
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('Haemoglobin');
  await scene.keyboard.press('Shift+Enter');
  await scene.keyboard.type('990');
  await scene.keyboard.press('Enter');
  await scene.getByText('Is 990 right?').waitFor();
  await scene.keyboard.press('Escape');
  // Esc at the question means that the value is wrong. The focus returns to the value, and the
  // entry stays open.
  expect(await focused(scene)).toBe('Glucose, fasting');
  expect(await scene.calls('closed')).toEqual([]);
});

test('clicking into a doubtful value closes its question, and confirming moves the focus as the last key would have', async () => {
  const scene = await openPanel();
  // An open remark gives Tab and Enter different targets after glucose. Without it the last check
  // could not tell which of the two keys was followed.
  await scene.getByRole('button', { name: 'Add remark for FBS' }).click();
  const glucose = value(scene, 'Glucose, fasting');
  const confirm = scene.getByRole('button', { name: 'Yes, 980 is right (Enter)' });
  await glucose.fill('980');
  await glucose.press('Enter');
  await confirm.waitFor();
  // Clicking into the value says that the user wants to change it, so the question has to go. It
  // returns at the next attempt to leave the field, here with Tab.
  await glucose.click();
  await confirm.waitFor({ state: 'detached' });
  await glucose.press('Tab');
  await confirm.click();
  // Tab would have led to the remark of the same test, Enter to haemoglobin. The question came up
  // at Tab, so confirming goes to the remark, even though the button was clicked.
  await expect.poll(() => scene.getByRole('textbox', { name: 'Remark for FBS' }).and(scene.locator(':focus')).count()).toBe(1);
});

test('a screen reader announces typed values that are out of range, and marks set by hand', async () => {
  const scene = await openPanel();
  // Several elements have the role “status”. The colon picks out the announcements of marks, which
  // have the form “name value: mark”.
  const said = () => scene.locator('[role=status]', { hasText: ':' }).allInnerTexts();
  await value(scene, 'Glucose, fasting').fill('118');
  await value(scene, 'Haemoglobin').fill('6.1');
  await expect.poll(said).toEqual(['Glucose, fasting 118: High', 'Haemoglobin 6.1: Low']);
  // Each press of M moves on to the next mark, and the third one arrives at “Normal”. The
  // announcement still reads 6.1, so the letter was taken as a command and not as text. The
  // announcement for glucose must stay as it was.
  for (const _ of ['high', 'low', 'normal']) await scene.keyboard.press('m');
  await expect.poll(said).toEqual(['Glucose, fasting 118: High', 'Haemoglobin 6.1: Normal (set by hand)']);
});

// With 5 and 40, the mean cell volume is 80. Marks are set on the typed 40 and on the calculated
// 80. Changing 40 to 41 changes both values, since the calculation now gives 82, so both marks
// must go: they were judgements on the old numbers.
test('M sets a mark by hand until the value changes, and F9 switches between a typed and a calculated value', async () => {
  const scene = await openPanel();
  await value(scene, 'Red cells').fill('5');
  await value(scene, 'Packed cell volume').fill('40');
  const marked = scene.getByRole('row').filter({ hasText: '(set by hand)' });
  await scene.keyboard.press('m');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('m');
  expect(await marked.count()).toBe(2);
  await value(scene, 'Packed cell volume').fill('41');
  expect(await marked.count()).toBe(0);

  // `fill` has put the focus in the packed cell volume, so one step down reaches the calculated
  // value.
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('F9');
  await scene.keyboard.type('84');
  await scene.getByText('Typed over the calculation (F9 gives it back)').waitFor();
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('84');
  await scene.keyboard.press('F9');
  // 41 / 5 × 10 = 82, calculated from the present values. The typed 84 is gone, and so is the
  // earlier 80.
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('82');
});

// M is both a command and the first letter of a unit. After “93 ” the cursor stands behind a
// space, so the letters go into the field, where the value is refused. Taken as commands, they
// would have changed the mark twice without a trace in the text.
test('a unit typed after a value and a space doesn’t change the mark, but the value must be corrected', async () => {
  const scene = await openPanel();
  const marked = scene.getByText('(set by hand)');
  await scene.keyboard.type('93 mm');
  await scene.keyboard.press('Enter');
  await scene.getByText('93 mm is not a number.').waitFor();
  expect([await focused(scene), await marked.count()]).toEqual(['Glucose, fasting', 0]);

  await lookUp(scene);
  // One Backspace for each letter. “93 mm” becomes “93 ”, with the space kept for the check at the
  // end.
  for (const _ of 'mm') await scene.keyboard.press('Backspace');
  await scene.keyboard.press('Shift+Enter');
  // Coming back from haemoglobin selects the whole value. This is the difference from the start of
  // the test, where the cursor stood behind the space.
  await value(scene, 'Haemoglobin').press('Shift+Enter');
  // The whole value is selected now, so M marks it, although it ends with a space.
  await scene.keyboard.press('m');
  expect([await value(scene, 'Glucose, fasting').inputValue(), await marked.count()]).toEqual(['93 ', 1]);
});

// F9 alone only makes the value ready for typing. If leaving the field froze the 80 as a typed
// value, it would stay there after the packed cell volume had changed, and a wrong value would be
// saved. The keys cover the ways to leave it: forward, back, by F9 itself, and by a submit.
test.each(['Enter', 'Tab', 'ArrowUp', 'F9', 'Control+Enter'])(
  'F9 and then %s leave a calculated value as it was, so it still follows the other values',
  async key => {
    const scene = await openPanel();
    await value(scene, 'Red cells').fill('5');
    await value(scene, 'Packed cell volume').fill('40');
    await value(scene, 'Mean cell volume').click();
    await scene.keyboard.press('F9');
    await scene.keyboard.press(key);
    // Haemoglobin and the distribution width are empty, so the submit opens a question. It has to
    // be closed before another value can be filled.
    if (key === 'Control+Enter') await scene.getByRole('button', { name: 'Go back' }).click();
    await value(scene, 'Packed cell volume').fill('41');
    expect(await value(scene, 'Mean cell volume').inputValue()).toBe('82');
    // An attribute without a value reads as an empty string, and a missing one as null. So the
    // field is read-only again, which means that it is calculated.
    expect(await value(scene, 'Mean cell volume').getAttribute('readonly')).toBe('');
    await expect.poll(async () => (await scene.calls('save')).at(-1)?.[2]).toContainEqual(result('MCV', '82'));
  },
);

// 40 / 50 × 10 = 8, the same as the text typed over it. With 45 the calculation would give 9. The
// value stays 8, so what counts is that the user typed it, not whether it differs from the
// calculation.
test('a value typed over a calculated one stays, even if both were the same', async () => {
  const scene = await openPanel();
  await value(scene, 'Red cells').fill('50');
  await value(scene, 'Packed cell volume').fill('40');
  await value(scene, 'Mean cell volume').click();
  await scene.keyboard.press('F9');
  await scene.keyboard.type('8');
  await value(scene, 'Packed cell volume').fill('45');
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('8');
});

// All values are filled in, so the test could be submitted at once. But the user believes that 95
// was entered, while the field still holds the calculated value. The submit is therefore ignored
// like the digits, until the user has closed the notice.
test('typing into a calculated value only shows the notice about ignored keys, and the old value is not submitted', async () => {
  const scene = await openScene('laboratory/result-entry/Filled');
  await value(scene, 'Packed cell volume').click();
  await scene.keyboard.press('ArrowDown');
  expect(await focused(scene)).toBe('Mean cell volume');
  await scene.keyboard.type('95');
  await scene.keyboard.press('Control+Enter');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await scene.calls('submit')).toEqual([]);
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('F9');
  await scene.keyboard.type('95');
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('95');
});

// A click puts the cursor somewhere in the number, and digits would normally be inserted there. F9
// has to select the whole value, or 95 would be mixed with the old digits.
test('after F9 the typed digits replace the calculated value, even if the user has clicked into it', async () => {
  const scene = await openScene('laboratory/result-entry/Filled');
  await value(scene, 'Mean cell volume').click();
  await scene.keyboard.press('F9');
  await scene.keyboard.type('95');
  expect(await value(scene, 'Mean cell volume').inputValue()).toBe('95');
});

test('if all values are filled in, each submit moves to the next test that is not submitted yet', async () => {
  const scene = await openScene('laboratory/result-entry/Filled');
  await value(scene, 'Vitamin D').click();
  // Starts in the last test, so the search for the next one must go round to the top: from VITD to
  // FBS and then to CBC.
  for (const next of ['Glucose, fasting', 'Haemoglobin']) {
    await scene.keyboard.press('Control+Enter');
    await expect.poll(() => focused(scene)).toBe(next);
    // The next submit comes only after the user could see the new test. Right after the move, the
    // key would not count.
    await lookUp(scene);
  }
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => scene.calls('submit')).toHaveLength(3);
  const submitted = (await scene.calls('submit')) as { labTestId: string }[][][];
  expect(submitted.flat(2).map(({ labTestId }) => labTestId)).toEqual(['1 VITD', '1 FBS', '1 CBC']);
});

// After FBS there are two candidates: CBC, which is filled but not submitted, and Vitamin D, which
// is empty. The empty value wins, because there is still something to type. Once it holds 35, no
// value is empty, and the second submit goes to the first value of CBC.
test('if a value is still empty, a submit moves to it, past a filled test that is not submitted yet', async () => {
  const scene = await openPanel();
  for (const name of ['Haemoglobin', 'Red cells', 'Packed cell volume', 'Red cell distribution width'])
    await value(scene, name).fill('14');
  await value(scene, 'Glucose, fasting').fill('96');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Vitamin D');
  await scene.keyboard.type('35');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Haemoglobin');
  // 35 went into Vitamin D, and 14 is untouched, although the focus has come to rest on it.
  expect([await value(scene, 'Haemoglobin').inputValue(), await value(scene, 'Vitamin D').inputValue()]).toEqual(['14', '35']);
});

// The next field is already filled here. On arrival its value is selected, and a single digit
// would replace 92 with 5 before the user has seen where the focus is.
test('after a submit, what the user types at once does not replace a value of the next test', async () => {
  const scene = await openScene('laboratory/result-entry/Filled', { clockAt: '2026-11-08T06:30:00Z' });
  await value(scene, 'Vitamin D').click();
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Glucose, fasting');
  await scene.keyboard.type('5');
  expect(await value(scene, 'Glucose, fasting').inputValue()).toBe('92');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

test('submitting a test first names invalid or empty values, and then moves to the next test', async () => {
  const scene = await openPanel();
  const dialog = scene.getByRole('dialog');
  await scene.keyboard.type('9o');
  await scene.keyboard.press('Control+Enter');
  await scene.getByText('Glucose, fasting can’t be saved as typed. Put it right, then submit.').waitFor();
  await lookUp(scene);
  // The spaces replace “9o”, since the refused value is selected after the submit. A value of
  // spaces alone counts as empty, so the next submit asks about empty values and doesn't call it
  // invalid.
  await scene.keyboard.type('  ');
  await scene.keyboard.press('Control+Enter');
  await dialog.getByText('These values are empty.').waitFor();
  // The user types on for the next test without seeing the dialog.
  await scene.keyboard.type('13.2');
  // Neither Enter nor Ctrl+Enter may answer the dialog, since both belong to the value that the
  // user believes to be typing. The dialog must stay open and nothing may be submitted.
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Control+Enter');
  expect(await dialog.count()).toBe(1);
  // One Esc for each layer: the first closes the notice and leaves the dialog open, the second
  // closes the dialog.
  for (const _ of ['the notice', 'the dialog']) {
    await scene.keyboard.press('Escape');
    await lookUp(scene);
  }
  await scene.keyboard.type('92');
  expect(await scene.calls('submit')).toEqual([]);

  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Haemoglobin');
  // One call with one test. It carries the id of a saved record, so 92 was saved before the
  // submit. A submit sends no values, only the record that it refers to.
  expect(await scene.calls('submit')).toEqual([[[{ labTestId: '1 FBS', expectedLatestId: expect.stringContaining('record') }]]]);
  expect(await scene.getByRole('region', { name: 'Glucose, fasting' }).getByText('Released').count()).toBe(1);
  await scene.getByRole('status').getByText('Submitted FBS.').waitFor();
});

// The refused value is selected when the message appears. “4” and “.5” therefore replace “4.x” as
// a whole and give 4.5. The other two keys lead up to haemoglobin, whose 13.1 is valid. A 5 typed
// there so soon was probably meant for the refused value, so it must not replace 13.1, and “4.x”
// stays too.
test.each([
  ['Shift+Enter', '5', ['13.1', '4.x']],
  ['Shift+Tab', '5', ['13.1', '4.x']],
  ['4', '.5', ['13.1', '4.5']],
])(
  'if a value is invalid at the submit, and the user soon presses %s and types %s, the values are %j',
  async (key, text, values) => {
    const scene = await openPanel({ clockAt: '2026-11-08T06:30:00Z' });
    await value(scene, 'Haemoglobin').fill('13.1');
    await value(scene, 'Red cells').fill('4.x');
    await typeOn(scene, 'Control+Enter');
    await scene.getByText('Red cells can’t be saved as typed. Put it right, then submit.').waitFor();
    // 800 ms are enough for the user to type into the value that the message names, but not for
    // replacing a different one.
    await letPass(scene, 800);
    await typeOn(scene, `${key} ${text}`);
    expect(await Promise.all(['Haemoglobin', 'Red cells'].map(name => value(scene, name).inputValue()))).toEqual(values);
  },
);

// The answers decide whether the next field is ready when 13.2 is typed. Both outcomes are
// allowed, but no mixture: if the first keys were lost and the rest taken, haemoglobin could get
// “.2”, or 4.5 could land in the wrong field.
test.each([0, 300])(
  'values typed right after a submit are taken completely or not at all, with responses %i ms late',
  async late => {
    const scene = await openPanel();
    await scene.answerLate(late);
    await typeOn(scene, '92 Control+Enter 13.2 Tab 4.5 Tab 40 Tab');
    await expect.poll(() => scene.calls('submit')).toHaveLength(1);
    const names = ['Glucose, fasting', 'Haemoglobin', 'Red cells', 'Packed cell volume'];
    const typed = await Promise.all(names.map(name => value(scene, name).inputValue()));
    // The texts are joined, so values in the wrong fields and half values fail as well. “92, , , ”
    // is the outcome with all later keys dropped.
    expect(['92, 13.2, 4.5, 40', '92, , , ']).toContain(typed.join(', '));
    // Haemoglobin has its value, so everything was taken and there is no notice to check.
    if (typed[1] !== '') return;
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    await scene.keyboard.press('Escape');
    // After the notice, the user can start with the first value that was dropped.
    await expect.poll(() => focused(scene)).toBe('Haemoglobin');
  },
);

// All values are filled in, so Enter finds no next field and the focus stays in Vitamin D. Digits
// are dropped then, but Ctrl+Enter can only mean the test in which the user still is.
test('Ctrl+Enter right after Enter in the last value submits its test', async () => {
  const scene = await openScene('laboratory/result-entry/Filled', { clockAt: '2026-11-08T06:30:00Z' });
  await value(scene, 'Vitamin D').click();
  await typeOn(scene, 'Enter Control+Enter');
  await expect.poll(() => submittedTests(scene)).toEqual(['1 VITD']);
});

// Shift+Enter takes back one Enter. The user has seen the step and wants the value before, so 15
// may replace it at once. Compare the next test, where the same field is reached with an arrow
// key.
test('Shift+Enter right after Enter in the last value leads back to the one before', async () => {
  const scene = await openScene('laboratory/result-entry/Filled', { clockAt: '2026-11-08T06:30:00Z' });
  await value(scene, 'Vitamin D').click();
  await typeOn(scene, 'Enter Shift+Enter 15');
  expect(await value(scene, 'Red cell distribution width').inputValue()).toBe('15');
});

// Enter didn't move the focus. A user who believes that it did presses ↑ to return to Vitamin D,
// but lands one value higher. The digits are therefore held back, even 800 ms after the Enter.
test('after Enter in the last value, ↑ and a digit don’t replace the value above, which the user may take for the last one', async () => {
  const scene = await openScene('laboratory/result-entry/Filled', { clockAt: '2026-11-08T06:30:00Z' });
  const above = value(scene, 'Red cell distribution width');
  const before = await above.inputValue();
  await value(scene, 'Vitamin D').click();
  await typeOn(scene, 'Enter');
  await letPass(scene, 800);
  await typeOn(scene, 'ArrowUp 15');
  expect(await above.inputValue()).toBe(before);
  // Users who want to change the value above can do so after closing the notice.
  await scene.keyboard.press('Escape');
  await typeOn(scene, '15');
  expect(await above.inputValue()).toBe('15');
});

// The submit is held, so the test is still on its way when the digit comes. If “1” was dropped
// silently, the digits that follow could be taken as a whole value. The notice makes sure that the
// user learns of it.
test('a digit typed while a test is being submitted is dropped with the rest of its value', async () => {
  const scene = await openPanel();
  await scene.hold('submit');
  await scene.keyboard.type('92');
  await scene.keyboard.press('Control+Enter');
  await scene.keyboard.type('1');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

test('when a submit is refused, no digit is lost that the user is typing in the next test', async () => {
  const scene = await openPanel();
  await scene.hold('submit');
  await scene.keyboard.type('92');
  await scene.keyboard.press('Control+Enter');
  await value(scene, 'Haemoglobin').click();
  await scene.keyboard.type('4');
  await scene.refuse('submit', 'INTERNAL');
  await scene.keyboard.type('2.5');
  expect(await value(scene, 'Haemoglobin').inputValue()).toBe('42.5');
});

// 980 is doubtful, so Ctrl+Enter opens a dialog that names it. The first Enter comes before anyone
// could have read it, and the same key after `lookUp` is accepted. So only the time makes the
// difference.
test('an Enter right after Ctrl+Enter does not submit a doubtful value that the user has not seen yet', async () => {
  const scene = await openPanel({ clockAt: '2026-11-08T06:30:00Z' });
  await scene.keyboard.type('980');
  await scene.keyboard.press('Control+Enter');
  await scene.getByText('Glucose, fasting: 980').waitFor();
  await scene.keyboard.press('Enter');
  expect(await scene.calls('submit')).toEqual([]);
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('submit')).toHaveLength(1);
});

test('keys typed before the first field has loaded are not used, and the notice says so', async () => {
  const scene = await openPanel();
  // Leaves the panel, so that it can be opened again with answers that come 300 ms late. The keys
  // then arrive while there is no field to take them.
  await scene.keyboard.press('Escape');
  await scene.answerLate(300);
  await scene.getByRole('button', { name: 'Open' }).click();
  await typeOn(scene, '92 Enter 13.2 Enter');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await value(scene, 'Glucose, fasting').waitFor();
  await typeOn(scene, 'Escape 92 Enter');
  const names = ['Glucose, fasting', 'Haemoglobin'];
  // Haemoglobin is empty, so 13.2 was dropped and not kept until the field appeared. The 92 is the
  // one typed after the notice was closed.
  expect(await Promise.all(names.map(name => value(scene, name).inputValue()))).toEqual(['92', '']);
});

test('in place of an invalid value the last valid one is saved, and leaving names the invalid value once', async () => {
  const scene = await openPanel();
  await value(scene, 'Haemoglobin').fill('13.2');
  await value(scene, 'Red cells').fill('5');
  // 13.2 / 5 × 10 = 26.4, marked by hand. The mark is set on a value that depends on haemoglobin,
  // which becomes invalid further down.
  await value(scene, 'Mean cell haemoglobin').press('m');
  const marked = result('MCH', '26.4', { markOverride: 'high' });
  await expect.poll(async () => (await scene.calls('save')).at(-1)?.[2]).toContainEqual(marked);
  await scene.getByText('Saved', { exact: true }).waitFor();
  await value(scene, 'Haemoglobin').fill('13..2');
  await value(scene, 'Packed cell volume').fill('40');
  await scene.getByText('Saved, but a value refused as typed is not saved').waitFor();
  // Skips the id of the test and of the expected record.
  const [, , saved] = (await scene.calls('save')).at(-1) ?? [];
  // The last valid 13.2 stands in for “13..2”, and with it the calculated 26.4 and its mark are
  // kept. 40 / 5 × 10 = 80 is new. The distribution width is empty and doesn't appear.
  expect(saved).toEqual([result('HB', '13.2'), result('RBC', '5'), result('PCV', '40'), result('MCV', '80'), marked]);

  const notice = scene.getByText('Haemoglobin 13..2 is not saved.');
  await scene.keyboard.press('Escape');
  await notice.getByText('Press Esc again to leave without it.').waitFor();
  // Going on with the work takes back the warning, so a later attempt to leave has to name the
  // value again.
  await scene.keyboard.press('Tab');
  await notice.waitFor({ state: 'detached' });
  const other = (name: string) => scene.getByRole('button', { name });
  // Choosing another invoice also leaves the entry, and needs a second press as well. The second
  // press must be on the same invoice: R1-003 after R1-002 counts as a new choice and is asked
  // about again.
  for (const name of ['R1-002', 'R1-003']) {
    await other(name).click();
    await notice.getByText('Choose that invoice again to leave without it.').waitFor();
    expect(await scene.calls('closed')).toEqual([]);
  }
  await lookUp(scene);
  await other('R1-003').click();
  await expect.poll(() => scene.calls('closed')).toEqual([['for', '3']]);
});

// 13.2 was valid, but its save was refused, so it is nowhere stored. Sending it now in place of
// “13..2” would save a value that the user has already replaced. Haemoglobin is left out, and red
// cells are saved alone.
test('an invalid value is not replaced by an earlier one whose save failed', async () => {
  const scene = await openPanel({ held: ['save'] });
  await value(scene, 'Haemoglobin').fill('13.2');
  await scene.refuse('save', 'INTERNAL');
  await value(scene, 'Haemoglobin').fill('13..2');
  await value(scene, 'Red cells').fill('5');
  await expect.poll(async () => (await scene.calls('save')).at(-1)?.[2]).toEqual([result('RBC', '5')]);
});

/** The texts of the microscopy that were sent to be saved, in order. Undefined stands for an empty field. */
const savedMicroscopy = async (scene: SceneWindow) =>
  (await scene.calls('save')).map(([, , results]) => (results as ResultEntry[]).find(({ code }) => code === 'MICRO')?.value);

/** What is saved of a text of many `letter`s that is too long. */
const cut = (letter: string) => `${letter.repeat(485)}… [end missing]`;

// A value holds 500 characters. What is saved of a longer text is its first 485 and a mark of 15,
// which makes exactly 500. So the mark always fits, and nobody can take the beginning for the
// whole.
test('a text that is too long is saved without its end but with a mark, and a text that is shortened is saved whole', async () => {
  const scene = await openScene('laboratory/result-entry/WithText');
  const microscopy = value(scene, 'Microscopy');
  const saved = () => savedMicroscopy(scene);
  await microscopy.fill('x'.repeat(400));
  await expect.poll(saved).toEqual(['x'.repeat(400)]);
  await microscopy.press('End');
  // 400 + 132 = 532, which is 32 more than fit.
  await scene.keyboard.insertText('x'.repeat(132));
  await scene.getByText('This is 32 characters too long for a value, so its end can’t be saved.').waitFor();
  await expect.poll(saved).toEqual(['x'.repeat(400), cut('x')]);
  await value(scene, 'Colour').fill('Yellow');
  // A change in another field saves the whole test again, and the shortened text goes along
  // unchanged. The field itself keeps all 532 characters, so the user can still shorten the text
  // by hand.
  await expect.poll(saved).toEqual(['x'.repeat(400), cut('x'), cut('x')]);
  expect(await microscopy.inputValue()).toBe('x'.repeat(532));

  await scene.keyboard.press('Escape');
  const notice = scene.getByText('Microscopy is too long, so its end is not saved. Press Esc again to leave without it.');
  await notice.waitFor();
  // Exactly 500 characters, the longest text that is saved whole and without a mark.
  await microscopy.fill('y'.repeat(500));
  await scene.keyboard.press('Escape');
  await expect.poll(() => scene.calls('closed')).toHaveLength(1);
  expect((await saved()).at(-1)).toBe('y'.repeat(500));
});

// After a failed save it isn't known whether the beginning was stored. So the message says “may be
// saved”, unlike the one in the test above, where the save had succeeded.
test('if saving a text that is too long fails, leaving warns that its beginning may be saved', async () => {
  const scene = await openScene('laboratory/result-entry/WithText', { held: ['save'] });
  await value(scene, 'Microscopy').fill('x'.repeat(600));
  await scene.keyboard.press('Escape');
  await scene.refuse('save', 'INTERNAL');
  await scene.getByText('Microscopy is too long, and its beginning may be saved.').waitFor();
});

test('a text that is too long is also marked in a submitted test, so that no approver releases only its beginning', async () => {
  const scene = await openScene('laboratory/result-entry/SubmittedText');
  const microscopy = value(scene, 'Microscopy');
  await microscopy.fill('x'.repeat(400));
  // A correction of a submitted test is saved when the field is left, so each of the two texts
  // needs a step out of it: Tab here, and the click on the colour below.
  await microscopy.press('Tab');
  await expect.poll(() => savedMicroscopy(scene)).toEqual(['x'.repeat(400)]);
  await microscopy.fill('x'.repeat(600));
  await value(scene, 'Colour').click();
  await expect.poll(() => savedMicroscopy(scene)).toEqual(['x'.repeat(400), cut('x')]);
});

// The mark is part of the saved text, so it is recognised when the test is loaded, without any
// typing. The text is short enough to be saved, but both ways to submit are closed until it no
// longer ends with the mark.
test('a text without its end says so when it is opened again, and must be completed before the submit', async () => {
  const scene = await openScene('laboratory/result-entry/WithoutEnd');
  const microscopy = value(scene, 'Microscopy');
  await scene
    .getByText('The end of this text is missing. Type it here or in the remark, and delete “… [end missing]”.')
    .waitFor();
  await microscopy.press('Control+Enter');
  await scene.getByText('Microscopy is missing its end. Put it right, then submit.').waitFor();
  expect(await scene.getByRole('button', { name: 'Submit complete tests' }).isEnabled()).toBe(false);
  await lookUp(scene);
  await microscopy.fill('No casts.');
  await microscopy.press('Control+Enter');
  await expect.poll(() => scene.calls('submit')).toHaveLength(1);
});

test('only the remark that is being typed says that the patient reads it', async () => {
  const scene = await openPanel();
  // Opening a remark gives it the focus, so the second click takes it from the first remark. Both
  // hints are in the page, and the filter counts the one that can be seen.
  for (const code of ['FBS', 'CBC']) await scene.getByRole('button', { name: `Add remark for ${code}` }).click();
  const said = scene.getByText('Printed on the patient’s report').filter({ visible: true });
  expect(await said.count()).toBe(1);
  await value(scene, 'Glucose, fasting').focus();
  expect(await said.count()).toBe(0);
});

test('a remark says that it is full when the end of a pasted text was cut off', async () => {
  const scene = await openPanel();
  await scene.getByRole('button', { name: 'Add remark for FBS' }).click();
  const remark = value(scene, 'Remark for FBS');
  const full = scene.getByText('The remark is full: it holds 2000 characters. The end of a longer text is missing.');
  await remark.fill('Seen.');
  expect(await full.count()).toBe(0);
  // The texts go past 2000 in different ways: 2100 letters, 500 lines of 5 characters with the
  // line break, and 1 + 1100 × 2 = 2201 characters of emoji. The “x” makes the last one odd: 1 +
  // 999 × 2 = 1999, and another emoji would need 2001. So the field stops at 1999 and must still
  // count as full.
  for (const text of ['x'.repeat(2100), 'line\n'.repeat(500), `x${'\u{1F600}'.repeat(1100)}`]) {
    await remark.selectText();
    // Inserted in one piece, as when pasting, so the browser cuts off the end itself.
    await scene.keyboard.insertText(text);
    await full.waitFor();
    // Back to a short text, so that the message has to appear anew for the next one.
    await remark.fill('Seen.');
    await full.waitFor({ state: 'detached' });
  }
});

test('an invalid value can be corrected with an arrow key and a digit', async () => {
  const scene = await openPanel({ clockAt: '2026-11-08T06:30:00Z' });
  await scene.keyboard.type('.92');
  // Period makes “.92.”, which Enter refuses. ArrowLeft goes before the last point, 5 makes
  // “.925.”, and Delete removes the point behind the cursor. The keys that follow the refusal must
  // not be dropped, because they edit the value that was just refused.
  for (const key of ['Period', 'Enter', 'ArrowLeft', '5', 'Delete']) await scene.keyboard.press(key);
  expect(await value(scene, 'Glucose, fasting').inputValue()).toBe('.925');
});

test('pressing Esc several times leaves the entry without its invalid value', async () => {
  const scene = await openPanel({ clockAt: '2026-11-08T06:30:00Z' });
  await scene.keyboard.type('9..2');
  // The presses are 350 ms apart, so some may come too early to count. They must not start the
  // wait afresh each time, or the user could never leave this way. However many presses count, the
  // entry is closed once.
  for (const _ of [1, 2, 3, 4]) {
    await scene.keyboard.press('Escape');
    await scene.clock.runFor(350);
  }
  await expect.poll(() => scene.calls('closed')).toHaveLength(1);
});

// The three presses each try to save 92 first. The first save is refused, which brings the
// message. The second press comes too early to mean “leave without it”, and its save is refused
// too. The third one is deliberate, and its save succeeds.
test('leaving saves a value typed just before, and a failed save keeps the entry open', async () => {
  const scene = await openPanel({ held: ['save'] });
  await scene.keyboard.type('92');
  await scene.keyboard.press('Escape');
  await scene.refuse('save', 'INTERNAL');
  await scene.getByText('Glucose, fasting: what is typed is not saved. Press Esc again to leave without it.').waitFor();
  // The second press of a double press comes too early: the user can't have read the message yet.
  await scene.keyboard.press('Escape');
  await scene.refuse('save', 'INTERNAL');
  expect(await scene.calls('closed')).toEqual([]);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.answer('save', SAVED);
  await expect.poll(() => scene.calls('closed')).toHaveLength(1);
  expect((await scene.calls('save')).map(([, , results]) => results)).toEqual(Array(3).fill([result('GLUF', '92')]));
});

// “yel” is completed to “Yellow”, and “low” is selected so that further typing can replace it.
// Delete removes just that part. The capital stays, because it comes from the choice and not from
// the keys.
test('letters composed with an input method complete a choice, and the added letters are selected', async () => {
  const scene = await openScene('laboratory/result-entry/WithText');
  const colour = value(scene, 'Colour');
  await colour.selectText();
  await composeWord(scene, 'yel');
  expect(await colour.inputValue()).toBe('Yellow');
  await scene.keyboard.press('Delete');
  expect(await colour.inputValue()).toBe('Yel');
});

test('a correction of a submitted test is saved only when its field is left, because an approver may release what is saved', async () => {
  const scene = await openScene('laboratory/result-entry/WithText');
  const count = scene.getByRole('region', { name: 'Complete blood count' });
  const notYet = count.getByText('Not saved yet');
  const savedHaemoglobin = async () =>
    (await scene.calls('save')).map(([, , results]) => (results as ResultEntry[]).find(({ code }) => code === 'HB')?.value);

  await value(scene, 'Red cells').fill('4.5');
  await value(scene, 'Haemoglobin').fill('12');
  // Moving from red cells to haemoglobin has saved the red cells. That save still holds the old
  // 13.1, since 12 is only being typed. Otherwise an approver could release 12 while the user is
  // on the way to 12.8.
  await expect.poll(savedHaemoglobin).toEqual(['13.1']);
  await notYet.waitFor();
  // Simulates a switch to another program. The window loses the focus, but the user hasn't left the field.
  await value(scene, 'Haemoglobin').evaluate(field => field.dispatchEvent(new FocusEvent('focusout', { bubbles: true })));
  // That something is not saved can't be polled for, so the test waits a fixed time before it
  // looks.
  await scene.waitForTimeout(700);
  expect([await savedHaemoglobin(), await notYet.count()]).toEqual([['13.1'], 1]);

  // Goes on in the same field: “12” becomes “12.8”. The switch of windows has neither selected nor
  // changed the text.
  await scene.keyboard.type('.8');
  await scene.keyboard.press('Enter');
  await expect.poll(savedHaemoglobin).toEqual(['13.1', '12.8']);
  await count.getByText('Saved', { exact: true }).waitFor();
  await scene.keyboard.press('Shift+Enter');
  await scene.keyboard.type('128');
  await scene.keyboard.press('Enter');
  await scene.getByText('Is 128 right?').waitFor();
  await scene.waitForTimeout(700);
  // 128 has not been confirmed, so it must not be saved while the question is open. The two saves
  // are the ones from before.
  expect(await savedHaemoglobin()).toHaveLength(2);
  // The first Esc closes the question. The last one leaves the screen, which also saves the value that was being typed.
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('12.9');
  await scene.keyboard.press('Escape');
  await expect.poll(savedHaemoglobin).toEqual(['13.1', '12.8', '12.9']);
});

// Both tests have a field with the same name and the same code. If the entry compared only these,
// the click would look like no move at all, and 95 would stay unsaved. The test that the field
// belongs to has to count too.
test('a correction is saved when the focus moves to another test’s field for the same parameter', async () => {
  const scene = await openScene('laboratory/result-entry/ApprovedByHand', { held: ['test'], asShipped: true });
  const submitted = { state: { stage: 'submitted', results: [result('GLUF', '92')] } } as const;
  await scene.answer('test', labTestView(1, GLUCOSE, submitted));
  await scene.answer('test', labTestView(1, { ...GLUCOSE, name: 'Glucose, repeated' }, { ...submitted, labTestId: '1 VITD' }));
  const [first, second] = await value(scene, 'Glucose, fasting').all();
  await first?.fill('95');
  await second?.click();
  // The whole list is compared, so this also shows that the second test was not saved.
  await expect.poll(() => scene.calls('save')).toEqual([['1 FBS', 'collected', [result('GLUF', '95')], '']]);
});

test('after a change by another computer a test must be reloaded before it is saved, but other tests are not affected', async () => {
  const scene = await openPanel();
  await scene.hold('save');
  await value(scene, 'Glucose, fasting').fill('92');
  await scene.refuse('save', 'LAB_STALE');
  const glucose = scene.getByRole('region', { name: 'Glucose, fasting' });
  await glucose.getByText('Another computer changed this test first.').waitFor();
  // Typed into another test as a witness: it is invalid and therefore unsaved, so a reload that
  // touched more than its own test would lose it.
  await value(scene, 'Haemoglobin').fill('13..2');
  await scene.answer('save', SAVED);
  await value(scene, 'Glucose, fasting').fill('920');

  await scene.hold('test');
  const reload = glucose.getByRole('button', { name: 'Reload this test' });
  await reload.click();
  // A failed reload must leave everything in place, including the button, which is used again
  // next.
  await scene.refuse('test', 'INTERNAL');
  expect(await value(scene, 'Haemoglobin').inputValue()).toBe('13..2');
  const readings = (await scene.calls('test')).length;
  await reload.dblclick();
  // A double click reads the test once. With two readings, the later answer could overwrite what
  // the user had typed after the first.
  expect(await scene.calls('test')).toHaveLength(readings + 1);
  await scene.answer('test', labTestView(1, GLUCOSE, { state: { results: [result('GLUF', '104')], latestId: 'theirs' } }));
  // The reload brings 104 from the other computer and discards the 920 typed here. That is wanted:
  // 920 was typed on top of an outdated record.
  expect(await value(scene, 'Glucose, fasting').inputValue()).toBe('104');
  expect(await value(scene, 'Haemoglobin').inputValue()).toBe('13..2');
  await value(scene, 'Glucose, fasting').fill('105');
  await scene.answer('save', SAVED);
  // The save after the reload builds on the record just read, “theirs”. With the old id it would
  // be refused again.
  expect((await scene.calls('save')).at(-1)?.slice(0, 2)).toEqual(['1 FBS', 'theirs']);

  await value(scene, 'Glucose, fasting').fill('106');
  await scene.refuse('save', 'TEST_SPLIT');
  await lookUp(scene);
  await reload.click();
  // A test worked on in two places has no single latest record. There is nothing that a save could
  // follow on, so reloading doesn't bring the field back into use.
  await scene.answer('test', labTestView(1, GLUCOSE, { chains: [] }));
  await glucose.getByText('This test was worked on two computers.').waitFor();
  expect(await value(scene, 'Glucose, fasting').isEditable()).toBe(false);
});

test('a submit refused because another computer changed the test offers to reload it', async () => {
  const scene = await openPanel({ held: ['submit'] });
  await value(scene, 'Glucose, fasting').fill('92');
  await scene.keyboard.press('Control+Enter');
  await scene.refuse('submit', 'LAB_STALE');
  // Reloading is offered for a refused submit as for a refused save. The message must go
  // afterwards, since the test is up to date again.
  await scene.getByRole('button', { name: 'Reload this test' }).click();
  await expect.poll(() => scene.getByText('Another computer changed this test first.').count()).toBe(0);
});

test('“Submit complete tests” submits all complete tests, and says why it left out the other ones', async () => {
  const scene = await openPanel();
  const submitAll = scene.getByRole('button', { name: 'Submit complete tests' });
  expect(await submitAll.isDisabled()).toBe(true);
  await value(scene, 'Glucose, fasting').fill('92');
  await value(scene, 'Haemoglobin').fill('13');
  await value(scene, 'Vitamin D').fill('900');
  await submitAll.click();
  // The three empty values of CBC are red cells, packed cell volume and distribution width.
  // Calculated values are not counted, because nobody has to type them. 900 is doubtful, and a
  // submit of many tests at once doesn't stop to ask about it.
  await scene.getByText('CBC not sent: 3 values empty; VITD not sent: 1 value doubtful').waitFor();
  expect(await scene.calls('submit')).toHaveLength(1);
});

// The first click takes Vitamin D along and leaves FBS out. Then 92 is typed over 92. A comparison
// of the values would see no change and leave the test out for good, so the typing itself has to
// count.
test('a test that was sent back is submitted by “Submit complete tests” once its value was typed again', async () => {
  const scene = await openScene('laboratory/result-entry/SentBack');
  const submitAll = scene.getByRole('button', { name: 'Submit complete tests' });
  await submitAll.click();
  await scene.getByText('FBS not sent: still has its old values').waitFor();
  expect(await submittedTests(scene)).toEqual(['1 VITD']);
  await lookUp(scene);
  await value(scene, 'Glucose, fasting').click();
  // The repeated measurement has the same result.
  await typeOn(scene, 'Control+A 92');
  await submitAll.click();
  await expect.poll(() => submittedTests(scene)).toEqual(['1 VITD', '1 FBS']);
});

test.each([
  ['Ctrl+Enter', (scene: SceneWindow) => scene.keyboard.press('Control+Enter')],
  ['the button', (scene: SceneWindow) => scene.getByRole('button', { name: 'Submit test' }).first().click()],
])('%s submits a test that was sent back and not changed since only after a question', async (_, submit) => {
  const scene = await openScene('laboratory/result-entry/SentBack');
  await value(scene, 'Glucose, fasting').click();
  await submit(scene);
  const dialog = scene.getByRole('dialog', { name: 'Submit 1 test?' });
  await dialog.getByText('Glucose, fasting').waitFor();
  await dialog.getByText('Not changed since it was sent back with the note “Please repeat it.”').waitFor();
  // The user types on for the next test without seeing the dialog.
  await typeOn(scene, '35 Enter Control+Enter');
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  // Esc has closed only the notice about the ignored keys. The dialog is still open, and the Enter
  // typed on with 35 has not confirmed it.
  expect([await submittedTests(scene), await dialog.count()]).toEqual([[], 1]);
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => submittedTests(scene)).toEqual(['1 FBS']);
});

// Emptying the value is a change, so the question about the unchanged test doesn't apply. The one
// about empty values takes its place, and the two don't appear together. With 95 neither applies,
// and the test is submitted directly.
test('a changed test that was sent back is submitted without a question, unless a value is now empty', async () => {
  const scene = await openScene('laboratory/result-entry/SentBack');
  await value(scene, 'Glucose, fasting').fill('');
  await scene.keyboard.press('Control+Enter');
  const dialog = scene.getByRole('dialog', { name: 'Submit with values empty?' });
  await dialog.getByRole('button', { name: 'Submit with it empty' }).waitFor();
  expect(await dialog.getByText('Not changed since').count()).toBe(0);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await lookUp(scene);
  await value(scene, 'Glucose, fasting').fill('95');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => submittedTests(scene)).toEqual(['1 FBS']);
});

// A submit refers to the last saved record and carries no values. After the refused save, that
// record doesn't contain 92, so going on would submit the test without it.
test.each([
  ['Ctrl+Enter', (scene: SceneWindow) => scene.keyboard.press('Control+Enter')],
  ['“Submit complete tests”', (scene: SceneWindow) => scene.getByRole('button', { name: 'Submit complete tests' }).click()],
])('%s submits no test whose last value was not saved', async (_, submit) => {
  const scene = await openPanel({ held: ['save'] });
  await value(scene, 'Glucose, fasting').fill('92');
  await submit(scene);
  await scene.refuse('save', 'INTERNAL');
  await expect.poll(() => value(scene, 'Glucose, fasting').isEditable()).toBe(true);
  expect(await scene.calls('submit')).toEqual([]);
});

// There are three attempts to finish. At the first one, “9..2” is still in the submitted FBS, and
// the entry stays open to name it. At the second one, the entry waits for the reading of FBS while
// a correction of Vitamin D has been started. Only the third finds nothing open and closes.
test('the entry closes after the last submit, unless a correction is half typed or can’t be saved', async () => {
  const scene = await openScene('laboratory/result-entry/ApprovedByHand');
  await value(scene, 'Glucose, fasting').fill('92');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Vitamin D');
  await value(scene, 'Glucose, fasting').fill('9..2');
  await value(scene, 'Vitamin D').fill('40');
  await lookUp(scene);
  await scene.keyboard.press('Control+Enter');
  await scene.getByText('Glucose, fasting 9..2 is not saved. Press Esc again to leave without it.').waitFor();
  await scene.hold('test');
  await value(scene, 'Glucose, fasting').fill('93');
  await lookUp(scene);
  await scene.keyboard.press('Control+Enter');
  await value(scene, 'Vitamin D').fill('4');
  // The answer for FBS arrives between “4” and “1”. It must neither close the entry nor disturb
  // the field that is being typed in, so the result is 41.
  const glucose = labTestView(1, GLUCOSE, { state: { stage: 'submitted', results: [result('GLUF', '93')] } });
  await scene.answer('test', glucose);
  await scene.keyboard.type('1');
  expect(await value(scene, 'Vitamin D').inputValue()).toBe('41');
  await scene.keyboard.press('Control+Enter');
  await scene.answer('test', { ...glucose, labTestId: '1 VITD' });
  // Closed once, with the ids of both tests, and because there was nothing left to do, not because
  // the user left.
  await expect.poll(() => scene.calls('closed')).toEqual([['nothing left', ['1 FBS', '1 VITD']]]);
});

test('an invalid correction keeps the entry open after the last submit, even if Esc has already named it', async () => {
  const scene = await openScene('laboratory/result-entry/ApprovedByHand');
  await value(scene, 'Glucose, fasting').fill('92');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => focused(scene)).toBe('Vitamin D');
  await value(scene, 'Vitamin D').fill('40');
  await value(scene, 'Glucose, fasting').fill('29..2');
  // This Esc names the invalid value, so a second Esc would leave without it. The submit that
  // follows must not count as that second press: the user wants to finish Vitamin D, not to give
  // up the correction.
  await scene.keyboard.press('Escape');
  const notice = scene.getByText('Glucose, fasting 29..2 is not saved. Press Esc again to leave without it.');
  await notice.waitFor();
  // Waits for this message, because it moves the button that is clicked next.
  await scene.getByText('29..2 is not a number.').waitFor();
  await scene.getByRole('region', { name: 'Vitamin D' }).getByRole('button', { name: 'Submit test' }).click();
  // Both tests are submitted now, so without the invalid correction the entry would close. Waiting
  // for this makes the check of `closed` below meaningful.
  await expect.poll(() => scene.getByText('Waiting for approval').count()).toBe(2);
  await notice.waitFor();
  expect(await scene.calls('closed')).toEqual([]);
});
