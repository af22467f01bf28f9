import type { TabularReport, TurnaroundReport, TurnaroundRow } from '@orvane/contracts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { minutes } from './formats.ts';

/** How long tests took against their targets. */
export function turnaroundTable({ byDepartment, byTest, sloBreaches }: TurnaroundReport, meta: TableMeta): TabularReport {
  const counts = [
    right('Within target'),
    right('Late', 1),
    right('Open', 1),
    right('No target'),
    right('Median'),
    right('Slowest'),
  ];
  const cells = (row: TurnaroundRow) => [
    row.name,
    ...[row.withinTarget, row.late, row.open, row.noTarget].map(String),
    minutes(row.medianMinutes),
    minutes(row.slowestMinutes),
  ];
  return build(meta, {
    title: 'Turnaround',
    sections: [
      section('By department', [left('Department', 4), ...counts], byDepartment.map(cells)),
      section('By test', [left('Test', 4), ...counts], byTest.map(cells)),
      section(
        'Late tests',
        [left('Test', 4), right('Minutes late'), left('Reasons', 5)],
        sloBreaches.map(({ testName, minutesLate, reasons }) => [testName, String(Math.round(minutesLate)), reasons.join('; ')]),
      ),
    ],
  });
}
