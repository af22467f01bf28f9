/*
 * Types into the month field of a real browser page and checks which ranges the picker passes on.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('a month typed key by key is used once it is complete, and the typed text isn’t changed before', async () => {
  const scene = await openScene('finance/report-range/Month');
  const month = scene.getByLabel('Month shown');
  const before = (await scene.calls('range')).length;
  await month.focus();
  await scene.keyboard.type('December');
  await scene.keyboard.press('ArrowRight');
  await scene.keyboard.type('2025');
  expect(await month.inputValue()).toBe('2025-12');
  // Only one call is expected: years still being typed, such as 0202, sort before "1000", so the
  // stepper keeps them back.
  expect((await scene.calls('range')).slice(before)).toEqual([[{ from: '2025-12-01', to: '2025-12-31' }]]);
  await scene.getByRole('button', { name: 'This month' }).click();
  expect([await month.inputValue(), await scene.getByRole('button', { name: 'Next month' }).isDisabled()]).toEqual([
    '2026-11',
    true,
  ]);
});
