import type { Session } from './connection.ts';
import { PAGE_URL } from './page-files.ts';

const MINUTE_MS = 60_000;

/** Opens the window's page again after it has crashed. One that crashes over and over comes back once a minute. */
export function reopenCrashedPage(page: Session): void {
  let reopenedAt = Number.NEGATIVE_INFINITY;
  let timer: NodeJS.Timeout | undefined;
  const reopen = () => {
    clearTimeout(timer);
    timer = undefined;
    reopenedAt = performance.now();
    page.post('Page.navigate', { url: PAGE_URL });
  };
  page.on('Inspector.targetCrashed', () => {
    timer = setTimeout(reopen, Math.max(0, reopenedAt + MINUTE_MS - performance.now()));
  });
  // Meanwhile the browser offers to reload, or help from a site that the window can't reach: both lead back at once.
  page.on('Inspector.targetReloadedAfterCrash', () => {
    if (timer) reopen();
  });
  page.post('Inspector.enable');
}
