/*
 * Shows the tests that can run at one outside lab, with the cost of each, the day it applies from,
 * and whether this lab is the default. The panel reads the costs once when it is mounted and
 * reports the state of that reading to its parent through `onReadProblem`. A failed reading shows
 * a message with a retry. The table is hidden only if there are no rows to show, so rows that were
 * already loaded stay visible beside the message.
 */
import type { VendorTestCost } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { DataTable, Notice, Pill, type TableColumn } from '@orvane/ui-kit';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReportReadProblem } from '../../reading/use-report-read-problem.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { problemText } from '../../records/office-problems.ts';
import { formatRupees } from '../../words/money-text.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/**
 * Used for both the cell and its plain text, so the two can't differ. A cost of 0 is shown as an
 * amount, not as missing.
 */
const costText = ({ costPaise }: VendorTestCost) => (costPaise === null ? 'No cost' : formatRupees(costPaise));

const COLUMNS: TableColumn<VendorTestCost>[] = [
  {
    key: 'test',
    header: 'Test',
    wrap: true,
    cell: ({ testName, shortCode, isDefault }) => (
      <>
        <strong>
          {testName} ({shortCode})
        </strong>{' '}
        {isDefault && <Pill tone="info">Default</Pill>}
      </>
    ),
    // Plain text of the cell above. Keep the "Default" mark in both.
    text: ({ testName, shortCode, isDefault }) => `${testName} ${shortCode}${isDefault ? ' · Default' : ''}`,
    sortValue: row => row.testName,
  },
  {
    key: 'cost',
    header: 'Cost',
    align: 'end',
    width: '8rem',
    cell: row => <span className={row.costPaise === null ? 'text-warn' : 'tabular-nums'}>{costText(row)}</span>,
    text: costText,
    // Sorts tests without a cost as if they cost less than all others. If this returned null, the table would always put them
    // last.
    sortValue: row => row.costPaise ?? -1,
  },
  { key: 'from', header: 'From', width: '8rem', cell: row => row.fromDay ?? '', sortValue: row => row.fromDay ?? '' },
];

type VendorOutlabTestsPanelProps = {
  api: Pick<Bridge, 'vendorTestCosts'>;
  vendor: { id: string; name: string };
  /**
   * Passed to `useReportReadProblem` in place of the shell's own function, so the parent decides
   * what a failing read means.
   */
  onReadProblem: (failing: boolean) => void;
};

/** Pass the outside lab's id as the React key. Otherwise the tests of the previous outside lab stay on the screen. */
export function VendorOutlabTestsPanel({ api, vendor, onReadProblem }: VendorOutlabTestsPanelProps) {
  // The key is constant and doesn't contain the vendor's id, so a different `vendor` alone doesn't
  // start a new reading.
  const reading = useAnswer('tests', () => api.vendorTestCosts(vendor.id));
  useReportReadProblem({ reportReadProblem: onReadProblem }, reading);
  // `rows` is null until the first answer arrives, which the table shows as loading. An empty
  // array means that the reading succeeded and found no tests.
  const { answer: rows, refusal, readAgain } = reading;
  const problem = refusal === null ? null : problemText(refusal, ENTRY_PROBLEMS);
  return (
    <section aria-label="Outlab tests" className="grid gap-3">
      <Notice>Costs are added on each test’s Where it runs, in Tests & packages.</Notice>
      <LoadProblem problem={problem} onRetry={readAgain} />
      {!(problem && !rows) && (
        <DataTable
          label={`${vendor.name} outlab tests`}
          columns={COLUMNS}
          rows={rows ?? []}
          rowKey={row => row.testId}
          loading={rows === null && { from: 'server', onRetry: readAgain }}
          fill={false}
          empty="No test runs at this outlab yet."
        />
      )}
    </section>
  );
}
