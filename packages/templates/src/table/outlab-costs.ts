// Compares what each outside lab charged with the costs in this lab's own records. Also lists the tests that were sold for less
// than the outside lab's price.
import type { OutlabCostRow, OutlabCosts, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { amount, build, count, left, right, section, summedSection, type TableMeta } from './build.ts';
import { percentOf } from './formats.ts';

/**
 * Gives 0 for a row with no invoices, so callers check for that case first where 0 would look like
 * a real amount.
 */
const invoicedPaise = ({ invoices }: OutlabCostRow): number => sum(invoices, ({ amountPaise }) => amountPaise);

/** The outside lab's invoiced amount minus the recorded costs of its tests. Null if there is no invoice. */
export function outlabDifference(row: OutlabCostRow): number | null {
  // Null keeps a missing invoice apart from a difference of 0, which outlabStatus reports as
  // matched.
  if (row.invoices.length === 0) return null;
  // Takes the cost stored with each invoice and not the row's costPaise, which can include tests
  // that no invoice covers yet. Invoices of 3,000 and 2,500 against costs of 3,000 and 2,000 give
  // 500.
  return invoicedPaise(row) - sum(row.invoices, ({ ourCostPaise }) => ourCostPaise);
}

export function outlabStatus(row: OutlabCostRow): string {
  const difference = outlabDifference(row);
  if (difference === null) return 'Not invoiced yet';
  return difference === 0 ? 'Matched' : 'Differs';
}

/**
 * Works with aloneCostPaise, while the "Our cost" column shows costPaise, so the printed columns
 * don't give this margin: 10,000 billed with 4,000 here is 60%, even if costPaise is 6,000.
 */
export function outlabMargin({ billedPaise, aloneCostPaise }: Pick<OutlabCostRow, 'billedPaise' | 'aloneCostPaise'>): string {
  return percentOf(billedPaise - aloneCostPaise, billedPaise);
}

export function outlabCostsTable({ outlabs, losses }: OutlabCosts, meta: TableMeta): TabularReport {
  const paiseOrNone = (paise: number | null) => (paise === null ? '' : formatPaise(paise));
  const invoiced = outlabs.filter(({ invoices }) => invoices.length > 0);
  // Adding up before dividing weights each outlab by its billed amount. An average of the row
  // percentages would not.
  const all = { billedPaise: sum(outlabs, row => row.billedPaise), aloneCostPaise: sum(outlabs, row => row.aloneCostPaise) };
  // Stays null if nobody has sent an invoice, so that no difference is claimed. Otherwise positive
  // and negative differences offset each other.
  const allDifferences = invoiced.length === 0 ? null : sum(invoiced, row => outlabDifference(row) ?? 0);
  return build(meta, {
    title: 'Outlab costs',
    sections: [
      summedSection(null, outlabs, [
        left('Outlab', 4, row => row.name, 'All outlabs'),
        count('Tests sent', row => row.testCount),
        amount('Billed', row => row.billedPaise),
        amount('Our cost', row => row.costPaise),
        right(
          'Their invoice (Rs)',
          2,
          row => (row.invoices.length === 0 ? '' : formatPaise(invoicedPaise(row))),
          formatPaise(sum(invoiced, invoicedPaise)),
        ),
        right('Difference (Rs)', 2, row => paiseOrNone(outlabDifference(row)), paiseOrNone(allDifferences)),
        right('Margin', 1, outlabMargin, outlabMargin(all)),
        left('Statement', 2, outlabStatus, ''),
      ]),
      section('Tests that cost more than we charge', losses, [
        left('Test', 4, loss => loss.testName),
        left('Outlab', 3, loss => loss.vendorName),
        amount('Our price', loss => loss.pricePaise),
        amount('Their rate', loss => loss.costPaise),
        count('Tests', loss => loss.count),
        amount('Lost', loss => (loss.pricePaise - loss.costPaise) * loss.count),
      ]),
    ],
  });
}
