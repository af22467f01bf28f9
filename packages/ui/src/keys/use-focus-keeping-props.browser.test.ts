/*
 * Plays scenes in which the pressed button may disappear or be disabled, and checks where the
 * focus is afterwards. The presses use Enter, since a keyboard user is the one who is stranded
 * when the focus is lost. Most checks poll, because the focus moves only after the screen has been
 * drawn again.
 */
import { expect, test } from 'vitest';
import { lookUp, openScene } from '../../test/scene.ts';

// Each row holds a scene, the button to press, and a text that the label of the focused element
// must contain then. For "Save tax rate" both names are the same, so the focus has to end on a
// control of that name.
test.each([
  ['finance/frame/InItsFrame', 'Print', 'Print'],
  ['finance/day-book/OneDay', 'Today', 'Previous day'],
  ['records/record-history/ThirdColumn', 'Close', 'History'],
  ['finance/vendors/Office', 'Open statement', 'Statement'],
  ['invoicing/setup/Charges', 'Save tax rate', 'Save tax rate'],
  ['letterhead/letterheads/Letterheads', 'Edit', 'Elements'],
  ['catalog/tests/WhereItRuns', 'Make Periyar Reference Lab the default', 'New cost for'],
  ['catalog/tests/Update', 'Confirm', 'Haemoglobin'],
  ['catalog/tests/Haemoglobin', 'Look at it', 'Update'],
  ['catalog/tests/Haemoglobin', 'Hide HB', 'Show HB'],
  ['catalog/tests/Haemoglobin', 'Remove note 1', 'Add a note'],
  ['catalog/tests/Haemoglobin', 'Close', 'HB'],
  ['catalog/tests/Outlab', 'Remove parameter FSH', 'Add a parameter'],
  ['front-desk/patients/Desk', 'Show older (15 more)', 'values'],
])('in %s the focus moves from "%s" to "%s"', async (address, pressed, next) => {
  const scene = await openScene(address, { clockAt: '2026-11-10T06:00:00Z' });
  await scene.getByRole('button', { name: pressed, exact: true }).first().press('Enter');
  const focused = () => scene.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);
  await expect.poll(focused).toContain(next);
});

test.each([
  ['catalog/tests/Outlab', 'FSH Follicle stimulating hormone'],
  ['catalog/packages/Packages', 'BASIC Basic health check'],
])('in %s the focus moves from Undo to the restored row', async (address, row) => {
  const scene = await openScene(address);
  await scene.getByRole('button', { name: 'Deactivate', exact: true }).press('Enter');
  await scene.getByRole('button', { name: 'Undo' }).focus();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.evaluate(() => document.activeElement?.ariaLabel)).toBe(row);
});

test('after a line is voided, the focus stays in the ledger, which is drawn again', async () => {
  const scene = await openScene('finance/vendors/Office', { clockAt: '2026-11-10T06:00:00Z' });
  await scene
    .getByRole('button', { name: /^Void invoice received/ })
    .first()
    .press('Enter');
  await scene.getByLabel('Reason').fill('Entered twice');
  await scene.keyboard.press('Enter');
  // An open dialog holds the focus itself, so the check has to wait until it is gone.
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  // `contains` is also true for the region itself, so the focus may be on the ledger or on
  // anything in it.
  const isInLedger = () =>
    scene.getByRole('region', { name: 'Ledger' }).evaluate(ledger => ledger.contains(document.activeElement));
  await expect.poll(isInLedger).toBe(true);
});

test('pressing Enter twice quickly on "Today" doesn’t select another day', async () => {
  const scene = await openScene('finance/report-range/Day', { clockAt: '2026-11-20T06:00:00Z' });
  await scene.getByRole('button', { name: 'Today' }).press('Enter');
  await scene.keyboard.press('Enter');
  // The last recorded range must still be the clock's own day, from 2026-11-20 to 2026-11-20,
  // after the second Enter.
  expect((await scene.calls('range')).at(-1)).toEqual([{ from: '2026-11-20', to: '2026-11-20' }]);
});

test('if a slow request is refused, its button has the focus again', async () => {
  const scene = await openScene('catalog/tests/Update');
  const confirm = scene.getByRole('button', { name: 'Confirm', exact: true });
  await scene.hold('confirmCatalogTestUpdateReview');
  await confirm.press('Enter');
  // While the request is held, no control has the focus. Waiting for this first makes the last
  // check prove that the focus came back, not that it never left.
  await expect.poll(() => scene.evaluate(() => document.activeElement === document.body)).toBe(true);
  await scene.refuse('confirmCatalogTestUpdateReview', 'SERVER_ERROR');
  expect(await confirm.evaluate(button => button === document.activeElement)).toBe(true);
});
