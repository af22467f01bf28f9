import { DAY_MS } from '@orvane/domain';
import type { LabServer } from '../lab-server/src/index.ts';
import { earlierMonths } from './earlier-months.ts';
import { openFrontDesk } from './front-desk.ts';
import { mishaps } from './mishaps.ts';
import { OFFICE_BEGAN, officeSteps, openOffice } from './office.ts';
import { lastDays } from './past-days.ts';
import { MINUTE, PastTime } from './past-time.ts';

/** Gives a new demo lab its past: months of office work, two months of money, and the work of its last days. */
export async function givePast(server: LabServer, now = new Date()): Promise<void> {
  const { company } = server;
  const { clock } = company;
  const past = new PastTime(now.getTime() - OFFICE_BEGAN * DAY_MS);
  company.clock = past.atServer;
  try {
    const office = await openOffice(server);
    const desk = await openFrontDesk(server, past);
    const steps = [
      ...officeSteps(server, office, now),
      ...earlierMonths(desk, office.anjali, now),
      ...lastDays(desk, now),
      ...mishaps(server, desk, office.anjali, now),
    ];
    await past.live(steps, now.getTime() - MINUTE);
    await desk.sync.runOnce();
    const { pending, refused, conflicts, lastError } = await desk.sync.status();
    if (pending + refused + conflicts > 0 || lastError) {
      throw new Error(`The demo lab was not filled: ${JSON.stringify({ pending, refused, conflicts, lastError })}`);
    }
    await desk.close();
  } finally {
    company.clock = clock;
  }
}
