/*
 * Drives the kit's `choices` page with real key presses and clicks, and checks what users and
 * screen readers get: the reported filter, the selected and focused tab, and the names of the
 * buttons.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('pressing the active filter clears it, and pressing another one selects that one', async () => {
  const kit = await openKit('choices');
  const pills = kit.getByRole('group', { name: 'Status', exact: true });
  const reported = kit.specimen('Filter pills').getByRole('status');
  await pills.getByRole('button', { name: 'Late', pressed: true }).focus();
  // Holding Enter down presses the button only once.
  for (let times = 0; times < 4; times++) await kit.keyboard.down('Enter');
  await kit.keyboard.up('Enter');
  // If each of the four key events counted, the filter would be cleared, set, cleared and set
  // again, and "late" would be reported instead of null.
  expect(await reported.innerText()).toBe('Reported: null null null');
  await pills.getByRole('button', { name: 'Ready 41' }).click();
  expect(await reported.innerText()).toBe('Reported: "ready" null null');
});

test('the left and right arrow keys choose the next tab, move the focus to it and wrap around', async () => {
  const kit = await openKit('choices');
  const tabs = kit.getByRole('tablist', { name: 'Test', exact: true });
  await tabs.getByRole('tab', { name: 'Details' }).focus();
  await kit.keyboard.press('ArrowLeft');
  // The locator is looked up anew at each use, so after later key presses it means the tab
  // selected by then.
  const chosen = tabs.getByRole('tab', { selected: true });
  expect([await chosen.textContent(), await chosen.evaluate(tab => tab === document.activeElement)]).toEqual(['History12', true]);
  // Only one tab may be reachable with the Tab key; the arrow keys lead to the others.
  expect(await tabs.locator('[tabindex="0"]').count()).toBe(1);
  // The first press wraps from History back to Details, the second moves on to the prices.
  await kit.keyboard.press('ArrowRight');
  await kit.keyboard.press('ArrowRight');
  expect(await chosen.and(kit.getByRole('tab', { name: 'Prices, not saved' })).count()).toBe(1);
});

test('a filter pill that was set in a dialog is named by its value and by what a click does', async () => {
  const kit = await openKit('choices');
  const names = kit.specimen('Set pills').getByRole('button');
  // The whole list is compared, so this also checks that Discount has no button to clear it.
  expect(await names.evaluateAll(buttons => buttons.map(button => button.getAttribute('aria-label')))).toEqual([
    'Doctor: Dr Kurian, change',
    'Clear Doctor',
    'Discount: 10%, change',
  ]);
});
