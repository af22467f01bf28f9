import type { Page } from 'playwright-core';
import { composeWord } from '../../ui-kit/test/kit.ts';

/**
 * What programs that type for users leave out of their key events: the position of the key, or also its letter. Others send a
 * word that is still being composed.
 */
export type Told = 'no place' | 'no letter' | 'composing';

/** Types keys as such a program does, without any pause between them. */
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
