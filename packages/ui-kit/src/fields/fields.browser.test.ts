/*
 * Drives the form fields in a real browser and checks what a user would notice: text, focus,
 * widths, and reported values. Each test opens a chapter with `openKit`, finds its fields by
 * label, role or placeholder, acts by mouse, keyboard or script, and then reads the page. Two
 * kinds of result are compared: what the control itself holds, and the "Reported:" status text,
 * which shows what the change handler received. The steps within a test build on each other, so
 * their order matters, while the tests share no variables.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('clicking a label focuses its own box, though another box has the same label', async () => {
  const kit = await openKit('fields');
  const labels = kit.specimen('Text fields').getByText('Name', { exact: true });
  await labels.nth(1).click();
  await kit.keyboard.type('Meera');
  await labels.nth(0).click();
  // The click may leave the caret anywhere in "Asha Nair", so End makes sure that "!" lands after
  // the last letter.
  await kit.keyboard.press('End');
  await kit.keyboard.type('!');
  const boxes = kit.specimen('Text fields').getByLabel('Name', { exact: true });
  expect([await boxes.nth(0).inputValue(), await boxes.nth(1).inputValue()]).toEqual(['Asha Nair!', 'Meera']);
});

test('a text box is as wide as its parent unless it has a width of its own', async () => {
  const kit = await openKit('fields');
  // `boundingBox` gives null for an element that isn't visible. The width is then undefined and
  // the comparison fails, instead of the test throwing here.
  const width = async (label: string) => (await kit.getByLabel(label, { exact: true }).boundingBox())?.width;
  expect([await width('Search patients'), await width('Search a narrow list'), await width('Age')]).toEqual([384, 160, 96]);
});

// Without `autocomplete="off"` the browser saves the text of a field, such as a patient's name, unencrypted in its profile.
test.each(['fields', 'days', 'choices', 'tables'])(
  'no field of the chapter "%s" lets the browser keep its text',
  async chapter => {
    const kit = await openKit(chapter);
    const fields = kit.locator('input, textarea, select');
    // Without this check, a chapter in which the locator finds nothing would pass, because the
    // count below would be 0 as well.
    expect(await fields.count()).toBeGreaterThan(0);
    expect(await fields.and(kit.locator(':not([autocomplete="off"])')).count()).toBe(0);
  },
);

test('the tab between cells pasted from a spreadsheet becomes a space in a one-line box', async () => {
  const kit = await openKit('fields');
  const box = kit.getByPlaceholder('As on the ID card');
  await box.focus();
  // `insertText` sends the text as one input event without key events. A pressed Tab key would
  // move the focus out of the box instead of entering a tab.
  await kit.keyboard.insertText('Asha\tNair');
  expect(await box.inputValue()).toBe('Asha Nair');
});

test.each(['Clinical notes', 'Remarks'])('the line breaks of a word processor are kept when pasted into %s', async name => {
  const kit = await openKit('fields');
  const box = kit.getByRole('textbox', { name, exact: true });
  await box.fill('');
  // Of the two control characters, only the vertical tab changes: it becomes a line feed, while
  // the tab stays, unlike in a one-line box.
  await kit.keyboard.insertText('Cells:\tnormal\vPlatelets: adequate');
  expect(await box.inputValue()).toBe('Cells:\tnormal\nPlatelets: adequate');
});

test('a select shows no option if its value is none of them', async () => {
  const kit = await openKit('fields');
  const mode = kit.getByLabel('Payment mode');
  // An index of -1 means that nothing is selected. The list of labels below also shows that no
  // blank option was added to get there.
  expect(await mode.evaluate((select: HTMLSelectElement) => select.selectedIndex)).toBe(-1);
  expect(await mode.locator('option').allInnerTexts()).toEqual(['Cash', 'Card', 'UPI']);
  await mode.selectOption('card');
  expect(await mode.inputValue()).toBe('card');
});

test('typing letters in a select finds an option by its first letters, and keeps the selected one if it matches', async () => {
  const kit = await openKit('fields');
  const mode = kit.getByLabel('Payment mode');
  await mode.selectOption('cash');
  await mode.focus();
  await kit.keyboard.type('c');
  expect(await mode.inputValue()).toBe('cash');
  await kit.keyboard.type('ar');
  expect(await mode.inputValue()).toBe('card');
  // The pause ends the search text "car", since letters a second or more apart no longer belong
  // together. The first "c" below then keeps Card, and the second searches from the option after
  // it: UPI, then round to Cash.
  await kit.waitForTimeout(1000);
  await kit.keyboard.type('cc');
  expect(await mode.inputValue()).toBe('cash');
});

test('a letter that matches no option of a select brings the notice about ignored keys, because Enter would take the option selected before', async () => {
  const kit = await openKit('fields');
  const mode = kit.getByLabel('Payment mode');
  await mode.focus();
  const notice = kit.getByText('Your last keys or clicks may not have been used.');
  await kit.keyboard.type('u');
  expect([await mode.inputValue(), await notice.count()]).toEqual(['upi', 0]);
  // The "u" is still remembered, so the search text is now "uc", which no option starts with. A
  // failed search empties the remembered text, so the "c" after Escape starts afresh and finds
  // Cash.
  await kit.keyboard.type('c');
  await notice.waitFor();
  for (const key of ['Escape', 'c']) await kit.keyboard.press(key);
  expect([await mode.inputValue(), await notice.count()]).toEqual(['cash', 0]);
});

test('a select reports the chosen option, but shows the value that its screen passes', async () => {
  const kit = await openKit('fields');
  const stays = kit.getByLabel('Stays on Cash');
  await stays.selectOption('upi');
  await kit.getByLabel('Category').selectOption({ label: 'Choose a category' });
  // The select is back on Cash although UPI was chosen, because its screen keeps passing the old
  // value. The status still lists "upi", so the choice did reach the handler.
  expect(await stays.inputValue()).toBe('cash');
  expect(await kit.specimen('Select fields').getByRole('status').innerText()).toBe('Reported: "upi" ""');
});

test('a file field reports the chosen file, and null when it is emptied', async () => {
  const kit = await openKit('fields');
  const file = kit.getByLabel(/^Logo/);
  await file.setInputFiles({ name: 'logo.png', mimeType: 'image/png', buffer: Buffer.from('') });
  await file.setInputFiles([]);
  expect(await kit.specimen('File field').getByRole('status').innerText()).toBe('Reported: "logo.png" null');
});

test('a password that is shown is hidden again after the box was cleared', async () => {
  const kit = await openKit('fields');
  const password = kit.getByLabel('Password', { exact: true });
  const toggle = kit.getByRole('button', { name: 'Show password' });
  await password.fill('secret');
  await toggle.click();
  expect([await password.getAttribute('type'), await toggle.getAttribute('aria-pressed')]).toEqual(['text', 'true']);
  // The box is emptied through its `value`, not by typing. `PasswordField` notices the empty value
  // while rendering and resets the state behind both attributes.
  await kit.getByRole('button', { name: 'Clear from outside' }).click();
  expect([await password.getAttribute('type'), await toggle.getAttribute('aria-pressed')]).toEqual(['password', 'false']);
});

test('the Caps Lock warning is shown while typing, until the box is left', async () => {
  const kit = await openKit('fields');
  const password = kit.getByLabel('Password', { exact: true });
  const told = kit.getByText('Caps Lock is on.');
  await password.focus();
  // The browser's test driver can't turn on Caps Lock, so the test sends key events that carry its state.
  const type = (on: boolean) =>
    password.evaluate((input, modifierCapsLock) => {
      // `modifierCapsLock` is what `getModifierState('CapsLock')` reads in the field. The event
      // has to bubble, because React listens at the root of the page and not on the input.
      input.dispatchEvent(new KeyboardEvent('keydown', { key: 'A', bubbles: true, modifierCapsLock }));
    }, on);
  await type(true);
  expect(await told.isVisible()).toBe(true);
  await kit.getByLabel('PIN', { exact: true }).focus();
  expect(await told.count()).toBe(0);
  await password.focus();
  // The warning has to be on first. Otherwise, the final count of 0 would not prove that a key
  // without Caps Lock removes it.
  await type(true);
  await type(false);
  expect(await told.count()).toBe(0);
});

test('a PIN field keeps the first six digits of the typed or pasted text', async () => {
  const kit = await openKit('fields');
  const pin = kit.getByLabel('PIN', { exact: true });
  await pin.focus();
  await kit.keyboard.type('1a2');
  expect(await pin.inputValue()).toBe('12');
  // The selection makes the pasted text replace "12". Its digits are 12345678, of which the first
  // six stay.
  await pin.selectText();
  await kit.keyboard.insertText('12-34 56 78');
  expect(await pin.inputValue()).toBe('123456');
  expect(await pin.getAttribute('type')).toBe('password');
});

test('a checkbox group reports values in the order chosen, and keeps a chosen option that is disabled', async () => {
  const kit = await openKit('choices');
  const roles = kit.getByRole('group', { name: 'Roles', exact: true });
  await roles.getByLabel('Bench').check();
  await roles.getByLabel('Front desk').check();
  const reported = kit.specimen('Checkbox groups').getByRole('status');
  // "c" was chosen before the test began, and each new value is added at the end, so the list
  // isn't sorted.
  expect(await reported.innerText()).toBe('Reported: ["c","b","a"]');
  await roles.getByLabel('Bench').uncheck();
  expect(await reported.innerText()).toBe('Reported: ["c","a"]');
  const owner = roles.getByLabel('Owner');
  expect([await owner.isChecked(), await owner.isDisabled()]).toEqual([true, true]);
  expect(await roles.getByText('Only an owner can give this role.').isVisible()).toBe(true);
});

test('the arrow keys choose the next option of a group, and choosing changes no widths', async () => {
  const kit = await openKit('choices');
  const group = kit.getByRole('group', { name: 'Sex', exact: true });
  // The widths are fractions of a pixel and are compared exactly, so even a slightly wider label,
  // such as from bolder text, fails the test.
  const widths = () => group.locator('label').evaluateAll(labels => labels.map(label => label.getBoundingClientRect().width));
  const before = await widths();
  await group.getByLabel('Female').focus();
  await kit.keyboard.press('ArrowRight');
  // Labels are matched by part and without regard to case by default, so "Male" would also find
  // "Female" if it weren't exact.
  expect(await group.getByLabel('Male', { exact: true }).isChecked()).toBe(true);
  expect(await widths()).toEqual(before);
});
