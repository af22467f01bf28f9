/*
 * Types into the patient form with real key presses and checks the boxes, the focus and the saved
 * entry. Much of it concerns the browser's own date box, which can hold a half-typed date while
 * its value is still empty. The other main concern is the Tab order, which changes with what has
 * been typed, so that a phone number never lands in the date box.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

/**
 * The clock is fixed because ages are calculated from today's date.
 */
const OPTIONS = { clockAt: '2026-11-08T12:00:00' };

test('a date of birth sets the age, and an age typed later replaces the date, even a half-typed one', async () => {
  const scene = await openScene('patients/form/Fields', OPTIONS);
  // The name in this scene is already filled and the age is empty, so the focus starts in the age
  // box, the one with the numeric input mode.
  expect(await scene.evaluate(() => document.activeElement?.matches('[inputmode=numeric]'))).toBe(true);
  const [birthday, age] = [scene.getByLabel('Date of birth'), scene.getByLabel('Age', { exact: true })];
  await birthday.fill('2026-09-24');
  // From 24 September to 8 November one full month has passed, so the age becomes 1 with the unit
  // months.
  expect(await age.inputValue()).toBe('1');
  expect(await scene.getByLabel('Months').isChecked()).toBe(true);
  // Choosing another unit clears the date, just as typing an age does.
  await scene.getByLabel('Days').check();
  expect(await birthday.inputValue()).toBe('');

  // Single key presses are needed here, because `fill` only accepts a whole date.
  await birthday.pressSequentially('12');
  const halfTyped = () => birthday.evaluate((box: HTMLInputElement) => box.validity.badInput);
  expect(await halfTyped()).toBe(true);
  await age.fill('5');
  expect(await halfTyped()).toBe(false);
});

test.each(['12', '1/12'])('a half-typed date of birth, such as %s, is reported, not ignored', async typed => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  await scene.keyboard.type('Asha Pillai');
  await scene.getByLabel('Age', { exact: true }).fill('34');
  await scene.getByLabel('Date of birth').pressSequentially(typed);
  // An incomplete date changes only the date field of the form, so the typed age stays.
  expect(await scene.getByLabel('Age', { exact: true }).inputValue()).toBe('34');
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter the date of birth as a whole date, or clear it and type the age.').waitFor();
  expect(await scene.calls('entry')).toEqual([]);

  await scene.getByRole('button', { name: 'Clear form' }).click();
  // Typing without a click shows that the focus has moved to the name box, although the pressed
  // button has disappeared.
  await scene.keyboard.type('Ravi');
  expect(await scene.getByLabel('Name').inputValue()).toBe('Ravi');
  await scene.keyboard.press('Control+A');
  await scene.keyboard.press('Delete');
  expect(await scene.getByRole('button', { name: 'Clear form' }).count()).toBe(0);
});

test('Enter moves the focus to the next missing detail', async () => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  await scene.keyboard.type('Asha Pillai');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.locator(':focus').getAttribute('inputmode')).toBe('numeric');
});

// In the first case, Tab goes from the age to the unit and then straight to the phone. In the
// second, the date box is one more stop. The first Enter is then refused for the missing age and
// moves the focus there, so that 63 and another Enter complete the form.
test.each([
  ['after a typed age, Tab skips the date of birth', '63 Tab Tab 9847012001 Enter'],
  ['without an age, Tab leaves the empty date of birth at once', 'Tab Tab Tab 9847012001 Enter 63 Enter'],
])('%s, and the phone number is saved as a phone number', async (_, keys) => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  await scene.getByLabel('Name').fill('Asha Pillai');
  await scene.getByLabel('Age', { exact: true }).focus();
  for (const key of keys.split(' ')) {
    // Steps that start with a digit are typed as text. The others are names of keys.
    if (/^\d/.test(key)) await scene.keyboard.type(key);
    else await scene.keyboard.press(key);
  }
  expect(await scene.calls('entry')).toMatchObject([[{ phone: '9847012001', age: { value: 63, unit: 'years' } }]]);
});

// In `551990`, no two-digit day or month starts with 5, so the box has to move on after each
// single digit.
test.each(['12051990', '12/05/1990', '551990'])('Tab leads from the typed date of birth %s to the phone', async date => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  await scene.getByLabel('Date of birth').focus();
  await scene.keyboard.type(date);
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('9847012001');
  expect(await scene.getByLabel('Phone').inputValue()).toBe('9847012001');
});

test('a date of birth can be deleted and typed again, although Tab skips the empty box', async () => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  await scene.getByLabel('Name').fill('Asha Pillai');
  await scene.getByLabel('Date of birth').focus();
  await scene.keyboard.type('05031990');
  // Deletes the year, the month and the day from right to left, which leaves the cursor in the day
  // for typing again.
  for (const key of ['Backspace', 'ArrowLeft', 'Backspace', 'ArrowLeft', 'Backspace']) await scene.keyboard.press(key);
  // The age calculated from the deleted date is still there, so the empty box is left out of the
  // Tab order while it has the focus.
  expect(await scene.getByLabel('Date of birth').getAttribute('tabindex')).toBe('-1');
  await scene.keyboard.type('06041991');
  await scene.keyboard.press('Enter');
  expect(await scene.calls('entry')).toMatchObject([[{ birth: { year: 1991, month: 4, day: 6 } }]]);
});

test('with text four times as large, the typed age is completely visible', async () => {
  const scene = await openScene('patients/form/Register', { ...OPTIONS, viewport: { width: 320, height: 200 } });
  const age = scene.getByLabel('Age', { exact: true });
  await age.fill('102');
  // The difference is above 0 when the text is wider than the box and partly cut off.
  expect(await age.evaluate(box => box.scrollWidth - box.clientWidth)).toBe(0);
});

test('every detail of a patient has an input box', async () => {
  const scene = await openScene('patients/form/Register', OPTIONS);
  // The text 7 is valid as a name, an age, a phone number and an address. An empty phone or
  // address would be sent as `null`, which the last check would find.
  for (const box of await scene.getByRole('textbox').all()) await box.fill('7');
  await scene.keyboard.press('Enter');
  const [sent] = await scene.log();
  expect(sent).toMatch(/^entry/);
  expect(sent).not.toContain('null');
});
