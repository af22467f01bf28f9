// Tests in which a user finishes a record, presses ↓ and continues typing for the next one. They are in two test files, so that
// they can run at the same time.
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from './scene.ts';
import { typeOn } from './type-on.ts';

/** A control to click, or keys to type. */
export type Step = ((scene: SceneWindow) => Locator) | string;

/**
 * The locator is built only when the step runs, because each test opens its own window and a
 * locator belongs to one page. A string must match the whole name. Playwright ignores `exact` for
 * a pattern such as /^Back/, which therefore matches by its start.
 */
export const button =
  (name: string | RegExp): Step =>
  scene =>
    scene.getByRole('button', { name, exact: true });
/**
 * Without `exact`, a part of the name is enough and upper or lower case doesn't matter.
 */
export const item =
  (name: string): Step =>
  scene =>
    scene.getByRole('menuitem', { name });
const pick =
  (name: string): Step =>
  scene =>
    scene.getByRole('menuitemradio', { name });
const tab =
  (name: string): Step =>
  scene =>
    scene.getByRole('tab', { name });
export const box =
  (name: string): Step =>
  scene =>
    scene.getByRole('textbox', { name, exact: true });
/**
 * Finds a control by its label and not by its role. A date input, for example, has no `textbox`
 * role, so `box` wouldn't find it.
 */
export const field =
  (name: string): Step =>
  scene =>
    scene.getByLabel(name, { exact: true });

export const IN_LAB = 'laboratory/worklist/Alike';
export const toSend = button('Send report');
const [toRevise, toReject] = [button('Revise CBC'), button('More for the Serum sample')];
const chat = [toSend, item('W On WhatsApp'), button('Open WhatsApp')];
export const doubted = [button('Continue'), box('Glucose, fasting'), '9999 Enter'];
/**
 * No Enter follows the 9, so the cases built on these steps go on from a field that is still being
 * edited.
 */
export const revised = [toRevise, box('Haemoglobin'), '9'];
const fromRun = [button('Continue'), button('Run of FBS'), button(/^Back/)];
const rates: Step[] = [tab('Rates'), field('Find a test or package')];

/**
 * The last step is the control under test, and the steps before it only lead there. Strings go to
 * `typeOn`, which splits them at spaces: a word with a capital letter is one key, and any other
 * word is typed character by character. So 'x Enter' is two key presses and '9999 Enter' is five.
 */
const WORK: [what: string, scene: string, steps: Step[]][] = [
  ['a button', IN_LAB, [button('Collect Urine')]],
  ['a tick', IN_LAB, [scene => scene.getByRole('checkbox', { name: 'Without letterhead' })]],
  ['a tab', IN_LAB, [tab('Results over time')]],
  ['an item of a menu', IN_LAB, [toSend, item('S As PDF')]],
  ['a choice that acts at once', IN_LAB, [button(/^URE runs on/), pick('Metro')]],
  ['who took the samples', IN_LAB, [button('Collect samples'), button(/^Collected by/), pick('Meera Nair')]],
  ['a choice that was opened and closed again', IN_LAB, [button(/^URE runs on/), 'Escape']],
  ['a dialog from a menu', IN_LAB, [button('More for FBS'), item('Mark FBS not done'), box('Reason'), 'x Enter']],
  ['a dialog’s button', IN_LAB, [toReject, item('Reject or undo a sample…'), button('Reject FBS'), button('Reject sample')]],
  ['a field of a dialog', 'front-desk/invoices/Day', [button(/^Take ₹/), box('Amount to take'), 'Enter']],
  ['a field and its form', IN_LAB, [...revised, box('Reason for the revision'), 'x', box('Password or PIN'), 'x Enter']],
  ['a field that stayed as it was', 'catalog/equipment/Equipment', [box('Name'), 'Enter']],
  ['a field, saved, and Esc', 'catalog/equipment/Equipment', [box('Name'), 'x Enter Escape']],
  ['a field, saved, and Shift', 'catalog/equipment/Equipment', [box('Name'), 'x Enter Shift']],
  ['a field, saved by its key', 'finance/vendors/Office', [tab('Details'), field('Phone'), '1 Control+s']],
  ['a button of the window’s foot', 'invoicing/clients/Clients', [tab('Details'), field('Phone'), button('Refresh')]],
  ['a field that is saved on leaving it', 'letterhead/letterheads/Letterheads', [box('Name'), 'x Enter']],
  [
    'a date, drawn anew once it is saved',
    'front-desk/patients/Desk',
    [button('Edit patient'), field('Date of birth'), '1 Enter'],
  ],
  ['a row of a table', 'invoicing/clients/Clients', [...rates, 'hb Enter', '90 Enter']],
  ['the way back from a run, which hid the list', IN_LAB, fromRun],
  ['“Submit with it empty”', IN_LAB, [button('Continue'), button(/^Submit test/)]],
  ['“Discard this revision?”', IN_LAB, [...revised, 'Escape']],
  ['“Did it print?”', IN_LAB, [button('P Print report')]],
  ['“Sent?”', IN_LAB, chat],
  ['“Sent?”, answered', IN_LAB, [...chat, button('Sent')]],
  ['“Is 9999 right?”', IN_LAB, doubted],
];

/** Advances the clock in small steps, because the page must be drawn after each response. */
export async function passes(scene: SceneWindow, ms: number) {
  // The time is rounded up to whole steps of 300 ms: 600 runs two steps, 1000 runs four and so
  // passes 1200 ms, and 0 runs none.
  for (let passed = 0; passed < ms; passed += 300) await scene.clock.runFor(300);
}

/**
 * With the mouse, one click is enough. With the keyboard, a select or an input other than a
 * checkbox is only focused, so that a later string step can type into it. Other controls are
 * focused and, after a pause, activated by a key.
 */
export async function press(control: Locator, by: 'mouse' | 'key') {
  if (by === 'mouse') return control.click();
  await control.focus();
  if (await control.evaluate(control => control.matches('select, input:not([type=checkbox])'))) return;
  await passes(control.page() as SceneWindow, 600);
  // Space toggles a checkbox, while Enter doesn't.
  await control.press((await control.getAttribute('type')) === 'checkbox' ? 'Space' : 'Enter');
}

/** Adds the buttons of the window's status bar, which the test page doesn't have. */
export const addToFoot = (scene: SceneWindow) =>
  scene.evaluate(() => {
    const [refresh, details] = ['Refresh', 'Sync details'].map(name => {
      const button = document.createElement('button');
      button.textContent = name;
      return button;
    }) as [HTMLButtonElement, HTMLButtonElement];
    details.addEventListener('click', () => details.setAttribute('aria-expanded', 'true'));
    // If the page has no `data-foot` element, nothing is added and no error is thrown.
    document.querySelector('[data-foot]')?.append(refresh, details);
  });

/** Opens the first record, performs the steps, and then presses the given keys, by default ↓. */
export async function goOnAfter(steps: readonly Step[], where: string, by: 'mouse' | 'key', restMs: number, keys = 'ArrowDown') {
  // The clock starts at a fixed time and isn't resumed here, unlike in `openWithOwnClock`. So
  // `passes` and `typeOn` decide how much time lies between two actions.
  const scene = await openScene(where, { clockAt: '2026-11-08T06:30:00Z' });
  await addToFoot(scene);
  if (where.startsWith(IN_LAB)) await scene.getByRole('button', { name: /^All/ }).click();
  await scene.locator('[data-row]').first().click();
  await passes(scene, 600);
  // This comes after the first record was opened, so that only later responses are delayed. A
  // final 'x Enter' is followed by 50 ms in `typeOn`. With `restMs` 0, the next key is then
  // pressed before the 200 ms are over, and with 1000 well after them.
  await scene.answerLate(200);
  for (const step of steps) {
    if (typeof step === 'string') await typeOn(scene, step);
    else await press(step(scene), by);
    // The last step gets no pause here, because `restMs` alone sets the time before `keys` are
    // pressed. Another 600 ms would let the delayed response arrive first in both ways of `WAYS`.
    if (step !== steps.at(-1)) await passes(scene, 600);
  }
  await passes(scene, restMs);
  await typeOn(scene, keys);
  // Gives the next record or the notice time to appear before the caller looks for it.
  await passes(scene, 1000);
  return scene;
}

/**
 * Counts the notice at once and doesn't wait for it, so time must have passed before the call, as
 * it has at the end of `goOnAfter`.
 */
export const isTold = async (scene: SceneWindow) =>
  (await scene.getByText('Your last keys or clicks may not have been used.').count()) > 0;

const WAYS = [
  { when: 'before the response', restMs: 0 },
  { when: 'after the response', restMs: 1000 },
];
/**
 * Pairs each row of `WORK` with both ways, so a new row adds two tests to each call of
 * `testAfterEachControl`.
 */
const CASES = WORK.flatMap(([what, where, steps]) => WAYS.map(way => ({ what, where, steps, ...way })));

/** Tests that ↓ works after each control, if the user works only with the mouse or only with the keyboard. */
export const testAfterEachControl = (by: 'mouse' | 'key') =>
  test.each(CASES)(
    `last used: $what, by ${by}. ↓ pressed $when opens the next record or shows the notice about ignored keys`,
    async ({ steps, where, restMs }) => {
      const scene = await goOnAfter(steps, where, by, restMs);
      // `goOnAfter` opened the first row, so the next record is the row at index 1. The result is
      // null if that row has no `aria-current`.
      const isOpen = await scene.locator('[data-row]').nth(1).getAttribute('aria-current');
      // Either outcome passes. The test fails if the key had no effect and the user wasn't told.
      expect(isOpen !== null || (await isTold(scene))).toBe(true);
    },
  );
