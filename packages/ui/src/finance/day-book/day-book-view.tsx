// The lab's day book as the server keeps it, with what this computer has not sent yet.
import type { DayBookReport } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import { dayBookTable } from '@orvane/templates/table';
import { Button, DataTable, type TableColumn } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { InSide } from '../../frame/page-slots.tsx';
import type { ShellLink } from '../../frame/shell-link.ts';
import { ExportBar, type ExportBarProps } from '../export-bar.tsx';
import type { DayRange } from '../report-days.ts';
import { ReportProblem } from '../report-problem.tsx';
import { tableMeta } from '../table-meta.ts';
import { useReport } from '../use-report.ts';
import { CloseMonthDialog } from './close-month-dialog.tsx';
import { DayBookRows, type DayBookRowsProps } from './day-book-rows.tsx';
import { LateEntriesSection } from './late-entries.tsx';
import type { UnsentLine } from './ledger-lines.ts';
import { totalsLabel, wholeMonthOf } from './months.ts';
import { DayBookFigures, MonthClosedNote } from './side-figures.tsx';
import { useShownMonth } from './use-shown-month.ts';

const NONE_UNSENT: readonly UnsentLine[] = [];

export type DayBookViewProps = Pick<DayBookRowsProps, 'rowActions' | 'onAddForDay'> & {
  api: Pick<Bridge, 'dayBook' | 'moneyMonths' | 'closedMonth' | 'closeMonth' | 'collectionStatement'> & ExportBarProps['api'];
  range: DayRange | null;
  timeZone: string;
  loggedInOffline: boolean;
  shell: ShellLink;
  unsent?: readonly UnsentLine[];
  /** A change reads again with the report left in sight. */
  softKey?: number;
  onReport: (report: DayBookReport | null) => void;
  onProblem: (problem: string | null) => void;
  canClose: boolean;
};

export function DayBookView(props: DayBookViewProps) {
  const { api, range, timeZone, loggedInOffline, shell, unsent = NONE_UNSENT, softKey = 0, canClose } = props;
  const { rowActions, onAddForDay, onReport, onProblem } = props;
  const load = () => api.dayBook({ from: range?.from ?? '', to: range?.to ?? '' });
  const key = range && `${range.from}..${range.to}`;
  const { data: report, problem, reload } = useReport(shell, key, load, { online: true, loggedInOffline, softKey });
  const { row, closed, markClosed } = useShownMonth(api, loggedInOffline ? null : wholeMonthOf(range), softKey);
  const [isClosing, setIsClosing] = useState(false);

  useEffect(() => {
    onReport(report);
  }, [report, onReport]);
  useEffect(() => {
    onProblem(problem);
  }, [problem, onProblem]);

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
  const frozen = closed && { month: closed, closedOnDay: calendarDate(closed.closedAt, timeZone) };
  return (
    <div className="grid gap-3">
      <DayBookRows
        api={api}
        report={report}
        timeZone={timeZone}
        rowActions={rowActions}
        unsent={unsent}
        onAddForDay={onAddForDay}
        shell={shell}
        closed={closed}
        totalsLabel={totalsLabel(range, calendarDate(new Date(), timeZone))}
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
        {canClose && row?.status === 'closable' && (
          <Button variant="danger" className="w-full" onClick={() => setIsClosing(true)}>
            Close month…
          </Button>
        )}
        <ExportBar
          api={api}
          period={range}
          table={() => dayBookTable(report, tableMeta(range, timeZone), frozen ?? undefined)}
          layout="column"
        />
      </InSide>
      <CloseMonthDialog
        api={api}
        month={isClosing ? row : null}
        timeZone={timeZone}
        onClose={() => setIsClosing(false)}
        onClosed={month => {
          setIsClosing(false);
          markClosed(month);
        }}
      />
    </div>
  );
}

const WAITING_COLUMNS: TableColumn<never>[] = [
  { key: 'details', header: 'Details', cell: () => null },
  { key: 'debit', header: 'Debit · out', align: 'end', tint: 'out', cell: () => null },
  { key: 'credit', header: 'Credit · in', align: 'end', tint: 'in', cell: () => null },
  { key: 'balance', header: 'Balance', align: 'end', cell: () => null },
];
