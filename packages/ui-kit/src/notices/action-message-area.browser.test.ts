/*
 * Checks in a real browser when a message scrolls its pane, and that it sticks there during later
 * scrolling.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('a new message scrolls into view and stays visible, but a message that was there from the start scrolls nothing', async () => {
  const kit = await openKit('buttons');
  const work = kit.getByRole('region', { name: 'Long work' });
  const position = () => work.evaluate(({ scrollTop }) => scrollTop);
  expect(await position()).toBe(0);
  await work.getByRole('button', { name: 'Last step' }).click();
  const scrolled = await position();
  expect(scrolled).toBeGreaterThan(100);
  const isSeen = () =>
    work.getByRole('alert').evaluate(line => {
      // Hit-tests a point just inside the top left corner, so a message that is covered or outside
      // the window counts as unseen.
      const { x, y } = line.getBoundingClientRect();
      return line.contains(document.elementFromPoint(x + 1, y + 1));
    });
  expect(await isSeen()).toBe(true);
  await work.evaluate(pane => pane.scrollBy(0, 30));
  expect(await isSeen()).toBe(true);
});
