import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { ask, openAtWork } from './at-work.ts';
import { filesHolding } from './files-holding.ts';

const TYPED = 'Zubaida Qureshi';

// Every screen of the program, one after another.
it('no screen leaves a readable word on the disk of what is typed into it or shown', { timeout: 300_000 }, async () => {
  const { page, userData, close } = await openAtWork('anjali', { withPastDays: true });
  const [patient] = await ask(page, 'listPatients', { limit: 1 });

  /** Types into every field that the person could, and leaves it there. */
  async function typeEverywhere(): Promise<void> {
    // What is typed into a search takes other fields away.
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
  /** A search that finds nothing takes the open record away, and its tabs with it. */
  async function bringBack(choice: Locator): Promise<void> {
    if (await choice.isVisible()) return;
    for (const search of await page.getByRole('main').getByRole('searchbox').all()) await search.fill('');
    await choice.waitFor();
  }
  /** Goes through all choices of the menu, and on from each screen with what is typed there. */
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
  await wait(3000); // the browser notes such things a little later
  await close();
  for (const text of [TYPED, patient?.name ?? '']) expect(filesHolding(userData, text)).toEqual([]);
});
