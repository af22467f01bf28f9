import type { OutstandingReport, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { formatDay, formatMonth } from './formats.ts';

type ClientOwing = OutstandingReport[number];

/** Four ages of debt, what they come to, and what the client has paid ahead. */
function amountsOf({ buckets, inHandPaise }: ClientOwing): number[] {
  const ages = [buckets.current, buckets['1-month'], buckets['2-months'], buckets['3-plus']];
  return [...ages, sum(ages, paise => paise), inHandPaise];
}

/** What clients owe, by how long they have owed it. */
export function outstandingTable(report: OutstandingReport, meta: TableMeta): TabularReport {
  const labels = ['Current', '1 month', '2 months', '3+ months', 'Owed', 'In hand'];
  const amounts = report.map(amountsOf);
  const rows = report.map(({ name, oldestUnpaidMonth, lastClientPaymentOn }, index) => [
    name,
    ...(amounts[index] ?? []).map(formatPaise),
    oldestUnpaidMonth ? formatMonth(oldestUnpaidMonth) : '',
    lastClientPaymentOn ? formatDay(lastClientPaymentOn) : '',
  ]);
  const totals = labels.map((_, column) => formatPaise(sum(amounts, row => row[column] ?? 0)));
  const columns = [
    left('Client', 4),
    ...labels.map(label => right(`${label} (Rs)`)),
    left('Oldest unpaid', 2),
    left('Last payment', 2),
  ];
  return build(meta, {
    title: 'Outstanding with clients',
    sections: [section(null, columns, rows, ['Total', ...totals, '', ''])],
  });
}
