/*
 * Checks the navigation parts in a browser, on the specimens of `openKit('places')`: the rail, the
 * side navigation, the tabs and the tabbed card. Names are compared exactly, because the count of
 * waiting items is part of a button's accessible name and not only of its badge. The tests of the
 * tabbed card also cover its work with the pages inside it, whose header and back button move into
 * the row of tabs.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('the buttons of the navigation are named with the number of waiting items', async () => {
  const kit = await openKit('places');
  const areas = kit.getByRole('navigation', { name: 'Work areas' });
  const names = await areas
    .getByRole('button')
    .evaluateAll(buttons => buttons.map(button => button.ariaLabel ?? button.textContent));
  // Only a button with a count has an `aria-label`; the others fall back to their text.
  expect(names).toEqual(['Front desk', 'Lab, 120', 'Office']);
  // The text differs from the name "Lab, 120": the badge shortens 120 to "99+", and comes before
  // the label in the document.
  expect(await areas.locator('[aria-current=page]').textContent()).toBe('99+Lab');
  // `Rail` leaves out its `nav` if it has no items, so an empty rail adds nothing to this count.
  expect(await kit.specimen('Rails').getByRole('navigation').count()).toBe(1);
  // The count must not wrap, although the icon below it is narrower.
  expect((await areas.getByText('99+').boundingBox())?.width).toBeGreaterThan(24);
});

test('a button at the end of the rail is highlighted while its page is open', async () => {
  const kit = await openKit('places');
  const ground = (name: string) =>
    kit
      .specimen('Rails')
      .getByRole('button', { name })
      .evaluate(button => getComputedStyle(button).backgroundColor);
  // `RailButton` takes its look from `aria-current`, so it must match the open item of the rail,
  // "Lab, 120".
  expect(await ground('Flags')).toBe(await ground('Lab, 120'));
  expect(await ground('Flags')).not.toBe(await ground('Lock'));
});

test('the side navigation lists places without a section first, then the sections in the given order', async () => {
  const kit = await openKit('places');
  const list = kit.getByRole('navigation', { name: 'Reports' });
  // The locator returns headings and buttons together in document order, so one list checks both
  // the grouping and the order.
  expect(await list.locator('button, h3').allTextContents()).toEqual([
    'All reports',
    'Daily',
    'Day book',
    'Drawer',
    'Monthly',
    'Dues',
  ]);
});

test('the arrow keys choose the next tab, and tabs are named with their counts', async () => {
  const kit = await openKit('places');
  const tabs = kit.getByRole('tablist', { name: 'Underlined tabs' });
  await tabs.getByRole('tab', { name: 'Invoices' }).focus();
  await kit.keyboard.press('ArrowRight');
  const chosen = () => tabs.getByRole('tab', { selected: true }).evaluate(tab => [tab.ariaLabel, tab === document.activeElement]);
  // The second value shows that the focus moved along with the selection. It must, since tabs that
  // aren't chosen have `tabIndex` -1.
  expect(await chosen()).toEqual(['Tests, 3', true]);
  await kit.keyboard.press('ArrowRight');
  // The tab chosen now has no count, so `Tabs` sets no `aria-label` and the browser reports null.
  expect(await chosen()).toEqual([null, true]);
});

test('a tabbed card shows the header of its page beside the tabs, but not the header of a pane', async () => {
  const kit = await openKit('places');
  const card = kit.specimen('Tabbed card');
  const panel = card.getByRole('tabpanel', { name: 'Invoices' });
  expect([await card.getByRole('searchbox').count(), await panel.getByRole('searchbox').count()]).toEqual([1, 0]);
  await panel.getByRole('button', { name: 'Open one' }).click();
  const back = card.getByRole('button', { name: 'Back to the list' });
  const tab = card.getByRole('tab', { name: 'Invoices' });
  // The place for the back button precedes the tabs in the row, so the button must lie further
  // left.
  expect(((await back.boundingBox())?.x ?? 0) < ((await tab.boundingBox())?.x ?? 0)).toBe(true);
  await back.click();
  expect(await back.count()).toBe(0);
  await card.getByRole('tab', { name: 'Tests, 3' }).click();
  expect(await card.getByRole('tabpanel').getByRole('button', { name: 'Prices' }).isVisible()).toBe(true);
  // The id starts with a generated part from `useId`, so only its end can be compared.
  expect(await card.getByRole('tabpanel').getAttribute('aria-labelledby')).toMatch(/tab-tests$/);
});

test('a mailbox fills its card to the edges, and only the visible one has its button beside the tabs', async () => {
  const kit = await openKit('places');
  // The selected row was scrolled into view in its own list, without scrolling the page.
  expect(await kit.getByRole('main').evaluate(main => main.scrollTop)).toBe(0);
  const card = kit.specimen('Mailbox in a tabbed card');
  const adds = card.getByRole('button', { name: /^New in/ });
  await expect.poll(() => adds.allInnerTexts()).toEqual(['New in Invoices']);
  const edges = [card.getByRole('tabpanel'), card.getByRole('tabpanel').locator('[data-mailbox]:visible')].map(async part => {
    const box = await part.boundingBox();
    // Turns position and size into left, top, right and bottom edges: x 10 and width 300 give 10
    // and 310. With the insets below, the mailbox must then span 11 to 309.
    return box && [box.x, box.y, box.x + box.width, box.y + box.height].map(Math.round);
  });
  const [panel, mailbox] = await Promise.all(edges);
  // The card's border takes one pixel on each side.
  expect(mailbox).toEqual([1, 1, -1, -1].map((inset, side) => (panel?.[side] ?? 0) + inset));
  await card.getByRole('tab', { name: 'Tests, 3' }).click();
  await expect.poll(() => adds.allInnerTexts()).toEqual(['New in Tests']);
});
