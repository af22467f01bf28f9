import type { DiscountsAndRefunds, TabularReport, UndoneLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { patientAndItems } from './discounts.ts';
import { formatDay } from './formats.ts';

/** The modes a refund or a cancelled invoice was paid back by, and what is still owed of it. */
export function paidBackText(
  { kind, paidBack, owedBackPaise }: Pick<UndoneLine, 'kind' | 'paidBack' | 'owedBackPaise'>,
  money: (paise: number) => string = formatPaise,
): string {
  const parts = paidBack.map(({ mode }) => mode);
  if (owedBackPaise > 0) parts.push(`${money(owedBackPaise)} still to pay back`);
  if (parts.length === 0 && kind === 'cancellation') return 'Not paid yet';
  return parts.join(', ');
}

/** The screen hands in the lines it shows when those are not all of them. */
export function refundsTable(
  report: DiscountsAndRefunds,
  meta: TableMeta,
  lines: readonly UndoneLine[] = report.undone,
): TabularReport {
  const newestFirst = lines.toSorted((a, b) => Date.parse(b.at) - Date.parse(a.at));
  const columns = [
    left('Day', 2),
    left('Invoice', 2),
    left('Patient', 4),
    left('Kind', 2),
    right('Amount (Rs)'),
    left('Paid back', 3),
    left('Reason', 4),
    left('By', 2),
  ];
  const rows = newestFirst.map(line => [
    formatDay(line.day),
    line.number,
    patientAndItems(line),
    line.kind === 'refund' ? 'Refund' : 'Cancelled',
    formatPaise(-line.amountPaise),
    paidBackText(line),
    line.reason,
    line.by,
  ]);
  const total = formatPaise(-sum(lines, ({ amountPaise }) => amountPaise));
  return build(meta, {
    title: 'Refunds and cancellations',
    sections: [section(null, columns, rows, ['Total', '', '', '', total, '', '', ''])],
  });
}
