/*
 * Shows one finance report at a time, with a list for switching between reports and notes that
 * explain the selected one. The user's rights decide which names are listed, and the selected name
 * picks both a component from `REPORTS` and texts from `REPORT_INFO`. The day range is held here
 * rather than in the reports, so it doesn't depend on which one is open. Three providers let the
 * open report place its tiles, buttons and side figures in parts of the page that are laid out
 * here, outside the report.
 */
import { calendarDate } from '@orvane/domain';
import { Notice, Page, SideNav } from '@orvane/ui-kit';
import { type ComponentType, useRef, useState } from 'react';
import {
  PageActionsProvider,
  SideSlotsProvider,
  TilesSlotProvider,
  usePageActions,
  useSideSlots,
} from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ReportRange } from '../report-range.tsx';
import { useReportRange } from '../use-report-range.ts';
import { ClientsOwed } from './clients-owed.tsx';
import { CollectionTab, type CollectionTabProps } from './collection-tab.tsx';
import { DiscountsRefundsReport } from './discounts-refunds-report.tsx';
import { OutlabCostsView } from './outlab-costs-view.tsx';
import { PaidOutView } from './paid-out-view.tsx';
import { PriceAndCostView } from './price-and-cost-view.tsx';
import { OWED_TAB, REPORT_INFO, type ReportName, type ReportRights, reportsFor } from './report-info.ts';
import { ReportNote } from './report-note.tsx';
import type { ReportProps } from './report-props.ts';
import { SalesReport } from './sales/sales-report.tsx';
import { TurnaroundView } from './turnaround-view.tsx';

/**
 * The `Record` over `ReportName` makes the type check fail when a report name has no component.
 * The components share one props type, so the page can render whichever is selected with the same
 * props, `onOpenDay` included.
 */
const REPORTS: Readonly<Record<ReportName, ComponentType<CollectionTabProps>>> = {
  'Collection statement': CollectionTab,
  Sales: SalesReport,
  'Discounts and refunds': DiscountsRefundsReport,
  Turnaround: TurnaroundView,
  'Price and cost': PriceAndCostView,
  'Outlab costs': OutlabCostsView,
  'Money paid out': PaidOutView,
  'Clients owed by age': ClientsOwed,
};

/**
 * `range` is left out because `Reports` works it out from its own date picker and passes it down.
 */
export type ReportsProps = Omit<ReportProps, 'range'> &
  ReportRights & {
    /** The day that is selected when the reports open, if the user clicked a link to the money collected on that day. */
    collectionDay?: string | undefined;
  };

/** The list of reports, the selected report with its date picker, and notes that explain the report. */
export function Reports({ api, timeZone, loggedInOffline, shell, collectionDay, ...rights }: ReportsProps) {
  const names = reportsFor(rights);
  // The first name in the permitted list opens first. `useState` reads this starting value on the
  // first render and ignores it afterwards.
  const [name, setName] = useState<ReportName>(names[0]);
  // Today is taken in the lab's time zone, not the browser's. At 20:00 UTC on 1 March, for
  // example, it is already 2 March in India.
  const today = calendarDate(new Date(), timeZone);
  // The linked day is passed on only for users with the `salesView` right; for others the range
  // starts as if no day had been given.
  const { range, picker } = useReportRange(today, rights.salesView ? collectionDay : undefined);

  // State rather than a ref, because the element doesn't exist during the first render. `setTiles`
  // is the div's callback ref, so mounting the div causes another render, in which the provider
  // hands the real element to the report.
  const [tiles, setTiles] = useState<HTMLElement | null>(null);
  const actions = usePageActions();
  const side = useSideSlots();

  const column = useRef<HTMLDivElement>(null);
  // The heading has a `tabIndex` of -1, so `openDay` can focus it from code while it stays out of
  // the Tab order.
  const heading = useRef<HTMLHeadingElement>(null);
  /** Scrolls the report to the top. Depending on the window's width, either the column or its parent scrolls. */
  function showTop() {
    // Scrolling an element that has no overflow does nothing, so both are scrolled without testing
    // the window's width. An element that isn't mounted is skipped.
    for (const box of [column.current, column.current?.parentElement]) box?.scrollTo({ top: 0 });
  }
  function open(label: string) {
    // The menu passes a plain string. Looking it up in `names` turns it back into a `ReportName`,
    // and an unknown label leaves the current report selected.
    setName(names.find(one => one === label) ?? name);
    showTop();
  }
  // The open report receives this as `onOpenDay`. It changes the picker's day but not `name`, so
  // the same report stays selected.
  function openDay(day: string) {
    picker.onDay(day);
    showTop();
    // The clicked button disappears with its table, so the focus moves to the heading.
    heading.current?.focus({ preventScroll: true });
  }

  // The capital letter makes JSX treat the variable as a component. Below, `key={name}` remounts
  // it when the name changes, so state from one report isn't carried into the next.
  const Report = REPORTS[name];
  const { counts, notes } = REPORT_INFO[name];
  return (
    <Page title="Reports">
      <div data-mailbox="" className="flex h-full min-h-0">
        {names.length > 1 && (
          <div role="group" aria-label="Report list" className="w-46 shrink-0 overflow-y-auto border-r bg-paper py-3 pr-2">
            <SideNav label="Reports" items={names.map(label => ({ id: label, label }))} active={name} onSelect={open} />
          </div>
        )}
        {/* In a narrow window the notes are shown below the report, so that its table has enough width. */}
        <div className="flex min-w-0 flex-1 flex-col overflow-y-auto xl:flex-row xl:overflow-hidden">
          <div ref={column} className="flex min-w-0 flex-col gap-3 p-3 xl:scroll-pane xl:flex-1">
            {timeZone === 'UTC' && (
              <Notice tone="info">The lab’s time zone can’t be read here, so days are counted in UTC.</Notice>
            )}
            <div className="flex flex-wrap items-baseline gap-x-3">
              <h2 ref={heading} tabIndex={-1} className="font-title text-title font-bold outline-none">
                {name}
              </h2>
              <span className="text-small text-muted">{counts}</span>
            </div>
            <div ref={setTiles} className="empty:hidden" />
            <div role="group" aria-label="Report days" className="flex flex-wrap items-center gap-x-3 gap-y-2">
              {name !== OWED_TAB && <ReportRange {...picker} />}
              <div className="ml-auto">{actions.holder}</div>
            </div>
            <TilesSlotProvider value={tiles}>
              <PageActionsProvider value={actions.node}>
                <SideSlotsProvider value={side.parts}>
                  <Report
                    key={name}
                    api={api}
                    range={range}
                    timeZone={timeZone}
                    loggedInOffline={loggedInOffline}
                    shell={shell}
                    onOpenDay={openDay}
                  />
                </SideSlotsProvider>
              </PageActionsProvider>
            </TilesSlotProvider>
          </div>
          <aside
            aria-label="About this report"
            className="grid shrink-0 grow grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] content-start gap-4 border-t bg-paper p-4 xl:w-64 xl:grow-0 xl:overflow-y-auto xl:border-t-0 xl:border-l"
          >
            <div ref={side.figuresRef} className="grid content-start gap-4 empty:hidden" />
            {notes.map(({ title, text, link }) => (
              <ReportNote key={title} title={title} link={link && openingOf(shell, link)}>
                {text}
              </ReportNote>
            ))}
          </aside>
        </div>
      </div>
    </Page>
  );
}

/**
 * Derived from `REPORT_INFO`, so the type follows the data. `NonNullable` removes the case of a
 * note without a link, which the caller checks first.
 */
type NoteLink = NonNullable<(typeof REPORT_INFO)[ReportName]['notes'][number]['link']>;

/** Returns the link that is shown with a report's note, or undefined if the user can't open the linked page. */
function openingOf(shell: ShellLink, { label, group, entry }: NoteLink) {
  // Permission is tested while rendering, so a user without access sees the note without its link.
  if (!shell.canOpenEntry(group, entry)) return undefined;
  return { label, open: () => shell.openEntry(group, entry) };
}
