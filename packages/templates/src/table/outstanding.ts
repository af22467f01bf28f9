/*
 * Turns the debts of each client into one row of a single table, in the order in which the report
 * lists the clients. The amount columns are totalled by summedSection, while each text column
 * brings its own total cell. "Owed" adds up whatever buckets the client has, so a new bucket would
 * count there even without a column of its own.
 */
import type { OutstandingReport, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { amount, build, left, summedSection, type TableMeta } from './build.ts';
import { formatDay, formatMonth } from './formats.ts';

/** The table of what clients owe, grouped by the age of the debts. */
export function outstandingTable(report: OutstandingReport, meta: TableMeta): TabularReport {
  // "In hand" is shown next to "Owed" and is not subtracted from it.
  return build(meta, {
    title: 'Outstanding with clients',
    sections: [
      summedSection(null, report, [
        left('Client', 4, client => client.name, 'Total'),
        amount('Current', ({ buckets }) => buckets.current),
        amount('1 month', ({ buckets }) => buckets['1-month']),
        amount('2 months', ({ buckets }) => buckets['2-months']),
        amount('3+ months', ({ buckets }) => buckets['3-plus']),
        amount('Owed', ({ buckets }) => sum(Object.values(buckets), paise => paise)),
        amount('In hand', client => client.inHandPaise),
        left('Oldest unpaid', 2, ({ oldestUnpaidMonth }) => (oldestUnpaidMonth ? formatMonth(oldestUnpaidMonth) : ''), ''),
        left('Last payment', 2, ({ lastClientPaymentOn }) => (lastClientPaymentOn ? formatDay(lastClientPaymentOn) : ''), ''),
      ]),
    ],
  });
}
