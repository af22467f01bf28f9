// Designs a letterhead with mouse and keyboard in the real window, and checks that the next report is printed on it.
import { readFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { drawnText } from '../../src/main/pdf/drawn-text.fixture.ts';
import { type AtWork, ask, openAtWork } from './at-work.ts';
import { standInForOutside } from './outside.ts';

/**
 * This is made before the window opens, because the application gets its environment at the start.
 * Its record of opened files later leads to the printed report.
 */
const outside = standInForOutside();
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('anjali', { env: outside.env });
});

/**
 * Names are matched exactly, since a loose match for "Letterheads" would also find "All
 * letterheads".
 */
const button = (name: string) => work.page.getByRole('button', { name, exact: true });

it('prints the next report on the new letterhead, with each word at the same place as on the screen', async () => {
  const { page } = work;
  await button('Setup').click();
  await button('This lab').click();
  await button('Letterheads').click();
  await page.getByText('No letterheads here yet.').waitFor();
  await button('New letterhead').click();
  await page.keyboard.type('By the lake');
  await page.keyboard.press('Enter');

  await button('Heading').click();
  await page.getByRole('textbox', { name: 'Text' }).fill('Since 1987');
  const heading = await page.locator('[data-handle="el-1"]').boundingBox();
  if (!heading) throw new Error('The heading is not on the page');
  // Takes hold of the heading 20 pixels in and 5 down, and lets go at 63 and 25, so it is dragged
  // 43 pixels to the right and 20 down. The steps give the page several moves, as a real hand
  // would.
  await page.mouse.move(heading.x + 20, heading.y + 5);
  await page.mouse.down();
  await page.mouse.move(heading.x + 63, heading.y + 25, { steps: 6 });
  await page.mouse.up();
  // The arrow key moves the heading once more, so its final place comes from both mouse and
  // keyboard.
  await page.keyboard.press('ArrowUp');
  await button('Name in Malayalam').click();
  await page.getByRole('textbox', { name: 'Text' }).fill('കായൽ ലാബ്');

  // These are coordinates of the drawing itself, not pixels of the screen, so they can be compared
  // with points in the PDF. A tenth of a millimetre is 72 / 25.4 × 0.1, or about 0.28 points.
  const onScreen = await page
    .locator('figure text', { hasText: 'Since 1987' })
    .evaluate(line => [Number(line.getAttribute('x')), Number(line.getAttribute('y'))]);
  await button('‹ Page').click();
  await page.getByRole('checkbox', { name: 'Reports' }).check();
  await button('Use this').click();
  await page.getByText('New reports and A4 invoices, and reprints, use v1 from now on.').waitFor();

  await ask(page, 'syncNow');
  await ask(page, 'printSampleReport');
  const [file = ''] = outside.opened();
  const printed = drawnText(readFileSync(file))[0] ?? [];
  const run = printed.find(({ text }) => text.startsWith('Since'));
  // A tenth of a millimetre, in points.
  expect(Math.abs((run?.x ?? 0) - (onScreen[0] ?? 0))).toBeLessThan(0.28);
  // If the words were not printed at all, the place counts as 0, which is far from the dragged
  // heading and fails the check.
  expect(Math.abs((run?.y ?? 0) - (onScreen[1] ?? 0))).toBeLessThan(0.28);
  // The Malayalam name needs a font that has its letters, so this font must appear among the
  // printed texts.
  expect(printed.some(({ font }) => font.startsWith('Manjari'))).toBe(true);

  await button('All letterheads').click();
  await page.getByRole('region', { name: 'Letterhead card' }).getByText('Reports, A4 invoices').waitFor();
});

it('keeps a name of a letterhead that is being typed while the list is refreshed', async () => {
  const { page } = work;
  const name = page.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name');
  // The field is neither left nor confirmed before F5. The list then shows the new name, and the
  // refresh must not put the old one back into the field.
  await name.fill('By the sea');
  await page.keyboard.press('F5');
  await page.getByRole('list', { name: 'Letterheads' }).getByText('By the sea').waitFor();
  expect(await name.inputValue()).toBe('By the sea');
});

it('saves a name that is still being typed when the window closes', async () => {
  const { page, server } = work;
  await page.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name').fill('By the river');
  // An empty handler, so that Playwright leaves the browser's question to the application.
  page.on('dialog', () => {});
  // With this option the call doesn't wait for the page to close, so the test waits for the
  // application's own end instead. This test has to stay last, as no window is left after it.
  await page.close({ runBeforeUnload: true });
  expect(await work.ended).toBe(0);
  // The application has ended by now, so the name must have reached the server before that.
  expect(server.lab.setup.letterheads).toMatchObject([{ name: 'By the river' }]);
});
