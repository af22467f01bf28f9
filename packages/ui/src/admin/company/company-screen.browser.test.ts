/*
 * Opens the company screen in a browser scene with a scripted server, then checks both what the
 * user sees and which requests were sent. `scene.calls` returns the arguments of each recorded
 * call, so an empty list proves that nothing was sent. `loseAnswer` and `hold` are set before the
 * step that sends a request, and `refuse` then ends a held one. The tests turn mostly on uncertain
 * outcomes: a change may have reached the server although its answer never came back.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const open = () => openScene('admin/company/Labs');
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const labName = (scene: SceneWindow) => scene.getByLabel('Lab name');

test('a lab is added only once after a lost response, and saving an unchanged name sends no request', async () => {
  const scene = await open();
  await button(scene, 'Add lab').click();
  // A name of spaces is trimmed to nothing, so the check stops it before any request. The single
  // `createLab` call expected at the end confirms that.
  await labName(scene).fill(' ');
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter the lab’s name.').waitFor();
  await labName(scene).fill(' Harbour Lab ');
  // The lab is made but its answer is lost. The second Enter finds “Harbour Lab” in the server's
  // list and so doesn't create it again.
  await scene.loseAnswer('createLab');
  await scene.keyboard.press('Enter');
  await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  await scene.keyboard.press('Enter');
  await button(scene, 'Rename Harbour Lab').waitFor();

  await button(scene, 'Rename Backwater Lab').click();
  // The trailing space is trimmed, which leaves the current name. The row closes as after a normal
  // save, but `renameLab` isn't called.
  await labName(scene).fill('Backwater Lab ');
  await scene.keyboard.press('Enter');
  await labName(scene).waitFor({ state: 'detached' });
  // `labsChanged` is called twice, without arguments: once for the new lab and once for the
  // unchanged name, because the step after a save doesn't ask whether a request was needed.
  expect([await scene.calls('createLab'), await scene.calls('renameLab'), await scene.calls('labsChanged')]).toEqual([
    [['Harbour Lab']],
    [],
    [[], []],
  ]);
  expect(await scene.getByText('This computer').count()).toBe(1);
});

test('after a lost response, a retry renames the lab that was made, and the next new lab is a separate one', async () => {
  const scene = await open();
  const addLosing = async (name: string) => {
    await button(scene, 'Add lab').click();
    await labName(scene).fill(name);
    await scene.loseAnswer('createLab');
    await scene.keyboard.press('Enter');
    await scene.getByText('The server had a problem. Try again shortly.').waitFor();
  };
  await addLosing('Harbour Lab');
  // Escape gives up the row although its lab exists by now. The next new row must not take that
  // lab for its own.
  await scene.keyboard.press('Escape');
  await addLosing('Hill Lab');
  // The name changes between the lost answer and the retry, so the retry has to rename the lab
  // already made as “Hill Lab”. “Hill View Lab” therefore never appears among the `createLab`
  // calls.
  await labName(scene).fill('Hill View Lab');
  await scene.keyboard.press('Enter');
  await button(scene, 'Rename Hill View Lab').waitFor();
  await button(scene, 'Rename Harbour Lab').waitFor();
  expect(await scene.calls('createLab')).toEqual([['Harbour Lab'], ['Hill Lab']]);
});

test('the temporary password of a new company admin is shown after the dialog has closed', async () => {
  const scene = await open();
  await button(scene, 'Add company admin').click();
  // Has no name, so it matches whichever dialog is open. The count of 1 at the end therefore means
  // that the password dialog has replaced the first one, not joined it.
  const dialog = scene.getByRole('dialog');
  const confirm = dialog.getByRole('button', { name: 'Add company admin' });
  // Typed without clicking a field first, so this also checks that the name field has the focus
  // when the dialog opens.
  await scene.keyboard.type('Asha Pillai ');
  expect(await confirm.isDisabled()).toBe(true);
  await scene.getByLabel('Username').fill('asha p');
  await scene.keyboard.press('Enter');
  await scene.getByText('A username is letters, digits and . _ @ + -, starting with a letter or digit.').waitFor();
  // The username is sent in small letters, “asha.p”, and the title that was never filled in is
  // sent as null.
  await scene.getByLabel('Username').fill('Asha.P');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog', { name: 'Temporary password for Asha Pillai' }).waitFor();
  expect([await dialog.count(), await scene.calls('addCompanyAdmin')]).toEqual([
    1,
    [[{ name: 'Asha Pillai', username: 'asha.p', title: null }]],
  ]);
});

test('if the connection is lost while a company admin is added, the typed text stays, and a retry names the likely cause', async () => {
  const scene = await open();
  await button(scene, 'Add company admin').click();
  const dialog = scene.getByRole('dialog', { name: 'Add company admin' });
  await scene.getByLabel('Name', { exact: true }).fill('Asha Pillai');
  await scene.getByLabel('Username').fill('asha.p');
  await scene.hold('addCompanyAdmin');
  const add = () => dialog.getByRole('button', { name: 'Add company admin' }).click();
  await add();
  await scene.refuse('addCompanyAdmin', 'USERNAME_TAKEN');
  await dialog.getByText('A lab already has someone with that username. Choose another.').waitFor();
  await add();
  // After this failure nobody can tell whether the server added the person, which changes what the
  // next refusal means.
  await scene.refuse('addCompanyAdmin', 'OFFLINE');
  await dialog.getByText('No connection. These changes are made on the server, so they need a connection.').waitFor();
  await add();
  // The same refusal as the first one, but now the username may be taken by the user's own lost
  // attempt, so the message says that instead.
  await scene.refuse('addCompanyAdmin', 'USERNAME_TAKEN');
  await dialog.getByText('An earlier attempt may have added this person. Close this and refresh to see the latest.').waitFor();
  expect(await scene.getByLabel('Username').inputValue()).toBe('asha.p');
});

test('company admins have no actions on themselves, and reactivating someone needs no reason', async () => {
  const scene = await open();
  await button(scene, 'Actions for Unni').click();
  expect(await scene.getByRole('menuitem', { name: 'Reset password' }).isDisabled()).toBe(true);
  await scene.getByRole('menuitem', { name: 'Reactivate' }).click();
  await scene.getByRole('dialog').getByRole('button', { name: 'Reactivate' }).click();
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await scene.calls('setCompanyAdminActive')).toEqual([[idOf(203), true, '']]);
  // The row of the logged-in admin has no actions button at all, rather than a menu with disabled
  // items.
  expect(await button(scene, 'Actions for Anjali Varkala').count()).toBe(0);
});
