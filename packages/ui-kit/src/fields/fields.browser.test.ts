import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('a label focuses its own box, also beside another of the same name', async () => {
  const kit = await openKit('fields');
  const labels = kit.specimen('Text fields').getByText('Name', { exact: true });
  await labels.nth(1).click();
  await kit.keyboard.type('Meera');
  await labels.nth(0).click();
  await kit.keyboard.press('End');
  await kit.keyboard.type('!');
  const boxes = kit.specimen('Text fields').getByLabel('Name', { exact: true });
  expect([await boxes.nth(0).inputValue(), await boxes.nth(1).inputValue()]).toEqual(['Asha Nair!', 'Meera']);
});

test('a box fills its holder unless it is given a width', async () => {
  const kit = await openKit('fields');
  const width = async (label: string) => (await kit.getByLabel(label, { exact: true }).boundingBox())?.width;
  expect([await width('Search patients'), await width('Search a narrow list'), await width('Age')]).toEqual([384, 160, 96]);
});

// The browser writes what stands in any other field to its own files, where it lies readable.
test.each(['fields', 'days', 'choices', 'tables'])(
  'no field of the chapter "%s" lets the browser keep its text',
  async chapter => {
    const kit = await openKit(chapter);
    const fields = kit.locator('input, textarea, select');
    expect(await fields.count()).toBeGreaterThan(0);
    expect(await fields.and(kit.locator(':not([autocomplete="off"])')).count()).toBe(0);
  },
);

test('cells pasted from a spreadsheet stand in a box of one line with a space between them', async () => {
  const kit = await openKit('fields');
  const box = kit.getByPlaceholder('As on the ID card');
  await box.focus();
  await kit.keyboard.insertText('Asha\tNair');
  expect(await box.inputValue()).toBe('Asha Nair');
});

test.each(['Clinical notes', 'Remarks'])('a word processor’s line breaks are line breaks in %s', async name => {
  const kit = await openKit('fields');
  const box = kit.getByRole('textbox', { name, exact: true });
  await box.fill('');
  await kit.keyboard.insertText('Cells:\tnormal\vPlatelets: adequate');
  expect(await box.inputValue()).toBe('Cells:\tnormal\nPlatelets: adequate');
});

test('a select shows no choice for a value that is none of its options', async () => {
  const kit = await openKit('fields');
  const mode = kit.getByLabel('Payment mode');
  expect(await mode.evaluate((select: HTMLSelectElement) => select.selectedIndex)).toBe(-1);
  expect(await mode.locator('option').allInnerTexts()).toEqual(['Cash', 'Card', 'UPI']);
  await mode.selectOption('card');
  expect(await mode.inputValue()).toBe('card');
});

test('a select finds a choice by its first letters, and those of its own leave it', async () => {
  const kit = await openKit('fields');
  const mode = kit.getByLabel('Payment mode');
  await mode.selectOption('cash');
  await mode.focus();
  await kit.keyboard.type('c');
  expect(await mode.inputValue()).toBe('cash');
  await kit.keyboard.type('ar');
  expect(await mode.inputValue()).toBe('card');
  await kit.waitForTimeout(1000);
  await kit.keyboard.type('cc');
  expect(await mode.inputValue()).toBe('cash');
});

test('a select reports a choice and goes on showing what the screen gives it', async () => {
  const kit = await openKit('fields');
  const stays = kit.getByLabel('Stays on Cash');
  await stays.selectOption('upi');
  await kit.getByLabel('Category').selectOption({ label: 'Choose a category' });
  expect(await stays.inputValue()).toBe('cash');
  expect(await kit.specimen('Select fields').getByRole('status').innerText()).toBe('Reported: "upi" ""');
});

test('a file field reports the file and its emptying', async () => {
  const kit = await openKit('fields');
  const file = kit.getByLabel(/^Logo/);
  await file.setInputFiles({ name: 'logo.png', mimeType: 'image/png', buffer: Buffer.from('') });
  await file.setInputFiles([]);
  expect(await kit.specimen('File field').getByRole('status').innerText()).toBe('Reported: "logo.png" null');
});

test('a shown password hides again once it is cleared', async () => {
  const kit = await openKit('fields');
  const password = kit.getByLabel('Password', { exact: true });
  const toggle = kit.getByRole('button', { name: 'Show password' });
  await password.fill('secret');
  await toggle.click();
  expect([await password.getAttribute('type'), await toggle.getAttribute('aria-pressed')]).toEqual(['text', 'true']);
  await kit.getByRole('button', { name: 'Clear from outside' }).click();
  expect([await password.getAttribute('type'), await toggle.getAttribute('aria-pressed')]).toEqual(['password', 'false']);
});

test('Caps Lock is told of while typing and until the box is left', async () => {
  const kit = await openKit('fields');
  const password = kit.getByLabel('Password', { exact: true });
  const told = kit.getByText('Caps Lock is on.');
  await password.focus();
  // The driver has no Caps Lock, so the key's state is given to the page as the system would.
  const type = (on: boolean) =>
    password.evaluate((input, modifierCapsLock) => {
      input.dispatchEvent(new KeyboardEvent('keydown', { key: 'A', bubbles: true, modifierCapsLock }));
    }, on);
  await type(true);
  expect(await told.isVisible()).toBe(true);
  await kit.getByLabel('PIN', { exact: true }).focus();
  expect(await told.count()).toBe(0);
  await password.focus();
  await type(true);
  await type(false);
  expect(await told.count()).toBe(0);
});

test('a PIN keeps the first six digits of what is typed or pasted', async () => {
  const kit = await openKit('fields');
  const pin = kit.getByLabel('PIN', { exact: true });
  await pin.focus();
  await kit.keyboard.type('1a2');
  expect(await pin.inputValue()).toBe('12');
  await pin.selectText();
  await kit.keyboard.insertText('12-34 56 78');
  expect(await pin.inputValue()).toBe('123456');
  expect(await pin.getAttribute('type')).toBe('password');
});

test('checkboxes give the values in the order of choosing, and keep one that is turned off', async () => {
  const kit = await openKit('choices');
  const roles = kit.getByRole('group', { name: 'Roles', exact: true });
  await roles.getByLabel('Bench').check();
  await roles.getByLabel('Front desk').check();
  const reported = kit.specimen('Checkbox groups').getByRole('status');
  expect(await reported.innerText()).toBe('Reported: ["c","b","a"]');
  await roles.getByLabel('Bench').uncheck();
  expect(await reported.innerText()).toBe('Reported: ["c","a"]');
  const owner = roles.getByLabel('Owner');
  expect([await owner.isChecked(), await owner.isDisabled()]).toEqual([true, true]);
  expect(await roles.getByText('Only an owner can give this role.').isVisible()).toBe(true);
});

test('the arrow keys move a choice, and choosing moves nothing around it', async () => {
  const kit = await openKit('choices');
  const group = kit.getByRole('group', { name: 'Sex', exact: true });
  const widths = () => group.locator('label').evaluateAll(labels => labels.map(label => label.getBoundingClientRect().width));
  const before = await widths();
  await group.getByLabel('Female').focus();
  await kit.keyboard.press('ArrowRight');
  expect(await group.getByLabel('Male', { exact: true }).isChecked()).toBe(true);
  expect(await widths()).toEqual(before);
});
