import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { ask, openAtWork } from './at-work.ts';
import { filesHolding } from './files-holding.ts';

const TYPED = 'Zubaida Qureshi';

// This test opens every screen of the program, one after another.
it('no screen leaves readable texts on the disk, neither typed nor shown', { timeout: 300_000 }, async () => {
  const { page, userData, close } = await openAtWork('anjali', { withPastDays: true });
  const [patient] = await ask(page, 'listPatients', { limit: 1 });

  /** Types a text into every field that a user could edit, and leaves it there. */
  async function typeEverywhere(): Promise<void> {
    // Search boxes come last, since a search hides other fields.
    for (const kind of ['input:is([type=text], [type=tel], :not([type])), textarea', 'input[type=search]']) {
      for (const field of await page.locator(kind).filter({ visible: true }).all()) {
        if ((await field.isVisible()) && (await field.isEditable())) await field.fill(TYPED);
      }
    }
    expect(await page.evaluate('[document.title, location.href, history.length]')).toEqual([
      'Orvane',
      'https://orvane.invalid/',
      1,
    ]);
    expect(await page.evaluate('JSON.stringify([{ ...localStorage }, { ...sessionStorage }])')).not.toContain(TYPED);
  }
  /** Clears the searches if a tab is hidden. A search without results also hides the open record with its tabs. */
  async function bringBack(choice: Locator): Promise<void> {
    if (await choice.isVisible()) return;
    for (const search of await page.getByRole('main').getByRole('searchbox').all()) await search.fill('');
    await choice.waitFor();
  }
  /** Opens every entry of the menus and tabs, and types into the fields of each screen. It moves on without saving. */
  async function openEach([choices, ...deeper]: Locator[]): Promise<void> {
    if (!choices) return typeEverywhere();
    const count = await choices.count();
    if (count === 0) return openEach(deeper);
    for (let number = 0; number < count; number++) {
      await bringBack(choices.nth(number));
      await choices.nth(number).click();
      const leave = page.getByRole('button', { name: /^(Leave and lose it|Discard changes)$/ }).and(page.locator('dialog *'));
      if (await leave.isVisible()) await leave.click();
      await openEach(deeper);
    }
  }

  await page.getByRole('main').waitFor();
  const menu = ['Areas', 'Sections', 'Screens'].map(name => page.getByRole('navigation', { name }).getByRole('button'));
  await openEach([...menu, page.getByRole('main').getByRole('tab')]);
  await wait(3000); // the browser writes such data to the disk with a delay
  await close();
  for (const text of [TYPED, patient?.name ?? '']) expect(filesHolding(userData, text)).toEqual([]);
});
