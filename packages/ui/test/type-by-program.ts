import type { Page } from 'playwright-core';
import { composeWord } from '../../ui-kit/test/kit.ts';

/** What programs that type for people tell of a key: not where it lies, not even its letter, or a word that is being composed. */
export type Told = 'no place' | 'no letter' | 'composing';

/** Types keys as such a program does, one right after the other. */
export async function typeByProgram(page: Page, keys: string, told: Told) {
  const session = await page.context().newCDPSession(page);
  const press = async (key: string, text?: string) => {
    await session.send('Input.dispatchKeyEvent', { type: 'keyDown', key, ...(text && { text }) });
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', key });
  };
  for (const word of keys.split(' ')) {
    if (word === 'Enter') await press(word, '\r');
    else if (told === 'composing') {
      await press('Process');
      await composeWord(page, word);
    } else for (const letter of word) await press(told === 'no place' ? letter : 'Unidentified', letter);
  }
  await session.detach();
}
