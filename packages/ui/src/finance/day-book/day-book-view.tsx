// Shows the day book, which lists the lab's income and expenses by day. Entries of this computer that the server doesn't have yet
// are included.
import type { DayBookReport } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { dayBookTable } from '@orvane/templates/table';
import { Button, DataTable, type TableColumn } from '@orvane/ui-kit';
import { InSide } from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ExportBar, type ExportBarProps } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { ReportProblem } from '../report-problem.tsx';
import { tableMeta } from '../table-meta.ts';
import type { Report } from '../use-report.ts';
import type { Closing } from './close-month-dialog.tsx';
import { DayBookRows, type DayBookRowsProps } from './day-book-rows.tsx';
import { LateEntriesSection } from './late-entries.tsx';
import { missingFromTotalsNote } from './ledger-lines.ts';
import { totalsLabel } from './months.ts';
import { DayBookFigures, MonthClosedNote } from './side-figures.tsx';
import type { useShownMonth } from './use-shown-month.ts';

export type DayBookViewProps = Pick<DayBookRowsProps, 'rowActions' | 'unsent' | 'held' | 'onAddForDay'> & {
  api: Pick<Bridge, 'collectionStatement'> & ExportBarProps['api'];
  range: DayRange | null;
  timeZone: string;
  shell: ShellLink;
  book: Omit<Report<DayBookReport>, 'refusal'>;
  /**
   * The status of the shown month and, once it is closed, its final numbers. Both are null unless the selected days are a whole
   * month.
   */
  month: Pick<ReturnType<typeof useShownMonth>, 'row' | 'closed'>;
  /** Opens the dialog that closes the month. Undefined if the user may not close months. */
  onClose?: ((closing: Closing) => void) | undefined;
};

/**
 * The order of the checks decides what shows: a problem first, then nothing without a range, then
 * a waiting table, then the report. The parts placed through InSide belong to the last case, so a
 * month can't be closed or exported before its report has loaded.
 */
export function DayBookView(props: DayBookViewProps) {
  const { api, range, timeZone, shell, book, month, onClose, unsent, held, rowActions, onAddForDay } = props;
  const { data: report, readAt, problem, reload } = book;
  // `row` says whether the month can be closed and who closed it, while `closed` carries the final
  // figures. If `row` already says closed and `closed` is still null, the note appears, but the
  // totals are still those of the report.
  const { row, closed } = month;
  // A problem wins even if `book` still holds a report, so no older figures are shown in its
  // place.
  if (problem !== null) return <ReportProblem problem={problem} onRetry={reload} />;
  if (!range) return null;
  if (!report) {
    return (
      <DataTable
        label="Day book, loading"
        columns={WAITING_COLUMNS}
        rows={[]}
        rowKey={() => ''}
        fill={false}
        loading={{ from: 'server', onRetry: reload }}
      />
    );
  }
  // Goes to the totals on the page and to the exported table, so both say that the same entries
  // are missing.
  const note = missingFromTotalsNote(unsent.length);
  // The closing instant becomes a day in the lab's time zone: 20:00 UTC on 2 November is already 3
  // November in Indian time. Without final figures this is null, which the export receives as
  // undefined.
  const frozen = closed && { month: closed, closedOnDay: calendarDate(closed.closedAt, timeZone) };
  return (
    <div className="grid gap-3">
      <DayBookRows
        api={api}
        report={report}
        timeZone={timeZone}
        rowActions={rowActions}
        unsent={unsent}
        held={held}
        onAddForDay={onAddForDay}
        shell={shell}
        closed={closed}
        totalsLabel={totalsLabel(range, calendarDate(new Date(), timeZone))}
        note={note}
      />
      <p className="text-small text-muted">
        Grey lines are shown apart: payments to vendors move money but are not in the result. Struck-through lines are voided. A
        late line counts today and names the closed month it belongs to.
      </p>
      {closed && <LateEntriesSection closed={closed} />}
      <InSide part="figures">
        {row?.status === 'closed' && row.closedAt && (
          <MonthClosedNote closedAt={row.closedAt} closedByName={row.closedByName} timeZone={timeZone} />
        )}
        <DayBookFigures report={report} frozenPaise={closed?.resultPaise} />
      </InSide>
      <InSide part="foot">
        {onClose && row?.status === 'closable' && (
          <Button variant="danger" className="w-full" onClick={() => onClose({ month: row, unsent: unsent.length })}>
            Close month…
          </Button>
        )}
        <ExportBar
          api={api}
          period={range}
          table={() => dayBookTable(report, tableMeta(range, timeZone, readAt), frozen ?? undefined, note)}
          layout="column"
        />
      </InSide>
    </div>
  );
}

/**
 * Repeats the headings, alignment and tints of the loaded table, so a heading changed in the
 * columns of DayBookRows has to be changed here too. The waiting table has no rows, hence `never`
 * and cells that give null.
 */
const WAITING_COLUMNS: TableColumn<never>[] = [
  { key: 'details', header: 'Details', cell: () => null },
  { key: 'debit', header: 'Debit · out', align: 'end', tint: 'out', cell: () => null },
  { key: 'credit', header: 'Credit · in', align: 'end', tint: 'in', cell: () => null },
  { key: 'balance', header: 'Balance', align: 'end', cell: () => null },
];
