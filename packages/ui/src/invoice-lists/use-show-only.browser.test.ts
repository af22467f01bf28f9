/*
 * Checks in a rendered scene that pressing Enter on a typed invoice number lists that invoice
 * alone, and that this ends as soon as the search text changes. Both tests start from
 * `openHidden`, which first proves that the invoice is hidden and returns the rows listed before
 * the search.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const rows = (scene: SceneWindow) =>
  scene.locator('[data-row]').evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')?.split(' ')[0]));

/** Opens an invoice by its number, although the user's filter hides it. */
async function openHidden(address: string, number: string) {
  const scene = await openScene(address);
  // Waits for the first rows. Otherwise `before` could be empty, and the check that the number is
  // absent would prove nothing.
  await expect.poll(() => rows(scene)).not.toEqual([]);
  const before = await rows(scene);
  expect(before).not.toContain(number);
  await scene.getByRole('searchbox').fill(number);
  await scene.keyboard.press('Enter');
  await expect.poll(() => rows(scene)).toEqual([number]);
  return { scene, before };
}

test.each([
  ['front-desk/invoices/Day', 'R1-008'],
  ['front-desk/invoices/MoneyOfCashier', 'R1-009'],
  ['front-desk/handover/Reports', 'R1-001'],
  ['laboratory/worklist/Enter', 'R1-001'],
])('%s: an invoice that was found by its number leaves the list when the search text changes', async (address, number) => {
  const { scene, before } = await openHidden(address, number);
  await scene.getByRole('searchbox').fill('');
  await expect.poll(() => rows(scene)).toEqual(before);
  // The same number doesn't list the invoice again until Enter is pressed.
  await scene.getByRole('searchbox').fill(number);
  await expect.poll(() => rows(scene)).toEqual([]);
});

test('a filter that the user chooses while a number is typed stays', async () => {
  const { scene } = await openHidden('laboratory/worklist/Enter', 'R1-001');
  await scene.getByRole('button', { name: 'More filters' }).click();
  await scene.getByRole('menuitemradio', { name: 'Haematology' }).click();
  await scene.getByRole('searchbox').fill('');
  // Clearing the search brings back neither R1-001 nor the earlier list, because the filter chosen
  // meanwhile now applies.
  await expect.poll(() => rows(scene)).toEqual(['R1-011']);
});
