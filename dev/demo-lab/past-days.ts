// Fills the last days of the demo lab with records, from the first patient in the morning to the cash count in the evening.
import { calendarDate, DAY_MS } from '@orvane/domain';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { FrontDesk } from './front-desk.ts';
import { MINUTE, type Step, step } from './past-time.ts';
import { VISITS } from './people.ts';

export const TIME_ZONE = 'Asia/Kolkata';
const OPENS_AT = '08:00:00+05:30';
const DAYS_BACK = [3, 2, 1, 0];

export const morningOf = (day: string): number => Date.parse(`${day}T${OPENS_AT}`);

export function lastDaySteps(desk: FrontDesk, now: Date): Step[] {
  return DAYS_BACK.flatMap(daysBack => {
    const day = calendarDate(new Date(now.getTime() - daysBack * DAY_MS), TIME_ZONE);
    const morning = morningOf(day);
    return [
      ...VISITS.filter(visit => visit.daysBack === daysBack).map(visit => desk.visit(visit, morning)),
      step(morning + 11 * 60 * MINUTE, () => closeDay(desk, day)),
      // The drawer is also counted at ten in the morning, yesterday and today.
      ...(daysBack < 2 ? [step(morning + 2 * 60 * MINUTE, () => countDrawer(desk, 2000, 'Change that a patient left'))] : []),
    ];
  });
}

async function closeDay(desk: FrontDesk, labBusinessDay: string): Promise<void> {
  const accountant = await desk.as('suresh');
  await desk.finance.recordEntry(accountant, {
    kind: 'expense',
    labBusinessDay,
    categoryId: demoId('expense', 'tea'),
    payee: 'Jetty tea stall',
    amountPaise: 18_000,
    modeCode: 'cash',
    drawer: true,
    note: null,
    vendorId: null,
  });
  await countDrawer(desk);
}

/** Records a count of the cash in the drawer. `differencePaise` is above 0 if more cash is found than expected. */
export async function countDrawer(desk: FrontDesk, differencePaise = 0, reason: string | null = null): Promise<void> {
  const accountant = await desk.as('suresh');
  const { expectedPaise } = await desk.finance.drawerNow(accountant);
  const countedPaise = Math.max(0, expectedPaise + differencePaise);
  await desk.finance.countCash(accountant, { countedPaise, checkedById: demoId('staff', 'anjali'), reason });
}
