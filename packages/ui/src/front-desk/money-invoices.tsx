/*
 * Shows patient invoices as a list with a text search and a Due filter, next to the opened invoice
 * or draft. The search and the filter form one request, and sometimes a second request with the
 * opposite filter adds invoices that the first leaves out. Rows appear only when both the billing
 * settings, which supply the time zone, and the first answer have arrived. The id of the open row
 * decides what the detail pane shows. Both requests share one reload counter, so a save or a
 * change of row refreshes them together.
 */
import { calendarDate, hasPermission } from '@orvane/domain';
import { FilterPills, Loading, Notice } from '@orvane/ui-kit';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { comparePlaced } from '../invoice-lists/board-status.ts';
import { toFoundInvoice } from '../invoice-lists/find-meant.ts';
import { tellNamesakesApart } from '../invoice-lists/invoice-row.tsx';
import { InvoiceSearch } from '../invoice-lists/invoice-search.tsx';
import { isDayNumber } from '../invoice-lists/typed-day-number.ts';
import { useOpenFirstRow, useOpenRow } from '../invoice-lists/use-open-row.ts';
import { pickInOrder, useShowOnly } from '../invoice-lists/use-show-only.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing/invoicing-problems.ts';
import { moneyPowersOf } from '../invoicing/money-page/invoice-money.ts';
import { PatientInvoiceDetail } from '../invoicing/money-page/patient-invoice-detail.tsx';
import { useBilling } from '../invoicing/use-billing.ts';
import { searchText } from '../patients/search-text.ts';
import { isLoading } from '../reading/use-answer.ts';
import { useCompleteFrom } from '../reading/use-complete-from.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';
import { useReloadCounter } from '../reading/use-reload-counter.ts';
import { useReportReadProblem } from '../reading/use-report-read-problem.ts';
import { useDraft } from '../saving/use-draft.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { moneyRow } from './desk-rows.tsx';
import { InvoicesFrame } from './invoices-frame.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { useDraftPanes } from './use-draft-panes.tsx';

const LIST_LIMIT = 100;
const currentTime = () => new Date();
/**
 * The entry after the spread wins over a FORBIDDEN text from the shared set. The other texts still
 * come from there, such as the one for a missing invoicing setup in openInvoice.
 */
const PROBLEMS: RefusalWords = {
  ...PATIENT_INVOICE_PROBLEMS,
  FORBIDDEN: 'You don’t have permission to look up invoices. Ask your administrator.',
};

/** Lists the invoices on this computer with the amounts due, for users who aren't allowed to see the laboratory's work. */
export function MoneyInvoices({ api, permissions, shell, now = currentTime, openPatientInvoice, documents }: InvoicesInput) {
  const mayMake = hasPermission(permissions, 'patient-invoices.manage');
  // Printing needs the documents object as well as a permission. Either permission will do, so a
  // user who may manage invoices needs no separate one for printing.
  const canPrint = documents !== undefined && (mayMake || hasPermission(permissions, 'patient-invoice-reports.print'));
  const billing = useBilling(api);
  // Settings are null both while billing is loading and when it was refused. Only loadProblem
  // tells these two cases apart.
  const settings = billing && 'limits' in billing ? billing.limits : null;
  const completeFrom = useCompleteFrom(api);
  const loadProblem = billing && 'refusal' in billing ? problemOf(billing.refusal, PROBLEMS) : null;

  const [typed, setTyped] = useState('');
  const query = searchText(typed);
  // The permission only sets the starting value: users who can't manage invoices begin with the
  // unpaid ones. If the permissions change later, the filter stays as it is.
  const [dueOnly, setDueOnly] = useState(!mayMake);
  const { onlyIds, showOnly } = useShowOnly(query, dueOnly);

  const row = useOpenRow();
  const { round, readAgain, place } = useReloadCounter(shell);
  // Reloads the list when the user opens another invoice, because a payment may have been added to the previous one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(readAgain, [row.id, readAgain]);
  // Requests one invoice more than the list shows, to find out whether the list leaves out others.
  const asked = { search: query, dueOnly, withRefundsDue: true, limit: LIST_LIMIT + 1 };
  // The serialized request serves as the key, so a different search text or filter counts as a
  // different question, while round asks the same one again.
  const list = useQueuedAnswer(JSON.stringify(asked), () => api.listPatientInvoices(asked), round);
  // An answer of 101 invoices gives 100 rows here, and hasMore compares the uncut length with the
  // limit. The memo keeps the same array between renders, so the memos below don't run again
  // without need.
  const listed = useMemo(() => list.answer?.slice(0, LIST_LIMIT) ?? null, [list.answer]);
  useReportReadProblem(shell, list);
  // The other filter may hide an invoice that the typed text means, or leave out an older unpaid one with the typed number.
  const findsOthers = query !== '' && (dueOnly || isDayNumber(query));
  // Only the filter differs from the first request. When no second answer is needed, null is
  // passed below instead of a key.
  const askedOthers = { ...asked, dueOnly: !dueOnly };
  const others = useQueuedAnswer(
    findsOthers ? JSON.stringify(askedOthers) : null,
    () => api.listPatientInvoices(askedOthers),
    round,
  );
  // An invoice can be in both answers, so the map keeps one line for each id. If the list has A
  // and B and the other answer has B and C, the result is A, B, C, with B's data taken from the
  // other answer.
  const found = useMemo(() => {
    const lines = [...(listed ?? []), ...(others.answer ?? [])];
    return [...new Map(lines.map(line => [line.patientInvoice.id, line])).values()];
  }, [listed, others.answer]);
  // Picked invoices are looked up in found, not in listed, because the current filter may have
  // left them out. Without a pick, the swapped arguments reverse the order of comparePlaced, and
  // toSorted copies the array so that the memoized answer isn't changed.
  const items = useMemo(() => {
    if (!settings || !listed) return [];
    const lines = onlyIds
      ? pickInOrder(onlyIds, found, ({ patientInvoice }) => patientInvoice.id)
      : listed.toSorted((a, b) => comparePlaced(b.patientInvoice, a.patientInvoice));
    return tellNamesakesApart(lines.map(item => moneyRow(item, settings.timeZone)));
  }, [settings, listed, onlyIds, found]);

  // Clears both the text and the filter, as either can hide the invoice that is about to open. It
  // must stay the same function between renders: the effect below depends on it, and would
  // otherwise run again and wipe what the user types.
  const showEverything = useCallback(() => {
    setTyped('');
    setDueOnly(false);
  }, []);
  const drafts = useDraftPanes({
    api,
    permissions,
    shell,
    row,
    canPrint,
    showAll: showEverything,
    // Opens the saved invoice and then reloads, because the list in memory was read before the
    // save. A save behind another open row only reloads and leaves that row open.
    onSaved(id, takesFocus) {
      row.open(id, takesFocus);
      readAgain();
    },
    onSavedBehind: readAgain,
  });
  // Compares the object and not its id, so a new object with the same id opens the invoice again.
  useEffect(() => {
    if (!openPatientInvoice) return;
    showEverything();
    row.open(openPatientInvoice.id, true);
  }, [openPatientInvoice, row.open, showEverything]);
  useOpenFirstRow(row, items[0]?.id, onlyIds !== null);
  const timeZone = settings?.timeZone;
  // There is no date until the time zone is known. The search doesn't see the placeholder, because
  // days is null in the same case.
  const today = timeZone === undefined ? '' : calendarDate(now(), timeZone);
  // A draft's row stays selected, but its id must not reach openInvoice, which expects the id of a
  // saved invoice.
  const openId = row.id !== null && drafts.isDraft(row.id) ? null : row.id;
  /** Whether a payment is typed. It is reported, because changed permissions may replace this list and its dialog. */
  const [hasTypedMoney, setTypedMoney] = useState(false);
  useDraft(shell.reportDraft, hasTypedMoney);
  // The order of the checks matters: setup can be read only after the loading and refused states
  // are ruled out. A refusal renders nothing here, because the frame already receives it as its
  // problem.
  function openInvoice(id: string) {
    if (!billing) return <Loading from="computer" shape="record" />;
    if ('refusal' in billing) return null;
    if (!billing.setup) return <Notice tone="problem">{PROBLEMS.NO_INVOICING_SETUP}</Notice>;
    return (
      <PatientInvoiceDetail
        api={api}
        patientInvoiceId={id}
        title="Invoices"
        setup={billing.setup}
        settings={billing.limits}
        {...moneyPowersOf(permissions)}
        onBack={row.focusList}
        backArrow={false}
        focusAsk={row.focusAsk}
        onDraft={unsaved => setTypedMoney(unsaved !== null)}
        shell={shell}
        documents={documents}
      />
    );
  }

  // A billing problem takes precedence over this one. While the settings are still missing, this
  // problem is passed only as the text of the empty list.
  const listProblem = list.refusal !== null ? problemOf(list.refusal, PROBLEMS) : null;
  return (
    <InvoicesFrame
      ref={row.list}
      drafts={drafts}
      place={place}
      problem={loadProblem ?? (settings ? listProblem : null)}
      items={items}
      view={[query, dueOnly, onlyIds]}
      completeFrom={!dueOnly && query !== '' ? completeFrom : null}
      // Without a search and a filter, everybody knows that there are more.
      hasMore={(query !== '' || dueOnly) && !onlyIds && (list.answer?.length ?? 0) > LIST_LIMIT}
      isSearching={query !== ''}
      selected={row.id}
      onSelect={row.choose}
      toolbar={
        <>
          <InvoiceSearch
            label="Search invoices"
            value={typed}
            onChange={setTyped}
            rows={items}
            openId={row.id}
            onOpen={id => row.choose(id, 'pointer')}
            findMatches={() => found.map(toFoundInvoice)}
            days={timeZone === undefined ? null : { today, labBusinessDay: today, timeZone }}
            onlyIds={onlyIds}
            showOnly={showOnly}
            isLooking={isLoading(list) || (findsOthers && isLoading(others))}
          />
          <FilterPills
            label="Status"
            size="sm"
            items={[
              { id: 'all', label: 'All' },
              { id: 'due', label: 'Due', ...(dueOnly && listed && { count: listed.length, digits: 2 }) },
            ]}
            active={dueOnly ? 'due' : 'all'}
            onChange={id => setDueOnly(id === 'due')}
          />
        </>
      }
      empty={
        loadProblem ??
        (settings && list.answer ? emptyList(query, dueOnly) : (listProblem ?? <Loading from="computer" onRetry={readAgain} />))
      }
    >
      {openId !== null && openInvoice(openId)}
    </InvoicesFrame>
  );
}

/**
 * Called only after the settings and the answer have arrived, so a list that is still loading
 * isn't described as empty. With “devi” typed and the Due filter on, it gives: No invoice matches
 * “devi” with money due.
 */
function emptyList(query: string, dueOnly: boolean): string {
  if (query) return `No invoice matches “${query}”${dueOnly ? ' with money due' : ''}.`;
  return dueOnly ? 'No invoice has money due.' : 'No invoices on this computer yet.';
}
