import type { Page } from 'playwright-core';

/** Selects an option in a `ChoiceMenu`. */
export async function pickChoice(page: Page, label: string, choice: string) {
  await page.getByRole('button', { name: `${label}: ` }).click();
  await page.getByRole('menuitemradio', { name: choice, exact: true }).click();
}
