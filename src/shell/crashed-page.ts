import type { Session } from './connection.ts';
import { PAGE_URL } from './page-files.ts';

const MINUTE_MS = 60_000;

/** Reloads the window's page after a crash. If the page crashes repeatedly, it is reloaded only once a minute. */
export function reopenPageAfterEveryCrash(page: Session): void {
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
  // If the page crashes again within a minute, it isn't reloaded immediately. Meanwhile, the browser shows buttons to reload the
  // page or to open a help page. A click on either button causes this event. The application's page is then opened, even after a
  // click on the help button.
  page.on('Inspector.targetReloadedAfterCrash', () => {
    if (timer) reopen();
  });
  page.post('Inspector.enable');
}
