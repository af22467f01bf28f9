/*
 * Drives the page "By run" in a real browser with keys, clicks and server responses, and checks
 * where the focus is, what the boxes contain and which calls were sent. A test opens a scene,
 * waits until its rows are there, acts, and then compares. Requests named in `held`, or held later
 * with `hold`, wait until the test answers or refuses them, so the order of these steps decides
 * what the page knows at each key press. The page ignores keys that are typed on without looking,
 * so `lookUp` stands where the user is meant to have seen a change.
 */
import type { RunTest } from '@orvane/application';
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { BLOOD_COUNT, GLUCOSE, labSource, record, result, runTest } from '../../../page/made-up-bench.ts';
import { at } from '../../../page/made-up-invoices.ts';
import { pickChoice } from '../../../test/pick-choice.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';
import { type Told, typeByProgram } from '../../../test/type-by-program.ts';
import { typeOn } from '../../../test/type-on.ts';
import { OWN_ZONE, shortDay } from '../../words/time-text.ts';
import { stepTimes } from '../work-item/test-steps.ts';

/**
 * The label has both the day number and the parameter, such as "R1-001 Glucose, fasting", so one
 * comparison checks the row and the column. The result is null if the focused element has no such
 * label.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
/**
 * Without `exact`, "R1-003 Glucose, fasting" would also match a label that goes on with a unit in
 * brackets, and a test could not tell the two apart.
 */
const cell = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
/**
 * The name is the button's whole label. Once a row is ticked, it ends in "(ticked)", so the same
 * patient must then be looked up under the longer name.
 */
const patient = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
/**
 * Waits for the text instead of checking it once, because many messages only appear after a
 * response. It fails if the text matches several elements.
 */
const say = (scene: SceneWindow, words: string) => scene.getByText(words).waitFor();

/**
 * Playwright calls an element visible even if it is scrolled away or covered by a fixed column.
 * This asks the browser what is drawn near the four corners. For a box from x = 100 to x = 200,
 * the points are at 102 and 198. Outside the window `elementFromPoint` returns null, which counts
 * as not seen.
 */
const isSeen = (part: Locator) =>
  part.evaluate(element => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return [left + 2, right - 2].every(x => [top + 4, bottom - 4].every(y => element.contains(document.elementFromPoint(x, y))));
  });

/**
 * The ids `a` and `b` are what a move sends to the server. The names are what the user picks in
 * the menu.
 */
const SOURCES = [labSource('a', 'Analyser, main bench'), labSource('b', 'Analyser, emergency')];

/**
 * Waits for the table, so it suits scenes that load their rows by themselves. Tests that hold the
 * request `run` from the start call `openScene` instead, because they must answer that request
 * before there are rows.
 */
async function openRun(name: string, options?: Parameters<typeof openScene>[1]) {
  const scene = await openScene(`laboratory/run/${name}`, options);
  await scene.getByRole('table').waitFor();
  return scene;
}

// Types ten values without a pause between them. Each Enter has to move the focus before the next
// digit arrives, or a value would end up with the wrong patient.
test('a column can be filled with digits and Enter alone, each value for its own patient', async () => {
  const scene = await openRun('Glucose');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  const values = ['92', '88', '104', '79', '131', '96', '90', '73', '85', '99'];
  for (const value of values) {
    await scene.keyboard.type(value);
    await scene.keyboard.press('Enter');
  }
  // The printout has one value more than the run has patients.
  await scene.keyboard.type('7');
  await scene.keyboard.press('Enter');
  // There is no row below the tenth, so Enter leaves the focus where it is. The extra 7 must then
  // be dropped, or the last patient's 99 would become 997.
  expect(await focused(scene)).toBe('R1-010 Glucose, fasting');
  await scene.keyboard.press('Escape');
  // If the user types slowly, half-typed values are saved too. Only the last save of each test counts.
  const saved = async () => Object.fromEntries((await scene.calls('save')).map(([labTestId, , results]) => [labTestId, results]));
  // The ids follow the position in the list: the first value, 92, belongs to the test "1 FBS" and
  // the tenth, 99, to "10 FBS".
  const typed = values.map((value, index) => [`${index + 1} FBS`, [result('GLUF', value)]]);
  await expect.poll(saved).toEqual(Object.fromEntries(typed));

  await scene.keyboard.press('Control+Enter');
  await scene.getByRole('dialog', { name: 'Submit 10 tests?' }).waitFor();
  // The dialog has just opened, and an Enter typed before the user could see it would not count as
  // an answer.
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await say(scene, '10 tests submitted.');
  await say(scene, 'No collected sample of this test is waiting for results.');
});

// The user must learn of the loss twice: in a message while the text is in the box, and again at
// the first Esc, which does not leave the run yet.
test('a text that is too long is saved without its end, and leaving the run says so', async () => {
  const scene = await openRun('Wide');
  await cell(scene, 'R1-001 Peripheral smear').fill('x'.repeat(501));
  await say(scene, 'SMEAR: This is 1 character too long for a value, so its end can’t be saved.');
  await scene.keyboard.press('Escape');
  await say(scene, 'R1-001 Peripheral smear is too long, so its end is not saved. Press Esc again to leave without it.');
  // If no save was sent, `saved` is undefined and the next line fails with a clear message,
  // instead of an error while the call is taken apart.
  const [, , saved] = (await scene.calls('save')).at(-1) ?? [];
  // The stored text has 500 characters again: 485 of the typed ones and 15 for the ending,
  // counting the ellipsis and the space. The ending shows later readers that something is missing.
  expect(saved).toContainEqual(result('SMEAR', `${'x'.repeat(485)}… [end missing]`));
});

// Follows one column through two stops: first a doubtful value, which could be confirmed, then an
// unfinished number, which can't be saved at all.
test('a refused or doubtful value stops the column, and values typed on without looking are ignored', async () => {
  const scene = await openRun('Glucose');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  for (const value of ['92', '980', '104', '79']) {
    await scene.keyboard.type(value);
    await scene.keyboard.press('Enter');
  }
  await say(scene, 'Is 980 right for R1-002 Glucose, fasting? It is far outside the range for this patient.');
  // Two things are open, so two Escapes are needed. The names in the list only say what each one
  // closes.
  for (const _ of ['the notice', 'the question']) {
    await scene.keyboard.press('Escape');
    await lookUp(scene);
  }
  await scene.keyboard.type('98.');
  // The empty first entry presses Enter on "98." alone, which is refused. The 104 and 79 after it
  // are typed on as if the focus had moved.
  for (const value of ['', '104', '79']) {
    await scene.keyboard.type(value);
    await scene.keyboard.press('Enter');
  }
  const typed = await scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
  // Ten boxes: the saved 92, the refused 98. and eight that are still empty. So neither 104 nor 79
  // reached a patient.
  expect(typed).toEqual(['92', '98.', ...Array(8).fill('')]);
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Control+A');
  await scene.keyboard.type('89.');
  await scene.keyboard.press('Escape');
  await say(scene, 'R1-002 Glucose, fasting 89. is not saved. Press Esc again to leave without it.');
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  // The first Escape only gave the warning. The second closed the run, although 89. was still not
  // saved.
  expect(await scene.calls('closed')).toHaveLength(1);
});

/**
 * Each case has keys, separated by spaces, and the values of the first three rows afterwards. The
 * third row stays empty in each of them, because the column stops at the second row or before.
 */
const TYPED_ON: [keys: string, values: string[]][] = [
  // The user hasn't read the question about 980, so Enter does not confirm the value.
  ['980 Enter 92 Enter Enter 88 Enter', ['980', '', '']],
  // The user believes that the third patient has the focus, and goes back to correct the second.
  ['96 Enter 9..2 Enter 88 Enter Shift+Enter 79 Enter', ['96', '9..2', '']],
  ['96 Enter 9..2 Enter NumLock Shift+Enter 79 Enter', ['96', '9..2', '']],
];
// The three key sequences run with responses 0 ms and 300 ms late, which makes six tests. What is
// ignored must not depend on how quickly the server answers.
test.each(TYPED_ON.flatMap(([keys, values]) => [0, 300].map(late => [keys, values, late] as const)))(
  'typing %s without looking records only %j, with responses %i ms late',
  async (keys, values, late) => {
    const scene = await openRun('Glucose');
    await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
    await scene.answerLate(late);
    await typeOn(scene, keys);
    await say(scene, 'Your last keys or clicks may not have been used.');
    // Inserts text without a key press, as dictation does.
    await scene.keyboard.insertText('7');
    const boxes = await scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
    // The inserted 7 must not show up either. It comes without a key press, so a guard that only
    // watches keys would let it through.
    expect(boxes.slice(0, 3)).toEqual(values);
    // For 980 the question must still be open, which shows that none of the Enters typed after it
    // was taken as a yes. The other sequences raise no such question.
    expect(await scene.getByRole('button', { name: 'Yes, 980 is right' }).count()).toBe(values[0] === '980' ? 1 : 0);
  },
);

/**
 * Another program types without pauses and can't look at the screen. Its plausible values must all
 * arrive, but the refused 9..2 must still stop the column, so that 88 and 79 are not given to the
 * wrong patients.
 */
const BY_PROGRAM: [keys: string, values: string[]][] = [
  ['190 Enter 120 Enter 146', ['190', '120', '146']],
  ['96 Enter 9..2 Enter 88 Enter 79 Enter', ['96', '9..2', '']],
];
const TOLD: Told[] = ['no place', 'no letter', 'composing'];
// Each of the two sequences is typed with the three kinds of key events, so the result must not
// depend on what the events say about the key.
test.each(BY_PROGRAM.flatMap(([keys, values]) => TOLD.map(told => [keys, told, values] as const)))(
  'if another program types %s with key events of the kind “%s”, %j is recorded',
  async (keys, told, values) => {
    const scene = await openRun('Glucose');
    await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
    await typeByProgram(scene, keys, told);
    const boxes = await scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
    expect(boxes.slice(0, 3)).toEqual(values);
  },
);

test('8.1 typed on the number pad with Num Lock off does not delete another patient’s value', async () => {
  const scene = await openRun('Glucose');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  // With Num Lock off, these number pad keys are ArrowUp, Delete, End and Enter. The focus is on
  // the third row by then, so ArrowUp would lead back to the second patient and Delete would
  // remove the 88.
  await typeOn(scene, '96 Enter 88 Enter Numpad8 NumpadDecimal Numpad1 NumpadEnter');
  const boxes = await scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
  expect(boxes.slice(0, 3)).toEqual(['96', '88', '']);
});

test('the reason for a refused value at the bottom of the grid is visible, and a refused submit names its row', async () => {
  const scene = await openRun('Long', { held: ['save'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  // Finds the lowest box that lies fully inside the table's parent element. A message below this
  // row has no room in view unless the grid scrolls, so this row is the hardest case.
  const foot = await scene.getByRole('textbox').evaluateAll(boxes => {
    const bottom = boxes[0]?.closest('table')?.parentElement?.getBoundingClientRect().bottom ?? 0;
    return boxes.findLastIndex(box => box.getBoundingClientRect().bottom <= bottom);
  });
  const last = scene.getByRole('textbox').nth(foot);
  await last.focus();
  await scene.keyboard.type('9..2');
  await scene.keyboard.press('Enter');
  await scene.getByText('GLUF: 9..2 is not a number.').waitFor();
  // The wait above also succeeds for a text outside the visible part of the grid, so the place on
  // the screen is checked separately.
  expect(await isSeen(scene.getByText('GLUF: 9..2 is not a number.'))).toBe(true);

  // The refused value is removed first. Otherwise it would block the submit itself, and the
  // refusal of the first row's save would not be tested.
  await last.fill('');
  await scene.keyboard.press('Control+Enter');
  await scene.refuse('save', 'LAB_STALE');
  await say(scene, 'A row could not be saved, so nothing was submitted. Its row says why. Look at R1-001.');
  // The grid must not have jumped away from the row in which the user was. That is why the message
  // has to name R1-001.
  expect(await isSeen(last)).toBe(true);
});

test('after a doubtful value is confirmed the focus moves on as its key would have, and a return to the value asks again', async () => {
  const scene = await openRun('BloodCount');
  const confirm = scene.getByRole('button', { name: 'Yes, 41 is right (Enter)' });
  const redCells = cell(scene, 'R1-001 Red cells');
  await redCells.fill('41');
  await redCells.press('Enter');
  await confirm.waitFor();
  // A click back into the value closes the question without answering it. The next line waits
  // until its button is gone, so that the later click can't hit the old question.
  await redCells.click();
  await confirm.waitFor({ state: 'detached' });
  await redCells.press('Tab');
  await confirm.click();
  // This time Tab raised the question, so the focus goes on along the row. The Enter used first
  // would have led down the column.
  expect(await focused(scene)).toBe('R1-001 Packed cell volume');
});

// Row 2 already has the value 93, so an unwanted step down followed by typing would destroy a
// stored result.
test('if a submit fails, the Enter that was meant to confirm it doesn’t lead to the next patient’s value', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run', 'save'], clockAt: '2026-11-08T07:00:00Z' });
  await scene.answer('run', [runTest(1, GLUCOSE), runTest(2, GLUCOSE, { results: [result('GLUF', '93')] })]);
  await cell(scene, 'R1-001 Glucose, fasting').focus();
  await typeOn(scene, '92 Control+Enter');
  await scene.refuse('save', 'LAB_STALE');
  // The user expects a dialog here and types on. Had Enter moved the focus down, 94 would have
  // replaced the 93 of the second patient.
  await typeOn(scene, 'Enter 94');
  expect(await cell(scene, 'R1-002 Glucose, fasting').inputValue()).toBe('93');
  await say(scene, 'Your last keys or clicks may not have been used.');
});

test('if the server refuses a submit, a value typed for the next run isn’t added to the last one', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run', 'save', 'submit'], clockAt: '2026-11-08T07:00:00Z' });
  await scene.answer('run', [runTest(1, GLUCOSE)]);
  await cell(scene, 'R1-001 Glucose, fasting').focus();
  await typeOn(scene, '9 Control+Enter');
  // The values are saved before the question is asked, so the dialog can't appear until this
  // response is there.
  await scene.answer('save', record('1 FBS', 'saved'));
  await scene.getByRole('dialog', { name: 'Submit 1 test?' }).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.refuse('submit', 'SERVER_ERROR');
  await typeOn(scene, '4');
  // The typed 4 was meant for a new run. Added to the old value, it would have made 94.
  expect(await cell(scene, 'R1-001 Glucose, fasting').inputValue()).toBe('9');
  await say(scene, 'Your last keys or clicks may not have been used.');
});

// In the first case the server still reports the test as split. In the second the conflict is
// already settled, and only the value is different. The row must offer its reload in both.
test.each([
  ['nobody has chosen', { split: true }],
  ['this computer’s work was chosen', {}],
] as const)('a row whose test was worked on two computers can be reloaded if %s meanwhile', async (_, change) => {
  const scene = await openScene('laboratory/run/Empty', {
    held: ['run', 'save'],
    asShipped: true,
    clockAt: '2026-11-08T07:00:00Z',
  });
  await scene.answer('run', [runTest(1, GLUCOSE), runTest(2, GLUCOSE)]);
  const value = cell(scene, 'R1-001 Glucose, fasting');
  // The state of the test on the server: 55, while the user has typed 91 here.
  const now = runTest(1, GLUCOSE, { ...change, results: [result('GLUF', '55')] });
  await value.fill('91');
  // The page's clock stands still unless the test moves it. Typed values are saved after a short
  // delay, so time has to pass before there is a save to refuse.
  await scene.clock.runFor(600);
  await scene.refuse('save', 'TEST_SPLIT');
  // All rows are loaded again, because another invoice was cancelled.
  await cell(scene, 'R1-002 Glucose, fasting').fill('92');
  await scene.clock.runFor(600);
  await scene.refuse('save', 'PATIENT_INVOICE_CANCELLED');
  await scene.answer('run', [now]);
  // Reading the whole run again must not replace what the user typed in a row with an unsolved
  // conflict. Only the button "Reload this row" gives up the 91 for the 55.
  expect(await value.inputValue()).toBe('91');
  await scene.getByRole('button', { name: 'Reload this row' }).click();
  await scene.answer('run', [now]);
  expect(await value.inputValue()).toBe('55');
});

test('a cut-off answer is also shown below the row if it looks like another one, and other rows don’t get taller', async () => {
  const scene = await openRun('LongAnswers');
  // The text of a box is cut off if it is wider than the box. This is measured, because it depends
  // on the font and the column's width.
  const isCutOff = (name: string) => cell(scene, name).evaluate(box => box.scrollWidth > box.clientWidth);
  expect([await isCutOff('R1-001 VDRL'), await isCutOff('R1-002 HIV 1 and 2 antibodies')]).toEqual([true, true]);
  await say(scene, 'HIV: Non-reactive (sample haemolysed, not valid)');
  const height = (row: string) =>
    scene.getByRole('rowgroup', { name: row }).evaluate(group => group.getBoundingClientRect().height);
  // R1-005 gives the height of a row without a message. The first row's answer is cut off too, but
  // it gets no extra line.
  expect(await height('R1-001')).toBe(await height('R1-005'));
  expect(await height('R1-002')).toBeGreaterThan(await height('R1-005'));
  await cell(scene, 'R1-002 HIV 1 and 2 antibodies').fill('Reactive');
  // The line below the row goes away together with the long answer, so the row shrinks back to the
  // usual height.
  await expect.poll(() => height('R1-002')).toBe(await height('R1-005'));
});

test('a value is shown whole although its unit is another one than in the heading', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run'] });
  // Copies the test and gives its parameters another unit, as in an invoice that was made before
  // or after a change in the catalog.
  const withUnit = (unit: string) => ({ ...GLUCOSE, parameters: GLUCOSE.parameters.map(one => ({ ...one, unit })) });
  const changed = runTest(2, withUnit('mmol/L'), { results: [result('GLUF', '12.45')] });
  // The first row's copy of the parameter comes first, so the heading takes its unit from there.
  // The second row has to show its own.
  await scene.answer('run', [runTest(1, GLUCOSE), changed, runTest(3, withUnit('mg%'))]);
  const value = cell(scene, 'R1-002 Glucose, fasting (mmol/L)');
  // A difference of 0 means that 12.45 fits. If the last digit were cut, it would read as 12.4.
  expect(await value.evaluate(box => box.scrollWidth - box.clientWidth)).toBe(0);
  // The label has no unit in brackets, so mg% is treated as the same unit as the heading's,
  // although it is written differently.
  expect(await cell(scene, 'R1-003 Glucose, fasting').count()).toBe(1);
});

test('F9 on a calculated value changes nothing until a value is typed over it', async () => {
  const scene = await openRun('BloodCount');
  const calculated = cell(scene, 'R1-002 Mean cell volume');
  await calculated.click();
  await scene.keyboard.press('F9');
  for (const key of ['Enter', 'ArrowLeft', 'ArrowLeft']) await scene.keyboard.press(key);
  // To the left of the mean cell volume are the red cell distribution width and then the packed
  // cell volume. Two arrows end there, so the Enter before them did not leave the row.
  expect(await focused(scene)).toBe('R1-002 Packed cell volume');
  expect(await calculated.getAttribute('readonly')).toBe('');
  await scene.keyboard.type('44');
  // Nothing was typed over the calculated value, so it still follows its formula and changes to
  // 100 with the new packed cell volume. The next line checks that this result is saved too.
  expect(await calculated.inputValue()).toBe('100');
  await expect.poll(async () => (await scene.calls('save')).at(-1)?.[2]).toContainEqual(result('MCV', '100'));

  await calculated.click();
  await scene.keyboard.press('F9');
  await scene.keyboard.type('90');
  await cell(scene, 'R1-002 Packed cell volume').fill('40');
  // Now 90 was typed over the result. A later change to a value that the formula uses must not
  // replace it.
  expect(await calculated.inputValue()).toBe('90');
});

test('a screen reader reads whose row has the focus, and which typed values are out of range', async () => {
  const scene = await openRun('BloodCount');
  await scene.getByRole('rowheader', { name: 'R1-001 Asha Pillai' }).waitFor();
  // Returns a list, so the comparison also fails if the row has more than one status element or
  // none.
  const said = () => scene.getByRole('rowgroup', { name: 'R1-001' }).getByRole('status').allInnerTexts();
  await cell(scene, 'R1-001 Red cells').fill('4.5');
  // The calculated mean cell volume is low too, but only the typed value is read out.
  await cell(scene, 'R1-001 Packed cell volume').fill('30');
  await expect.poll(said).toEqual(['Packed cell volume 30: Low']);
  await cell(scene, 'R1-001 Packed cell volume').fill('40');
  // The element stays and only its text goes. Screen readers announce changes inside an existing
  // status element more reliably than a new element.
  await expect.poll(said).toEqual(['']);
});

// Tab and Enter only stop at cells in which a value can be entered. The arrow keys also reach
// calculated ones.
test('the focus moves along rows and columns, past cells that take no value', async () => {
  const scene = await openRun('BloodCount');
  const go = async (...keys: string[]) => {
    for (const key of keys) await scene.keyboard.press(key);
    return focused(scene);
  };
  await cell(scene, 'R1-001 Red cell distribution width').focus();
  // This is the last cell of the row that takes a value, so Tab goes on in the next row. From the
  // same cell, the right arrow goes to the calculated mean cell volume instead.
  expect(await go('Tab')).toBe('R1-002 Haemoglobin');
  expect(await go('Shift+Tab')).toBe('R1-001 Red cell distribution width');
  expect(await go('ArrowRight')).toBe('R1-001 Mean cell volume');
  expect(await go('ArrowRight', 'ArrowRight')).toBe('R1-001 Mean cell haemoglobin');
  await cell(scene, 'R1-003 Packed cell volume').focus();
  // The fourth and fifth rows take no value in this column, so Enter passes them.
  expect(await go('Enter')).toBe('R1-006 Packed cell volume');
  expect(await go('ArrowLeft', 'ArrowLeft')).toBe('R1-006 Haemoglobin (g/L)');
  // The left arrow has no value left to go to, so it goes to the patient's name. From there the up
  // arrow moves from name to name, also to rows without an editable value.
  expect(await go('ArrowLeft')).toBe('R1-006 Lakshmi Kutty Amma');
  expect(await go('ArrowUp', 'ArrowUp')).toBe('R1-004 Fathima Beevi');
  // This row has no field to enter, so its name keeps the focus.
  expect(await go('Enter')).toBe('R1-004 Fathima Beevi');
  await cell(scene, 'R1-010 Red cell distribution width').focus();
  expect(await go('Enter')).toBe('R1-010 Red cell distribution width');
});

test('a typed day number leads to its patient, and while it matches none no key leads to another patient', async () => {
  const scene = await openRun('Glucose');
  await patient(scene, 'R1-002 Anil Thomas').focus();
  // On a patient's name, digits are read as a day number. One digit is enough to move the focus,
  // and the next one extends the number: 7 leads to R1-007, and 2 turns it into 72.
  await scene.keyboard.type('7');
  expect(await focused(scene)).toBe('R1-007 Joseph Kurian');
  await scene.keyboard.type('2');
  await scene.keyboard.press('Enter');
  await say(scene, 'No row of this run has day number 72.');
  await lookUp(scene);
  const field = scene.getByRole('textbox', { name: 'Go to day number' });
  expect(await field.inputValue()).toBe('72');
  await field.fill('r1-8');
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('R1-008 Glucose, fasting');
  expect(await field.count()).toBe(0);
  // The second Ctrl+G is pressed while the field is already open. Esc must still lead back to the
  // value, and not to the field that is about to close.
  for (const key of ['Control+g', 'Control+g', 'Escape']) await scene.keyboard.press(key);
  expect(await focused(scene)).toBe('R1-008 Glucose, fasting');

  await patient(scene, 'R1-003 Sree Padmanabhadasa Vanchipala Marthanda Varma Kulasekhara Perumal').focus();
  await scene.keyboard.type('72');
  await scene.keyboard.press('Space');
  // Space usually ticks the row. With a number that matches nobody, it must neither do that nor be
  // added to the number.
  expect(await field.inputValue()).toBe('72');
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('72');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Space');
  // The 7 alone had led to R1-007. The down arrow goes on from there, so Space ticks R1-008.
  await patient(scene, 'R1-008 Baby of Nisha Rajan (ticked)').waitFor();
});

test('the day number 11 leads to its own patient, not to number 1', async () => {
  const scene = await openRun('Long');
  await patient(scene, 'R1-005 Patient 5').focus();
  // The first 1 already matches R1-001. The second has to be added to it, and not start a new
  // number, or R1-011 could not be reached by typing.
  await scene.keyboard.type('11');
  expect(await focused(scene)).toBe('R1-011 Patient 11');
});

test('a day number that only another day’s patient has leads there after the user was told the day', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run'] });
  // A row has a `day` only if it is not from today. The id 12 keeps this test apart from the other
  // two.
  const yesterdays = { dayNumber: 'R1-012', patientInvoiceNumber: 'R1-071126-0900-012', day: '2026-11-07' };
  await scene.answer('run', [runTest(12, GLUCOSE, yesterdays), runTest(1, GLUCOSE), runTest(2, GLUCOSE)]);
  expect(await scene.getByRole('rowgroup', { name: 'R1-012' }).innerText()).toContain('7 Nov');
  await patient(scene, 'R1-001 Patient 1').focus();
  await scene.keyboard.type('12');
  await scene.keyboard.press('Enter');
  await say(scene, `R1-012 is from ${shortDay('2026-11-07')}, not from today. Press Enter again to go there.`);
  await scene.keyboard.press('Escape');
  // Nothing moved without the user's consent, so Esc leads back to the patient from whom the
  // number was typed.
  expect(await focused(scene)).toBe('R1-001 Patient 1');

  await scene.keyboard.press('Control+g');
  await scene.keyboard.type('r1-12');
  await scene.keyboard.press('Enter');
  await say(scene, `R1-012 is from ${shortDay('2026-11-07')}, not from today. Press Enter again to go there.`);
  // For a row of an earlier day, the first Enter only explains. The second one, with the same
  // number, is the consent.
  expect(await focused(scene)).not.toBe('R1-012 Glucose, fasting');
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('R1-012 Glucose, fasting');
});

// The number can be typed in the field that Ctrl+G opens, or on the patient's name, which the left
// arrow reaches from the first value. With the code, as in "r1-2", the number is still the same on
// both days.
test.each([
  ['Control+g', '2'],
  ['ArrowLeft', '2'],
  ['Control+g', 'r1-2'],
])(
  'after %s, the number %s leads to no patient if yesterday’s still waits for results, and a message names both',
  async (key, typed) => {
    const scene = await openScene('laboratory/run/Empty', { held: ['run'], clockAt: '2026-11-08T07:00:00Z' });
    // The 10 is added so that these rows have tests and patients of their own. Without it,
    // yesterday's number 2 and today's would share an id.
    const ofYesterday = (number: number, stage: 'collected' | 'submitted') =>
      runTest(10 + number, GLUCOSE, {
        dayNumber: `R1-00${number}`,
        patientInvoiceNumber: `R1-071126-0900-00${number}`,
        day: '2026-11-07',
        stage,
      });
    await scene.answer('run', [
      ofYesterday(2, 'collected'),
      ofYesterday(3, 'submitted'),
      ...[1, 2, 3].map(number => runTest(number, GLUCOSE)),
    ]);
    // The label of the row that contains the focus, whether it is on a value or a name. It is
    // undefined if the focus is outside the rows.
    const rowInHand = () => scene.evaluate(() => document.activeElement?.closest('tbody')?.ariaLabel);
    await cell(scene, 'R1-001 Glucose, fasting').focus();
    await scene.keyboard.press(key);
    await scene.keyboard.type(typed);
    await scene.keyboard.press('Enter');
    // Both rows have the day number R1-002, so typing the code would not help. That is why the
    // message asks for a click.
    await say(scene, `${typed} can be R1-002 from ${shortDay('2026-11-07')} or today’s R1-002. Click the right one.`);
    await lookUp(scene);
    await scene.keyboard.press('Enter');
    // Unlike with a single row of an earlier day, a second Enter must not choose here, because two
    // patients are still possible.
    expect(await rowInHand()).toBe(undefined);
    // Yesterday's number 3 has its results already.
    await scene.keyboard.press('Control+g');
    await scene.keyboard.type('3');
    await scene.keyboard.press('Enter');
    // A submitted row of an earlier day doesn't count as long as another one matches. So today's
    // number 3 is the only one meant, and one Enter is enough.
    expect(await rowInHand()).toBe('R1-003 Patient 3');
  },
);

/**
 * The first word of a row's label is its day number, so this lists the rows in the order in which
 * they are shown.
 */
const patients = (scene: SceneWindow) =>
  scene.getByRole('table').evaluate(table => [...(table as HTMLTableElement).tBodies].map(row => row.ariaLabel?.split(' ')[0]));
const runWith = (...numbers: number[]) => numbers.map(number => runTest(number, GLUCOSE));

test('a sample collected meanwhile is found by its day number, and the other rows and their values stay', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run'], asShipped: true });
  await scene.answer('run', runWith(1, 3));
  // This can't be saved as a number, so it exists only in the box. If the new rows replaced the
  // old ones, it would be lost.
  await cell(scene, 'R1-003 Glucose, fasting').fill('9o');
  await typeOn(scene, 'Control+g 2 Enter');
  await say(scene, 'No row of this run has day number 2.');
  await scene.answer('run', runWith(1, 2, 3));
  await say(scene, 'R1-002 was collected meanwhile. Press Enter again to go there.');
  // The server returns the rows as 1, 2, 3, but the new one is added at the end. The rows in which
  // the user works keep their places.
  expect([await patients(scene), await cell(scene, 'R1-003 Glucose, fasting').inputValue()]).toEqual([
    ['R1-001', 'R1-003', 'R1-002'],
    '9o',
  ]);
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  expect(await focused(scene)).toBe('R1-002 Glucose, fasting');
});

test('after a sync, a newly collected sample appears below the others once the user pauses, not while they type', async () => {
  const scene = await openScene('laboratory/run/Empty', {
    held: ['run'],
    asShipped: true,
    clockAt: '2026-11-08T07:00:00Z',
  });
  await scene.answer('run', runWith(1, 3));
  await cell(scene, 'R1-003 Glucose, fasting').focus();
  await scene.finishSync();
  for (const digit of '92') {
    // Each key starts the wait for a pause again, so two times 4 seconds don't add up to one. The
    // 6 seconds without a key further down are long enough for the run to be read again.
    await scene.clock.runFor(4000);
    await scene.keyboard.press(digit);
  }
  await scene.clock.runFor(6000);
  await scene.keyboard.press('Enter');
  // The user is typing again when the response arrives, so it comes too late.
  await scene.answer('run', runWith(1, 2, 3));
  // The response already contains the second sample, but it is not used, because a row could
  // otherwise appear while the user types. The next pause starts a new reading.
  expect(await patients(scene)).toEqual(['R1-001', 'R1-003']);
  await scene.clock.runFor(6000);
  await scene.answer('run', runWith(1, 2, 3));
  expect([await patients(scene), await cell(scene, 'R1-003 Glucose, fasting').inputValue()]).toEqual([
    ['R1-001', 'R1-003', 'R1-002'],
    '92',
  ]);
});

test('two samples of one patient show their times of collection, and a line lists the samples not collected', async () => {
  const scene = await openScene('laboratory/run/Empty', {
    held: ['run'],
    asShipped: true,
    clockAt: '2026-11-08T07:00:00Z',
  });
  // Makes the expected text with the page's own function, so the test doesn't depend on how a time
  // is written.
  const timeOf = (clock: string) => stepTimes([at(clock)], at(clock), OWN_ZONE)[0];
  // Such a test has no time of collection. It is named in the line about missing samples and gets
  // no row of its own when the run opens.
  const notCollected = (number: number) => runTest(number, GLUCOSE, { stage: 'waiting', collectedAt: null });
  await scene.answer('run', [...runWith(1, 2), notCollected(3), notCollected(4)]);
  const line = scene.getByText('Not collected, so not listed: ');
  expect(await line.innerText()).toBe('Not collected, so not listed: R1-003, R1-004');
  const field = cell(scene, 'R1-002 Glucose, fasting');
  // Measures the value's box and the element around the table. The later comparison shows whether
  // either has moved or changed its size.
  const places = () => Promise.all([field, scene.getByRole('table').locator('..')].map(part => part.boundingBox()));
  const before = await places();
  await field.focus();
  await scene.finishSync();
  await scene.clock.runFor(6000);
  // The second patient's sample was rejected meanwhile, but the row stays.
  const second = runTest(3, GLUCOSE, { patient: runTest(1, GLUCOSE).patient, collectedAt: at('14:05') });
  await scene.answer('run', [...runWith(1), notCollected(2), second]);
  expect(await scene.locator('[data-patient]').evaluateAll(cells => cells.map(cell => cell.ariaLabel))).toEqual([
    `R1-001 Patient 1 · collected ${timeOf('09:40')}`,
    'R1-002 Patient 2',
    `R1-003 Patient 1 · collected ${timeOf('14:05')}`,
  ]);
  // The third sample is collected now, the fourth is no longer in the response, and the second
  // still has its row. So nothing is left for the line to name.
  expect(await line.count()).toBe(0);
  // The line has gone, but the grid must not move up, because the user may be about to click or
  // type.
  expect(await places()).toEqual(before);
});

// In both cases the first Enter finds only yesterday's row. Today's sample then arrives, and the
// next Enter must follow the new message and not the old one.
test.each([
  ['only says so, if yesterday’s waits', 'collected', '2 can be R1-002 from 7 Nov or today’s R1-002. Click the right one.', null],
  ['goes there', 'submitted', 'R1-002 was collected meanwhile. Press Enter again to go there.', 'R1-002 Glucose, fasting'],
] as const)(
  'if today’s sample with the typed number appears after a message about yesterday’s, the next Enter %s',
  async (_does, stage, why, field) => {
    const scene = await openScene('laboratory/run/Empty', {
      held: ['run'],
      asShipped: true,
      clockAt: '2026-11-08T07:00:00Z',
    });
    // The stage decides the outcome. A collected sample still waits for its result and competes
    // with today's. A submitted one no longer counts once today's row is there.
    const yesterdays = { dayNumber: 'R1-002', day: '2026-11-07', stage };
    const rows = [runTest(12, GLUCOSE, yesterdays), ...runWith(1)];
    await scene.answer('run', rows);
    await cell(scene, 'R1-001 Glucose, fasting').focus();
    await typeOn(scene, 'Control+g 2 Enter');
    await say(scene, 'R1-002 is from 7 Nov, not from today. Press Enter again to go there.');
    await scene.answer('run', [...rows, ...runWith(2)]);
    await say(scene, why);
    await lookUp(scene);
    await scene.keyboard.press('Enter');
    // In the first case the expected label is null: the focus has not gone to a value of either
    // patient.
    expect(await focused(scene)).toBe(field);
  },
);

test('a run that couldn’t be loaded appears after the next sync, without the error message', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run'], asShipped: true, clockAt: '2026-11-08T07:00:00Z' });
  await scene.refuse('run', 'INTERNAL');
  const problem = scene.getByText('That did not work. Try again.');
  await problem.waitFor();
  // Nobody presses a button to try again. The end of a sync and a pause of 6 seconds are enough
  // for a second reading.
  await scene.finishSync();
  await scene.clock.runFor(6000);
  await scene.answer('run', runWith(1));
  expect([await patients(scene), await problem.count()]).toEqual([['R1-001'], 0]);
});

test('in a run left open past midnight, a day number leads to yesterday’s patients only after the user was told the day', async () => {
  const scene = await openScene('laboratory/run/Empty', {
    held: ['run'],
    clockAt: '2026-11-08T23:50:00+05:30',
    timezoneId: 'Asia/Kolkata',
  });
  await scene.answer('run', [runTest(1, GLUCOSE), runTest(2, GLUCOSE)]);
  await patient(scene, 'R1-001 Patient 1').focus();
  // Twenty minutes after 23:50 it is 00:10 on 9 November. The rows were read on the day before,
  // when they counted as today's and so came without a `day`.
  await scene.clock.runFor(20 * 60_000);
  await scene.keyboard.type('2');
  await scene.keyboard.press('Enter');
  await say(scene, 'R1-002 is from 8 Nov, not from today. Press Enter again to go there.');
  // The last request is answered. It was sent because the number wasn't found. Only rows of the day before then show their date.
  const { length } = await scene.calls('run');
  await scene.answer('run', [runTest(2, GLUCOSE, { day: '2026-11-08' }), runTest(3, GLUCOSE)], length - 2);
  const row = (name: string) => scene.getByRole('rowgroup', { name }).innerText();
  await expect.poll(() => row('R1-002')).toContain('8 Nov');
  expect(await row('R1-003')).not.toContain('Nov');
});

/**
 * The record has the day number and the value of each box that must be filled in the end. An empty
 * record means that the keys after the failed step were ignored. Ctrl+G starts a new number, so
 * what follows it counts again. Number 5 is already submitted and takes no value, so the 13 typed
 * after it must not lead to another patient. Tab and the down arrow go to the typed row and not
 * one further.
 */
const GO_TO: [keys: string, typed: Record<number, string>][] = [
  ['Control+g 3 Enter 6 Enter 0.95 Enter', {}],
  ['Control+g 3 Enter Control+g 6 Enter 0.95', { 6: '0.95' }],
  ['Control+g 36 Control+g 6 Enter 0.95', { 6: '0.95' }],
  ['Control+g 5 Enter 13 Enter 14 Enter', {}],
  ['Control+g 6 Tab 92 Enter 88', { 6: '92', 13: '88' }],
  ['Control+g 6 ArrowDown 92 Enter 88', { 6: '92', 13: '88' }],
  ['Control+g 4 Enter Escape 13 Enter', {}],
  ['Control+g 4 Escape 13 Enter', { 1: '13' }],
  ['ArrowLeft 3 Enter 6 Enter 0.95 Enter', {}],
  ['ArrowLeft 5 Enter 13 Enter 14 Enter', {}],
  ['ArrowLeft 6 Enter 92 Enter 88', { 6: '92', 13: '88' }],
];
test.each(GO_TO)(
  'in a run without the numbers 3 and 4, where 5 is already submitted, the keys “%s” fill in only %j',
  async (keys, typed) => {
    const scene = await openScene('laboratory/run/Empty', { held: ['run'] });
    await scene.answer('run', [
      runTest(1, GLUCOSE),
      runTest(5, GLUCOSE, { stage: 'submitted' }),
      ...[6, 13, 14, 36].map(number => runTest(number, GLUCOSE)),
    ]);
    // The focus starts on the first patient's value. So after "4 Escape", with no failed search in
    // between, the 13 is typed there on purpose.
    await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
    await typeOn(scene, keys);
    // Only boxes in the table are read, because the field for the day number is a textbox too.
    // From a label such as "R1-013 Glucose, fasting", the characters 3 to 5 are "013", which gives
    // 13.
    const values = await scene
      .getByRole('table')
      .getByRole('textbox')
      .evaluateAll(boxes => boxes.map(box => [Number(box.ariaLabel?.slice(3, 6)), (box as HTMLInputElement).value] as const));
    expect(Object.fromEntries(values.filter(([, value]) => value !== ''))).toEqual(typed);
    const notice = scene.getByText('Your last keys or clicks may not have been used.');
    // In the cases with an empty record, keys were dropped and the user must be told. In the
    // others each key was used, so a notice would be a false alarm.
    expect(await notice.isVisible()).toBe(Object.keys(typed).length === 0);
  },
);

test('Esc closes the field for a day number, but leaves the focus in a value that was clicked meanwhile', async () => {
  const scene = await openScene('laboratory/run/Glucose');
  await expect.poll(() => focused(scene)).toBe('R1-001 Glucose, fasting');
  await typeOn(scene, 'Control+g 2');
  // The click takes the focus out of the open field. Esc would otherwise lead back to R1-001,
  // where it was before Ctrl+G.
  await cell(scene, 'R1-003 Glucose, fasting').click();
  await typeOn(scene, 'Escape');
  expect([await focused(scene), await cell(scene, 'Go to day number').count()]).toEqual(['R1-003 Glucose, fasting', 0]);
});

test('a value of several lines is shown whole, and keeps its lines while it is edited', async () => {
  const scene = await openRun('Lines');
  const microscopy = cell(scene, 'R1-001 Microscopy');
  // Compares heights, because lines that don't fit would be hidden at the bottom of the box.
  expect(await microscopy.evaluate(box => box.scrollHeight <= box.clientHeight)).toBe(true);
  await microscopy.focus();
  // In a box with several lines, End alone would only go to the end of the current line.
  await scene.keyboard.press('Control+End');
  await scene.keyboard.type('.');
  const saved = async () => (await scene.calls('save')).at(-1)?.[2];
  await expect.poll(saved).toEqual([result('MICRO', 'Pus cells 1\n2 casts\nNo crystals.')]);
  await scene.keyboard.press('Enter');
  // Enter leads down the column here too, and adds no line break to the value.
  expect(await focused(scene)).toBe('R1-002 Microscopy');
});

test('ticked rows are submitted after a confirmation that lists their empty and doubtful values', async () => {
  const scene = await openRun('BloodCount');
  await patient(scene, 'R1-002 Anil Thomas').click();
  await patient(scene, 'R1-003 Sree Padmanabhadasa Vanchipala Marthanda Varma Kulasekhara Perumal').click();
  await patient(scene, 'R1-004 Fathima Beevi').click();
  // The comma makes the number incomplete, so the first attempt to submit ends with a message and
  // without a dialog.
  await cell(scene, 'R1-002 Haemoglobin').fill('15,');
  await scene.getByRole('button', { name: 'Submit 3 ticked' }).click();
  await say(scene, 'R1-002 Haemoglobin can’t be saved as typed. Put it right, then submit.');
  await cell(scene, 'R1-002 Haemoglobin').fill('15');
  await scene.getByRole('button', { name: 'Submit 3 ticked' }).click();
  // Three rows are ticked, but the question is about two tests. The fourth row takes no values at
  // this stage, so it is left out.
  const dialog = scene.getByRole('dialog', { name: 'Submit 2 tests?' });
  const listed = await dialog.getByRole('listitem').allInnerTexts();
  // The first line of each entry names the patient and is cut off here. R1-002 has nothing to
  // report, while R1-003 has five warnings.
  expect(listed.map(text => text.split(/\n+/).slice(1))).toEqual([
    [],
    [
      'Not changed since it was sent back with the note “Please repeat from the second tube.”',
      'Packed cell volume is empty and prints blank',
      'Red cell distribution width is empty and prints blank',
      'Red cells 41 is far outside the range',
      'Mean cell haemoglobin 1.5 is far outside the range',
    ],
  ]);
  // The values are locked while the question is open, so what is submitted is what the user was
  // asked about. Esc unlocks them.
  expect(await cell(scene, 'R1-002 Haemoglobin').isEditable()).toBe(false);
  await scene.keyboard.press('Escape');
  expect(await cell(scene, 'R1-002 Haemoglobin').isEditable()).toBe(true);
  await scene.keyboard.press('Control+Enter');
  await dialog.waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await say(scene, '2 tests submitted.');
  const [saved] = await scene.calls('save');
  // The second entry is the record on which the change is based. The last is the row's remark,
  // which is sent along although only a value has changed.
  expect(saved).toEqual(['2 CBC', 'collected', expect.any(Array), 'Slightly haemolysed.']);
  // Each test names the record that the user last saw. R1-002 was saved just before and has a new
  // one, "record 1". R1-003 was not changed, so it still has "collected".
  expect(await scene.calls('submit')).toEqual([
    [
      [
        { labTestId: '2 CBC', expectedLatestId: 'record 1' },
        { labTestId: '3 CBC', expectedLatestId: 'collected' },
      ],
    ],
  ]);
});

test('the question before a submit doesn’t mention the approver’s note if a value has been changed since', async () => {
  const scene = await openRun('BloodCount');
  await patient(scene, 'R1-003 Sree Padmanabhadasa Vanchipala Marthanda Varma Kulasekhara Perumal').click();
  await cell(scene, 'R1-003 Packed cell volume').fill('40');
  await scene.keyboard.press('Control+Enter');
  const dialog = scene.getByRole('dialog', { name: 'Submit 1 test?' });
  // Waits for a warning that must be there, so that the next check looks at a finished list. An
  // empty dialog would pass it too.
  await dialog.getByText('Red cell distribution width is empty and prints blank').waitFor();
  expect(await dialog.getByText('Sent back').count()).toBe(0);
});

test('old values of a test that couldn’t be done are only submitted if the row is ticked or a value is typed again', async () => {
  const scene = await openRun('BloodCount');
  const row = scene.getByRole('rowgroup', { name: 'R1-007' });
  await row.getByText('Was not done: Reagent failed its control.').waitFor();
  await row.getByText('Old values: retype or tick').waitFor();
  const dialog = scene.getByRole('dialog');
  // Opens the question, notes what it lists and closes it with Esc, so nothing is submitted and it
  // can be asked again. An entry with a warning becomes "name: warning", one without stays only
  // the name.
  const asked = async () => {
    await scene.keyboard.press('Control+Enter');
    const listed = await dialog.getByRole('listitem').allInnerTexts();
    await lookUp(scene);
    await scene.keyboard.press('Escape');
    await lookUp(scene);
    return listed.map(text => text.replace(/\n+/, ': '));
  };
  // Nothing is ticked, so rows with new values are offered. R1-007 has values too, but they are
  // from before it was marked as not done.
  expect(await asked()).toEqual(['R1-002 Anil Thomas']);
  // A tick is an explicit choice. Now only this row is listed, and with a warning that its values
  // are old.
  await patient(scene, 'R1-007 Joseph Kurian').click();
  expect(await asked()).toEqual([
    'R1-007 Joseph Kurian: Not changed since it was marked not done: “Reagent failed its control.”',
  ]);
  await patient(scene, 'R1-007 Joseph Kurian (ticked)').click();
  // The new measurement has the same result.
  await cell(scene, 'R1-007 Haemoglobin').click();
  await typeOn(scene, 'Control+A 16.1');
  // The text is 16.1 as before, but typing it again makes it a new result. So the row is listed
  // without a tick and without a warning.
  expect(await asked()).toEqual(['R1-002 Anil Thomas', 'R1-007 Joseph Kurian']);
});

test('a repeated measurement with the same result is submitted once its value is typed again', async () => {
  const scene = await openScene('laboratory/run/Empty', { held: ['run', 'save'] });
  const sentBack = { sentBackNote: 'Repeat it.', isUnchangedSinceSentBack: true };
  await scene.answer('run', [runTest(1, GLUCOSE, { results: [result('GLUF', '5')], ...sentBack })]);
  await say(scene, 'Old values');
  await cell(scene, 'R1-001 Glucose, fasting').click();
  // The 5 replaces a 5. A check for changed text alone would find nothing to save, and the
  // question would not appear.
  await typeOn(scene, 'Control+A 5 Control+Enter');
  await scene.answer('save', record('1 FBS', 'saved'));
  await scene.getByRole('dialog', { name: 'Submit 1 test?' }).waitFor();
});

test('a remark and a corrected sex stand below their rows only', async () => {
  const scene = await openRun('BloodCount');
  const row = (dayNumber: string) => scene.getByRole('rowgroup', { name: dayNumber });
  await row('R1-002').getByText('Remark: Slightly haemolysed.').waitFor();
  await row('R1-004').getByText('Marked and printed as 34 years female. The patient’s record now says 34 years male.').waitFor();
  // A row without a message has a single table row, so no space is wasted below it. The remark
  // appears once in the whole grid.
  expect([await row('R1-001').getByRole('row').count(), await scene.getByText('Remark: ').count()]).toEqual([1, 1]);
});

test('a row that another computer has changed blocks the submit, and can be reloaded alone', async () => {
  const scene = await openRun('Glucose', { held: ['save'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await cell(scene, 'R1-002 Glucose, fasting').fill('8');
  await scene.keyboard.press('Control+Enter');
  // The saves are answered in the order in which they were sent: the first patient's is refused,
  // the second's succeeds.
  await scene.refuse('save', 'LAB_STALE');
  await scene.answer('save', record('2 FBS', 'saved'));
  await say(scene, 'A row could not be saved, so nothing was submitted. Its row says why.');
  await cell(scene, 'R1-002 Glucose, fasting').fill('88');
  await scene.answer('save', record('2 FBS', 'saved'));
  await scene.hold('run');
  await scene.getByRole('button', { name: 'Reload this row' }).click();
  // The response also has an empty second row. Only the row that was asked for may take its values
  // from it, so the 88 stays.
  await scene.answer('run', [
    runTest(1, GLUCOSE, { results: [result('GLUF', '104')], latestId: 'theirs' }),
    runTest(2, GLUCOSE, { results: [] }),
  ]);
  await expect.poll(() => cell(scene, 'R1-001 Glucose, fasting').inputValue()).toBe('104');
  expect(await cell(scene, 'R1-002 Glucose, fasting').inputValue()).toBe('88');
  // The button that was clicked disappears with the message, so the focus has to go back to a
  // value in the row.
  expect(await focused(scene)).toBe('R1-001 Glucose, fasting');
});

test('a submit refused because of another computer’s change names the row and shows its current value', async () => {
  const scene = await openRun('Glucose', { held: ['save', 'submit'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await cell(scene, 'R1-002 Glucose, fasting').fill('88');
  await scene.keyboard.press('Control+Enter');
  await scene.answer('save', record('1 FBS', 'saved'));
  await scene.answer('save', record('2 FBS', 'saved'));
  await scene.getByRole('button', { name: 'Submit 2 tests' }).click();
  await scene.hold('run');
  await scene.refuse('submit', 'LAB_STALE');
  // Another computer has stored 104 for the first test. The second has the record that was saved
  // here.
  await scene.answer('run', [
    runTest(1, GLUCOSE, { results: [result('GLUF', '104')], latestId: 'theirs' }),
    runTest(2, GLUCOSE, { results: [result('GLUF', '88')], latestId: 'saved' }),
  ]);
  await say(scene, 'Changed on another computer: R1-001. Nothing was submitted.');
  expect(await cell(scene, 'R1-001 Glucose, fasting').inputValue()).toBe('104');
  await scene.keyboard.press('Control+Enter');
  await scene.getByRole('button', { name: 'Submit 2 tests' }).click();
  // The second attempt must send the ids from the new reading. With the old ones, the server would
  // refuse it again.
  const seen = ['theirs', 'saved'].map((expectedLatestId, index) => ({ labTestId: `${index + 1} FBS`, expectedLatestId }));
  await expect.poll(async () => (await scene.calls('submit')).at(-1)).toEqual([seen]);
});

test('after a submit the focus is on the first empty value, even if another computer has changed its row', async () => {
  const scene = await openRun('Glucose');
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await scene.keyboard.press('Control+Enter');
  await scene.hold('run');
  await scene.getByRole('button', { name: 'Submit 1 test' }).click();
  // The first row is submitted and gone. The second has a record that this page has not seen,
  // which must not make the focus skip it.
  await scene.answer('run', [runTest(2, GLUCOSE, { latestId: 'theirs' }), runTest(3, GLUCOSE)]);
  await expect.poll(() => focused(scene)).toBe('R1-002 Glucose, fasting');
});

test('a test that the approver sent back can be corrected at once', async () => {
  const scene = await openRun('BloodCount');
  await scene.keyboard.press('Control+Enter');
  await scene.hold('run');
  await scene.getByRole('button', { name: 'Submit 1 test' }).click();
  // The approver's decision arrives with the reading after the submit. The row took no values
  // before, and must do so now without the run being opened again.
  await scene.answer('run', [
    runTest(4, BLOOD_COUNT, { results: [result('HB', '16.1')], sentBackNote: 'Repeat it.', latestId: 'sent back' }),
  ]);
  await cell(scene, 'R1-004 Haemoglobin').fill('13.1');
  // The save is based on the new record "sent back". With the earlier one, the server would refuse
  // it as out of date.
  await expect.poll(() => scene.calls('save')).toEqual([['4 CBC', 'sent back', [result('HB', '13.1')], '']]);
});

test('a run that is read again shows the stored values, except in rows that the user is working on', async () => {
  const scene = await openRun('Glucose', { held: ['save'] });
  await cell(scene, 'R1-002 Glucose, fasting').fill('88');
  await scene.answer('save', record('2 FBS', 'saved'));
  await cell(scene, 'R1-003 Glucose, fasting').focus();
  const theirs = (number: number, change: Partial<RunTest> = {}) =>
    runTest(number, GLUCOSE, { results: [result('GLUF', '192')], latestId: 'theirs', ...change });
  const values = () =>
    scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value).slice(0, 4));
  /** Moves the run to another source, which reads it again. Changes by other people don't start a reading. */
  const readAgain = async (rows: RunTest[]) => {
    // The reading must be held before the choice, because the choice starts it.
    await scene.hold('run');
    await pickChoice(scene, 'Runs on', 'Analyser, emergency');
    await scene.answer(
      'run',
      rows.map(row => ({ ...row, sources: SOURCES })),
    );
  };
  await readAgain([theirs(1), theirs(2), theirs(3), theirs(4, { stage: 'submitted' })]);
  // The first row and the submitted fourth show the stored 192. The second keeps the 88 that was
  // typed here, and the third stays empty, because the user is in it.
  expect(await values()).toEqual(['192', '88', '', '192']);
  await readAgain([1, 2, 3, 4].map(number => theirs(number, { stage: 'submitted', latestId: 'submitted' })));
  // The second row is submitted on the server now, so its own 88 gives way to the stored value.
  // The third is still left alone.
  expect(await values()).toEqual(['192', '192', '', '192']);
});

test('a test that was changed on two computers takes no value, and does not block the other rows', async () => {
  const scene = await openRun('BloodCount');
  expect(await cell(scene, 'R1-009 Haemoglobin').isEditable()).toBe(false);
  await say(
    scene,
    'This test was worked on two computers. Nothing more can be done on it until someone chooses which work stands.',
  );
  await scene.keyboard.press('Control+Enter');
  const listed = scene.getByRole('dialog', { name: 'Submit 1 test?' }).getByRole('listitem');
  // The split test is left out and the rest goes on. If it blocked the submit, one conflict would
  // hold up the whole run.
  expect(await listed.allInnerTexts()).toEqual(['R1-002 Anil Thomas']);
});

test('a cancelled invoice leaves the run with a message, and what is typed for others stays', async () => {
  const scene = await openRun('Glucose', { held: ['save'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await cell(scene, 'R1-002 Glucose, fasting').fill('88');
  await scene.hold('run');
  await scene.refuse('save', 'PATIENT_INVOICE_CANCELLED');
  await scene.answer('run', [runTest(2, GLUCOSE)]);
  await say(scene, 'R1-001: This invoice was cancelled, so nothing more is saved on it.');
  expect(await cell(scene, 'R1-001 Glucose, fasting').count()).toBe(0);
  // The second value was not confirmed by the server yet, and the new reading came without it. It
  // must stay in the box.
  expect(await cell(scene, 'R1-002 Glucose, fasting').inputValue()).toBe('88');
});

test('if a run can’t be submitted because an invoice was cancelled, a message says so', async () => {
  const scene = await openRun('Glucose', { held: ['save'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await scene.keyboard.press('Control+Enter');
  // The save was part of the submit, so the user is waiting for the dialog. Without a message,
  // nothing on the page would say why it doesn't open.
  await scene.refuse('save', 'PATIENT_INVOICE_CANCELLED');
  await say(scene, 'R1-001: This invoice was cancelled, so nothing more is saved on it.');
});

test('the whole run moves to another source, and an arrow key then goes on from the patient with the last focus', async () => {
  const scene = await openRun('Glucose');
  await cell(scene, 'R1-003 Glucose, fasting').focus();
  for (const source of ['Analyser, main bench', 'Analyser, emergency']) {
    await pickChoice(scene, 'Runs on', source);
    await typeOn(scene, 'ArrowDown');
  }
  // Two steps down from R1-003. The focus was on the menu in between, so the page has to remember
  // the last patient.
  expect(await focused(scene)).toBe('R1-005 Glucose, fasting');
  await expect.poll(() => scene.calls('run')).toHaveLength(3);
  // The main bench was chosen first, but the first recorded call is for `b`. So choosing the
  // source that the rows already have sends nothing.
  const [moved] = await scene.calls('changeTestSource');
  expect(moved).toEqual([Array.from({ length: 10 }, (_, index) => `${index + 1} FBS`), 'b']);
  await scene.hold('run');
  await pickChoice(scene, 'Runs on', 'Analyser, emergency');
  await scene.answer(
    'run',
    SOURCES.map((source, index) => runTest(index + 1, GLUCOSE, { source, sources: SOURCES })),
  );
  // The rows now run on several sources.
  await scene.getByRole('button', { name: /^Runs on/ }).press('Enter');
  // With rows on two sources, the menu starts with an extra option for the present state,
  // "Several". The second Enter chooses it, and the count stays at 2, because there is nothing to
  // move.
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  expect(await scene.calls('changeTestSource')).toHaveLength(2);
});

test('if rows are ticked, only they move to another source, and the control says so', async () => {
  const scene = await openRun('Glucose');
  for (const name of ['R1-002 Anil Thomas', 'R1-005 Ravi Menon']) await patient(scene, name).click();
  await pickChoice(scene, 'Move 2 ticked', 'Analyser, emergency');
  await expect.poll(() => scene.calls('changeTestSource')).toEqual([[['2 FBS', '5 FBS'], 'b']]);
  // A ticked row must be looked up by its longer name. Without ticks, the menu is about the whole
  // run again, and its label changes back.
  for (const name of ['R1-002 Anil Thomas', 'R1-005 Ravi Menon']) await patient(scene, `${name} (ticked)`).click();
  await scene.getByRole('button', { name: 'Runs on: ' }).waitFor();
});

test('if the ticked row leaves the run while its new source is being chosen, the whole run can’t be moved by mistake', async () => {
  const scene = await openRun('Glucose', { held: ['save'] });
  await cell(scene, 'R1-001 Glucose, fasting').fill('92');
  await scene.hold('run');
  await patient(scene, 'R1-001 Asha Pillai').click();
  await scene.getByRole('button', { name: 'Move 1 ticked: ' }).click();
  // The menu is open when the row disappears. If it stayed open, the next choice would move the
  // whole run, although the user had read that one test would be moved.
  await scene.getByRole('menu', { name: 'Move 1 ticked' }).waitFor();
  await scene.refuse('save', 'PATIENT_INVOICE_CANCELLED');
  await scene.answer('run', [runTest(2, GLUCOSE, { source: SOURCES[0] ?? null, sources: SOURCES })]);
  await scene.getByRole('button', { name: 'Runs on: ' }).waitFor();
  expect(await scene.getByRole('menu').count()).toBe(0);
});

test('a row’s patient and its message about saving stay in view, and neither covers the focused cell', async () => {
  const scene = await openRun('TenColumns', { viewport: { width: 1024, height: 768 }, held: ['save'] });
  const row = scene.getByRole('rowgroup', { name: 'R1-002' });
  await cell(scene, 'R1-002 Haemoglobin').fill('13');
  await scene.keyboard.press('Control+Enter');
  await scene.refuse('save', 'LAB_STALE');
  // Goes from the first column to the far right and back, so the grid has to scroll both ways. The
  // fixed columns could cover the cell on either side.
  for (const name of ['R1-002 Haemoglobin', 'R1-002 LYMPH of the whole blood', 'R1-002 Packed cell volume']) {
    await cell(scene, name).focus();
    const parts = [cell(scene, name), row.getByText('Another computer changed'), patient(scene, 'R1-002 Anil Thomas')];
    // The name is part of the comparison, so a failure says at which cell something was covered.
    expect([name, ...(await Promise.all(parts.map(isSeen)))]).toEqual([name, true, true, true]);
  }
});

test('ten columns fit beside a list, and no number in them is cut', async () => {
  const scene = await openRun('TenColumns', { viewport: { width: 1320, height: 800 } });
  const isCut = (element: Element) => element.scrollWidth > element.clientWidth;
  // The table's parent would scroll sideways if the columns were too wide. If there is no parent,
  // the result is null and the test fails.
  expect(await scene.getByRole('table').evaluate(({ parentElement: box }) => box && box.scrollWidth > box.clientWidth)).toBe(
    false,
  );
  expect(await cell(scene, 'R1-001 Red cells').evaluate(isCut)).toBe(false);
});
