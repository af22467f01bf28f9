// After finishing a record, users press ↓ and continue typing for the next one. This must work whatever they clicked last.
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

/** A control to click, or keys to type. */
type Step = ((scene: SceneWindow) => Locator) | string;

const button =
  (name: string | RegExp): Step =>
  scene =>
    scene.getByRole('button', { name, exact: true });
const item =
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
const box =
  (name: string): Step =>
  scene =>
    scene.getByRole('textbox', { name, exact: true });
const field =
  (name: string): Step =>
  scene =>
    scene.getByLabel(name, { exact: true });

const IN_LAB = 'laboratory/worklist/Alike';
const [toSend, toRevise, toReject] = [button('Send report'), button('Revise CBC'), button('More for the Serum sample')];
const chat = [toSend, item('W On WhatsApp'), button('Open WhatsApp')];
const doubted = [button('Continue'), box('Glucose, fasting'), '9999 Enter'];
const revised = [toRevise, box('Haemoglobin'), '9'];
const fromRun = [button('Continue'), button('Run of FBS'), button(/^Back/)];
const rates: Step[] = [tab('Rates'), field('Find a test or package')];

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
async function passes(scene: SceneWindow, ms: number) {
  for (let passed = 0; passed < ms; passed += 300) await scene.clock.runFor(300);
}

async function press(control: Locator, by: string) {
  if (by === 'mouse') return control.click();
  await control.focus();
  if (await control.evaluate(control => control.matches('select, input:not([type=checkbox])'))) return;
  await passes(control.page() as SceneWindow, 600);
  await control.press((await control.getAttribute('type')) === 'checkbox' ? 'Space' : 'Enter');
}

/** Adds the buttons of the window's status bar, which the test page doesn't have. */
const addToFoot = (scene: SceneWindow) =>
  scene.evaluate(() => {
    const [refresh, details] = ['Refresh', 'Sync details'].map(name => {
      const button = document.createElement('button');
      button.textContent = name;
      return button;
    }) as [HTMLButtonElement, HTMLButtonElement];
    details.addEventListener('click', () => details.setAttribute('aria-expanded', 'true'));
    document.querySelector('[data-foot]')?.append(refresh, details);
  });

/** Opens the first record, performs the steps, and then presses the given keys, by default ↓. */
async function goOnAfter(steps: readonly Step[], where: string, by: string, restMs: number, keys = 'ArrowDown') {
  const scene = await openScene(where, { clockAt: '2026-11-08T06:30:00Z' });
  await addToFoot(scene);
  if (where.startsWith(IN_LAB)) await scene.getByRole('button', { name: /^All/ }).click();
  await scene.locator('[data-row]').first().click();
  await passes(scene, 600);
  await scene.answerLate(200);
  for (const step of steps) {
    if (typeof step === 'string') await typeOn(scene, step);
    else await press(step(scene), by);
    if (step !== steps.at(-1)) await passes(scene, 600);
  }
  await passes(scene, restMs);
  await typeOn(scene, keys);
  await passes(scene, 1000);
  return scene;
}

const isTold = async (scene: SceneWindow) =>
  (await scene.getByText('Your last keys or clicks may not have been used.').count()) > 0;

const WAYS = ['mouse', 'key'].flatMap(by => [
  { by, when: 'before the response', restMs: 0 },
  { by, when: 'after the response', restMs: 1000 },
]);
const CASES = WORK.flatMap(([what, where, steps]) => WAYS.map(way => ({ what, where, steps, ...way })));

test.each(CASES)(
  'last used: $what, by $by – ↓ pressed $when opens the next record or shows the notice about ignored keys',
  async one => {
    const scene = await goOnAfter(one.steps, one.where, one.by, one.restMs);
    const isOpen = await scene.locator('[data-row]').nth(1).getAttribute('aria-current');
    expect(isOpen !== null || (await isTold(scene))).toBe(true);
  },
);

test('an arrow key right after "No, change it" is meant for the next patient, so it doesn’t select another value of this one', async () => {
  expect(await isTold(await goOnAfter([...doubted, 'Escape'], IN_LAB, 'key', 0))).toBe(true);
});

test('if a refused phone number keeps the record open, text typed for the next patient doesn’t complete the number', async () => {
  const refused = [toSend, item('W On WhatsApp'), box('WhatsApp number'), 'Backspace Enter'];
  const scene = await goOnAfter(refused, IN_LAB, 'mouse', 1000, 'ArrowDown Enter 8 Enter');
  expect(await isTold(scene)).toBe(true);
  expect(await scene.calls('sendReport')).toEqual([]);
});

test.each<[string, Step[], isTold: boolean]>([
  ['its answers', [], true],
  ['the reason to go ahead, still empty', ['g Enter'], false],
  ['the window’s foot', [button('Refresh')], false],
])(
  '"₹350 is due on this invoice" stays until it is answered, even if ↓ is pressed while the focus is on: %s',
  async (_, steps, told) => {
    const scene = await goOnAfter([button('P Print report'), ...steps], 'laboratory/worklist/AlikeOwing', 'mouse', 1000);
    expect(await scene.getByRole('dialog', { name: 'Balance due' }).isVisible()).toBe(true);
    expect(await isTold(scene)).toBe(told);
  },
);

test('↓ doesn’t open another record behind the sync details', async () => {
  const scene = await goOnAfter([button('Sync details')], IN_LAB, 'mouse', 1000);
  expect(await scene.locator('[data-row]').first().getAttribute('aria-current')).toBe('true');
});

test.each<[string, Step[]]>([
  ['the box of tests, still empty', [field('Add a test or package')]],
  ['the doctor', [field('Doctor'), 'x Enter']],
  ['the amount received', [field('Amount received'), '2 0 Enter']],
  ['a way to pay', [button('UPI')]],
  ['a button of the window’s foot', [button('Refresh')]],
])('↓ doesn’t close an invoice that is being made while the focus is on: %s', async (_, steps) => {
  const scene = await openScene('front-desk/invoices/DayOfMaker', { clockAt: '2026-11-08T06:30:00Z' });
  await addToFoot(scene);
  await typeOn(scene, 'ravi Enter');
  await typeOn(scene, 'cbc Enter');
  await passes(scene, 600);
  for (const step of steps) await (typeof step === 'string' ? typeOn(scene, step) : press(step(scene), 'mouse'));
  await passes(scene, 600);
  await typeOn(scene, 'ArrowDown');
  expect(await scene.locator('[data-row][aria-current]').getAttribute('data-row')).toMatch(/^draft/);
});

const USES: [what: string, scene: string, steps: Step[]][] = [
  ['a box in which somebody types', IN_LAB, [...revised, box('Reason for the revision'), 'x']],
  ['a revision of which the first value is typed', IN_LAB, [...revised, 'Enter']],
  ['a choice', 'catalog/equipment/Equipment', [field('Kind')]],
  ['a date', IN_LAB, [button('Collect samples'), scene => scene.getByLabel(/^Collected at/)]],
];
test.each(USES)('the arrow keys don’t leave the record while the focus is on: %s', async (_, where, steps) => {
  const scene = await goOnAfter(steps, where, 'key', 1000);
  expect(await scene.locator('[data-row]').first().getAttribute('aria-current')).toBe('true');
  expect(await scene.evaluate(() => document.activeElement?.matches('input, select'))).toBe(true);
});
