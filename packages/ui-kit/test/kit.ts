import type { Locator, Page } from 'playwright-core';
import { drawn, openPage, type PageOptions } from './pages.ts';

const KIT = 'ui-kit/page/';

export type Kit = Page & {
  /** The part of the page that shows one component in its different states. */
  specimen: (name: string) => Locator;
};

/** Opens a chapter of the page that shows the controls. */
export async function openKit(chapter: string, options?: PageOptions): Promise<Kit> {
  const page = await openPage(`${KIT}#${chapter}`, options);
  // Keys pressed before the chapter is drawn would be lost.
  await page.getByRole('main').waitFor();
  await drawn(page);
  return Object.assign(page, { specimen: (name: string) => page.getByRole('region', { name, exact: true }) });
}

/** Draws a chapter again from the beginning, even if it is already open. */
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

/** Types a word letter by letter through an input method, and confirms it. */
export async function composeWord(page: Page, word: string): Promise<void> {
  for (let end = 1; end <= word.length; end++) await compose(page, word.slice(0, end));
  const session = await page.context().newCDPSession(page);
  await session.send('Input.insertText', { text: word });
  await session.detach();
}

/**
 * Types an unfinished word through an input method. It stays unconfirmed in the focused box, as while the input method offers its
 * choices.
 */
export async function compose(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await session.detach();
}
