// What the window still holds after a working day, against what it holds once all of it has been opened.
import type { Page } from 'playwright-core';
import { accounts } from './busy-lab/accounts.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import type { Row } from './row.ts';

const FIRST = 100;
const DAY = 2000;

/** Opens one screen of the menu after the other, and Home in the end. Each has what it asked for before the next one opens. */
const openScreens = (page: Page, count: number) =>
  page.evaluate(`(async () => {
    const buttons = nav => [...document.querySelectorAll('nav[aria-label="' + nav + '"] button')];
    const openEach = async (nav, ...inner) => {
      for (let at = 0; at < buttons(nav).length && opened < ${count}; at++) {
        buttons(nav)[at].click();
        await drawn();
        // Home has neither, and only Setup has sections.
        const next = inner.find(one => buttons(one).length > 0);
        if (next) await openEach(next, ...inner.slice(inner.indexOf(next) + 1));
        else opened++;
      }
    };
    const drawn = async () => {
      dispatchEvent(new Event('pointermove')); // or the window takes nobody for at work, and locks
      for (let step = 0; step < 3; step++) {
        await new Promise(requestAnimationFrame);
        await orvane.sessionState(); // answered after all that was asked before
      }
    };
    let opened = 0;
    while (opened < ${count}) await openEach('Areas', 'Sections', 'Screens');
    buttons('Areas')[0].click();
    await drawn();
  })()`);

/** The megabytes in use after a full collection, by scripts and by the page's elements. */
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
