import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { Browser } from './browser.ts';

const BINDING = 'tellMenu';
/**
 * How long mouse movements are ignored after the menu opens, in milliseconds. The user may still be moving the mouse after the
 * click.
 */
const COMES_UP_MS = 500;

/**
 * Reports whether the browser's context menu is open. While the menu is open, the page gets no events. So the next event means
 * that the menu has closed.
 */
const SCRIPT = `{
  let openedAt = null;
  const tell = at => {
    openedAt = at;
    ${BINDING}(at === null ? 'closed' : 'open');
  };
  const isOver = ({ type, timeStamp }) => type !== 'pointermove' || timeStamp - openedAt > ${COMES_UP_MS};
  const hear = event => openedAt !== null && isOver(event) && tell(null);
  for (const type of ['pointermove', 'pointerdown', 'keydown']) addEventListener(type, hear, true);
  // This listener doesn't capture, so it gets only the blur events of the window itself, not those of text boxes.
  addEventListener('blur', hear);
  addEventListener('contextmenu', event => setTimeout(() => event.defaultPrevented || tell(event.timeStamp)), true);
}`;

/**
 * Closes the browser's context menu when another page loads. Otherwise the menu would stay open over the lock screen, with the
 * selected patient's name in it.
 */
export async function closeContextMenuOnNavigation(browser: Browser): Promise<void> {
  const { page } = browser;
  let isOpen = false;
  page.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === BINDING) isOpen = payload === 'open';
  });
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId || !isOpen) return;
    isOpen = false;
    closeMenu(browser).catch(() => {}); // fails if the window has closed
  });
  // The script runs in an isolated world, where the page's scripts can't access it.
  await Promise.all([
    page.send('Runtime.addBinding', { name: BINDING, executionContextName: BINDING }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: SCRIPT, worldName: BINDING }),
  ]);
}

const LOOKS = 40;
const NEXT_LOOK_MS = 50;

/** Closes the context menu by minimising the window, because no command closes a menu. */
async function closeMenu({ session, pageId }: Browser): Promise<void> {
  const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId: pageId });
  const stateNow = async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  /** Changes the window's state and waits until the change is complete. Before that, another change would be ignored. */
  async function turn(windowState: Protocol.Browser.WindowState): Promise<void> {
    const before = await stateNow();
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
    for (let look = 0; look < LOOKS && (await stateNow()) === before; look++) await wait(NEXT_LOOK_MS);
  }
  // A full-screen window can't be minimised.
  const fillsScreen = bounds.windowState === 'fullscreen';
  if (fillsScreen) await turn('normal');
  await turn('minimized');
  await turn('normal');
  if (fillsScreen) await turn('fullscreen');
}
