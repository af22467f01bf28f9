/*
 * Opens the computers screen in a browser scene with a scripted server, and follows activation
 * codes, invoice codes and the row actions through to the requests they send. `hold` is set before
 * the step that sends a request, and `answer` or `refuse` settles it, so a test decides when each
 * list arrives. “Done” closes the code dialog only on a press that `useIsPressSeen` accepts, so
 * the tests call `lookUp` before pressing it.
 */
import { expect, test } from 'vitest';
import { COMPUTERS, labComputer } from '../../../page/made-up-computers.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

const open = (scene: string) => openScene(`admin/computers/${scene}`);
const button = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true });
const CODE = '7F3A91C2B4';

test('an activation code is shown once, and stray keys can’t close its dialog before it was copied', async () => {
  const scene = await open('Computers');
  await button(scene, 'Add computer').click();
  await scene.keyboard.press('Enter');
  const dialog = scene.getByRole('dialog', { name: 'Activation code' });
  await dialog.waitFor();
  // These keys arrive straight after the code appears, as from someone still typing. Escape is
  // ignored before copying, and Enter on a focused button comes too early to count as a press on
  // “Done”.
  for (const key of ['Enter', 'Escape', 'Tab', 'Tab', 'Enter']) await scene.keyboard.press(key);
  // The dialog has no “Close” button yet either, because it can't be dismissed before the code is
  // copied.
  expect([await dialog.innerText(), await button(scene, 'Close').count()]).toEqual([expect.stringContaining(CODE), 0]);
  await lookUp(scene);
  // Escape must still do nothing here, although the user has looked up. The next step relies on
  // the dialog being open.
  await scene.keyboard.press('Escape');
  await button(scene, 'Copy code').click();
  await dialog.getByText('Copied').waitFor();
  await scene.keyboard.press('Escape');
  // The code must be gone from the whole page, not merely hidden with its dialog.
  expect([await scene.getByRole('dialog').count(), await scene.content()]).toEqual([0, expect.not.stringContaining(CODE)]);
  // The repeated Enter presses must not have made a second code.
  expect(await scene.calls('createLabComputerActivationCode')).toHaveLength(1);
});

test('a new computer is listed after “Done”, or after a later sync if its code is entered only then', async () => {
  const scene = await open('Computers');
  await button(scene, 'Add computer').click();
  await button(scene, 'Make an activation code').click();
  await lookUp(scene);
  // Closing the dialog reloads the list at once, and each later sync reloads it again. Holding the
  // call lets the first list come without the new computer and the second with it.
  await scene.hold('listLabComputers');
  await button(scene, 'Done').click();
  await scene.answer('listLabComputers', COMPUTERS);
  await scene.finishSync();
  const added = labComputer(406, 'Second counter', { invoiceCode: null });
  await scene.answer('listLabComputers', { ...COMPUTERS, labComputers: [...COMPUTERS.labComputers, added] });
  await scene
    .getByRole('row', { name: /Second counter/ })
    .getByText('No invoice code')
    .waitFor();
});

test('if copying the code fails, the dialog says so, and only “Done” closes it', async () => {
  const scene = await open('Computers');
  // Makes copying fail the way a browser reports it, by returning false instead of throwing.
  await scene.evaluate(() => {
    document.execCommand = () => false;
  });
  await button(scene, 'Add computer').click();
  await button(scene, 'Make an activation code').click();
  await button(scene, 'Copy code').click();
  await scene.getByText('Couldn’t copy. Select the code and copy it.').waitFor();
  // A failed copy must not unlock Escape, or the code would be lost. That “Done” can still be
  // clicked below shows that the dialog stayed open.
  await scene.keyboard.press('Escape');
  await lookUp(scene);
  await button(scene, 'Done').click();
  expect(await scene.getByRole('dialog').count()).toBe(0);
});

test('if the connection is lost while a computer is added, the dialog says so, and the user can try again there', async () => {
  const scene = await open('Computers');
  await button(scene, 'Add computer').click();
  await scene.hold('createLabComputerActivationCode');
  await scene.keyboard.press('Enter');
  await scene.refuse('createLabComputerActivationCode', 'OFFLINE');
  const problem = 'No connection. These changes are made on the server, so they need a connection.';
  await scene.getByRole('dialog', { name: 'Add computer' }).getByText(problem).waitFor();
  await button(scene, 'Make an activation code').click();
  await scene.answer('createLabComputerActivationCode', { code: CODE, expiresAt: '2026-11-09T09:00:00.000Z' });
  await scene.getByRole('dialog', { name: 'Activation code' }).getByText(CODE).waitFor();
  await lookUp(scene);
  await button(scene, 'Done').click();
  // Closing the code dialog starts a reload, and the button follows `canChange`, so this waits for
  // it to become usable instead of checking once.
  await expect.poll(() => button(scene, 'Add computer').isEnabled()).toBe(true);
});

test('an invoice code is turned into capitals and checked, and saving an empty one removes it', async () => {
  const scene = await open('Computers');
  await button(scene, 'Set invoice code of Front desk').click();
  const code = scene.getByLabel('Invoice code', { exact: true });
  // Typed letters become capitals at once, but the hyphen stays and is refused on saving: “r-7”
  // turns into “R-7”, which isn't only letters and digits.
  await code.fill('r-7');
  await scene.keyboard.press('Enter');
  await scene.getByText('An invoice code is 1 to 4 capital letters or digits, such as R1.').waitFor();
  expect(await code.inputValue()).toBe('R-7');
  // A single space counts as empty. It brings up the warning before saving, and the request then
  // carries null, which removes the code.
  await code.fill(' ');
  await scene.getByText('Saved empty, this computer can’t make invoices.').waitFor();
  await scene.keyboard.press('Enter');
  await code.waitFor({ state: 'detached' });
  expect(await scene.calls('setInvoiceCode')).toEqual([[idOf(401), null]]);
});

test('each computer offers the actions that fit its state, and this computer can’t be retired', async () => {
  const scene = await open('Computers');
  // Escape closes the menu again, so that the next call reads the items of its own row only.
  const itemsOf = async (name: string) => {
    await button(scene, `More actions for ${name}`).click();
    const items = await scene.getByRole('menuitem').allInnerTexts();
    await scene.keyboard.press('Escape');
    return items;
  };
  // “Front desk” is the computer in use, so it lacks “Retire”. “Unnamed computer” is blocked, so
  // it offers “Unblock” in place of “Block”.
  expect([await itemsOf('Front desk'), await itemsOf('Bench'), await itemsOf('Unnamed computer')]).toEqual([
    ['Block'],
    ['Block', 'Retire'],
    ['Unblock', 'Retire'],
  ]);
  expect(
    await scene
      .getByRole('row', { name: /Old laptop/ })
      .getByRole('button')
      .count(),
  ).toBe(0);

  await button(scene, 'More actions for Bench').click();
  await scene.getByRole('menuitem', { name: 'Block' }).click();
  await scene.getByLabel('Reason').fill(' Stolen ');
  // The list is loaded again only after the block has succeeded, so answering that reload makes
  // sure the block was sent before its arguments are checked.
  await scene.hold('listLabComputers');
  await scene.keyboard.press('Enter');
  await scene.answer('listLabComputers', COMPUTERS);
  expect(await scene.calls('blockLabComputer')).toEqual([[idOf(403), 'Stolen']]);
});

test('the invoice code column is hidden if the server sends no codes, and no computer can be added without a lab', async () => {
  const scene = await open('WithoutCodes');
  await scene.getByRole('columnheader', { name: 'State' }).waitFor();
  expect(await scene.getByRole('columnheader', { name: /Invoice code/ }).count()).toBe(0);
  // The dialog still opens without an acting lab. Only its confirm button is disabled.
  const without = await open('WithoutLab');
  await button(without, 'Add computer').click();
  expect(await button(without, 'Make an activation code').isDisabled()).toBe(true);
});

test('the question before retiring a computer shows its invoice code and date, since several can have the same name', async () => {
  const scene = await openScene('admin/computers/Computers');
  await scene.getByRole('button', { name: 'More actions for Bench' }).click();
  await scene.getByRole('menuitem', { name: 'Retire' }).click();
  await scene.getByRole('dialog').getByText('Bench · Invoice code R3 · Added 2 Apr 2026').waitFor();
});
