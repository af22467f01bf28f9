// Today's statement of the money collected on this computer. It loads only when the user clicks its button.
import type { CollectionStatement } from '@orvane/contracts';
import { calendarDate, rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, isFocusLost, Notice, sideButton } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { PageActionsProvider, usePageActions } from '../../look/page-slots.tsx';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { dayName } from '../day-name.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';
import { personName, type StaffMember, useStaff } from './staff-names.ts';
import { StatementView, type StatementViewProps } from './statement-view.tsx';

/**
 * A statement may be printed hours after it was loaded, even on the next day. So the day that it covers and the time of loading
 * are kept with it.
 */
type ReadStatement = { statement: CollectionStatement; day: string; readAt: string };

const isOver = ({ day }: ReadStatement, timeZone: string) => day !== calendarDate(new Date(), timeZone);

type Outcome = {
  /** The last loaded statement. It stays if loading it again fails. */
  read: ReadStatement | null;
  problem: string | null;
  /** Whether the user clicked the button. False if a shown statement was only updated. */
  isAsked: boolean;
};

export function useTodayStatement(api: Pick<Bridge, 'statementHere'>, timeZone: string | null) {
  const [outcome, setOutcome] = useState<Outcome>({ read: null, problem: null, isAsked: false });
  const [day, setDay] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const begin = useNewestRequest();

  async function load(day: string, zone: string, isAsked: boolean) {
    const isNewest = begin();
    setBusy(true);
    const { from, to } = rangeInstants({ from: day, to: day }, zone);
    const readAt = new Date().toISOString();
    const found = await api.statementHere(from, to).then(
      statement => ({ read: { statement, day, readAt }, problem: null }),
      error => ({ problem: problemText(error, CASH_PROBLEMS) }),
    );
    if (isNewest()) setOutcome(before => ({ ...before, ...found, isAsked }));
  }
  // The button must still be disabled when the outcome appears. The panel then notices that the button has lost the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each new outcome ends the request.
  useEffect(() => setBusy(false), [outcome]);

  function loadToday(zone: string) {
    const today = calendarDate(new Date(), zone);
    setDay(today);
    load(today, zone, true);
  }
  const { read } = outcome;
  const button = timeZone !== null && (
    <Button className={sideButton} disabled={busy} onClick={() => loadToday(timeZone)}>
      {read && !isOver(read, timeZone) ? 'Read again' : 'Show today’s statement'}
    </Button>
  );
  return {
    outcome,
    button,
    /** Loads a shown statement again. Call this after a cash count or removal, so that a printed statement contains it. */
    update: () => day !== null && timeZone !== null && load(day, timeZone, false),
  };
}

type PanelProps = {
  api: StatementViewProps['api'] & Pick<Bridge, 'staff'>;
  outcome: Outcome;
  timeZone: string;
};

export function TodayCollectionStatement({ api, outcome, timeZone }: PanelProps) {
  const { read, problem } = outcome;
  const actions = usePageActions();
  const staff = useStaff(api);
  const panel = useRef<HTMLElement>(null);
  // Scrolls to the statement, which appears below the ledger and may be out of view.
  useEffect(() => {
    if (!outcome.isAsked) return;
    panel.current?.scrollIntoView({ block: 'start' });
    // The button that loads the statement is disabled while loading, so it may have lost the focus. If so, the focus moves to the
    // statement.
    if (isFocusLost()) panel.current?.focus({ preventScroll: true });
  }, [outcome]);
  const name = read && isOver(read, timeZone) ? `Statement of ${dayName(read.day)}` : 'Today’s statement';
  return (
    <section ref={panel} tabIndex={-1} aria-label={name} className="grid scroll-mt-3 gap-3 outline-none">
      <div className="flex flex-wrap items-center gap-2">
        <h2 className="mr-auto font-title text-title font-bold">{name}</h2>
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
