import type { Page } from 'playwright-core';

/** Opens a list of choices, and selects one that takes effect at once. */
export async function pickChoice(page: Page, label: string, choice: string) {
  await page.getByRole('button', { name: `${label}: ` }).click();
  await page.getByRole('menuitemradio', { name: choice, exact: true }).click();
}
