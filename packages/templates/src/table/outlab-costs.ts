// What each outlab charged against what the lab makes it, and the tests that cost more than the lab charges.
import type { OutlabCostRow, OutlabCosts, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { percentOf } from './formats.ts';

const invoicedPaise = ({ invoices }: OutlabCostRow): number => sum(invoices, ({ amountPaise }) => amountPaise);

/** Their invoices less our cost of the same periods; null until the outlab has sent one. */
export function outlabDifference(row: OutlabCostRow): number | null {
  if (row.invoices.length === 0) return null;
  return invoicedPaise(row) - sum(row.invoices, ({ ourCostPaise }) => ourCostPaise);
}

export function outlabStatus(row: OutlabCostRow): string {
  const difference = outlabDifference(row);
  if (difference === null) return 'Not invoiced yet';
  return difference === 0 ? 'Matched' : 'Differs';
}

export function outlabMargin({ billedPaise, aloneCostPaise }: Pick<OutlabCostRow, 'billedPaise' | 'aloneCostPaise'>): string {
  return percentOf(billedPaise - aloneCostPaise, billedPaise);
}

export function outlabCostsTable({ outlabs, losses }: OutlabCosts, meta: TableMeta): TabularReport {
  const paiseOrNone = (paise: number | null) => (paise === null ? '' : formatPaise(paise));
  const invoiced = outlabs.filter(({ invoices }) => invoices.length > 0);
  const billedPaise = sum(outlabs, row => row.billedPaise);
  return build(meta, {
    title: 'Outlab costs',
    sections: [
      section(
        null,
        [
          left('Outlab', 4),
          right('Tests sent', 1),
          right('Billed (Rs)'),
          right('Our cost (Rs)'),
          right('Their invoice (Rs)'),
          right('Difference (Rs)'),
          right('Margin', 1),
          left('Statement', 2),
        ],
        outlabs.map(row => [
          row.name,
          String(row.testCount),
          formatPaise(row.billedPaise),
          formatPaise(row.costPaise),
          row.invoices.length === 0 ? '' : formatPaise(invoicedPaise(row)),
          paiseOrNone(outlabDifference(row)),
          outlabMargin(row),
          outlabStatus(row),
        ]),
        [
          'All outlabs',
          String(sum(outlabs, row => row.testCount)),
          formatPaise(billedPaise),
          formatPaise(sum(outlabs, row => row.costPaise)),
          formatPaise(sum(invoiced, invoicedPaise)),
          paiseOrNone(invoiced.length === 0 ? null : sum(invoiced, row => outlabDifference(row) ?? 0)),
          outlabMargin({ billedPaise, aloneCostPaise: sum(outlabs, row => row.aloneCostPaise) }),
          '',
        ],
      ),
      section(
        'Tests that cost more than we charge',
        [
          left('Test', 4),
          left('Outlab', 3),
          right('Our price (Rs)'),
          right('Their rate (Rs)'),
          right('Tests', 1),
          right('Lost (Rs)'),
        ],
        losses.map(({ testName, vendorName, pricePaise, costPaise, count }) => [
          testName,
          vendorName,
          formatPaise(pricePaise),
          formatPaise(costPaise),
          String(count),
          formatPaise((pricePaise - costPaise) * count),
        ]),
      ),
    ],
  });
}
