// Today's statement of the money collected on this computer. It loads only when the user clicks its button.
import type { CollectionStatement } from '@orvane/contracts';
import { calendarDate, rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, isFocusLost, Notice, sideButton } from '@orvane/ui-kit';
import { useContext, useEffect, useRef, useState } from 'react';
import { ThisComputerContext } from '../../access/this-computer.ts';
import { PageActionsProvider, usePageActions } from '../../look/page-slots.tsx';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { useChange } from '../../records/use-change.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { dayName } from '../day-name.ts';
import { readAtText } from '../table-meta.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';
import { personName, type StaffMember, useStaff } from './staff-names.ts';
import { StatementView, type StatementViewProps } from './statement-view.tsx';

/**
 * A statement may be printed hours after it was loaded, even on the next day. So the day that it covers and the time of loading
 * are kept with it.
 */
type ReadStatement = {
  statement: CollectionStatement;
  day: string;
  readAt: string;
  /** Whether a shown statement was loaded again without a click on its button. */
  isUpdate: boolean;
};

const isOver = ({ day }: ReadStatement, timeZone: string) => day !== calendarDate(new Date(), timeZone);

export function useTodayStatement(api: Pick<Bridge, 'statementHere'>, timeZone: string | null) {
  const [read, setRead] = useState<ReadStatement | null>(null);
  /** The day for which the user asked last. */
  const [day, setDay] = useState<string | null>(null);
  const { run, busy, problem, setProblem } = useChange(() => {}, CASH_PROBLEMS);
  const begin = useNewestRequest();

  async function load(day: string, zone: string, isUpdate: boolean) {
    const isNewest = begin();
    const { from, to } = rangeInstants({ from: day, to: day }, zone);
    const readAt = new Date().toISOString();
    const statement = await api.statementHere(from, to);
    if (!isNewest()) return;
    setRead({ statement, day, readAt, isUpdate });
    setProblem(null);
  }

  function loadToday(zone: string) {
    const today = calendarDate(new Date(), zone);
    setDay(today);
    run(() => load(today, zone, false));
  }

  /** Loads a shown statement again. Call this after a cash count or removal, so that a printed statement contains it. */
  function update() {
    if (day === null || timeZone === null) return;
    load(day, timeZone, true).catch(error => setProblem(problemText(error, CASH_PROBLEMS)));
  }

  const button = timeZone !== null && (
    <Button className={sideButton} disabled={busy} onClick={() => loadToday(timeZone)}>
      {read && !isOver(read, timeZone) ? 'Read again' : 'Show today’s statement'}
    </Button>
  );
  return { read, problem, button, update };
}

type PanelProps = {
  api: StatementViewProps['api'] & Pick<Bridge, 'staff'>;
  read: ReadStatement | null;
  problem: string | null;
  timeZone: string;
};

export function TodayCollectionStatement({ api, read, problem, timeZone }: PanelProps) {
  const actions = usePageActions();
  const staff = useStaff(api);
  const { computerName } = useContext(ThisComputerContext);
  const panel = useRef<HTMLElement>(null);
  // Scrolls to the statement, which appears below the ledger and may be out of view.
  useEffect(() => {
    if (!problem && (!read || read.isUpdate)) return;
    panel.current?.scrollIntoView({ block: 'start' });
    // The button that loads the statement is disabled while loading, so it may have lost the focus. If so, the focus moves to the
    // statement.
    if (isFocusLost()) panel.current?.focus({ preventScroll: true });
  }, [read, problem]);
  const name = read && isOver(read, timeZone) ? `Statement of ${dayName(read.day)}` : 'Today’s statement';
  return (
    <section ref={panel} tabIndex={-1} aria-label={name} className="grid scroll-mt-3 gap-3 outline-none">
      <div className="flex flex-wrap items-center gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-3">
          <h2 className="font-title text-title font-bold">{name}</h2>
          <span className="text-small text-muted">
            {joinWithDots('This computer only', read && readAtText({ from: read.day, to: read.day }, timeZone, read.readAt))}
          </span>
        </div>
        {actions.holder}
      </div>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {read && (
        <PageActionsProvider value={actions.node}>
          <StatementView
            api={api}
            statement={replaceStaffIdsByNames(read.statement, staff)}
            period={{ from: read.day, to: read.day }}
            timeZone={timeZone}
            readAt={read.readAt}
            computerName={computerName}
          />
        </PageActionsProvider>
      )}
    </section>
  );
}

/** Unknown ids become empty text, since ids are never shown. */
export function replaceStaffIdsByNames(statement: CollectionStatement, staff: readonly StaffMember[]): CollectionStatement {
  const nameOf = (person: string | null) => personName(person, staff) ?? '';
  return {
    ...statement,
    counts: statement.counts.map(count => ({
      ...count,
      countedBy: nameOf(count.countedBy),
      checkedBy: nameOf(count.checkedBy),
    })),
    removals: statement.removals.map(removal => ({ ...removal, removedBy: nameOf(removal.removedBy) })),
  };
}
