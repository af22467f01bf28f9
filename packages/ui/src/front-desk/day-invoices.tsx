/*
 * Shows the front desk's invoices beside the open one, and ties together the day, the search, the
 * filter, the open row and the drafts of new invoices. The list hook turns the day, query and
 * filter into rows, and the open row's id decides which invoice is loaded beside them. A newly
 * saved invoice is kept separately until another row is opened, so it can be shown before the list
 * is reloaded. A link to an invoice clears the search and the filter, and can change the day.
 */
import type { PatientInvoiceLine, WorkInvoiceLine } from '@orvane/application';
import { hasAnyPermission, type Permission } from '@orvane/domain';
import { Loading, Notice } from '@orvane/ui-kit';
import { useEffect, useMemo, useRef, useState } from 'react';
import { isInvoiceCancelled } from '../invoice-lists/board-status.ts';
import { findCompleteFrom } from '../invoice-lists/complete-from.tsx';
import { toFoundInvoice } from '../invoice-lists/find-meant.ts';
import { findDay, readLine } from '../invoice-lists/invoice-reads.ts';
import { InvoiceSearch } from '../invoice-lists/invoice-search.tsx';
import { ListDay } from '../invoice-lists/list-day.tsx';
import { listProblem } from '../invoice-lists/list-problem.ts';
import { findFirstUnfoldedRow, useFoldedGroups } from '../invoice-lists/use-folded-groups.ts';
import { type LinkedInvoice, useLinkedInvoice } from '../invoice-lists/use-linked-invoice.ts';
import { useOpenLine } from '../invoice-lists/use-open-line.ts';
import { useOpenFirstRow, useOpenRow } from '../invoice-lists/use-open-row.ts';
import { useShowOnly } from '../invoice-lists/use-show-only.ts';
import { WorkItem } from '../laboratory/work-item/work-item.tsx';
import { powersOf } from '../laboratory/work-item/work-item-powers.ts';
import { isLoading } from '../reading/use-answer.ts';
import { DeskFilters } from './desk-filters.tsx';
import { type DeskFilter, emptyListText } from './desk-list.ts';
import { InvoicesFrame } from './invoices-frame.tsx';
import type { InvoicesInput } from './invoices-input.ts';
import { useDraftPanes } from './use-draft-panes.tsx';
import { useInvoiceList } from './use-invoice-list.ts';

const NOT_HERE = 'That invoice isn’t on this computer. It may be old and finished, or not synced yet.';
/**
 * One of these permissions is enough. Without any, the count of unpaid invoices is passed on as
 * undefined, and the filter for them is left out.
 */
const SEES_MONEY: readonly Permission[] = ['patient-invoices.track', 'patient-invoices.manage', 'patient-payments.manage'];
const PRINTS: readonly Permission[] = ['patient-invoice-reports.print', 'patient-invoices.manage'];
const currentTime = () => new Date();
/**
 * A single shared array, so that "empty" is the same object on each render.
 */
const NONE: readonly never[] = [];

/**
 * The front desk's list of one day's invoices. Today's list includes unfinished invoices of earlier days. Searches and the filter
 * for unpaid invoices cover all days.
 */
export function DayInvoices(props: InvoicesInput) {
  const { api, permissions, staffId, shell, now = currentTime, summary, openPatientInvoice } = props;
  // Null means today, whatever date that is when the page is loaded.
  const [day, setDay] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  // Spaces alone don't count as a search, while the box keeps the text exactly as typed.
  const query = typed.trim();
  const [filter, setFilter] = useState<DeskFilter>(null);
  const { onlyIds, showOnly } = useShowOnly(query, filter, day);
  const bands = useFoldedGroups(['handed-over']);
  const [step, setStep] = useState<string | null>(null);
  /** The invoice that was just saved. It is loaded separately, because loading the whole day takes longer. */
  const [saved, setSaved] = useState<{ id: string; lines: readonly WorkInvoiceLine[] } | null>(null);
  // Carries the invoice from `readSaved` to `onSaved`. It is a ref, because filling it needs no
  // render.
  const savedLines = useRef<readonly WorkInvoiceLine[]>(NONE);

  const list = useInvoiceList({ api, shell, day, query, filter, onlyIds, now });
  const { page, refusal, found, due, lines, items, readAgain, place } = list;

  const row = useOpenRow();
  const drafts = useDraftPanes({
    api,
    permissions,
    shell,
    row,
    canPrint: hasAnyPermission(permissions, PRINTS),
    async readSaved(id) {
      // A failure here must not look like a failure to save. Without a line, `onSaved` still opens
      // the invoice, which then has to come from another list.
      const line = page && (await readLine(api, id, page.today).catch(() => null));
      savedLines.current = line ? [line] : NONE;
    },
    // Goes back to today's full list, where no filter, search or earlier day hides a new invoice.
    showAll() {
      setDay(null);
      setFilter(null);
      setTyped('');
    },
    onSaved(id, takesFocus) {
      // Set together with the open row, because an effect below drops the saved invoice as soon as
      // a different row is open.
      setSaved({ id, lines: savedLines.current });
      row.open(id, takesFocus);
    },
    onSavedBehind: readAgain,
  });
  // The open row can be a draft, which has no invoice to load yet.
  const openId = row.id !== null && drafts.isDraft(row.id) ? null : row.id;
  // The saved invoice was read for today, so it belongs to today. For other invoices, only the
  // list of unpaid ones can tell the day here. The result is undefined if that list doesn't
  // contain the invoice.
  const openDay = openId !== null && openId === saved?.id ? page?.today : dayOf(due.answer, openId);
  const open = useOpenLine({
    api,
    id: openId,
    page,
    otherLists: [found.answer, saved?.lines ?? null],
    day: openDay,
  });
  /**
   * True if no loaded list contains the open invoice, for example because it was finished yesterday. Then no row is highlighted,
   * and no invoice is shown beside the list.
   */
  const isGone = page !== null && openId !== null && !open.line && openDay === undefined;
  // Shows the saved invoice before the day's list is reloaded. Doing both at the same time would delay the saved invoice.
  useEffect(() => {
    if (saved) requestAnimationFrame(readAgain);
  }, [saved, readAgain]);
  useEffect(() => {
    // The saved copy is needed only while its row is open. If nothing was saved, this sets null
    // again and changes nothing.
    if (row.id !== saved?.id) setSaved(null);
  }, [row.id, saved]);

  const link = useLinkedInvoice({
    link: useLinkToInvoice(api, openPatientInvoice),
    page,
    row,
    day,
    unhide: bands.unfoldFor,
    onDay: setDay,
    readAgain,
  });
  // Otherwise a search or filter left from before could hide the invoice that the link leads to.
  useEffect(() => {
    if (!openPatientInvoice) return;
    setTyped('');
    setFilter(null);
  }, [openPatientInvoice]);

  // Groups fold only in the full list of a day. If finished invoices stayed folded while the
  // filter asks for just those, the list would look empty.
  const canFold = filter === null && query === '';
  const folded = canFold ? bands.folded : NONE;
  // The first row is looked for outside the folded groups, so the user doesn't get an invoice
  // whose row is hidden.
  useOpenFirstRow(row, findFirstUnfoldedRow(items, folded)?.id, link.isUnopened || onlyIds !== null);

  const summaryDay = day ?? page?.today;
  // The summary is placed in the shell, outside this component, so it has to be removed when the
  // day changes or the list is closed. While today's date is still unknown, nothing is placed.
  useEffect(() => {
    if (!summary || !summaryDay) return;
    shell.setRowEnd(summary(summaryDay));
    return () => shell.setRowEnd(null);
  }, [summary, shell, summaryDay]);

  const problem = listProblem(refusal, found.refusal, due.refusal, open.refusal);
  // The request that the rows depend on. The filter for unpaid invoices comes before the search,
  // and null stands for the plain list of a day.
  const asked = filter === 'due' ? due : query ? found : null;
  const selected = isGone ? null : row.id;
  // An invoice that was just saved is never reported as missing, even if no list has it yet.
  const isMissing = open.isMissing && openId !== saved?.id;
  // The open invoice is keyed by its id, so React starts with fresh state for each invoice and
  // nothing entered for one patient carries over to the next. While its line isn't there, the user
  // sees either the loading state or the text that it isn't on this computer.
  return (
    <InvoicesFrame
      ref={row.list}
      drafts={drafts}
      place={place}
      // If the list has loaded, the error message is shown above it. Otherwise the message is shown in place of the rows.
      problem={page ? problem : null}
      notices={(link.isMissing || link.refusal !== null) && !isMissing && <Notice>{NOT_HERE}</Notice>}
      items={items}
      view={[page?.labBusinessDay, query, filter, onlyIds]}
      selected={selected}
      onSelect={row.choose}
      wide={step === 'run'}
      completeFrom={filter === 'due' ? null : findCompleteFrom(page, query !== '')}
      hasMore={list.hasMore}
      isSearching={query !== ''}
      hidesRecord={link.isUnopened}
      folded={folded}
      onFold={canFold ? bands.toggle : undefined}
      toolbar={
        <>
          <InvoiceSearch
            label="Search invoices"
            value={typed}
            onChange={setTyped}
            rows={items}
            openId={selected}
            onOpen={id => row.choose(id, 'pointer')}
            recordTakesFocus={powersOf(permissions).readsMoneySetup}
            findMatches={() => [
              ...list.findMatches().map(line => ({
                ...line,
                canOpen: true,
                isUnfinished: line.balanceDuePaise > 0,
                isUnlikely: isInvoiceCancelled(line),
              })),
              ...(due.answer ?? []).map(toFoundInvoice),
            ]}
            days={page}
            onlyIds={onlyIds}
            showOnly={showOnly}
            isLooking={(asked !== null && isLoading(asked)) || (query !== '' && isLoading(found))}
          />
          <DeskFilters
            filter={filter}
            onChange={setFilter}
            lines={lines}
            due={hasAnyPermission(permissions, SEES_MONEY) ? (due.answer?.length ?? null) : undefined}
          />
        </>
      }
      lead={
        page && (
          <div className="flex items-center gap-1">
            <ListDay day={day} today={page.today} onChange={setDay} isEveryDay={query !== '' || filter === 'due'} />
          </div>
        )
      }
      empty={page ? emptyListText({ page, filter, query, asked }) : (problem ?? <Loading from="computer" onRetry={readAgain} />)}
    >
      {openId !== null && page && open.line && (
        <WorkItem
          key={openId}
          screen={{ api, permissions, staffId, shell, now }}
          line={open.line}
          timeZone={page.timeZone}
          title="Invoices"
          view="desk"
          onChanged={readAgain}
          onLeaveToList={row.focusList}
          onStepChange={setStep}
          leaveRef={row.leave}
          focusAsk={row.focusAsk}
        />
      )}
      {openId !== null && !open.line && (isMissing ? <p>{NOT_HERE}</p> : <Loading from="computer" shape="record" />)}
    </InvoicesFrame>
  );
}

/**
 * Undefined if the list isn't loaded, no invoice is open or the list doesn't contain it.
 */
const dayOf = (due: readonly PatientInvoiceLine[] | null, id: string | null) =>
  due?.find(({ patientInvoice }) => patientInvoice.id === id)?.patientInvoice.labBusinessDay;

/**
 * Memoized, so the link stays the same object until another invoice is asked for. Its day is
 * looked up only when `findDay` is called.
 */
const useLinkToInvoice = (api: InvoicesInput['api'], target: InvoicesInput['openPatientInvoice']): LinkedInvoice | null =>
  useMemo(
    () =>
      target ? { isOn: ({ patientInvoiceId }) => patientInvoiceId === target.id, findDay: () => findDay(api, target) } : null,
    [api, target],
  );
