import type { Browser } from './browser.ts';

const BINDING = 'tellWindowKey';

/**
 * Waits until the page's own listeners have run. Only then is it known whether the page has used the key. Keys are recognised by
 * their position on the keyboard, so that they work with every keyboard layout.
 */
const SCRIPT = `addEventListener('keydown', event => {
  const isClosing = ['KeyW', 'F4'].includes(event.code) && (event.ctrlKey || event.metaKey) && !event.altKey;
  if (event.repeat || (event.key !== 'F11' && !isClosing)) return;
  setTimeout(() => event.defaultPrevented || ${BINDING}(isClosing ? 'close' : 'fullscreen'));
})`;

/**
 * Makes F11 switch to full screen, and Ctrl+W or Ctrl+F4 close the window unless the page handles them. The browser's flag
 * `--force-app-mode` switches off its own keys for this.
 */
export async function connectWindowKeys({ page, session, pageId: targetId }: Browser): Promise<void> {
  async function switchFullScreen(): Promise<void> {
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget', { targetId });
    const windowState = bounds.windowState === 'fullscreen' ? 'normal' : 'fullscreen';
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }
  page.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name !== BINDING) return;
    if (payload === 'close') session.post('Target.closeTarget', { targetId });
    else switchFullScreen().catch(() => {}); // fails if the window has closed
  });
  // The script runs in an isolated world, where the page's scripts can't access it.
  await Promise.all([
    page.send('Runtime.addBinding', { name: BINDING, executionContextName: BINDING }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: SCRIPT, worldName: BINDING }),
  ]);
}
