// Shows the lab's money entries by day. If the server can't be reached, only this computer's own entries are shown.
import type { VoucherEntry } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { formatDay } from '@orvane/templates/table';
import { Button, mainButton, Notice, Page } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { useRecordFlags } from '../../flags/use-record-flags.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { SideSlotsProvider, useSideSlots } from '../../look/page-slots.tsx';
import { useCompleteFrom } from '../../reading/use-complete-from.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { type DayRange, focusRange } from '../report-days.ts';
import { ReportRange } from '../report-range.tsx';
import { SideColumn, SideColumnLayout } from '../side-column.tsx';
import { useReportRange } from '../use-report-range.ts';
import { CloseMonthDialog, type Closing } from './close-month-dialog.tsx';
import { DayBookView, type DayBookViewProps } from './day-book-view.tsx';
import { EntryActions } from './entry-actions.tsx';
import { EntryDialogs, type EntryDialogsProps, type OpenDialog } from './entry-dialogs.tsx';
import { describeMissingDays, firstLoadedDay } from './held-entries.ts';
import { LocalEntriesTable } from './held-entries-table.tsx';
import { type DayBookSource, useDayBook } from './use-day-book.ts';
import { useEntrySetup, useIsCounter } from './use-entry-setup.ts';

export type DayBookProps = DayBookSource & {
  api: DayBookViewProps['api'] &
    EntryDialogsProps['api'] &
    Pick<Bridge, 'isCounter' | 'invoicingSetup' | 'closeMonth' | 'completeFrom'>;
  canRecord: boolean;
  /** The day book opens with only this day, such as "2026-03-14". If no day is given, it opens with the current month. */
  openDay?: string | undefined;
  canCloseMonth: boolean;
  timeZone: string;
};

const namesOnce = (names: readonly string[]) => [...new Set(names)].sort();

export function DayBook(props: DayBookProps) {
  const { api, canRecord, seesSales, away, shell, openDay, canCloseMonth, timeZone } = props;
  const today = calendarDate(new Date(), timeZone);
  const { range, picker } = useReportRange(today, openDay);
  const { round, readAgain } = useReloadCounter(shell);

  const records = canRecord && !away;
  const isCounter = useIsCounter(api);
  const { setup, problem: setupProblem, reload: reloadSetup } = useEntrySetup(api, records);
  const source = useDayBook(props, range, round);
  const { book, month, entries, held, unsent, isLocalOnly, isUnreachable } = source;
  const { data: report } = book;
  const completeFrom = useCompleteFrom(api, isLocalOnly);
  /** The first day whose entries are shown. If only this computer's entries are shown, a long range is cut at its start. */
  const listedFrom = range && isLocalOnly ? firstLoadedDay(range) : (range?.from ?? '');
  const missingDays = range && isLocalOnly ? describeMissingDays(range, completeFrom) : null;
  /**
   * The month that the user asked to close. Kept in this component, so that the dialog stays open while the day book's data
   * reloads.
   */
  const [closing, setClosing] = useState<Closing | null>(null);

  /** Set if an entry was saved for a day that wasn't shown, so that the user is told. `range` contains the selected days. */
  const [outside, setOutside] = useState<{ day: string; range: DayRange } | null>(null);
  /** Whether an entry was saved before the day book had loaded. A message then says that the entry will be shown later. */
  const [isUnseen, setIsUnseen] = useState(false);

  const [open, setOpen] = useState<OpenDialog | null>(null);
  const [flagsVersion, setFlagsVersion] = useState(0);
  const { flags } = useRecordFlags(records ? held.map(({ id }) => id) : [], flagsVersion);
  const flagged = new Set(flags.filter(({ settled }) => !settled).map(({ aggregateId }) => aggregateId));

  const offersCategories = setup?.voucherEntryCategories?.some(({ retired }) => !retired) ?? false;
  const canAdd = records && offersCategories;
  /** Opens a form for an entry. Loads the setup again, because a vendor may have been retired or restored meanwhile. */
  function openForm(form: OpenDialog) {
    reloadSetup();
    setOpen(form);
  }
  const add = canAdd ? (day: string) => openForm({ kind: 'add', day }) : undefined;
  /**
   * Returns the selected day, or today if no single day is selected. Called on each click, because midnight may have passed since
   * the page was rendered.
   */
  function entryDay(): string {
    const now = calendarDate(new Date(), timeZone);
    if (!range) return now;
    const { from, to } = focusRange(picker.focus, now);
    return from === to ? from : now;
  }

  const actionsFor = (entry: VoucherEntry) => (
    <EntryActions
      entry={entry}
      hasFlag={flagged.has(entry.id)}
      canCorrect={Boolean(setup)}
      onFlags={() => setOpen({ kind: 'flags', entry })}
      onCorrect={() => openForm({ kind: 'correct', entry })}
      onVoid={() => setOpen({ kind: 'void', entry })}
    />
  );
  const rowActions = records ? actionsFor : undefined;

  function changed() {
    setOpen(null);
    shell.statusChanged();
    readAgain();
  }
  function openDialog(next: OpenDialog | null) {
    if (open?.kind === 'flags') setFlagsVersion(now => now + 1);
    setOpen(next);
  }

  // Once a month's accounts are closed, the button "Close month…" disappears. The focus then moves to the date picker.
  const content = useRef<HTMLDivElement>(null);
  useLostFocus(closing, () => content.current?.querySelector<HTMLElement>('input:not([type=radio])')?.focus());

  const { figuresRef, footRef, parts } = useSideSlots();
  return (
    <Page title="Day book">
      <SideSlotsProvider value={parts}>
        <SideColumnLayout
          side={
            <SideColumn
              label="Day book summary"
              childrenRef={figuresRef}
              steps={
                <>
                  <div ref={footRef} className="grid gap-2 empty:hidden" />
                  {add && (
                    <Button className={mainButton} onClick={() => add(entryDay())}>
                      Add expense
                    </Button>
                  )}
                </>
              }
            />
          }
        >
          <div ref={content} className="grid gap-3">
            <ReportRange {...picker} />
            {timeZone === 'UTC' && <Notice>The lab’s time zone can’t be read here, so days are counted in UTC.</Notice>}
            <LoadProblem problem={setupProblem} onRetry={reloadSetup} />
            {records && setup === null && (
              <Notice>
                Invoicing setup has not reached this computer yet. Connect once to load the categories and payment modes.
              </Notice>
            )}
            {records && setup && !offersCategories && (
              <Notice>There are no categories yet. An administrator adds them in Invoicing setup.</Notice>
            )}
            {outside && outside.range === range && (
              <Notice>{`Saved for ${formatDay(outside.day)}, outside the days shown`}</Notice>
            )}
            {isUnseen && !report && !isLocalOnly && <Notice>Saved. It will show when the day book loads.</Notice>}
            <LoadProblem problem={source.entriesProblem} onRetry={source.readEntriesAgain} />
            {isLocalOnly && (
              <>
                <WhyLocalOnly seesSales={seesSales} onRetry={isUnreachable ? readAgain : undefined} />
                {missingDays && <Notice>{missingDays.notice}</Notice>}
                <LocalEntriesTable
                  entries={entries}
                  rowActions={rowActions}
                  onAddForDay={add}
                  totalsLabel={missingDays?.totalsLabel ?? 'Total'}
                />
              </>
            )}
            {!isLocalOnly && (
              <DayBookView
                api={api}
                range={range}
                timeZone={timeZone}
                shell={shell}
                book={book}
                month={month}
                unsent={unsent}
                held={held}
                rowActions={rowActions}
                onAddForDay={add}
                onClose={canCloseMonth && !away ? setClosing : undefined}
              />
            )}
          </div>
        </SideColumnLayout>
      </SideSlotsProvider>
      <CloseMonthDialog
        api={api}
        // The number of unsent entries is known only while the day book (`report`) is loaded. Otherwise, the dialog keeps the
        // number that it was opened with.
        closing={closing && (report ? { ...closing, unsent: unsent.length } : closing)}
        timeZone={timeZone}
        onClose={() => setClosing(null)}
        onClosed={closed => {
          setClosing(null);
          month.markClosed(closed);
          readAgain();
        }}
      />
      <EntryDialogs
        api={api}
        shell={shell}
        open={open}
        onOpen={openDialog}
        setup={setup}
        isCounter={isCounter}
        today={today}
        timeZone={timeZone}
        suggestions={namesOnce([
          ...entries.map(({ payee }) => payee),
          ...(setup?.vendors ?? []).filter(({ retired }) => !retired).map(({ name }) => name),
        ])}
        closedThrough={source.closedThrough}
        onAdding={() => setOutside(null)}
        onAdded={day => {
          setIsUnseen(!report);
          if (range && (day < listedFrom || day > range.to)) setOutside({ day, range });
          changed();
        }}
        onChanged={changed}
      />
    </Page>
  );
}

/** Explains why the day book shows only this computer's own entries, without sales and balances. */
const WhyLocalOnly = ({ seesSales, onRetry }: { seesSales: boolean; onRetry: (() => void) | undefined }) => (
  <div role="group" aria-label="Day book source" className="flex flex-wrap items-center gap-x-3 gap-y-1">
    <Notice>
      {seesSales
        ? 'Sales and the balance show when the server can be reached.'
        : 'Sales and the balance need the Finance reports permission.'}
    </Notice>
    {onRetry && (
      <Button size="sm" onClick={onRetry}>
        Try again
      </Button>
    )}
  </div>
);
