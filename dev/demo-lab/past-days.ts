// Fills the last days of the demo lab with records, from the first patient in the morning to the cash count in the evening.
import { calendarDate, DAY_MS } from '@orvane/domain';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { FrontDesk } from './front-desk.ts';
import { getHistoryEnd, MINUTE, type Step, step } from './past-time.ts';
import { EARLIER_VISITS, TODAYS_VISITS, VISIT_WITH_LATE_TEST, VISITS } from './people.ts';

export const TIME_ZONE = 'Asia/Kolkata';
const OPENS_AT = '08:00:00+05:30';
const MIDNIGHT = '00:00:00+05:30';
/** How many earlier days have visits. Together with today, they fill the sales chart on Home. */
const EARLIER_DAYS_SHOWN = 13;
/** The time between the first of today's visits and the start of the demo lab. */
const TODAYS_MINUTES = 5 * 60;
/** Today's visits together take at least this many minutes. So just after midnight, the first of them fall on the day before. */
const LEAST_MINUTES = 2;
/** What stays in the drawer overnight. */
const CHANGE_PAISE = 200_000;

export const morningOf = (day: string): number => Date.parse(`${day}T${OPENS_AT}`);

const daysBefore = (now: Date): string[] =>
  Array.from({ length: EARLIER_DAYS_SHOWN }, (_, index) =>
    calendarDate(new Date(now.getTime() - (index + 1) * DAY_MS), TIME_ZONE),
  );
const isSunday = (day: string): boolean => new Date(day).getUTCDay() === 0;

/** The last 13 days before today, without Sundays, newest first. */
export const workingDaysBefore = (now: Date): string[] => daysBefore(now).filter(day => !isSunday(day));

/**
 * Today's visits happen in the five hours before `now`, whatever the time, so that every screen has work to show. Shortly after
 * midnight, they happen faster, because earlier visits would belong to yesterday. One of their minutes takes `minuteMs`
 * milliseconds.
 */
export function todaysTimes(now: Date): { begin: number; minuteMs: number } {
  const end = getHistoryEnd(now);
  const midnight = Date.parse(`${calendarDate(now, TIME_ZONE)}T${MIDNIGHT}`);
  const minutes = Math.min(TODAYS_MINUTES, Math.max(LEAST_MINUTES, (end - midnight) / MINUTE));
  return { begin: end - minutes * MINUTE, minuteMs: (minutes / TODAYS_MINUTES) * MINUTE };
}

export function lastDaySteps(desk: FrontDesk, now: Date): Step[] {
  const lastWorkingDays = workingDaysBefore(now).slice(0, 3);
  const earlierDays = daysBefore(now).filter(day => !lastWorkingDays.includes(day));
  return [
    ...earlierDays.flatMap((day, index) => earlierDaySteps(desk, day, EARLIER_VISITS[index] ?? [])),
    ...lastWorkingDays.flatMap((day, index) => [
      ...VISITS.filter(({ workingDaysBack }) => workingDaysBack === index + 1).map(visit => desk.visit(visit, morningOf(day))),
      step(morningOf(day) + 11 * 60 * MINUTE, () => closeDay(desk, day)),
    ]),
    ...todaysSteps(desk, now),
  ];
}

const earlierDaySteps = (desk: FrontDesk, day: string, visits: (typeof EARLIER_VISITS)[number]): Step[] =>
  visits
    .slice(0, isSunday(day) ? 1 : undefined)
    .map(([name, ...items], index) => desk.visit({ minute: 20 + index * 47, name, items, fate: 'handed over' }, morningOf(day)));

function todaysSteps(desk: FrontDesk, now: Date): Step[] {
  const { begin, minuteMs } = todaysTimes(now);
  return [
    // This visit always began five hours ago, even if that was yesterday. Otherwise its test would not be late.
    desk.visit(VISIT_WITH_LATE_TEST, now.getTime() - TODAYS_MINUTES * MINUTE),
    ...TODAYS_VISITS.map(visit => desk.visit(visit, begin, minuteMs)),
    step(begin + 120 * minuteMs, () => countDrawer(desk, 2000, 'Change that a patient left')),
  ];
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
  const { expectedPaise } = await desk.finance.drawerNow(accountant);
  const amountPaise = expectedPaise - CHANGE_PAISE;
  if (amountPaise > 0) await desk.finance.removeCash(accountant, { amountPaise, note: 'To the bank' });
}

/** Records a count of the cash in the drawer. `differencePaise` is above 0 if more cash is found than expected. */
export async function countDrawer(desk: FrontDesk, differencePaise = 0, reason: string | null = null): Promise<void> {
  const accountant = await desk.as('suresh');
  const { expectedPaise } = await desk.finance.drawerNow(accountant);
  const countedPaise = Math.max(0, expectedPaise + differencePaise);
  await desk.finance.countCash(accountant, { countedPaise, checkedById: demoId('staff', 'anjali'), reason });
}
