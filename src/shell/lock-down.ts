import type { Browser } from './browser.ts';
import type { Session } from './connection.ts';
import { answerFromFolder, ORIGIN, PAGE_URL } from './page-files.ts';

/**
 * Keeps the window to its own page: it reaches no network, goes to no other page and opens no other window. Permission
 * requests are denied by a flag of the browser, embedded pages by the page's own policy and by the rules below.
 */
export function lockDownWebContents(browser: Browser, page: Session, pageFolder: string, devTools: boolean): void {
  closeOtherWindows(browser, devTools);

  page.on('Fetch.requestPaused', ({ requestId, request, resourceType, frameId }) => {
    const url = new URL(request.url);
    const isDocument = resourceType === 'Document';
    const isOwn = url.origin === ORIGIN && (!isDocument || (url.pathname === '/' && frameId === browser.firstPage));
    // "Aborted" leaves the page that is shown where it is; any other reason would put an error page in its place.
    if (!isOwn) return page.post('Fetch.failRequest', { requestId, errorReason: isDocument ? 'Aborted' : 'BlockedByClient' });
    answerFromFolder(pageFolder, url).then(
      answer => page.post('Fetch.fulfillRequest', { requestId, ...answer }),
      () => page.post('Fetch.failRequest', { requestId, errorReason: 'Failed' }),
    );
  });

  // A blank page or one made in memory needs no request, so it can't be stopped on the way. The window begins with one.
  let isShown = false;
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.parentId) return;
    if (frame.url.split(/[?#]/)[0] === PAGE_URL) isShown = true;
    else if (isShown) page.post('Page.navigate', { url: PAGE_URL });
  });
}

function closeOtherWindows({ session, firstPage }: Browser, devTools: boolean): void {
  session.on('Target.targetCreated', ({ targetInfo: { type, targetId, url } }) => {
    const isAllowed = type !== 'page' || targetId === firstPage || (devTools && url.startsWith('devtools:'));
    if (!isAllowed) session.post('Target.closeTarget', { targetId });
  });
}
