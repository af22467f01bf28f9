import type { DiscountRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import {
  classes,
  ignorePressAndTypingUntilNoticeClosed,
  KeyBar,
  Loading,
  Mailbox,
  type MailboxHandle,
  type MailboxItem,
  Notice,
  Page,
  REACTS_MS,
} from '@orvane/ui-kit';
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { isTypingOrInMenu } from '../../keys/is-typing.ts';
import { singleLetterShortcutOf } from '../../keys/single-letter-shortcut-of.ts';
import { NameInRow } from '../../look/name-in-row.tsx';
import { numbered, shortNumber } from '../../look/patient-invoice-ref.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { REREAD_MS, useReloadCounter } from '../../reading/use-reload-counter.ts';
import { ChangesOff } from '../../records/changes-off.tsx';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { LoadProblem } from '../../records/load-problem.tsx';
import { isCutOff, problemText } from '../../records/office-problems.ts';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { RequestCard } from './request-card.tsx';
import { byOldest, LONG_WAIT_MS, waited, waitedMs } from './request-texts.ts';
import { useOpenOrNextRequest } from './use-open-or-next-request.ts';

export const APPROVAL_PROBLEMS: RefusalWords = {
  NOT_PENDING: 'Someone already decided this one. The list now shows what is still waiting.',
  NOT_FOUND: 'That invoice is no longer waiting. The list now shows what is still waiting.',
  FORBIDDEN: 'You don’t have permission to approve discounts. Ask an administrator.',
};

type ApprovalsScreenProps = {
  api: Pick<Bridge, 'listDiscountRequests' | 'decideDiscount' | 'counterLimits' | 'getSettings'>;
  loggedInOffline: boolean;
  shell: ShellLink;
  now?: () => Date;
};

/**
 * Lists the discounts that wait for approval, because they are above the limit of the staff member who gave them. The oldest is
 * first, because its patient may have waited longest at the desk.
 */
export function ApprovalsScreen({ api, loggedInOffline, shell, now = () => new Date() }: ApprovalsScreenProps) {
  const load = async () => (await api.listDiscountRequests()).sort(byOldest);
  const { data, problem, canChange, changesOff, reload, noteFailure } = useAdminData(shell, loggedInOffline, load);
  useReloadRequestsAndMenu(shell, data, reload);
  const timeZone = useLabTimeZone(api);
  const { request, choose, noteDecided, isSeen, hearArrow } = useOpenOrNextRequest(data);
  const [refusal, setRefusal] = useState<string | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const { busy, run } = useAttempt({}, { isRefused: hasFailed });
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);
  const [list, showNext] = useFocusedNext(reload);
  const ground = useFocusOnArrival(list, request !== undefined && request !== null && timeZone !== null);

  async function sendAllowed({ patientInvoiceId }: DiscountRequest) {
    setRefusal(null);
    setFailed(false);
    try {
      await api.decideDiscount(patientInvoiceId, 'approved');
      noteDecided(patientInvoiceId);
    } catch (error) {
      noteFailure(error);
      setFailed(true);
      // If the connection was lost, another notice already says so.
      if (!isCutOff(error)) setRefusal(problemText(error, APPROVAL_PROBLEMS));
    }
    await showNext();
  }
  const allow = () => request && canChange && run(() => sendAllowed(request));

  function refuse() {
    if (!request || !canChange || busy) return;
    setRefusal(null);
    const { patientInvoiceId } = request;
    setConfirmation(
      refusalOf(request, async () => {
        await api.decideDiscount(patientInvoiceId, 'refused');
        noteDecided(patientInvoiceId);
      }),
    );
  }

  function hearKeys(event: KeyboardEvent) {
    // When another discount request has just opened by itself, the keys A (allow) and R (refuse) are ignored for a moment.
    // `undefined` means the default time. R is ignored for less time, because it only opens a question, while A allows the
    // discount at once.
    const step = { a: { act: allow, afterMs: undefined }, r: { act: refuse, afterMs: REACTS_MS } }[
      singleLetterShortcutOf(event) ?? ''
    ];
    if (!step) return;
    event.preventDefault();
    // While a decision is being sent, the keys A (allow) and R (refuse) are ignored. The user probably means them for the next
    // discount request, which isn't open yet.
    if (busy) ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    else if (isSeen(event, step.afterMs)) step.act();
  }

  const notices = (
    <>
      <ChangesOff cause={changesOff} what="Discount approvals" onRetry={reload} />
      <LoadProblem problem={problem} onRetry={reload} />
      {refusal && <Notice tone="problem">{refusal}</Notice>}
    </>
  );
  const isShown = data !== null && timeZone !== null;
  const isWaiting = !loggedInOffline && problem === null;
  return (
    <Page title="Discount approvals">
      {/* A click between the controls gives this element the focus, so that the shortcuts still work. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: The element handles the shortcuts of the controls inside it. */}
      <div
        ref={ground}
        tabIndex={-1}
        className="flex h-full flex-col outline-none"
        onKeyDownCapture={hearArrow}
        onKeyDown={hearKeys}
      >
        <div className={classes('grid gap-2 empty:hidden', isShown && 'p-3')}>{notices}</div>
        {isShown ? (
          <div className="min-h-0 flex-1">
            <Mailbox
              ref={list}
              label="Discount requests"
              items={data.map(one => rowOf(one, now(), timeZone))}
              selected={request?.patientInvoiceId ?? null}
              onSelect={choose}
              empty="No discounts are waiting."
              nothingOpen={
                data.length === 0 ? 'Nothing is waiting for approval' : 'Choose a discount to allow or refuse it (↑ ↓ moves)'
              }
            >
              {request && (
                <>
                  <RequestCard
                    request={request}
                    timeZone={timeZone}
                    disabled={!canChange || busy}
                    onAllow={event => isSeen(event) && allow()}
                    onRefuse={refuse}
                  />
                  <KeyBar
                    label="Discount keys"
                    keys={[
                      { key: '↑ ↓', text: 'Move' },
                      ...(canChange
                        ? [
                            { key: 'A', text: 'Allow' },
                            { key: 'R', text: 'Refuse' },
                          ]
                        : []),
                    ]}
                  />
                </>
              )}
            </Mailbox>
          </div>
        ) : (
          isWaiting && <Loading from="server" onRetry={reload} />
        )}
      </div>
      <ConfirmChange
        confirmation={confirmation}
        specific={APPROVAL_PROBLEMS}
        onClose={() => setConfirmation(null)}
        onDone={showNext}
        onDraft={shell.reportDraft}
        onFailure={error => {
          noteFailure(error);
          reload();
        }}
      />
    </Page>
  );
}

/**
 * Reloads the requests after each sync and every minute. If the waiting requests have changed, the number beside "Discounts" in the
 * menu is reloaded too, so that it agrees with the list.
 */
function useReloadRequestsAndMenu(shell: ShellLink, requests: readonly DiscountRequest[] | null, reload: () => Promise<unknown>) {
  const { round } = useReloadCounter(shell, REREAD_MS);
  useEffect(() => {
    if (round > 0) reload();
  }, [round, reload]);

  const waiting = requests?.map(({ patientInvoiceId }) => patientInvoiceId).join();
  useEffect(() => {
    if (waiting !== undefined) shell.statusChanged();
  }, [shell, waiting]);
}

/** Moves the focus into the list when the screen opens, so that the shortcuts work at once. */
function useFocusOnArrival(list: RefObject<MailboxHandle | null>, isShown: boolean) {
  const ground = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { activeElement: focused, body } = document;
    const isAround = focused !== body && focused !== ground.current && focused?.contains(ground.current);
    if (isShown && isAround) list.current?.focusList();
  }, [list, isShown]);
  return ground;
}

/** Returns a function that reloads the discount requests and then moves the focus to the selected request in the list. */
function useFocusedNext(reload: () => Promise<unknown>) {
  const list = useRef<MailboxHandle>(null);
  const [shown, setShown] = useState(0);
  useEffect(() => {
    if (shown > 0 && !isTypingOrInMenu()) list.current?.focusList();
  }, [shown]);
  const showNext = async () => {
    await reload();
    setShown(count => count + 1);
  };
  return [list, showNext] as const;
}

function rowOf(request: DiscountRequest, now: Date, timeZone: string): MailboxItem {
  const { patientInvoiceId, number, patientName, discountPaise, reasonName, requestedBy } = request;
  return {
    id: patientInvoiceId,
    label: `${shortNumber(number) ?? number} ${patientName}`,
    title: <NameInRow name={patientName} />,
    aside: formatRupees(discountPaise),
    detail: numbered(number, undefined, `${reasonName ?? 'None given'} · ${requestedBy}`),
    status: (
      <span className={classes(waitedMs(request, now) >= LONG_WAIT_MS && 'text-warn')}>{waited(request, now, timeZone)}</span>
    ),
    heading: 'Waiting',
  };
}

function refusalOf({ number, patientName, discountPaise }: DiscountRequest, run: () => Promise<unknown>): ChangeConfirmation {
  return {
    title: `Refuse the discount for ${patientName}?`,
    explanation: `The ${formatRupees(discountPaise)} discount is refused, and invoice ${shortNumber(number) ?? number} is charged in full. This can’t be undone.`,
    confirmLabel: 'Refuse',
    needsReason: false,
    danger: true,
    run,
  };
}
