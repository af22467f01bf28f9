/*
 * Loads the turnaround report for the selected days and shows it as tiles, a table by department,
 * a table by test and a list of late tests. The tiles and the totals row of the department table
 * both use `totalsOf` on the department rows, so they agree. `Counts` draws both count tables from
 * the same `FIGURES`. The tiles are shown even without data, while the tables and the print and
 * save buttons wait for it.
 */
import type { TurnaroundReport, TurnaroundRow } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { turnaroundTable } from '@orvane/templates/table';
import { DataTable, Section, type TableColumn } from '@orvane/ui-kit';
import { InTiles } from '../../look/page-slots.tsx';
import { ReportProblem } from '../report-problem.tsx';
import { FigureTiles } from '../side-column.tsx';
import { ReportPrintAndSaveButtons } from './report-print-and-save-buttons.tsx';
import type { ReportProps } from './report-props.ts';
import { useReportForDays } from './use-report-for-days.ts';

/** Shows how many tests of the selected days were released within their target time. */
export function TurnaroundView(props: ReportProps) {
  const { api, range, timeZone } = props;
  const report = useReportForDays(props, days => api.turnaround(days));
  const { data, problem, reload } = report;
  // Until the report has loaded, the sums run over an empty list, so the tiles show zeros. Only
  // the departments are added up; adding the tests as well would mix two groupings of the same
  // report.
  const totals = totalsOf(data?.byDepartment ?? []);
  return (
    <div className="grid gap-4">
      <InTiles>
        <FigureTiles
          label="Turnaround figures"
          figures={[
            { label: 'Within target', value: totals.withinTarget },
            { label: 'Late', value: totals.late, tone: totals.late > 0 ? 'late' : 'neutral' },
            { label: 'Still open', value: totals.open },
            { label: 'No target set', value: totals.noTarget },
          ]}
        />
      </InTiles>
      <ReportProblem problem={problem} onRetry={reload} />
      {data && range && (
        <>
          <ReportPrintAndSaveButtons api={api} range={range} timeZone={timeZone} report={report} table={turnaroundTable} />
          <Counts label="Department" rows={data.byDepartment} withTotals />
          <Counts label="Test" rows={data.byTest} />
          <Section title="Late tests">
            <DataTable
              label="Late tests"
              columns={SLO_BREACH_COLUMNS}
              rows={data.sloBreaches}
              rowKey={({ labTestId }) => labTestId}
              fill={false}
              initialSort={{ key: 'late', dir: 'desc' }}
              empty="No test was released late."
            />
          </Section>
        </>
      )}
    </div>
  );
}

/**
 * Adds up only the counts. The median and slowest times have no total here, because medians of
 * departments can't be added to get an overall one. The keys match those in `FIGURES`, which
 * places each sum under its column.
 */
const totalsOf = (rows: readonly TurnaroundRow[]) => ({
  withinTarget: sum(rows, row => row.withinTarget),
  late: sum(rows, row => row.late),
  open: sum(rows, row => row.open),
  noTarget: sum(rows, row => row.noTarget),
});

/**
 * Rounds to whole minutes: 89.6 becomes "90 min".
 */
const minutesText = (minutes: number) => `${Math.round(minutes)} min`;

/**
 * `key` names the field of the row to show, and is also the column's key. `isTime` marks values in
 * minutes, which are shown with their unit.
 */
type Figure = { key: keyof Omit<TurnaroundRow, 'name'>; header: string; width?: string; isTime?: true };

const FIGURES: readonly Figure[] = [
  { key: 'withinTarget', header: 'Within target', width: '7rem' },
  { key: 'late', header: 'Late' },
  { key: 'open', header: 'Open' },
  { key: 'noTarget', header: 'No target', width: '5.5rem' },
  { key: 'medianMinutes', header: 'Median', isTime: true },
  { key: 'slowestMinutes', header: 'Slowest', isTime: true },
];

/**
 * Only null becomes a dash. A zero is a real value and is shown as "0", or as "0 min" for a time.
 */
function figureText(row: TurnaroundRow, { key, isTime }: Figure): string {
  const value = row[key];
  if (value === null) return '–';
  return isTime ? minutesText(value) : String(value);
}

/**
 * Set `withTotals` only for departments, because the label of the totals row is always "All
 * departments".
 */
type CountsProps = { label: 'Department' | 'Test'; rows: readonly TurnaroundRow[]; withTotals?: boolean };

function Counts({ label, rows, withTotals = false }: CountsProps) {
  const title = `By ${label.toLowerCase()}`;
  const columns: TableColumn<TurnaroundRow>[] = [
    {
      key: 'name',
      header: label,
      width: '28%',
      wrap: true,
      cell: ({ name }) => <strong>{name}</strong>,
      text: ({ name }) => name,
      sortValue: ({ name }) => name,
    },
    ...FIGURES.map(
      (figure): TableColumn<TurnaroundRow> => ({
        key: figure.key,
        header: figure.header,
        align: 'end',
        ...(figure.width && { width: figure.width }),
        cell: row => figureText(row, figure),
        // Sorts by the raw value, not by the text, so that 100 minutes count as more than 20.
        sortValue: row => row[figure.key],
      }),
    ),
  ];
  // The row's index makes the key unique, because two tests can have the same name.
  const places = new Map(rows.map((row, index) => [row, index]));
  // Two tests named "CBC" at positions 0 and 3 get the keys "CBC:0" and "CBC:3". The positions are
  // those in `rows`, so sorting the table doesn't change a key. The map finds rows by object
  // identity, so a copy of a row wouldn't be found. An empty table gets no totals row.
  return (
    <Section title={title}>
      <DataTable
        label={title}
        columns={columns}
        rows={rows}
        rowKey={row => `${row.name}:${places.get(row)}`}
        fill={false}
        initialSort={{ key: 'late', dir: 'desc' }}
        empty="No tests released or due in these days."
        {...(withTotals && rows.length > 0 && { totals: { label: 'All departments', cells: totalsOf(rows) } })}
      />
    </Section>
  );
}

/**
 * Joins several reasons into one line, separated by semicolons. The cell shows a dash if there are
 * none.
 */
const reasonsText = ({ reasons }: { reasons: readonly string[] }) => reasons.join('; ');

/**
 * `TurnaroundView` above uses this constant, which works because it reads it only when rendering,
 * after the whole module has run. The key `late` must match the table's initial sort.
 */
const SLO_BREACH_COLUMNS: readonly TableColumn<TurnaroundReport['sloBreaches'][number]>[] = [
  { key: 'test', header: 'Test', cell: ({ testName }) => testName, sortValue: ({ testName }) => testName },
  { key: 'reasons', header: 'Reasons', wrap: true, cell: late => reasonsText(late) || '–', sortValue: reasonsText },
  {
    key: 'late',
    header: 'Late by',
    align: 'end',
    width: '8rem',
    // The text is rounded but the sorting isn't: 12.4 and 11.6 minutes both read "12 min late",
    // yet the first counts as later.
    cell: ({ minutesLate }) => `${minutesText(minutesLate)} late`,
    sortValue: ({ minutesLate }) => minutesLate,
  },
];
