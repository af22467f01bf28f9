import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('pressing the pressed filter reports none, and another one its own', async () => {
  const kit = await openKit('choices');
  const pills = kit.getByRole('group', { name: 'Status', exact: true });
  const reported = kit.specimen('Filter pills').getByRole('status');
  await pills.getByRole('button', { name: 'Late', pressed: true }).focus();
  // Held, Enter presses once.
  for (let times = 0; times < 4; times++) await kit.keyboard.down('Enter');
  await kit.keyboard.up('Enter');
  expect(await reported.innerText()).toBe('Reported: null null null');
  await pills.getByRole('button', { name: 'Ready 41' }).click();
  expect(await reported.innerText()).toBe('Reported: "ready" null null');
});

test('the arrows choose along a row of tabs and wrap, with the focus and one tab stop', async () => {
  const kit = await openKit('choices');
  const tabs = kit.getByRole('tablist', { name: 'Test', exact: true });
  await tabs.getByRole('tab', { name: 'Details' }).focus();
  await kit.keyboard.press('ArrowLeft');
  const chosen = tabs.getByRole('tab', { selected: true });
  expect([await chosen.textContent(), await chosen.evaluate(tab => tab === document.activeElement)]).toEqual(['History12', true]);
  expect(await tabs.locator('[tabindex="0"]').count()).toBe(1);
  await kit.keyboard.press('ArrowRight');
  await kit.keyboard.press('ArrowRight');
  expect(await chosen.and(kit.getByRole('tab', { name: 'Prices, not saved' })).count()).toBe(1);
});

test('a set pill is named by its value and what a press does', async () => {
  const kit = await openKit('choices');
  const names = kit.specimen('Set pills').getByRole('button');
  expect(await names.evaluateAll(buttons => buttons.map(button => button.getAttribute('aria-label')))).toEqual([
    'Doctor: Dr Kurian, change',
    'Clear Doctor',
    'Discount: 10%, change',
  ]);
});
