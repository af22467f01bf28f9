import type { Browser } from './browser.ts';
import type { Session } from './connection.ts';
import { answerFromFolder, ORIGIN, PAGE_URL } from './page-files.ts';

/**
 * Keeps the window to its own page: it reaches no network and goes to no other page. Permission requests are denied by a flag
 * of the browser, embedded pages by the page's own policy and by the rules below. No file of the page is given out before the
 * window is `prepared`.
 */
export function lockDownWebContents({ page, pageId }: Browser, pageFolder: string, prepared: Promise<unknown>): void {
  page.on('Fetch.requestPaused', async ({ requestId, request, resourceType, frameId }) => {
    // The browser takes addresses that are none for us, such as a host name with a space in it.
    const url = URL.parse(request.url);
    const isDocument = resourceType === 'Document';
    const isOwn = url?.origin === ORIGIN && (!isDocument || (url.pathname === '/' && frameId === pageId));
    // "Aborted" leaves the page that is shown where it is; any other reason would put an error page in its place.
    if (!isOwn) return page.post('Fetch.failRequest', { requestId, errorReason: isDocument ? 'Aborted' : 'BlockedByClient' });
    try {
      const [answer] = await Promise.all([answerFromFolder(pageFolder, url), prepared]);
      page.post('Fetch.fulfillRequest', { requestId, ...answer });
    } catch {
      page.post('Fetch.failRequest', { requestId, errorReason: 'Failed' });
    }
  });

  // A blank page or one made in memory needs no request, so it can't be stopped on the way. The window begins with one.
  let isShown = false;
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId) return;
    if (frame.url.split(/[?#]/)[0] === PAGE_URL) isShown = true;
    else if (isShown) page.post('Page.navigate', { url: PAGE_URL });
  });
}

/** The first page that the browser tells of is the application's window; it never gets a second one. */
export function closeOtherWindows(browser: Session, devTools: boolean): void {
  let window: string | undefined;
  browser.on('Target.attachedToTarget', ({ targetInfo: { targetId, type, url } }) => {
    if (type === 'page') window ??= targetId;
    const isAllowed = targetId === window || (devTools && url.startsWith('devtools:'));
    if (!isAllowed) browser.post('Target.closeTarget', { targetId });
  });
}
