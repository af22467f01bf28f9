/*
 * Checks the theme in a real browser page: how the choice, the system's setting and the stored
 * value work together, how the chosen option is outlined in forced colours, and whether text
 * stands out from its background in both themes.
 */
import { describe, expect, test } from 'vitest';
import { readFaintWords } from '../../test/faint-words.ts';
import { type Kit, openKit, showChapter } from '../../test/kit.ts';

/**
 * The theme that the page shows, then the stored choice, which is null while the page follows the
 * system.
 */
const applied = (kit: Kit) => kit.evaluate(() => [document.documentElement.dataset.theme, localStorage.getItem('orvane.theme')]);
const choose = (kit: Kit, name: string) => kit.getByRole('group', { name: 'Theme' }).getByLabel(name).check();

test('the page follows the system until a theme is chosen', async () => {
  const kit = await openKit('marks', { colorScheme: 'dark' });
  expect(await applied(kit)).toEqual(['dark', null]);
  await choose(kit, 'Light');
  expect(await applied(kit)).toEqual(['light', 'light']);
  // The system turns light before 'Dark' is chosen, so that the dark page below can only come from
  // the choice.
  await kit.emulateMedia({ colorScheme: 'light' });
  await choose(kit, 'Dark');
  expect(await applied(kit)).toEqual(['dark', 'dark']);
  await choose(kit, 'Auto');
  expect(await applied(kit)).toEqual(['light', null]);
  // Nothing is clicked here. The page must hear of the system's change by itself, so the check
  // polls until it has.
  await kit.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(() => applied(kit)).toEqual(['dark', null]);
  // 'Light' with a capital isn't a valid choice, so it is read as 'system' and the page stays
  // dark. The reload is needed because the stored value is read only when the module loads.
  await kit.evaluate(() => localStorage.setItem('orvane.theme', 'Light'));
  await kit.reload();
  await expect.poll(() => applied(kit)).toEqual(['dark', 'Light']);
});

test('in a high-contrast theme of the system, the chosen option has an outline, and a wider one while focused', async () => {
  const kit = await openKit('choices', { forcedColors: 'active' });
  const chosen = kit.getByRole('group', { name: 'Theme' }).locator('label', { has: kit.locator(':checked') });
  // The computed outline starts with its colour, which depends on the system's palette, so it is
  // cut off to leave only the style and width.
  const outline = () => chosen.evaluate(choice => getComputedStyle(choice).outline.replace(/^rgb.*\) /, ''));
  expect(await outline()).toBe('solid 2px');
  await chosen.getByRole('radio').focus();
  expect(await outline()).toBe('solid 4px');
});

const CHAPTERS = [
  ...['screen', 'buttons', 'fields', 'days', 'choices', 'menus', 'marks'],
  ...['sections', 'tables', 'table-states', 'waits', 'frames', 'places', 'mailboxes'],
];

describe.each(['light', 'dark'] as const)('in the %s theme', colorScheme => {
  // The test opens 14 pages, which takes long on a busy computer.
  test('all visible text has enough contrast with its background', { timeout: 60_000 }, async () => {
    const kit = await openKit('marks', { colorScheme });
    const faults: string[] = [];
    for (const chapter of CHAPTERS) {
      await showChapter(kit, chapter);
      // Faults are collected with the name of their chapter, so that one run reports them for all
      // chapters instead of stopping at the first.
      faults.push(...(await kit.evaluate(readFaintWords)).map(fault => `${chapter}: ${fault}`));
    }
    expect(faults).toEqual([]);
  });
});
