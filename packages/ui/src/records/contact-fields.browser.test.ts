/*
 * Edits the contact fields of one scene step by step and, between edits, presses Save and checks
 * the newest recorded call. The steps share one form, so their order matters: the phone blanked
 * early is still blank when the address is checked.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('contact fields are sent trimmed, empty ones as null, and an incomplete email prevents saving', async () => {
  const scene = await openScene('records/contact/Client');
  const save = async () => {
    await scene.getByRole('button', { name: 'Save' }).click();
    return (await scene.calls('saved')).at(-1);
  };
  const none = { contactPerson: null, alternatePhone: null, email: null, address: null, note: null };
  expect(await save()).toEqual([null, { ...none, phone: '98470 12345' }, false]);
  await scene.getByLabel('Phone', { exact: true }).fill('  ');
  await scene.getByLabel('Email').fill(' asha@lab ');
  expect((await save())?.[0]).toBe('Enter the email as name@example.com, or leave it empty.');
  await scene.getByLabel('Email').fill(' asha@lab.in ');
  await scene.getByLabel('Address').fill('1 Hill Road\nKochi\n');
  // Only the ends are trimmed: the address loses its final line break but keeps the one before
  // “Kochi”, and the two-space phone becomes null.
  expect(await save()).toEqual([null, { ...none, phone: null, email: 'asha@lab.in', address: '1 Hill Road\nKochi' }, true]);
  await scene.getByRole('button', { name: 'Discard changes' }).click();
  expect((await save())?.slice(1)).toEqual([{ ...none, phone: '98470 12345' }, false]);
});
