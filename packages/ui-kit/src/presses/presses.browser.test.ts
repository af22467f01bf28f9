/*
 * Drives the kit's pages in a browser to check which keys and clicks still count when the screen
 * changes under someone who types on. The tests start an action, change the screen through an
 * answer, a button or a pause, then look at dialogs, notices and reported values. Typing goes
 * through the real keyboard, so it lands wherever the focus is at that moment.
 */
import { expect, test } from 'vitest';
import { type Kit, openKit, showChapter } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';
import { LOOKS_UP_MS } from './hear-presses.ts';

const notice = (kit: Kit) => kit.getByText('You went on while this was changing.');
const reported = (kit: Kit) => kit.specimen('Form dialog').getByRole('status').innerText();
/**
 * A dispatched click sends no mousedown and moves no focus, so the answer arrives without counting
 * as something the person did.
 */
const answer = (kit: Kit, name: 'Server accepts' | 'Server refuses') => kit.getByRole('button', { name }).dispatchEvent('click');

/** What stands beside an open dialog may show, and is yet not read out. */
async function isHeard(kit: Kit): Promise<boolean> {
  // CDP sessions exist only in Chromium. The full tree also lists ignored nodes, so finding the
  // alert's role isn't enough.
  const tree = await kit.context().newCDPSession(kit);
  const { nodes } = await tree.send('Accessibility.getFullAXTree');
  return nodes.some(({ role, ignored }) => role?.value === 'alert' && !ignored);
}

/**
 * Leaves the dialog waiting with 500 sent: the first Enter opens it, the second submits. The
 * caller has to give the answer.
 */
async function takePayment(kit: Kit) {
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).focus();
  await kit.keyboard.press('Enter');
  await kit.keyboard.type('500');
  await kit.keyboard.press('Enter');
}

test('what is typed on while a dialog waits goes nowhere, also after the answer, until Esc', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  await kit.keyboard.press('ArrowDown');
  await notice(kit).waitFor();
  await answer(kit, 'Server accepts');
  await kit.getByRole('dialog').waitFor({ state: 'detached' });
  await kit.keyboard.press('Enter');
  // Had this Enter counted, it would have opened the dialog again, as the same key does after
  // Escape below.
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
  await kit.keyboard.press('Escape');
  expect(await notice(kit).count()).toBe(0);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
});

test('whoever rests has looked up, and whoever clicks too', async () => {
  const kit = await openKit('dialogs');
  await takePayment(kit);
  await kit.keyboard.type('x');
  await answer(kit, 'Server refuses');
  await kit.waitForTimeout(LOOKS_UP_MS);
  await kit.keyboard.press('Enter');
  // The second "took 500" comes from the Enter after the pause. The x typed during the wait has
  // left nothing in the amount.
  expect([await reported(kit), await notice(kit).count()]).toEqual(['Reported: "took 500" "took 500"', 0]);
  await kit.keyboard.type('x');
  await answer(kit, 'Server refuses');
  // No pause here: the click alone ends the ignoring, so the 1 is added to 500 and gives 5001.
  await kit.getByLabel('Amount').click();
  await kit.keyboard.type('1');
  expect([await kit.getByLabel('Amount').inputValue(), await notice(kit).count()]).toEqual(['5001', 0]);
});

test('a letter that a question has no use for takes all that follows along', async () => {
  const kit = await openKit('dialogs');
  await kit.getByRole('button', { name: 'Open md' }).click();
  await kit.keyboard.type('31');
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count(), await isHeard(kit)]).toEqual([1, 1, true]);
  // The key that ends it does nothing else.
  await kit.keyboard.press('Escape');
  expect(await kit.getByRole('dialog').count()).toBe(1);
});

test('what is typed on after its box has gone presses nothing', async () => {
  const kit = await openKit('dialogs');
  const opener = kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' });
  await opener.click();
  await kit.keyboard.type('5');
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  await kit.keyboard.press('Enter');
  expect([await kit.getByRole('dialog').count(), await notice(kit).count()]).toEqual([0, 1]);
});

test('whoever comes back after their box has gone, as to a window that locked itself, is heard at once', async () => {
  const kit = await openKit('dialogs');
  await kit.specimen('Form dialog').getByRole('button', { name: 'Take payment' }).click();
  await kit.keyboard.type('5');
  await kit.getByRole('button', { name: 'Cancel (Esc)' }).dispatchEvent('click');
  // The steps match the test before, except for this pause, which is why Enter now opens the
  // dialog.
  await kit.waitForTimeout(LOOKS_UP_MS);
  await kit.keyboard.press('Enter');
  await kit.getByRole('dialog').waitFor();
  expect(await notice(kit).count()).toBe(0);
});

test('the same button takes every press while it says the same, any other only once it could be seen', async () => {
  const kit = await openKit('days');
  const stepper = kit.specimen('Day without bounds');
  await stepper.getByRole('button', { name: 'Next day' }).focus();
  for (const _ of [1, 2, 3]) await kit.keyboard.press('Enter');
  // Entries are separated by `" "`, so three parts mean that all three quick presses were
  // reported.
  expect((await stepper.getByRole('status').innerText()).split('" "')).toHaveLength(3);
  await showChapter(kit, 'menus');
  const menu = kit.locator('[aria-haspopup=menu]').first();
  // If its second click counted, it would close the menu that the first one opened.
  await menu.dblclick();
  expect(await menu.getAttribute('aria-expanded')).toBe('true');
  await lookUp(kit);
  await menu.click();
  expect(await menu.getAttribute('aria-expanded')).toBe('false');
});
