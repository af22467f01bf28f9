// The cash count page: the amount expected in this computer's cash drawer, buttons to count cash or take it out, and the drawer's
// ledger.
import { calendarDate } from '@orvane/domain';
import { Button, Loading, mainButton, Notice, Page, sideButton } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { formatRupees } from '../../words/money-text.ts';
import { SideColumn, SideColumnLayout } from '../side-column.tsx';
import { CashLedger, type CashLedgerProps } from './cash-ledger.tsx';
import { NO_DRAWER } from './cash-problems.ts';
import { CountLine, type CountLineProps } from './count-line.tsx';
import { differenceText } from './counted-cash.ts';
import { DrawerFacts } from './drawer-facts.tsx';
import { RemoveDialog, type RemoveDialogProps } from './remove-dialog.tsx';
import type { StatementViewProps } from './statement-view.tsx';
import { TodayCollectionStatement, useTodayStatement } from './todays-statement.tsx';
import { useExpectedCash } from './use-expected-cash.ts';

/** How long a message stays on the screen after cash was counted or taken out of the drawer, in ms. */
const REMOVED_SHOWN_MS = 5000;

/**
 * Built from what the hooks and child components ask for, so a child that needs one more request
 * widens this type without an edit here.
 */
type Api = Parameters<typeof useExpectedCash>[0] &
  Parameters<typeof useLabTimeZone>[0] &
  Parameters<typeof useTodayStatement>[0] &
  StatementViewProps['api'] &
  CashLedgerProps['api'] &
  CountLineProps['api'] &
  RemoveDialogProps['api'];

type CashDrawerCountScreenProps = {
  api: Api;
  canCount: boolean;
  canRemove: boolean;
  canSeeStatement: boolean;
  shell: ShellLink;
  loggedInOffline?: boolean;
  viewerId?: string;
};

/**
 * Reads the drawer, draws the page around it and opens one of two dialogs. Both dialogs report
 * success through `end`, which refreshes everything that the change of cash can affect; `onClose`
 * alone just closes them.
 */
export function CashDrawerCountScreen(props: CashDrawerCountScreenProps) {
  const { api, canCount, canRemove, canSeeStatement, shell, loggedInOffline = false, viewerId = '' } = props;
  const timeZone = useLabTimeZone(api);
  // `round` goes to both the expected amount and the ledger, so the two follow the same counter.
  // The statement doesn't get it and has to be updated separately.
  const { round, readAgain } = useReloadCounter(shell);
  const { drawer, hasNone, problem } = useExpectedCash(api, shell, round);
  const statement = useTodayStatement(api, timeZone);
  // One value for both dialogs, so they can't be open together.
  const [open, setOpen] = useState<'count' | 'remove' | null>(null);
  // An object and not a bare string: each `end` makes a new one, so the effect below runs again
  // and the full display time starts over, even if the text is the same as before.
  const [outcome, setOutcome] = useState<{ text: string } | null>(null);

  useEffect(() => {
    if (!outcome) return;
    const timer = setTimeout(() => setOutcome(null), REMOVED_SHOWN_MS);
    // Without this cleanup, the timer of an earlier message could remove a later one too soon.
    return () => clearTimeout(timer);
  }, [outcome]);

  function start(dialog: 'count' | 'remove') {
    // The message about the last action would otherwise still stand beside the dialog of the next
    // one.
    setOutcome(null);
    setOpen(dialog);
  }

  // Runs after a count was saved or cash was taken out, with the text to show. The dialog got its
  // expected amount from `drawer`, which is out of date from here on, so the drawer and the ledger
  // are read again and the statement is updated.
  function end(text: string) {
    shell.statusChanged();
    setOutcome({ text });
    setOpen(null);
    readAgain();
    statement.update();
  }

  // True once the lab's time zone and the drawer are both known and this computer does have a
  // drawer. TypeScript also narrows `drawer` and `timeZone` through this constant, so the JSX
  // below can pass them without another null check.
  const isReady = timeZone !== null && drawer !== null && !hasNone;
  // Waits for the time zone, because `today` is the lab's day and not that of the computer. At
  // 20:00 UTC, a lab at UTC+5:30 is already at 01:30 on the next day.
  const ledger = timeZone !== null && (
    <CashLedger
      // A new key resets the ledger's selected drawer if this computer no longer has a cash drawer.
      key={String(hasNone)}
      api={api}
      here={!hasNone}
      canPick={canRemove}
      today={calendarDate(new Date(), timeZone)}
      timeZone={timeZone}
      viewerId={viewerId}
      loggedInOffline={loggedInOffline}
      round={round}
    />
  );
  // The two cash buttons need a drawer that is ready as well as the user's right to the action.
  // The statement's button depends only on `canSeeStatement`, so it is there on a computer without
  // a drawer too.
  const steps = (
    <>
      {canSeeStatement && statement.button}
      {isReady && canRemove && (
        <Button className={sideButton} onClick={() => start('remove')}>
          Take cash out
        </Button>
      )}
      {isReady && canCount && (
        <Button className={mainButton} onClick={() => start('count')}>
          Count cash
        </Button>
      )}
    </>
  );
  // Having no drawer takes precedence over a problem or the loading state. A user with `canRemove`
  // then still gets the ledger, where other drawers can be picked, while others get the
  // `NO_DRAWER` notice. With a drawer, the page shows the ledger when ready, a problem with a
  // retry button, or the loading state.
  return (
    <Page title="Cash count">
      <SideColumnLayout
        side={
          <SideColumn label="Cash drawer" steps={steps}>
            {isReady && canRemove && <p className="font-title text-lead font-bold">This counter</p>}
            {isReady && <DrawerFacts drawer={drawer} timeZone={timeZone} />}
            {outcome && (
              <p role="status" className="text-small font-semibold">
                {outcome.text}
              </p>
            )}
          </SideColumn>
        }
      >
        <div className="grid gap-4">
          {problem && !hasNone && (
            <div className="flex flex-wrap items-center gap-2">
              <Notice tone="problem">{problem}</Notice>
              <Button size="sm" onClick={readAgain}>
                Try again
              </Button>
            </div>
          )}
          {!isReady && !hasNone && !problem && <Loading from="computer" onRetry={readAgain} />}
          {hasNone && !canRemove && <Notice tone="problem">{NO_DRAWER}</Notice>}
          {(isReady || (hasNone && canRemove)) && ledger}
          {timeZone !== null && (statement.read || statement.problem) && (
            <TodayCollectionStatement api={api} read={statement.read} problem={statement.problem} timeZone={timeZone} />
          )}
        </div>
      </SideColumnLayout>
      {open === 'count' && drawer && (
        <CountLine
          api={api}
          shell={shell}
          expectedPaise={drawer.expectedPaise}
          viewerId={viewerId}
          onSaved={differencePaise => end(`Count saved. ${differenceText(differencePaise)}`)}
          onClose={() => setOpen(null)}
        />
      )}
      {open === 'remove' && drawer && (
        <RemoveDialog
          api={api}
          shell={shell}
          expectedPaise={drawer.expectedPaise}
          onRemoved={amountPaise => end(`${formatRupees(amountPaise)} taken out.`)}
          onClose={() => setOpen(null)}
        />
      )}
    </Page>
  );
}
