import type { Locator, Page } from 'playwright-core';
import { drawn, openPage, type PageOptions } from './pages.ts';

const KIT = 'ui-kit/page/';

export type Kit = Page & {
  /** The part of the page that shows one component in its different states. */
  specimen: (name: string) => Locator;
};

/** Opens the demo page of the UI components. `chapter` is the id of the part to show, such as 'buttons'. */
export async function openKit(chapter: string, options?: PageOptions): Promise<Kit> {
  const page = await openPage(`${KIT}#${chapter}`, options);
  // Waits until the page is drawn, because keys pressed earlier would be lost.
  await page.getByRole('main').waitFor();
  await drawn(page);
  return Object.assign(page, { specimen: (name: string) => page.getByRole('region', { name, exact: true }) });
}

/**
 * Opens a chapter of the demo page, which shows all UI components. If the chapter is already open, it is closed first, so that
 * all its components start anew.
 */
export async function showChapter(page: Page, chapter: string): Promise<void> {
  await page.evaluate(async id => {
    const drawn = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
    for (const hash of ['none', id]) {
      window.location.hash = hash;
      await drawn();
    }
  }, chapter);
  await page.getByRole('main').waitFor();
}

/** Types a word letter by letter through an input method (IME), and confirms it. */
export async function composeWord(page: Page, word: string): Promise<void> {
  for (let end = 1; end <= word.length; end++) await compose(page, word.slice(0, end));
  const session = await page.context().newCDPSession(page);
  await session.send('Input.insertText', { text: word });
  await session.detach();
}

/** Types text into the focused box through an input method (IME), but doesn't confirm the text. */
export async function compose(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await session.detach();
}
