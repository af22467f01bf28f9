import type { TabularReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, classes, ignoreKeysWhilePrinting, RowMenu } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import { PaperChoice, usePaper } from '../printing/paper-choice.tsx';
import { problemText } from '../records/office-problems.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import type { RefusalWords } from '../words/refusal.ts';
import type { DayRange } from './report-days.ts';

const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to print or save this report. Ask an administrator.',
  INVALID_REQUEST: 'This report could not be laid out to print or save. Choose fewer days and try again.',
  // Another lab's letterhead is the only thing that printing loads from the server.
  OFFLINE: 'No connection. Another lab’s letterhead is read from the server, so this can’t be printed or saved now.',
  NEEDS_ONLINE_LOGIN: 'Your online login has ended. Log out and log in online to print or save this for another lab.',
};

type Outcome = Awaited<ReturnType<Bridge['printTable']>>['outcome'];

/** The message after printing. Nobody is asked whether a table was printed, because this isn't recorded. */
const PRINTED: Record<Outcome, string | null> = {
  printed: 'Sent to the printer.',
  opened: 'Opened in the computer’s PDF viewer. Print it from there.',
  unclear: 'The print dialog has closed. If you didn’t save a file, check the printer.',
  cancelled: null,
};

type Action = 'print' | 'save';

export type ExportBarProps = {
  api: Pick<Bridge, 'printTable' | 'exportTablePdf' | 'exportTableXlsx' | 'letterheadSpace' | 'setLetterheadSpace'>;
  /** Builds the report from the figures on the screen. Called when the user prints or saves. */
  table: () => TabularReport;
  /** The days that the report covers, or null if it doesn't depend on days. */
  period: DayRange | null;
  /** Use "column" at the bottom of a side column. */
  layout?: 'bar' | 'column';
};

/** Buttons to print the displayed report, or to save it as a PDF or spreadsheet. */
export function ExportBar({ api, table, period, layout = 'bar' }: ExportBarProps) {
  const paper = usePaper(api);
  const { busy, problem, run: runAlone } = useAttempt(error => problemText(error, PROBLEMS), null);
  const kept = useFocusKeepingProps(busy);
  const [action, setAction] = useState<Action | null>(null);
  const [said, setSaid] = useState<string | null>(null);

  async function print(): Promise<string | null> {
    const { outcome } = await ignoreKeysWhilePrinting(api.printTable(table(), period));
    return PRINTED[outcome];
  }
  async function save(send: ExportBarProps['api']['exportTablePdf']): Promise<string | null> {
    const { saved } = await send(table(), period);
    return saved ? 'Saved.' : null;
  }
  const run = (next: Action, work: () => Promise<string | null>) =>
    runAlone(async () => {
      setAction(next);
      setSaid(null);
      setSaid(await work());
    });

  const isColumn = layout === 'column';
  const choice = <PaperChoice paper={paper} disabled={busy} />;
  const buttons = (
    <>
      <Button
        size="sm"
        busy={busy && action === 'print'}
        busyLabel="Printing…"
        disabled={busy}
        onClick={() => run('print', print)}
        className={isColumn ? 'w-full' : undefined}
      >
        Print
      </Button>
      <RowMenu
        label="Save"
        text={busy && action === 'save' ? 'Saving…' : 'Save'}
        block={isColumn}
        disabled={busy}
        buttonClassName="min-h-8! px-3!"
        items={[
          { label: 'PDF', onSelect: () => run('save', () => save(api.exportTablePdf)) },
          { label: 'Spreadsheet', onSelect: () => run('save', () => save(api.exportTableXlsx)) },
        ]}
      />
    </>
  );
  const line = (problem ?? said) && (
    <p role={problem ? 'alert' : 'status'} className={classes('text-small font-semibold', problem ? 'text-late' : 'text-muted')}>
      {problem ?? said}
    </p>
  );
  return (
    <div
      {...kept}
      role="group"
      aria-label="Print or save"
      className={isColumn ? 'grid gap-2' : 'flex flex-wrap items-center gap-x-3 gap-y-1'}
    >
      {isColumn ? (
        <>
          {line}
          {choice}
          <div className="grid grid-cols-2 gap-2">{buttons}</div>
        </>
      ) : (
        <>
          {choice}
          <span className="inline-flex gap-2">{buttons}</span>
          {line}
        </>
      )}
    </div>
  );
}
