import type { Browser } from './browser.ts';
import type { Session } from './connection.ts';
import { buildPageFileResponse, buildPdfResponse, ORIGIN, PAGE_URL, PRINTED_PDF_URL } from './page-files.ts';
import { isPrintDialog } from './print-dialog.ts';

/**
 * Blocks the network and all pages except the application's own page and, in a frame, the PDF that is being printed. The page
 * receives no files before `prepared` has resolved.
 */
export function lockDownWebContents({ page, pageId, printing }: Browser, pageFolder: string, prepared: Promise<unknown>): void {
  page.on('Fetch.requestPaused', async ({ requestId, request, resourceType, frameId }) => {
    // The browser accepts some addresses that Node can't parse, such as a host name with a space. `url` is then null, and the
    // request is blocked.
    const url = URL.parse(request.url);
    const isDocument = resourceType === 'Document';
    if (isDocument && url?.href === PRINTED_PDF_URL && frameId !== pageId && printing.pdf) {
      return page.post('Fetch.fulfillRequest', { requestId, ...buildPdfResponse(printing.pdf) });
    }
    const isOwn = url?.origin === ORIGIN && (!isDocument || (url.pathname === '/' && frameId === pageId));
    // If a page is blocked with "Aborted", the window keeps showing the current page. Any other reason would replace it with an
    // error page.
    if (!isOwn) return page.post('Fetch.failRequest', { requestId, errorReason: isDocument ? 'Aborted' : 'BlockedByClient' });
    try {
      const [answer] = await Promise.all([buildPageFileResponse(pageFolder, url), prepared]);
      page.post('Fetch.fulfillRequest', { requestId, ...answer });
    } catch {
      page.post('Fetch.failRequest', { requestId, errorReason: 'Failed' });
    }
  });

  // Pages other than the application's are blocked when the browser requests them. But blank pages and pages created in memory
  // are loaded without a request. If one appears, the window returns to the application's page. Only the blank page at the start
  // is allowed.
  const hasAppPageStarted = watchForAppPage(page);
  page.on('Page.frameNavigated', ({ frame }) => {
    const isOtherPage = !frame.parentId && frame.url.split(/[?#]/)[0] !== PAGE_URL;
    if (isOtherPage && hasAppPageStarted()) page.post('Page.navigate', { url: PAGE_URL });
  });
}

/**
 * Returns a function that tells whether the window has left its empty first page. The first request for a script shows this, because
 * the empty page has no scripts. `Page.frameNavigated` doesn't show it reliably: a busy browser sometimes doesn't report the first
 * navigation.
 */
export function watchForAppPage(page: Session): () => boolean {
  let hasStarted = false;
  page.on('Fetch.requestPaused', ({ resourceType }) => {
    if (resourceType === 'Script') hasStarted = true;
  });
  return () => hasStarted;
}

/**
 * Closes every page that opens after the first one, which is the application's window. The browser's developer tools stay open if
 * `devTools` is true. `Printing` closes print dialogs that aren't wanted.
 */
export function keepOnlyFirstWindowOpen(browser: Session, devTools: boolean): void {
  let window: string | undefined;
  browser.on('Target.attachedToTarget', ({ targetInfo }) => {
    const { targetId, type, url } = targetInfo;
    if (type === 'page') window ??= targetId;
    // Closing a frame would close the whole window. `lockDownWebContents` decides what frames may load.
    const isInWindow = targetId === window || type === 'iframe';
    const isAllowed = isInWindow || isPrintDialog(targetInfo) || (devTools && url.startsWith('devtools:'));
    if (!isAllowed) browser.post('Target.closeTarget', { targetId });
  });
}
