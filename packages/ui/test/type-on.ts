import type { Page } from 'playwright-core';
import { letPass } from '../../ui-kit/test/let-pass.ts';

/**
 * Types quickly, like a user who doesn't look at the screen. `keys` contains texts and names of keys, such as "0.6 Enter
 * Shift+Enter".
 */
export async function typeOn(page: Page, keys: string) {
  for (const word of keys.split(' ')) {
    for (const key of /[A-Z]/.test(word) ? [word] : word) {
      await page.keyboard.press(key);
      await letPass(page, 50);
    }
  }
}
