import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { Browser } from './browser.ts';

const BINDING = 'tellMenu';
/** A hand still moves a little while the menu comes up. */
const COMES_UP_MS = 500;

/** While the menu stands, the page hears nothing of what the person does. */
const SCRIPT = `{
  let openedAt = null;
  const tell = at => {
    openedAt = at;
    ${BINDING}(at === null ? 'closed' : 'open');
  };
  const isOver = ({ type, timeStamp }) => type !== 'pointermove' || timeStamp - openedAt > ${COMES_UP_MS};
  const hear = event => openedAt !== null && isOver(event) && tell(null);
  for (const type of ['pointermove', 'pointerdown', 'keydown']) addEventListener(type, hear, true);
  // That of the window alone.
  addEventListener('blur', hear);
  addEventListener('contextmenu', event => setTimeout(() => event.defaultPrevented || tell(event.timeStamp)), true);
}`;

/**
 * Closes the browser's own menu once another page comes up under it. The menu outlives its page, and with it the selected name
 * that it offers to search for: it would stand over the lock screen.
 */
export async function closeOutlivedMenus(browser: Browser): Promise<void> {
  const { page } = browser;
  let isOpen = false;
  page.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === BINDING) isOpen = payload === 'open';
  });
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId || !isOpen) return;
    isOpen = false;
    closeMenu(browser).catch(() => {}); // the window has gone
  });
  // In a world of its own, where no script of the page can reach it.
  await Promise.all([
    page.send('Runtime.addBinding', { name: BINDING, executionContextName: BINDING }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: SCRIPT, worldName: BINDING }),
  ]);
}

const LOOKS = 40;
const NEXT_LOOK_MS = 50;

/** No command closes a menu, but a window that is put away takes its own along. */
async function closeMenu({ session, pageId }: Browser): Promise<void> {
  const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId: pageId });
  const stateNow = async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  /** Settles once the system has done it: until then the window can't be given another state. */
  async function turn(windowState: Protocol.Browser.WindowState): Promise<void> {
    const before = await stateNow();
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
    for (let look = 0; look < LOOKS && (await stateNow()) === before; look++) await wait(NEXT_LOOK_MS);
  }
  // One that fills the screen can't be put away.
  const fillsScreen = bounds.windowState === 'fullscreen';
  if (fillsScreen) await turn('normal');
  await turn('minimized');
  await turn('normal');
  if (fillsScreen) await turn('fullscreen');
}
