/*
 * Runs the record form in a browser scene and checks what the user sees around a save: field
 * values, button states, the screen reader status and the layout. The first three tests use one
 * person's form. They hold the save and reload requests and answer them one at a time, so that the
 * form can be checked between the two. The last test opens whole screens and compares measured
 * positions instead.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { STAFF } from '../../page/made-up-lab.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * Copies the first person with another name and title. The whole list answers `listStaff`, and its
 * only element answers `saveStaff`.
 */
const read = (title: string, name = 'Meera Nair') => STAFF.slice(0, 1).map(person => ({ ...person, name, title }));
const fields = async (scene: SceneWindow) => [
  await scene.getByLabel('Name').inputValue(),
  await scene.getByLabel('Title').inputValue(),
  await scene.getByRole('button', { name: 'Discard changes' }).isEnabled(),
];

test('after a save, fields show the server’s values, except for fields edited since', async () => {
  const scene = await openScene('records/record-form/Person');
  await scene.hold('saveStaff', 'listStaff');
  // The trailing space makes the typed title differ from the answered "Manager", so the later
  // check can tell the server's value from the typed text.
  await scene.getByLabel('Title').fill('Manager ');
  await scene.getByRole('button', { name: 'Save' }).click();
  await scene.getByLabel('Name').fill('Meera N');
  await scene.answer('saveStaff', read('Manager')[0] as (typeof STAFF)[number]);
  // The save is answered but the reload isn't, and the form stays busy until both are.
  expect(await scene.getByRole('button', { name: 'Saving…' }).isDisabled()).toBe(true);
  await scene.answer('listStaff', read('Manager', 'Meera K Nair'));
  expect(await fields(scene)).toEqual(['Meera N', 'Manager', true]);
  await scene.getByRole('button', { name: 'Discard changes' }).click();
  expect(await fields(scene)).toEqual(['Meera K Nair', 'Manager', false]);
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('if the record can’t be reloaded after a save, the typed text stays', async () => {
  const scene = await openScene('records/record-form/Person');
  await scene.getByLabel('Title').fill('Manager');
  await scene.hold('saveStaff', 'listStaff');
  await scene.getByRole('button', { name: 'Save' }).click();
  await scene.answer('saveStaff', read('Manager')[0] as (typeof STAFF)[number]);
  await scene.refuse('listStaff', 'OFFLINE');
  // "Discard changes" stays enabled because, without the reload, the form still compares the typed
  // title with the old record.
  expect(await fields(scene)).toEqual(['Meera Nair', 'Manager', true]);
});

test('screen readers announce a save once, and nothing when changes are discarded', async () => {
  const scene = await openScene('records/record-form/Person');
  const said = scene.getByRole('group', { name: 'Save' }).getByRole('status');
  await scene.getByLabel('Title').fill('Manager');
  await scene.getByRole('button', { name: 'Discard changes' }).click();
  expect(await said.textContent()).toBe('');
  await scene.getByLabel('Title').fill('Manager');
  await scene.hold('saveStaff', 'listStaff');
  await scene.getByRole('button', { name: 'Save' }).click();
  await scene.answer('saveStaff', read('Manager')[0] as (typeof STAFF)[number]);
  await scene.answer('listStaff', read('Manager'));
  await expect.poll(() => said.textContent()).toBe('Saved.');
  await scene.getByLabel('Title').fill('Man');
  await expect.poll(() => said.textContent()).toBe('');
});

test.each([
  ['admin/roles/Roles', null],
  ['front-desk/patients/Desk', 'Edit patient'],
  ['invoicing/clients/Clients', 'Details'],
])('in a small window the save bar covers no field and moves none when it gets the focus: %s', async (address, opener) => {
  const scene = await openScene(address, { viewport: { width: 1093, height: 614 } });
  // Null means that the screen needs no click to show its form.
  if (opener) await scene.locator('button').getByText(opener, { exact: true }).click();
  const fields = scene.getByRole('region', { name: 'Detail' }).locator('input:enabled');
  const bar = scene.getByRole('group', { name: 'Save', exact: true });
  const save = bar.getByRole('button', { name: 'Save' });
  const topOf = async (part: Locator) => (await part.boundingBox())?.y ?? 0;
  for (const field of await fields.all()) {
    await field.focus();
    // Measured after the focus, because focusing a field can scroll it.
    const { y, height } = (await field.boundingBox()) ?? { y: 0, height: 0 };
    expect(y + height).toBeLessThan(await topOf(bar));
  }
  const first = fields.and(scene.getByRole('textbox')).first();
  // The edit enables the save button. A disabled button can't take the focus, so the position
  // check below would prove nothing.
  await first.fill('Nila');
  const before = await topOf(first);
  await save.focus();
  expect([await save.isEnabled(), await topOf(first)]).toEqual([true, before]);
});
