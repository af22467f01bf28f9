// After finishing a record, users press ↓ and continue typing for the next one. This must work whatever they clicked last.
import { expect, test } from 'vitest';
import {
  addToFoot,
  box,
  button,
  doubted,
  field,
  goOnAfter,
  IN_LAB,
  isTold,
  item,
  passes,
  press,
  revised,
  type Step,
  testAfterEachControl,
  toSend,
} from '../../test/next-record.ts';
import { openScene } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

testAfterEachControl('mouse');

test('an arrow key right after "No, change it" is meant for the next patient, so it doesn’t select another value of this one', async () => {
  // The last argument is 0 here, while the other tests pass 1000, because this case is about an
  // arrow key that follows Escape without a pause.
  expect(await isTold(await goOnAfter([...doubted, 'Escape'], IN_LAB, 'key', 0))).toBe(true);
});

test('if a refused phone number keeps the record open, text typed for the next patient doesn’t complete the number', async () => {
  // Backspace takes one character off the number, so Enter is refused and the record stays open.
  // The 8 typed for the next patient could fill exactly that gap, and the Enter after it would
  // then send the report.
  const refused = [toSend, item('W On WhatsApp'), box('WhatsApp number'), 'Backspace Enter'];
  const scene = await goOnAfter(refused, IN_LAB, 'mouse', 1000, 'ArrowDown Enter 8 Enter');
  expect(await isTold(scene)).toBe(true);
  expect(await scene.calls('sendReport')).toEqual([]);
});

// The last column is what `isTold` must answer. The dialog itself has to stay open in all of these
// cases.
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
  // The first row was the open one, so it must still be marked as current after ↓.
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
  // The draft gets a patient and a test first, so that closing it would lose real input.
  await addToFoot(scene);
  await typeOn(scene, 'ravi Enter');
  await typeOn(scene, 'cbc Enter');
  await passes(scene, 600);
  // A step is either text to type or a function that finds the control to click.
  for (const step of steps) await (typeof step === 'string' ? typeOn(scene, step) : press(step(scene), 'mouse'));
  await passes(scene, 600);
  await typeOn(scene, 'ArrowDown');
  // The row of an unsaved invoice has an id that starts with "draft". If ↓ had moved on, the
  // current row would have another id.
  expect(await scene.locator('[data-row][aria-current]').getAttribute('data-row')).toMatch(/^draft/);
});

/**
 * In these controls the arrow keys have a use of their own, such as moving the cursor or changing
 * the choice, so the list must not react to them.
 */
const USES: [what: string, scene: string, steps: Step[]][] = [
  ['a box in which somebody types', IN_LAB, [...revised, box('Reason for the revision'), 'x']],
  ['a revision of which the first value is typed', IN_LAB, [...revised, 'Enter']],
  ['a choice', 'catalog/equipment/Equipment', [field('Kind')]],
  ['a date', IN_LAB, [button('Collect samples'), scene => scene.getByLabel(/^Collected at/)]],
];
test.each(USES)('the arrow keys don’t leave the record while the focus is on: %s', async (_, where, steps) => {
  const scene = await goOnAfter(steps, where, 'key', 1000);
  expect(await scene.locator('[data-row]').first().getAttribute('aria-current')).toBe('true');
  // The focus must also still be in the field. The check of the row alone would pass if the key
  // had merely thrown the user out of it.
  expect(await scene.evaluate(() => document.activeElement?.matches('input, select'))).toBe(true);
});
