import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FilterPills, Loading, Mailbox } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { comparePlaced, isInvoiceCancelled } from '../invoice-lists/board-status.ts';
import { InvoiceCount } from '../invoice-lists/complete-from.tsx';
import { ScreenReaderFlags, useInvoiceFlags, withFlagWarning } from '../invoice-lists/group-open-flags-by-invoice.tsx';
import { type InvoiceRow, tellNamesakesApart } from '../invoice-lists/invoice-row.tsx';
import { InvoiceSearch } from '../invoice-lists/invoice-search.tsx';
import { ListPage } from '../invoice-lists/list-page.tsx';
import { listProblem } from '../invoice-lists/list-problem.ts';
import { MarkedCodes, outOfRangeReleasedTests, outOfRangeWords } from '../invoice-lists/marked-codes.tsx';
import { useDayOrCurrentWork } from '../invoice-lists/use-day-or-current-work.ts';
import { useOpenLine } from '../invoice-lists/use-open-line.ts';
import { useOpenFirstRow, useOpenRow } from '../invoice-lists/use-open-row.ts';
import { pickInOrder, useShowOnly } from '../invoice-lists/use-show-only.ts';
import { WorkItem } from '../laboratory/work-item/work-item.tsx';
import type { ShellLink } from '../menu/shell-link.ts';
import { findsInvoicesAtTop } from '../menu/top-search-rights.ts';
import { useReloadCounter } from '../reading/use-reload-counter.ts';
import { dayUnlessToday } from '../words/time-text.ts';
import { handoverRow } from './desk-rows.tsx';
import {
  createSearchMatcher,
  EMPTY_VIEW_TEXTS,
  findReportView,
  type HandoverView,
  inView,
  isToHandOver,
  VIEW_LABELS,
  VIEWS,
} from './handover-views.ts';
import { describeOtherReports, describeWiderSearch, isAwaited, isCurrentReport, isWholeMatch } from './other-reports.ts';
import { useEarlierInvoicesFinishedMeanwhile } from './use-earlier-invoices-finished-meanwhile.ts';

type HandoverScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  staffId: string;
  shell: ShellLink;
  now?: () => Date;
};

/**
 * The screen for handing over reports. It lists today's invoices with released results, and those of earlier days whose reports
 * haven't all been handed over.
 */
export function HandoverScreen({ api, permissions, staffId, shell, now }: HandoverScreenProps) {
  const [search, setSearch] = useState('');
  const query = search.trim();
  const [view, setView] = useState<HandoverView>('to-hand-over');
  const { onlyIds, showOnly } = useShowOnly(query, view);
  const { round, readAgain } = useReloadCounter(shell);
  const { page: today, refusal } = useDayOrCurrentWork({ api, shell, day: null, round });
  const finished = useEarlierInvoicesFinishedMeanwhile(api, today, round);
  const page = useMemo(() => today && { ...today, lines: [...finished.lines, ...today.lines] }, [today, finished.lines]);
  const flags = useInvoiceFlags(api, round);
  const row = useOpenRow();
  const { line } = useOpenLine({ api, id: row.id, page });

  const isMatch = useMemo(() => createSearchMatcher(query), [query]);
  const found = useMemo(() => page?.lines.filter(isMatch) ?? [], [page, isMatch]);
  const findInView = useCallback((view: HandoverView) => found.filter(line => inView(line, view)).sort(comparePlaced), [found]);
  const items = useMemo(() => {
    if (!page) return [];
    const { today, timeZone } = page;
    const shown = onlyIds ? pickInOrder(onlyIds, found, ({ patientInvoiceId }) => patientInvoiceId) : findInView(view);
    return tellNamesakesApart(
      shown.map(line => {
        const day = dayUnlessToday(calendarDate(line.placedAt, timeZone), today);
        return withMarks(line, handoverRow(line, day), flags.get(line.patientInvoiceId));
      }),
    );
  }, [page, found, findInView, view, onlyIds, flags]);

  /**
   * The search text at the moment when the user couldn't leave the open invoice, or when it showed an error. Otherwise null. The
   * invoice stays visible with its message until the search text or the view changes.
   */
  const [refusedIn, setRefusedIn] = useState<string | null>(null);
  const noteLeaving = (went: boolean) => setRefusedIn(went ? null : query);
  const choose = async (...choice: Parameters<typeof row.choose>) => noteLeaving(await row.choose(...choice));
  useOpenFirstRow(row, items[0]?.id, onlyIds !== null);

  /** Shows a view. If it doesn't list the open report, opens its first one, so that nobody prints the report of an unlisted patient. */
  async function chooseView(next: HandoverView) {
    setView(next);
    setRefusedIn(null);
    const ids = findInView(next).map(({ patientInvoiceId }) => patientInvoiceId);
    const id = ids.find(id => id === row.id) ?? ids[0] ?? null;
    noteLeaving(await row.moveTo(id ?? next, () => row.open(id, false)));
  }
  // After a reload, the user's last report opens again, but only if the view lists it. `openings` is 0 until a report is opened.
  const isListedAfterReload = row.openings === 0 && line !== null && inView(line, view);
  useLayoutEffect(() => {
    if (isListedAfterReload) row.open(row.id, false);
  }, [isListedAfterReload, row.id, row.open]);

  /** The matches whose whole name or number was typed, or all matches if there are none. */
  const bestMatches = useMemo(() => {
    const whole = query === '' ? [] : found.filter(line => isWholeMatch(query, line));
    return whole.length > 0 ? whole : found;
  }, [found, query]);
  const unlisted = onlyIds ? bestMatches.filter(line => !onlyIds.has(line.patientInvoiceId)) : bestMatches;
  const others = page && query !== '' ? describeOtherReports(unlisted, view, page) : '';
  const hint =
    page && query !== '' && !bestMatches.some(line => isCurrentReport(line, page))
      ? describeWiderSearch(findsInvoicesAtTop(permissions, shell))
      : '';

  /** Whether the open invoice fits the search. If not, it is hidden, so that nobody prints the wrong report. */
  const fitsSearch = line === null || (isMatch(line) && (!onlyIds || onlyIds.has(line.patientInvoiceId)));
  const openId = row.openings > 0 && line ? row.id : null;
  const problem = listProblem(refusal, finished.refusal);
  return (
    <ListPage title="Reports" problem={page && problem}>
      <Mailbox
        ref={row.list}
        label="Reports"
        items={items}
        view={[view, query, onlyIds]}
        selected={openId}
        onSelect={choose}
        toolbar={
          <>
            <InvoiceSearch
              label="Search reports"
              value={search}
              onChange={setSearch}
              rows={items}
              openId={openId}
              onOpen={id => choose(id, 'pointer')}
              findMatches={() =>
                found.map(line => ({
                  ...line,
                  canOpen: findReportView(line) !== undefined,
                  isUnfinished: isToHandOver(line),
                  isAwaited: isAwaited(line),
                  isUnlikely: isInvoiceCancelled(line) || line.tests.length === 0,
                }))
              }
              days={page}
              onlyIds={onlyIds}
              showOnly={showOnly}
            />
            <FilterPills
              label="Reports"
              size="sm"
              items={VIEWS.map(id => ({
                id,
                label: VIEW_LABELS[id],
                count: page?.lines.filter(line => inView(line, id)).length ?? 0,
              }))}
              active={view}
              // `id` is null if the active view is pressed again. The view then stays active, because one must always be
              // selected.
              onChange={id => id && chooseView(id)}
            />
          </>
        }
        footer={
          // The text stands here so that a long list doesn't hide it, and so that it moves no row when it appears.
          <>
            <InvoiceCount shown={items.length} completeFrom={null} />
            {items.length > 0 && <p>{`${others} ${hint}`.trim()}</p>}
          </>
        }
        empty={
          page
            ? query === ''
              ? EMPTY_VIEW_TEXTS[view]
              : `${others || `No report matches “${query}”.`} ${hint}`.trim()
            : (problem ?? <Loading from="computer" onRetry={readAgain} />)
        }
        nothingOpen="Choose an invoice to print, send or hand over its report (↑ ↓ moves)"
        hidesRecord={!fitsSearch && refusedIn !== query}
        onShowRecord={() => setRefusedIn(query)}
      >
        {line && page && (
          <WorkItem
            key={line.patientInvoiceId}
            screen={{ api, permissions, staffId, shell, now }}
            line={line}
            timeZone={page.timeZone}
            title="Reports"
            view="report"
            onChanged={readAgain}
            onLeaveToList={row.focusList}
            leaveRef={row.leave}
            focusAsk={row.focusAsk}
          />
        )}
      </Mailbox>
    </ListPage>
  );
}

/** Adds a flag icon if the server has warned about the invoice. Also marks the released tests with values out of range. */
function withMarks(line: WorkInvoiceLine, row: InvoiceRow, flags: readonly string[] | undefined): InvoiceRow {
  const marked = outOfRangeReleasedTests(line);
  return {
    ...row,
    title: withFlagWarning(line.patient.name, flags),
    detail: (
      <>
        <ScreenReaderFlags open={flags} />
        {row.detail}
        {marked.length > 0 && (
          <>
            {' · '}
            <span title={outOfRangeWords(marked)}>
              <MarkedCodes tests={marked.map(({ labTestId, code }) => ({ labTestId, shortCode: code }))} marked={marked} />
            </span>
          </>
        )}
      </>
    ),
  };
}
