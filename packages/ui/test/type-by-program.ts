import type { Page } from 'playwright-core';
import { composeWord } from '../../ui-kit/test/kit.ts';

/**
 * How another program, such as an on-screen keyboard, types text for the user. With `no place`, its key events contain the letter
 * (`key`), but not the key's position (`code`). With `no letter`, they contain neither. With `composing`, it sends words as an
 * input method editor does.
 */
export type Told = 'no place' | 'no letter' | 'composing';

/** Types keys without any pause, as another program does when it types text for the user. */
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
