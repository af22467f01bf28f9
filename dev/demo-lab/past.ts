/*
 * Puts a simulated clock into the server, gathers the steps of office, earlier months, last days
 * and mishaps, and lets PastTime run them by time. The office and the front desk are opened first
 * because the steps work through them. At the end the desk syncs once more, and anything left
 * unsent or refused counts as a failure.
 */
import { DAY_MS } from '@orvane/domain';
import type { LabServer } from '../lab-server/src/index.ts';
import { earlierMonthSteps } from './earlier-month-steps.ts';
import { openFrontDesk } from './front-desk.ts';
import { mishapSteps } from './mishap-steps.ts';
import { OFFICE_BEGAN_DAYS_AGO, officeSteps, openOffice } from './office.ts';
import { lastDaySteps } from './past-days.ts';
import { getHistoryEnd, PastTime } from './past-time.ts';

/**
 * Fills a new demo lab with made-up data: months of office work, two months of sales and expenses, and the tests of the last
 * days.
 */
export async function addDemoHistory(server: LabServer, now = new Date()): Promise<void> {
  const { company } = server;
  const { clock } = company;
  const past = new PastTime(now.getTime() - OFFICE_BEGAN_DAYS_AGO * DAY_MS);
  company.clock = past.atServer;
  try {
    const office = await openOffice(server);
    const desk = await openFrontDesk(server, past);
    const steps = [
      ...officeSteps(server, office, now),
      ...earlierMonthSteps(desk, office.anjali, now),
      ...lastDaySteps(desk, now),
      ...mishapSteps(server, desk, office.anjali, now),
    ];
    await past.live(steps, getHistoryEnd(now));
    await desk.sync.runOnce();
    const { pending, refused, conflicts, lastError } = await desk.sync.status();
    if (pending + refused + conflicts > 0 || lastError) {
      throw new Error(`The demo lab was not filled: ${JSON.stringify({ pending, refused, conflicts, lastError })}`);
    }
    await desk.close();
  } finally {
    // Restored even when a step throws, as the server would otherwise go on reading the simulated
    // time.
    company.clock = clock;
  }
}
