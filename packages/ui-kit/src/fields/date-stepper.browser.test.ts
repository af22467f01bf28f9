import { describe, expect, test } from 'vitest';
import { type Kit, openKit } from '../../test/kit.ts';

const reported = (kit: Kit, name: string) => kit.specimen(name).getByRole('status').innerText();
const box = (kit: Kit, name: string) => kit.specimen(name).getByLabel('Paid on');
const isFocused = (kit: Kit, name: string) => box(kit, name).evaluate(input => input === document.activeElement);
const press = (kit: Kit, name: string, arrow: string) => kit.specimen(name).getByRole('button', { name: arrow }).click();

describe('a date typed in a date field', () => {
  test('is reported, though its first digits make a date after the last allowed one', async () => {
    const kit = await openKit('days');
    await box(kit, 'Payment day').focus();
    await kit.keyboard.type('20122025');
    expect(await reported(kit, 'Payment day')).toMatch(/"2025-12-20"$/);
    expect(await reported(kit, 'Payment day')).not.toContain('"000');
    expect(await box(kit, 'Payment day').inputValue()).toBe('2025-12-20');
  });

  test('is not corrected while it is half typed', async () => {
    const kit = await openKit('days');
    await box(kit, 'Day without bounds').focus();
    await kit.keyboard.press('ArrowRight');
    await kit.keyboard.type('2');
    for (const key of ['ArrowLeft', 'ArrowLeft', '2', '8']) await kit.keyboard.press(key);
    expect(await reported(kit, 'Day without bounds')).toBe('Reported: "2026-02-02" "2026-02-28"');
  });

  test.each([
    { typed: '5/1/2026', gives: '2026-01-05' },
    { typed: '2-12-25', gives: '2025-12-02' },
  ])('with separators, as $typed, becomes $gives', async ({ typed, gives }) => {
    const kit = await openKit('days');
    await box(kit, 'Payment day').focus();
    await kit.keyboard.type(typed);
    await kit.keyboard.press('Tab');
    expect(await isFocused(kit, 'Payment day')).toBe(false);
    expect(await box(kit, 'Payment day').inputValue()).toBe(gives);
    expect(await reported(kit, 'Payment day')).toMatch(new RegExp(`"${gives}"$`));
  });

  test.each([
    { typed: '1/12', gives: '2026-12-01' },
    { typed: '2-1', gives: '2026-01-02' },
    { typed: '3.10', gives: '2026-10-03' },
    { typed: '12/1', gives: '2026-01-12' },
    { typed: '31/12', gives: '2026-12-31' },
    // There is no such date, so the one from before stays.
    { typed: '1/13', gives: '2026-11-10' },
  ])('without a year, as $typed, becomes $gives, in the year that is shown', async ({ typed, gives }) => {
    const kit = await openKit('days', { clockAt: '2027-01-02T08:00:00Z' });
    const day = box(kit, 'Day in a form');
    await day.focus();
    await kit.keyboard.type(typed);
    await kit.keyboard.press('Tab');
    expect(await day.inputValue()).toBe(gives);
    expect(await reported(kit, 'Day in a form')).toMatch(new RegExp(`"${gives}"$`));
    expect(await isFocused(kit, 'Day in a form')).toBe(false);
  });

  test.each([
    // Backspace deletes the whole year, as in dates without separators.
    { typed: '1/12/2025←2024', gives: '2024-12-01' },
    { typed: '1/12/2025←←←←2024', gives: '2024-12-01' },
    { typed: '1/12←1', gives: '2026-11-01' },
    { typed: '1/12←←←←2/10', gives: '2026-10-02' },
  ])('and corrected, as $typed with ← for Backspace, becomes $gives', async ({ typed, gives }) => {
    const kit = await openKit('days');
    const day = box(kit, 'Day without bounds');
    await day.focus();
    for (const key of typed) await kit.keyboard.press(key === '←' ? 'Backspace' : key);
    expect(await day.inputValue()).toBe(gives);
  });

  test.each(['1/12', '12/1', '4/12'])('as %s in an empty field still needs a year, to which Tab leads', async typed => {
    const kit = await openKit('days');
    const day = box(kit, 'No day yet');
    await day.focus();
    await kit.keyboard.type(typed);
    await kit.keyboard.press('Tab');
    expect(await reported(kit, 'No day yet')).toBe('Reported: nothing');
    await kit.keyboard.type('1990');
    const [date, month] = typed.split('/').map(part => part.padStart(2, '0'));
    expect(await day.inputValue()).toBe(`1990-${month}-${date}`);
  });

  test('after the last allowed day is reported as that day, which the field shows once it loses the focus', async () => {
    const kit = await openKit('days');
    await box(kit, 'Payment day').focus();
    await kit.keyboard.type('20122026');
    expect(await reported(kit, 'Payment day')).toMatch(/"2026-11-10"$/);
    expect(await box(kit, 'Payment day').inputValue()).toBe('2026-12-20');
    await kit.keyboard.press('Tab');
    await kit.keyboard.press('Tab');
    expect(await box(kit, 'Payment day').inputValue()).toBe('2026-11-10');
  });

  test.each([
    { typed: '201225', gives: '2025-12-20' },
    { typed: '2012202', gives: '2026-11-10' },
  ])('with a short year, as $typed, becomes $gives, which Enter shows before it submits', async ({ typed, gives }) => {
    const kit = await openKit('days');
    const day = box(kit, 'Payment day');
    await day.focus();
    await kit.keyboard.type(typed);
    await kit.specimen('Quiet day').click();
    expect(await day.inputValue()).toBe(gives);
    await kit.evaluate(() => addEventListener('keydown', event => Object.assign(window, { sends: !event.defaultPrevented })));
    await day.focus();
    await kit.keyboard.type(typed);
    await kit.keyboard.press('Enter');
    expect([await day.inputValue(), await kit.evaluate('sends')]).toEqual([gives, false]);
    await kit.keyboard.press('Enter');
    expect([await day.inputValue(), await kit.evaluate('sends')]).toEqual([gives, true]);
  });

  test('is restored when the field is emptied, at once or part by part', async () => {
    const kit = await openKit('days');
    const day = box(kit, 'Payment day');
    // The "Clear" button of the browser's date picker empties the field in the same way.
    await day.fill('');
    expect(await day.inputValue()).toBe('2026-11-10');
    await day.focus();
    for (const key of ['Backspace', 'ArrowRight', 'Backspace', 'ArrowRight']) await kit.keyboard.press(key);
    expect(await day.inputValue()).toBe('');
    await kit.keyboard.press('Backspace');
    expect(await day.inputValue()).toBe('2026-11-10');
    expect(await reported(kit, 'Payment day')).toBe('Reported: nothing');
  });

  test('of a day that is missing in its month restores the day from before the typing', async () => {
    const kit = await openKit('days');
    await box(kit, 'Payment day').focus();
    await kit.keyboard.type('31/9/2026');
    await kit.specimen('Quiet day').click();
    expect(await box(kit, 'Payment day').inputValue()).toBe('2026-11-10');
    expect(await reported(kit, 'Payment day')).toMatch(/"2026-11-10"$/);
  });

  test('is restored when the field is left half typed', async () => {
    const kit = await openKit('days');
    await box(kit, 'No day yet').focus();
    await kit.keyboard.type('2012');
    await kit.specimen('Quiet day').click();
    await box(kit, 'No day yet').focus();
    await kit.keyboard.type('2025');
    expect(await reported(kit, 'No day yet')).toBe('Reported: nothing');
    await box(kit, 'Payment day').focus();
    await kit.keyboard.press('Backspace');
    await press(kit, 'Payment day', 'Previous day');
    expect(await box(kit, 'Payment day').inputValue()).toBe('2026-11-09');
  });
});

test.each([
  { typed: '20122026', shows: '2026-12-20', reports: '2026-12-20' },
  { typed: '201226', shows: '2026-12-20', reports: '2026-12-20' },
  { typed: '3111', shows: '', reports: '?' },
  { typed: '2012202', shows: '0202-12-20', reports: '?' },
])('a form gets the date $typed as typed, and the field keeps showing it', async ({ typed, shows, reports }) => {
  const kit = await openKit('days', { clockAt: '2026-11-12T08:00:00Z' });
  const day = box(kit, 'Day in a form');
  await day.focus();
  await kit.keyboard.type(typed);
  await kit.specimen('Quiet day').click();
  expect((await reported(kit, 'Day in a form')).split(' ').at(-1)).toBe(`"${reports}"`);
  expect(await day.inputValue()).toBe(shows);
  expect(await day.evaluate((input: HTMLInputElement) => input.validity.badInput)).toBe(shows === '');
  await press(kit, 'Day in a form', 'Previous day');
  expect(await day.inputValue()).toBe('2026-11-10');
});

test.each([
  { name: 'Month', arrow: 'Next month', gives: '2026-02-28' },
  { name: 'Month', arrow: 'Previous month', gives: '2025-12-31' },
  { name: 'Day without bounds', arrow: 'Next day', gives: '2026-02-01' },
  { name: 'Beyond its bound', arrow: 'Previous day', gives: '2026-11-10' },
  { name: 'No day yet, up to a day', arrow: 'Next day', gives: '2026-11-10' },
])('the button "$arrow" of "$name" sets $gives', async ({ name, arrow, gives }) => {
  const kit = await openKit('days');
  await press(kit, name, arrow);
  expect(await reported(kit, name)).toBe(`Reported: "${gives}"`);
  expect(await box(kit, name).inputValue()).toBe(gives);
});

test('either arrow of an empty date field sets the lab’s day, even if the computer’s clock shows another day', async () => {
  const kit = await openKit('days', { clockAt: '2025-01-01T08:00:00Z' });
  await press(kit, 'No day yet', 'Previous day');
  expect(await reported(kit, 'No day yet')).toBe('Reported: "2026-11-12"');
});

test('the arrows of a date field are disabled at its first and last day, and while the field is disabled', async () => {
  const kit = await openKit('days');
  const arrows = async (name: string) =>
    Promise.all(['Previous day', 'Next day'].map(arrow => kit.specimen(name).getByRole('button', { name: arrow }).isEnabled()));
  expect(await arrows('Payment day')).toEqual([true, false]);
  expect(await arrows('Beyond its bound')).toEqual([true, false]);
  expect(await arrows('No day yet, up to a day')).toEqual([true, true]);
  expect(await arrows('Resting day')).toEqual([false, false]);
  // An arrow that is disabled at the last day passes the focus to the other arrow.
  await press(kit, 'Payment day', 'Previous day');
  await press(kit, 'Payment day', 'Next day');
  expect(await kit.evaluate(() => document.activeElement?.ariaLabel)).toBe('Previous day');
});

test('the compact date field shows a focus ring on each part of its hidden input', async () => {
  const kit = await openKit('days');
  const quiet = kit.specimen('Quiet day');
  await quiet.getByRole('button', { name: 'Previous day' }).focus();
  const rings: string[] = [];
  for (const _ of ['month', 'day', 'year', 'picker', 'beyond']) {
    await kit.keyboard.press('Tab');
    rings.push(await quiet.getByLabel('Paid on').evaluate(box => getComputedStyle(box.parentElement as Element).outlineStyle));
  }
  expect(rings).toEqual(['solid', 'solid', 'solid', 'solid', 'none']);
});

test('the compact date field shows the day in words and opens the date picker', async () => {
  const kit = await openKit('days');
  expect(await kit.specimen('Quiet day').innerText()).toContain('Thu 12 Nov');
  expect(await kit.specimen('Quiet day without a day').innerText()).toContain('Pick a day');
  expect(await kit.specimen('Resting day').getByLabel('Paid on, All days').isDisabled()).toBe(true);
  await kit.evaluate(() => {
    HTMLInputElement.prototype.showPicker = function () {
      document.title = `picker of ${this.value}`;
    };
  });
  await kit.specimen('Quiet day').getByText('Thu 12 Nov').click({ force: true });
  expect(await kit.title()).toBe('picker of 2026-11-12');
});
