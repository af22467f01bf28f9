// Calculates how long tests took compared with their target times. The report contains the tests released on the given days, and
// unreleased tests that were due on these days. If the days include today, it also contains all unreleased tests that are already
// late.
import { getCurrentTestState, slo } from '@orvane/application';
import type { DayRangeQuery, TurnaroundReport, TurnaroundRow } from '@orvane/contracts';
import { calendarDate, type LabTestState, type Turnaround } from '@orvane/domain';
import type { BookInvoice, Books, BookTest } from '../books/books.ts';
import { isDayInRange } from './days.ts';

const MINUTE_MS = 60_000;

interface TimedTest extends BookTest {
  cancelled: boolean;
  state: LabTestState;
  turnaround: Turnaround;
}

export function turnaround(books: Books, days: DayRangeQuery, sloAtRiskPercent: number): TurnaroundReport {
  const now = new Date(books.setup.now);
  const timed = ({ cancellation, tests }: BookInvoice) =>
    tests.map((test): TimedTest => {
      const { state } = getCurrentTestState(test.records.log, test.records.choices);
      const turnaround = slo({ test: test.records.test, state }, { now, sloAtRiskPercent });
      return { ...test, cancelled: cancellation !== null, state, turnaround };
    });
  const tests = books.patientInvoices.flatMap(timed).filter(test => countsOn(books, test, days));
  return {
    byTest: rowsBy(tests, ({ testId, name }) => [testId, name]),
    byDepartment: rowsBy(tests, ({ departmentCode, departmentName }) => [departmentCode, departmentName]),
    sloBreaches: tests.filter(isLate).map(({ labTestId, name, state, turnaround: { minutesLeft } }) => ({
      labTestId,
      testName: name,
      minutesLate: -(minutesLeft ?? 0),
      reasons: [...state.sloBreachReasons],
    })),
  };
}

const isLate = (test: TimedTest): boolean => test.turnaround.status === 'breached';

/**
 * Whether the turnaround report for these days includes a test. A released test belongs to the day of its first release. An
 * unreleased test with a target time belongs to the day when it is due, and also to today if it is late.
 */
function countsOn({ setup, today }: Books, test: TimedTest, days: DayRangeQuery): boolean {
  const {
    cancelled,
    state,
    turnaround: { minutesLeft },
  } = test;
  if (state.releasedAt) return isDayInRange(calendarDate(state.releasedAt, setup.timeZone), days);
  if (cancelled || state.stage === 'not-done' || minutesLeft === null) return false;
  const due = calendarDate(new Date(Date.parse(setup.now) + minutesLeft * MINUTE_MS), setup.timeZone);
  return isDayInRange(due, days) || (minutesLeft < 0 && isDayInRange(today, days));
}

function rowsBy(tests: readonly TimedTest[], keyOf: (test: TimedTest) => [key: string, name: string]): TurnaroundRow[] {
  return [...Map.groupBy(tests, test => keyOf(test)[0]).values()].map(group => {
    const [first] = group;
    const released = group.filter(({ state }) => state.releasedAt !== null);
    const taken = released
      .flatMap(({ state }) =>
        state.clockStartedAt && state.releasedAt
          ? [(Date.parse(state.releasedAt) - Date.parse(state.clockStartedAt)) / MINUTE_MS]
          : [],
      )
      .sort((a, b) => a - b);
    const noTarget = released.filter(test => test.turnaround.status === 'none').length;
    const late = released.filter(isLate).length;
    return {
      name: first ? keyOf(first)[1] : '',
      withinTarget: released.length - late - noTarget,
      late,
      open: group.length - released.length,
      noTarget,
      medianMinutes: median(taken),
      slowestMinutes: taken.at(-1) ?? null,
    };
  });
}

function median(sorted: readonly number[]): number | null {
  const upper = sorted[Math.floor(sorted.length / 2)];
  const lower = sorted[Math.floor((sorted.length - 1) / 2)];
  return upper === undefined || lower === undefined ? null : (lower + upper) / 2;
}
