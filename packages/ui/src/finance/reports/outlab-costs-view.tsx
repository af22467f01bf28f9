/*
 * Reads the outlab costs of the selected days and shows them as tiles, a table per outlab and a
 * table of tests sold at a loss. One report feeds all of them and the print and save buttons, so
 * they describe the same days. The tiles are calculated by an exported function without React
 * state, which lets a test check them directly.
 */
import type { OutlabCostRow, OutlabCosts } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { outlabCostsTable, outlabDifference, percentOf } from '@orvane/templates/table';
import { DataTable, Section } from '@orvane/ui-kit';
import { InTiles } from '../../look/page-slots.tsx';
import { count } from '../../words/count.ts';
import { formatRupees, signedText } from '../../words/money-text.ts';
import { ReportProblem } from '../report-problem.tsx';
import { FigureTiles, type TileFigure } from '../side-column.tsx';
import { LOSS_COLUMNS, OUTLAB_COLUMNS, outlabTotals } from './outlab-columns.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import type { ReportProps } from './report-props.ts';
import { useReportForDays } from './use-report-for-days.ts';

/**
 * Fills the empty tables until data arrives, so that an unread report isn't mistaken for days
 * without tests.
 */
const READING = 'Reading the outlabs…';

/**
 * Shows the tests sent to outside labs and their cost. Also shows whether the outside labs' invoices match the costs that this
 * lab calculated.
 */
export function OutlabCostsView(props: ReportProps) {
  const { api, range, timeZone } = props;
  const report = useReportForDays(props, days => api.outlabCosts(days));
  const { data, problem, reload } = report;
  // The empty list also keeps the totals row away, both before data arrives and when nothing was
  // sent.
  const outlabs = data?.outlabs ?? [];
  return (
    <div className="grid gap-4">
      <ReportProblem problem={problem} onRetry={reload} />
      <InTiles>
        <FigureTiles label="Outlab figures" figures={outlabFigures(data)} />
      </InTiles>
      <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={outlabCostsTable} />
      <DataTable
        label="Outlab costs"
        columns={OUTLAB_COLUMNS}
        rows={outlabs}
        rowKey={({ vendorId }) => vendorId}
        pageSize={0}
        fill={false}
        initialSort={{ key: 'cost', dir: 'desc' }}
        empty={data ? 'No test went to an outlab in these days.' : READING}
        {...(outlabs.length > 0 && { totals: outlabTotals(outlabs) })}
      />
      <Section title="Tests that cost more than we charge">
        <DataTable
          label="Tests that cost more than we charge"
          columns={LOSS_COLUMNS}
          rows={data?.losses ?? []}
          rowKey={({ testId, vendorId, pricePaise, costPaise }) => [testId, vendorId, pricePaise, costPaise].join(' ')}
          fill={false}
          initialSort={{ key: 'lost', dir: 'desc' }}
          empty={data ? 'No test sold alone cost more than we charged.' : READING}
        />
      </Section>
    </div>
  );
}

/**
 * Works out the tiles from the report. Their order matters to the test, which finds the share of
 * sales in the second tile and the invoice difference in the last.
 */
export function outlabFigures(report: Pick<OutlabCosts, 'outlabs' | 'salesPaise'> | null): TileFigure[] {
  // Null is treated like a report with no outlabs, so the tiles show zeros and the last one says
  // "nothing sent".
  const { outlabs, salesPaise } = report ?? { outlabs: [], salesPaise: 0 };
  const billedPaise = sum(outlabs, row => row.billedPaise);
  // A single test without a rate is enough to turn the cost tile to a warning, because its detail
  // then replaces the usual note about rates.
  const unpriced = sum(outlabs, row => row.unpricedCount);
  // This is a net amount, and an outlab without a difference adds 0. Charges of +₹500 and −₹500
  // cancel out to a dash, so the tile takes its tone and detail from the number of differing
  // outlabs instead.
  const differencePaise = sum(outlabs, row => outlabDifference(row) ?? 0);
  return [
    {
      label: 'Sent out',
      value: sum(outlabs, row => row.testCount),
      detail: `tests to ${count(outlabs.length, 'outlab', 'outlabs')}`,
    },
    { label: 'Billed to patients', value: formatRupees(billedPaise), detail: `${percentOf(billedPaise, salesPaise)} of sales` },
    {
      label: 'Outlab cost',
      value: formatRupees(sum(outlabs, row => row.costPaise)),
      detail: unpriced > 0 ? `${count(unpriced, 'test', 'tests')} with no rate` : 'at rates on each invoice day',
      tone: unpriced > 0 ? 'warn' : 'neutral',
    },
    {
      label: 'Their invoices differ',
      value: signedText(differencePaise),
      detail: agreementText(outlabs),
      tone: differing(outlabs) > 0 ? 'late' : 'neutral',
    },
  ];
}

/** Counts the outside labs whose invoices differ from the costs that this lab calculated. */
const differing = (outlabs: readonly OutlabCostRow[]) => outlabs.filter(row => (outlabDifference(row) ?? 0) !== 0).length;

/**
 * Puts the state of the invoices into words. Of four outlabs, with two that differ and one without
 * an invoice, it says "2 outlabs differ · 1 not invoiced".
 */
function agreementText(outlabs: readonly OutlabCostRow[]): string {
  const waiting = outlabs.filter(({ invoices }) => invoices.length === 0).length;
  // Comes first so that "all matched" is never said when no invoice exists. An empty list also
  // lands here, since 0 equals 0, and is then told apart by its length.
  if (waiting === outlabs.length) return outlabs.length === 0 ? 'nothing sent' : 'not invoiced yet';
  const number = differing(outlabs);
  const agreement = number === 0 ? 'all matched' : `${count(number, 'outlab', 'outlabs')} differ`;
  return waiting > 0 ? `${agreement} · ${waiting} not invoiced` : agreement;
}
