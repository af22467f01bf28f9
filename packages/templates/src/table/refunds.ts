import type { DiscountsAndRefunds, TabularReport, UndoneLine } from '@orvane/contracts';
import { formatPaise } from '../page/index.ts';
import { amount, build, left, summedSection, type TableMeta } from './build.ts';
import { patientAndItems } from './discounts.ts';
import { formatDay } from './formats.ts';

/** The payment modes with which the lab paid money back to the patient, and the amount that it still has to pay back. */
export function paidBackText(
  { kind, paidBack, owedBackPaise }: Pick<UndoneLine, 'kind' | 'paidBack' | 'owedBackPaise'>,
  money: (paise: number) => string = formatPaise,
): string {
  const parts = paidBack.map(({ mode }) => mode);
  if (owedBackPaise > 0) parts.push(`${money(owedBackPaise)} still to pay back`);
  if (parts.length === 0 && kind === 'cancellation') return 'Not paid yet';
  return parts.join(', ');
}

/**
 * The table of refunds and cancellations. If the screen is filtered, `lines` contains only the rows that it shows, and `title` says
 * which ones these are.
 */
export function refundsTable(
  report: DiscountsAndRefunds,
  meta: TableMeta,
  lines: readonly UndoneLine[] = report.undone,
  title = 'Refunds and cancellations',
): TabularReport {
  const newestFirst = lines.toSorted((a, b) => Date.parse(b.at) - Date.parse(a.at));
  return build(meta, {
    title,
    sections: [
      summedSection(null, newestFirst, [
        left('Day', 2, line => formatDay(line.day), 'Total'),
        left('Invoice', 2, line => line.number, ''),
        left('Patient', 4, patientAndItems, ''),
        left('Kind', 2, ({ kind }) => (kind === 'refund' ? 'Refund' : 'Cancelled'), ''),
        amount('Amount', line => -line.amountPaise),
        left('Paid back', 3, line => paidBackText(line), ''),
        left('Reason', 4, line => line.reason, ''),
        left('By', 2, line => line.by, ''),
      ]),
    ],
  });
}
