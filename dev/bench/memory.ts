// Measures whether the window uses more and more memory during a working day. The memory is first measured when all screens have
// been opened.
import type { Page } from 'playwright-core';
import { accounts } from './busy-lab/accounts.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import type { Row } from './row.ts';

const FIRST = 100;
const DAY = 2000;

/**
 * Opens the screens of the menu one after the other, and Home at the end. Each screen gets its data before the next one opens.
 */
const openScreens = (page: Page, count: number) =>
  page.evaluate(`(async () => {
    const buttons = nav => [...document.querySelectorAll('nav[aria-label="' + nav + '"] button')];
    const openEach = async (nav, ...inner) => {
      for (let at = 0; at < buttons(nav).length && opened < ${count}; at++) {
        buttons(nav)[at].click();
        await drawn();
        // The menu's levels are areas, sections and screens. Most areas have no sections, and Home has no screens either, so this
        // skips empty levels.
        const next = inner.find(one => buttons(one).length > 0);
        if (next) await openEach(next, ...inner.slice(inner.indexOf(next) + 1));
        else opened++;
      }
    };
    const drawn = async () => {
      dispatchEvent(new Event('pointermove')); // counts as activity, so that the window doesn't lock
      for (let step = 0; step < 3; step++) {
        await new Promise(requestAnimationFrame);
        await orvane.sessionState(); // its response comes after those of all earlier requests
      }
    };
    let opened = 0;
    while (opened < ${count}) await openEach('Areas', 'Sections', 'Screens');
    buttons('Areas')[0].click();
    await drawn();
  })()`);

/** The memory in megabytes that scripts and page elements use after a full garbage collection. */
async function held(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await page.waitForTimeout(2000);
  await session.send('HeapProfiler.collectGarbage');
  const usage = (await session.send('Runtime.getHeapUsage')) as { usedSize: number; embedderHeapUsedSize: number };
  await session.detach();
  return (usage.usedSize + usage.embedderHeapUsedSize) / 1e6;
}

export const rows: Row[] = [
  {
    name: `The window’s memory after ${DAY} screens opened against after the first ${FIRST}`,
    aim: 1.3,
    runs: 1,
    unit: 'MB',
    async prepare() {
      const { page, close } = await openBusyWindow(accounts);
      await openScreens(page, FIRST);
      const first = await held(page);
      await openScreens(page, DAY - FIRST);
      const last = await held(page);
      return { ours: () => last, floor: () => first, close };
    },
  },
];
