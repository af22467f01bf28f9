import type { Page } from 'playwright-core';

/** Takes a choice that acts at once, from its open list. */
export async function pickChoice(page: Page, label: string, choice: string) {
  await page.getByRole('button', { name: `${label}: ` }).click();
  await page.getByRole('menuitemradio', { name: choice, exact: true }).click();
}
