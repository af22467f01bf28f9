/*
 * Reads the invoices of the current or a chosen lab day, drops tests that have just been decided,
 * and shows the rest as a list with the open invoice beside it. Data passes through the hooks in
 * one direction: the page that was read goes to the hiding of decided tests, and the remaining
 * lines go to the queue, which yields the rows and the open line. A decision in the panel travels
 * back up: its tests are hidden at once, the shell is told, and the day is read again a little
 * later. The reload counter's round is shared by the reading and the hiding.
 */
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, hasPermission } from '@orvane/domain';
import {
  Hint,
  ignorePressAndTypingUntilNoticeClosed,
  KeyBar,
  LOOKS_UP_MS,
  Loading,
  Mailbox,
  Page,
  useMsSinceUnexpectedChange,
} from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import type { InvoiceReads } from '../../invoice-lists/invoice-reads.ts';
import { type InvoiceRow, tellNamesakesApart } from '../../invoice-lists/invoice-row.tsx';
import { ListDay } from '../../invoice-lists/list-day.tsx';
import { ListPage } from '../../invoice-lists/list-page.tsx';
import { useDayOrCurrentWork } from '../../invoice-lists/use-day-or-current-work.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { patientInList } from '../../patients/namesakes.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { REREAD_MS, useReloadCounter } from '../../reading/use-reload-counter.ts';
import { count } from '../../words/count.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { dayUnlessToday } from '../../words/time-text.ts';
import { lateShort, lateText } from '../lab-text.ts';
import { InvoiceCard } from '../work-item/invoice-card.tsx';
import { lateMinutesOf } from '../worklist/lab-board.ts';
import { ApprovalPanel, type ApprovalPanelProps } from './approval-panel.tsx';
import { useApprovalQueue } from './use-approval-queue.ts';
import { useHideDecidedTests } from './use-hide-decided-tests.ts';
import { waitingTests } from './use-waiting-test-snapshots.ts';

const TITLE = 'Approvals';

const WHOLE_DAY_AFTER_MS = 300;

/**
 * These are only the words in the key bar. Enter is handled through the list's onEnter and Esc in
 * useScreenKeys below, so a change here must be matched there.
 */
const KEYS = [
  { key: 'Enter', text: 'Go to the tests' },
  { key: 'Esc', text: 'To the list' },
];

const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to see results waiting for approval. Ask your administrator.',
};

type LabApprovalsScreenProps = {
  api: ApprovalPanelProps['api'] & InvoiceReads;
  permissions: readonly string[];
  shell: Pick<ShellLink, 'reportReadProblem' | 'onSynced' | 'statusChanged'>;
};

/**
 * The screen with the invoices whose results wait for approval. Once the user has approved all results of an invoice or sent them
 * back, the next invoice opens. If a colleague has decided any of them, the invoice stays open until the user moves on.
 */
export function LabApprovalsScreen({ api, permissions, shell }: LabApprovalsScreenProps) {
  // Null means that no day is picked, and the screen then follows the lab's today.
  const [day, setDay] = useState<string | null>(null);
  const [said, say, goOn] = useDoneMessage();
  const { round, readAgain } = useReloadCounter(shell, REREAD_MS);
  const reading = useDayOrCurrentWork({ api, shell, day, round });
  const { page, refusal } = reading;
  // A page can still belong to the day shown before. After a switch from today to yesterday,
  // page.labBusinessDay is still today and this is false until yesterday's page arrives. With no
  // day picked, the page must be of page.today.
  const isOfDay = page !== null && page.labBusinessDay === (day ?? page.today);
  // This must come before the queue, which would otherwise still list tests that were decided
  // after the last reading.
  const { lines, hideDecided } = useHideDecidedTests(reading, round);
  const { rows, line, isDecided, focusAsk, isChosen, list, ...queue } = useApprovalQueue(lines, isOfDay);
  const pane = useRef<HTMLDivElement>(null);
  const msSinceDecided = useMsSinceUnexpectedChange(isDecided);
  /** Just after a colleague's decision, a press may still be meant for a test that has disappeared. */
  const isDecisionSeen = (press: { timeStamp: number }) => msSinceDecided(press) >= LOOKS_UP_MS;
  useScreenKeys(pane, event => {
    // Arrows count here only in a decided invoice and while the focus is inside its pane. In an
    // undecided invoice this handler leaves them alone.
    const isArrow = isDecided && event.key.startsWith('Arrow') && pane.current?.contains(document.activeElement);
    // An arrow pressed less than LOOKS_UP_MS after the unexpected change is swallowed, because the
    // user may not have seen it yet. Esc is not held back, since it only leads to the list and
    // decides nothing.
    if (isArrow && !isDecisionSeen(event)) ignorePressAndTypingUntilNoticeClosed(event);
    else if (isArrow || event.key === 'Escape') queue.leaveToList();
  });
  const problem = refusal === null ? null : problemOf(refusal, PROBLEMS);
  // All hooks stand above this early return, because React needs the same hooks in the same order
  // on every render. A refusal without a page shows the problem alone, and neither of them means
  // still loading. If a page is there, the list stays and the problem is shown with it.
  if (!page) {
    return problem ? (
      <ListPage title={TITLE} problem={problem}>
        {null}
      </ListPage>
    ) : (
      <Page title={TITLE}>
        <Loading from="computer" />
      </Page>
    );
  }

  const { today, timeZone } = page;
  // One time serves all rows and the invoice card, so that they judge lateness by the same moment.
  // It moves on only when the screen renders again.
  const now = new Date();
  // The panel is keyed by the invoice id, so React builds a new one for each invoice and nothing
  // typed or selected in it carries over to the next patient.
  return (
    <ListPage
      title={TITLE}
      problem={problem}
      heading={
        // The message takes no width of its own and at most two lines. Otherwise the top bar could grow, and the list would move.
        <p role="status" title={said ?? undefined} className="line-clamp-2 w-0 min-w-full text-small font-semibold">
          {said}
        </p>
      }
    >
      <Mailbox
        ref={list}
        label={TITLE}
        items={tellNamesakesApart(rows.map(one => rowOf(one, page, now)))}
        view={page.labBusinessDay}
        selected={line?.patientInvoiceId ?? null}
        onSelect={id => {
          goOn();
          queue.choose(id);
        }}
        onEnter={queue.goIn}
        empty="No test is waiting for approval."
        nothingOpen={rows.length === 0 ? 'Nothing waiting for approval' : 'Choose an invoice to see its tests (↑ ↓ moves)'}
        footer={`${count(waitingTests(rows).length, 'test', 'tests')} waiting`}
        toolbar={
          <div role="group" aria-label="Filters" className="flex flex-wrap items-center gap-2">
            <ListDay
              day={day}
              today={today}
              onChange={next => {
                // The open invoice and the message belong to the day being left, so both are
                // cleared along with the change of day.
                setDay(next);
                queue.choose(null);
                say(null);
              }}
            />
            <Hint label="Approvals">
              Tests come here when the lab’s approval mode is Manual (Setup → This lab → Lab settings). Approve releases the
              result; if you sign for the test’s department, your signature goes on the report. Send back returns the test, with
              your note, to the person who entered it.
            </Hint>
          </div>
        }
      >
        {line && (
          // In a decided invoice, a click leads to the list, where ↓ opens the next invoice.
          // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: Esc also leads to the list.
          <div
            ref={pane}
            tabIndex={-1}
            className="grid min-h-full content-start gap-3 outline-none"
            onClick={event => isDecided && isDecisionSeen(event) && queue.leaveToList()}
          >
            <InvoiceCard line={line} timeZone={timeZone} now={now} />
            <KeyBar label="List keys" keys={KEYS} />
            <ApprovalPanel
              key={line.patientInvoiceId}
              api={api}
              lines={[line]}
              timeZone={timeZone}
              canApprove={hasPermission(permissions, 'lab-test-results.approve')}
              onChanged={decided => {
                // Hiding comes first, so the decided tests don't have to wait for the delayed
                // reading to leave the list.
                hideDecided(decided);
                shell.statusChanged();
                // The back end handles one request at a time. The delay lets the next test load before all invoices of the
                // day are loaded again.
                setTimeout(readAgain, WHOLE_DAY_AFTER_MS);
              }}
              onApproved={say}
              onDecided={queue.openNext}
              focusAsk={focusAsk}
              isChosen={isChosen}
            />
          </div>
        )}
      </Mailbox>
    </ListPage>
  );
}

/**
 * The browser test for typing by heart relies on this row: it finds it by a label that starts with
 * the day number, such as R1-007, and counts the waiting tests by splitting the row's text at the
 * dots.
 */
function rowOf(line: WorkInvoiceLine, { today, timeZone }: WorkInvoicePage, now: Date): InvoiceRow {
  const { patientInvoiceId, number, dayNumber, patient, placedAt } = line;
  // The day is taken in the page's time zone before it is compared with today. An invoice placed
  // at 20:00 UTC belongs to the next day in a lab at UTC+5:30, where it is 01:30.
  const day = dayUnlessToday(calendarDate(placedAt, timeZone), today);
  // Null means no late mark. The check below is against null, not for a truthy value, so 0 minutes
  // would still show one.
  const late = lateMinutesOf(line, now);
  return {
    id: patientInvoiceId,
    patient: patientInList(patient),
    label: `${dayNumber} ${patient.name}`,
    title: patient.name,
    aside: <PatientInvoiceRef number={number} dayNumber={dayNumber} className="font-normal text-muted" />,
    detail: joinWithDots(day, ...waitingTests([line]).map(({ shortCode }) => shortCode)),
    status: late !== null && (
      <span title={lateText(late)} className="text-late">
        {lateShort(late)}
      </span>
    ),
  };
}
