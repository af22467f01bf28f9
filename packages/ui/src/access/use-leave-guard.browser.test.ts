/*
 * Drives the leave-guard test page in a browser and checks what happens to unsaved text when a
 * step would leave it. Each test opens its own page, presses buttons by their names and reads the
 * reported calls back from the status element, so the order of the reports is checked as well as
 * what is visible.
 */
import { expect, test } from 'vitest';
import { type Kit, openKit } from '../../../ui-kit/test/kit.ts';

const open = () => openKit('', { path: 'test/leave-guard.html' });

const press = (kit: Kit, name: string) => kit.getByRole('button', { name }).click();

/**
 * Splits the status text at a space between two quotes, so `"saved" "opened Ravi"` gives two
 * entries although the second contains a space. `before` skips words, not calls. With nothing
 * reported, the result is one empty string, not an empty array.
 */
async function callsSince(kit: Kit, before = 0): Promise<string[]> {
  const words = await kit.getByRole('status').innerText();
  return words
    .replace(/^Reported: (nothing)?/, '')
    .split(' ')
    .slice(before)
    .join(' ')
    .split(/(?<=") (?=")/);
}

test('a step runs at once while nothing is unsaved', async () => {
  const kit = await open();
  await press(kit, 'Open Ravi');
  expect(await kit.getByRole('dialog').count()).toBe(0);
  expect(await callsSince(kit)).toContain('"opened Ravi"');
});

test('unsaved typing is asked about: kept, or dropped before the step runs', async () => {
  const kit = await open();
  await kit.getByLabel('Name of Asha').fill('Asha N');
  await press(kit, 'Open Ravi');
  const dialog = kit.getByRole('dialog', { name: 'Leave without saving?' });
  expect(await dialog.innerText()).toContain('You have changes that are not saved. If you go on, they are lost.');
  await press(kit, 'Keep editing');
  expect([await dialog.count(), await kit.getByLabel('Name of Asha').inputValue()]).toEqual([0, 'Asha N']);
  expect((await callsSince(kit)).at(-1)).toBe('"unsaved"');
  await press(kit, 'Open Ravi');
  await press(kit, 'Discard changes');
  const calls = await callsSince(kit);
  expect(calls.slice(calls.lastIndexOf('"unsaved"') + 1, calls.lastIndexOf('"unsaved"') + 3)).toEqual([
    '"saved"',
    '"opened Ravi"',
  ]);
  expect(await kit.getByLabel('Name of Ravi').inputValue()).toBe('');
});

test('a form that closes does not speak for another that still holds typing', async () => {
  const kit = await open();
  await kit.getByLabel('Name of Asha').fill('Asha N');
  await press(kit, 'Reason');
  await press(kit, 'Reason');
  expect((await callsSince(kit)).at(-1)).toBe('"unsaved"');
  await press(kit, 'Leave the screen');
  expect((await callsSince(kit)).at(-1)).toBe('"saved"');
});
