import type { Page } from 'playwright-core';

/** Types keys as users do who don't look at the screen, one every 50 ms. "0.6 Enter Shift+Enter" is a value and two keys. */
export async function typeOn(page: Page, keys: string) {
  for (const word of keys.split(' ')) {
    for (const key of /[A-Z]/.test(word) ? [word] : word) {
      await page.keyboard.press(key);
      await page.waitForTimeout(50);
    }
  }
}
