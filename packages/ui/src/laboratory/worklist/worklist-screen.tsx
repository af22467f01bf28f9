/*
 * Shows the lab's invoices as a list with search and filters, and the chosen invoice beside it.
 * The invoices come from the page of a day or, during a search, from the search results. The
 * view's `holds`, the filter and the sort order then decide which become rows, unless `onlyIds`
 * names the rows itself. Claims, sent-back results and flags arrive separately and are added to
 * the rows by invoice id. A higher `round` makes the hooks read again, so a change in the open
 * invoice reaches the list through `readAgain`.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { hasAnyPermission, hasPermission, type Permission } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Hint, Loading, Mailbox, Notice, Page } from '@orvane/ui-kit';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { isFinished, isInvoiceCancelled, toCollect } from '../../invoice-lists/board-status.ts';
import { findCompleteFrom, InvoiceCount } from '../../invoice-lists/complete-from.tsx';
import { useInvoiceFlags } from '../../invoice-lists/group-open-flags-by-invoice.tsx';
import { findDay, withMatchingWork } from '../../invoice-lists/invoice-reads.ts';
import { tellNamesakesApart } from '../../invoice-lists/invoice-row.tsx';
import { InvoiceSearch } from '../../invoice-lists/invoice-search.tsx';
import { ListDay } from '../../invoice-lists/list-day.tsx';
import { ListPage } from '../../invoice-lists/list-page.tsx';
import { listProblem } from '../../invoice-lists/list-problem.ts';
import { isDayNumber } from '../../invoice-lists/typed-day-number.ts';
import { useDayOrCurrentWork } from '../../invoice-lists/use-day-or-current-work.ts';
import { findFirstUnfoldedRow, useFoldedGroups } from '../../invoice-lists/use-folded-groups.ts';
import { useInvoiceSearch } from '../../invoice-lists/use-invoice-search.ts';
import { type LinkedInvoice, useLinkedInvoice } from '../../invoice-lists/use-linked-invoice.ts';
import { useOpenLine } from '../../invoice-lists/use-open-line.ts';
import { useOpenFirstRow, useOpenRow } from '../../invoice-lists/use-open-row.ts';
import { pickInOrder, useShowOnly } from '../../invoice-lists/use-show-only.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { isLoading } from '../../reading/use-answer.ts';
import { REREAD_MS, useReloadCounter } from '../../reading/use-reload-counter.ts';
import { WorkItem } from '../work-item/work-item.tsx';
import { type LabContext, type LabFilter, labCounts, labGroups } from './lab-board.ts';
import { useWorkersByInvoice } from './use-workers-by-invoice.ts';
import { MoreFilters, StatusPills } from './worklist-filters.tsx';
import { worklistItem } from './worklist-item.tsx';
import {
  emptyDayText,
  emptySearchText,
  filterAndGroupLines,
  NO_LAB_FILTER,
  SORTS,
  VIEWS,
  type WorklistSort,
  type WorklistView,
} from './worklist-views.ts';

const LATE_HINT =
  'An invoice is late when it is past its ready time, or when a test takes longer than its turnaround time (counted from sample collection to release).';

/**
 * One of these permissions is enough to count as someone who works on results. A user with neither
 * is treated as speaking to patients, whatever the view says.
 */
const WORKS_ON_RESULTS: readonly Permission[] = ['lab-test-results.enter', 'lab-test-results.approve'];

/**
 * Defined outside the component so that the default `now` is the same function in every render. A
 * new function each time would change `contextNow` and make the rows be computed again on each
 * render.
 */
const currentTime = () => new Date();

export type WorklistScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  staffId: string;
  shell: ShellLink;
  view: WorklistView;
  /** The id of the lab test that a link leads to. The screen opens with this test's invoice. */
  openTestId?: string | undefined;
  now?: () => Date;
};

/** The screen with the lab's list of invoices. The open invoice is shown beside the list. */
export function WorklistScreen(props: WorklistScreenProps) {
  const { api, permissions, staffId, shell, view, openTestId, now = currentTime } = props;
  const { groupOf } = VIEWS[view];
  const seesWork = hasPermission(permissions, 'work-invoice-list.view');
  // The front desk may open "Enter results" too, and could tell patients of values that nobody has approved yet.
  const speaksToPatients = VIEWS[view].speaksToPatients || !hasAnyPermission(permissions, WORKS_ON_RESULTS);

  // Null stands for the current work instead of one chosen day.
  const [day, setDay] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  // Spaces alone are no search: the list then keeps showing the day, although the box isn't empty.
  const query = typed.trim();
  const isSearching = query !== '';
  // Result entry starts with the invoices in the lab. The other views start without a filter,
  // since `holds` already narrows them.
  const [filter, setFilter] = useState<LabFilter>({ ...NO_LAB_FILTER, status: view === 'enter' ? 'in-the-lab' : null });
  const { onlyIds, showOnly } = useShowOnly(query, filter, day);
  const [sort, setSort] = useState<WorklistSort>('due');
  const [step, setStep] = useState<string | null>(null);
  // Handed-over invoices start folded. In "Revised" nothing does, because a revised invoice may
  // itself be in that group and would be out of sight.
  const bands = useFoldedGroups(view === 'revised' ? [] : ['handed-over'], groupOf);

  const { round, readAgain } = useReloadCounter(shell, REREAD_MS);
  const { page, refusal } = useDayOrCurrentWork({ api, shell, day, round });
  const found = useInvoiceSearch(api, query, round);
  // The list is loaded first. The response that says who works on which invoices is much larger, and would delay the list.
  const work = useWorkersByInvoice(api, seesWork && page !== null, round);
  const flags = useInvoiceFlags(api, round);

  const row = useOpenRow();
  // Stays null until the search has an answer, which is how `emptySearchText` tells "Looking…"
  // from "no match". Matching work of the loaded page is added to the answer, so a row can show up
  // that the answer lacks.
  const results = useMemo(
    () => found.answer && withMatchingWork(found.answer, page?.lines ?? [], query),
    [found.answer, page, query],
  );
  // The search answer is passed as well, because an invoice opened from a search may not be on the
  // loaded page.
  const open = useOpenLine({ api, id: row.id, page, otherLists: [found.answer] });

  // A function and not a value, so that the clock is read when the rows are computed or a filter
  // is checked. Its identity changes with the workers' index, which makes the memo below run
  // again.
  const contextNow = useCallback(
    (): LabContext => ({ now: now(), me: staffId, index: work.index, groupOf }),
    [now, staffId, work.index, groupOf],
  );
  const link = useLinkedInvoice({
    link: useLinkToTest(api, openTestId),
    page,
    row,
    day,
    // The search, the filter and a folded group can each hide the linked invoice, so all three are
    // dealt with. Filters that don't hide it are kept.
    unhide(line) {
      setTyped('');
      setFilter(withoutHiding(line, filter, contextNow()));
      bands.unfoldFor(line);
    },
    onDay: setDay,
    readAgain,
  });

  const startTestId = useLinkOnce(open.line, openTestId);
  const source = isSearching ? results : page?.lines;
  const timeZone = page?.timeZone ?? '';
  const { items, counts } = useMemo(() => {
    // One context serves the filter, the counts and the rows, so they agree on the time. With two
    // readings of the clock, an invoice could be counted as late but shown as due.
    const context = contextNow();
    const { holds } = VIEWS[view];
    const lines = (source ?? []).filter(holds);
    // `onlyIds` picks from `source` and not from `lines`, so it passes over both the view's
    // `holds` and the filter. That is how "To collect" can list an invoice with nothing to
    // collect.
    const shown = onlyIds
      ? pickInOrder(onlyIds, source ?? [], ({ patientInvoiceId }) => patientInvoiceId).map(line => ({ line }))
      : filterAndGroupLines(lines, { filter, sort, isSearching, context });
    // The counts are taken from the lines before the filter is applied, because each option has to
    // tell how many invoices it would leave.
    return {
      counts: labCounts(lines, filter, context),
      items: tellNamesakesApart(
        shown.map(({ line, ...under }) =>
          worklistItem(line, {
            ...under,
            now: context.now,
            timeZone,
            staffId,
            seesWork,
            claims: work.index.claims.get(line.patientInvoiceId),
            flags: flags.get(line.patientInvoiceId),
            countsSamples: view === 'collect',
            speaksToPatients,
            isSentBack: work.index.sentBack.has(line.patientInvoiceId),
          }),
        ),
      ),
    };
  }, [
    contextNow,
    source,
    onlyIds,
    isSearching,
    view,
    filter,
    sort,
    work.index,
    flags,
    seesWork,
    speaksToPatients,
    staffId,
    timeZone,
  ]);
  // No row opens by itself while a linked invoice is still to be opened, or while `onlyIds` lists
  // invoices among which the user has to choose.
  useOpenFirstRow(row, findFirstUnfoldedRow(items, bands.folded)?.id, link.isUnopened || onlyIds !== null);

  const problem = listProblem(refusal, found.refusal, work.refusal, link.refusal, open.refusal);
  // This return has to stay below all hooks, because React needs the same hooks in the same order
  // in each render.
  if (!page) {
    return (
      <Page title={VIEWS[view].title}>
        {problem ? <Notice tone="problem">{problem}</Notice> : <Loading from="computer" onRetry={readAgain} />}
      </Page>
    );
  }

  const filters = {
    filter,
    counts,
    // Merges into the latest filter, so a change of the department keeps the status that was
    // chosen.
    onChange: (change: Partial<LabFilter>) => setFilter(own => ({ ...own, ...change })),
  };
  // A view without its own `isUnfinished` counts each invoice that it holds as unfinished.
  const { holds, isUnfinished = holds, maxDays } = VIEWS[view];
  const listsFinished = view === 'enter' && (filter.status === null || filter.status === 'handed-over');
  // For a typed name or day number, `withMatchingWork` adds all unfinished invoices, unless `page` only has those of another day. So
  // only finished ones can be missing.
  const addsAllUnfinished = day === null && (/\p{L}/u.test(query) || isDayNumber(query));
  const mayMissInvoices = listsFinished || !addsAllUnfinished;
  const { line } = open;
  // Null while the chosen invoice's line isn't there, so the list doesn't mark a row whose invoice
  // isn't shown.
  const openId = line && row.id;
  return (
    <ListPage title={VIEWS[view].title} problem={problem}>
      <Mailbox
        ref={row.list}
        label="Invoices"
        wide={step === 'run'}
        hidesRecord={link.isUnopened}
        takesResults={view === 'enter'}
        items={items}
        view={[page.labBusinessDay, query, filter, onlyIds, sort]}
        selected={openId}
        onSelect={row.choose}
        folded={bands.folded}
        onFold={bands.toggle}
        toolbar={
          <>
            <InvoiceSearch
              label="Search invoices"
              value={typed}
              onChange={setTyped}
              rows={items}
              openId={openId}
              onOpen={id => row.choose(id, 'pointer')}
              findMatches={() =>
                (results ?? []).map(line => ({
                  ...line,
                  canOpen: holds(line),
                  isUnfinished: isUnfinished(line),
                  isAwaited: toCollect(line),
                  // Users who enter results hardly look for finished invoices.
                  isUnlikely:
                    isInvoiceCancelled(line) || (view === 'enter' && line.tests.every(({ stage }) => isFinished(stage))),
                }))
              }
              days={{ ...page, maxDays }}
              onlyIds={onlyIds}
              showOnly={showOnly}
              isLooking={isSearching && isLoading(found)}
              takesResults={view === 'enter'}
            />
            {view === 'enter' && <StatusPills {...filters} />}
          </>
        }
        lead={
          <div className="flex flex-wrap items-center gap-1.5">
            <ListDay day={day} today={page.today} onChange={setDay} />
            <Hint label="Late">{LATE_HINT}</Hint>
            {view === 'enter' && <MoreFilters {...filters} seesWork={seesWork} departments={work.index.departmentList} />}
          </div>
        }
        sort={isSearching ? undefined : { value: sort, options: SORTS, onChange: setSort }}
        footer={
          // The other views contain only unfinished invoices, which are never removed from this computer.
          <InvoiceCount
            shown={items.length}
            completeFrom={view === 'enter' ? findCompleteFrom(page, isSearching) : null}
            hasMore={mayMissInvoices && found.hasMore}
          />
        }
        empty={isSearching ? emptySearchText(query, { ...found, answer: results }) : emptyDayText(page, view)}
        nothingOpen="Choose an invoice to see its tests (↑ ↓ moves)"
      >
        {line && (
          <WorkItem
            key={line.patientInvoiceId}
            screen={{ api, permissions, staffId, shell, now }}
            line={line}
            timeZone={page.timeZone}
            startTestId={startTestId}
            start={view === 'collect' && canCollect(permissions, line) ? 'collect' : undefined}
            speaksToPatients={speaksToPatients}
            onChanged={readAgain}
            onLeaveToList={id => row.list.current?.focusList(id)}
            onStepChange={setStep}
            leaveRef={row.leave}
            focusAsk={row.focusAsk}
          />
        )}
      </Mailbox>
    </ListPage>
  );
}

/** Clears each filter that would hide the invoice. */
function withoutHiding(line: WorkInvoiceLine, { status, show, department }: LabFilter, context: LabContext): LabFilter {
  // Tries one filter alone on a list of just this invoice. For an invoice that is ready,
  // `in-the-lab` leaves no group and is cleared, while a department that fits it stays. Trying all
  // three together couldn't tell which one hides the invoice.
  const leaves = (choice: Partial<LabFilter>) => labGroups([line], { ...NO_LAB_FILTER, ...choice }, context).length > 0;
  return {
    status: leaves({ status }) ? status : null,
    show: leaves({ show }) ? show : null,
    department: leaves({ department }) ? department : null,
  };
}

/**
 * Memoized so that the link stays the same object between renders and only changes with the test's
 * id or the api.
 */
const useLinkToTest = (api: Bridge, labTestId: string | undefined): LinkedInvoice | null =>
  useMemo(() => {
    if (labTestId === undefined) return null;
    return {
      isOn: ({ tests }) => tests.some(test => test.labTestId === labTestId),
      async findDay() {
        // The link only knows the test, so the api is asked for its invoice before the day can be
        // looked up.
        const { patientInvoiceId: id, patientInvoiceNumber: number } = await api.test(labTestId);
        return findDay(api, { id, number });
      },
    };
  }, [api, labTestId]);

/**
 * If a link from another screen leads to a test of the open invoice, returns the test's id. Once the user has left the invoice,
 * returns undefined, because a user who comes back wants to see the whole invoice.
 */
function useLinkOnce(line: WorkInvoiceLine | null, openTestId: string | undefined): string | undefined {
  // A ref, because noting that a link was followed must not cause a render of its own. It holds
  // the id and not just true, so a link to another test still works.
  const followed = useRef<string>(undefined);
  const isOpen = openTestId !== undefined && line?.tests.some(({ labTestId }) => labTestId === openTestId);
  // The cleanup runs when the linked invoice stops being the open one. Setting the ref in the
  // effect itself would end the link at the next render, while the user is still on the invoice.
  useEffect(() => {
    if (!isOpen) return;
    return () => {
      followed.current = openTestId;
    };
  }, [isOpen, openTestId]);
  return isOpen && followed.current !== openTestId ? openTestId : undefined;
}

/**
 * Decides whether an invoice opened in "To collect" starts with its collection. Without the
 * permission it opens as usual, even if samples are missing.
 */
const canCollect = (permissions: readonly string[], line: WorkInvoiceLine) =>
  hasPermission(permissions, 'lab-test-samples.manage') && toCollect(line);
