/*
 * Turns a turnaround report into a table with three sections: by department, by test, and the
 * tests that were late. The first two share one set of columns, while the late tests have their
 * own.
 */
import type { TabularReport, TurnaroundReport, TurnaroundRow } from '@orvane/contracts';
import { build, type Column, count, left, right, section, type TableMeta } from './build.ts';
import { minutes } from './formats.ts';

/** The table of how long tests took compared with their targets. */
export function turnaroundTable({ byDepartment, byTest, sloBreaches }: TurnaroundReport, meta: TableMeta): TabularReport {
  // Builds the columns anew for each section, since only the heading of the first one differs.
  const columns = (name: string): Column<TurnaroundRow>[] => [
    left(name, 4, row => row.name),
    count('Within target', row => row.withinTarget, 2),
    count('Late', row => row.late),
    count('Open', row => row.open),
    count('No target', row => row.noTarget, 2),
    right('Median', 2, row => minutes(row.medianMinutes)),
    right('Slowest', 2, row => minutes(row.slowestMinutes)),
  ];
  // Minutes late are rounded to whole ones, so 12.5 is shown as 13, and a delay of less than half
  // a minute as 0.
  return build(meta, {
    title: 'Turnaround',
    sections: [
      section('By department', byDepartment, columns('Department')),
      section('By test', byTest, columns('Test')),
      section('Late tests', sloBreaches, [
        left('Test', 4, breach => breach.testName),
        right('Minutes late', 2, breach => String(Math.round(breach.minutesLate))),
        left('Reasons', 5, breach => breach.reasons.join('; ')),
      ]),
    ],
  });
}
