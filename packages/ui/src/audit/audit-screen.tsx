/*
 * Shows the audit log as a table with one entry in full beside it. The days and the filters are
 * merged into one query, a hook loads its pages, and the table asks for the next page when its end
 * comes into view. A click on a person in a row, or a button of the open entry, narrows the
 * filters; that changes the query, and the list starts afresh. The filters are kept in one
 * component, while the toolbar and the open entry only report changes to it. The log is not
 * requested until the lab's time zone is known, because the days become instants in that zone.
 */
import type { AuditEntry } from '@orvane/contracts';
import { calendarDate, ownValue, rangeInstants } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import {
  Button,
  DataTable,
  isFocusLost,
  Loading,
  Notice,
  Page,
  SelectField,
  type TableColumn,
  type TableSort,
} from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { ReportRange } from '../finance/report-range.tsx';
import { useReportRange } from '../finance/use-report-range.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { useLabTimeZone } from '../reading/lab-time-zone.ts';
import { LoadProblem } from '../records/load-problem.tsx';
import { count } from '../words/count.ts';
import { changedText } from './audit-changes.ts';
import { ACTIONS, actionText, RECORD_TYPES, RECORD_WORDS, shortWhen, whenText, whereText, whoText } from './audit-words.ts';
import { OpenEntry } from './open-entry.tsx';
import { type Query, useAuditLog } from './use-audit-log.ts';

type Filters = {
  /**
   * The chosen action; an empty text means any action. An empty `targetType` means any type of record, and an empty `targetId`
   * any record.
   */
  action: string;
  targetType: string;
  targetId: string;
  /**
   * Only the id goes into the query. The name is kept for the toolbar, which could not show who
   * was chosen from the id alone. Null means everyone.
   */
  person: { id: string; name: string } | null;
};

const NO_FILTERS: Filters = { action: '', targetType: '', targetId: '', person: null };

/**
 * Leaves a filter out of the query when it is not set, since spreading an empty text or null adds
 * no key. For example, the action 'staff.created' with the target id ' 7 ' and nothing else gives
 * { action: 'staff.created', targetId: '7' }. An id of blanks only counts as not set.
 */
export function toQuery({ action, targetType, targetId, person }: Filters): Query {
  const record = targetId.trim();
  return {
    ...(action && { action }),
    ...(targetType && { targetType }),
    ...(record && { targetId: record }),
    ...(person && { actorId: person.id }),
  };
}

type AuditScreenProps = {
  api: Pick<Bridge, 'listAudit' | 'counterLimits' | 'getSettings'>;
  loggedInOffline: boolean;
  shell: ShellLink;
};

/** The screen that shows who did what in the lab, and when. */
export function AuditScreen({ api, loggedInOffline, shell }: AuditScreenProps) {
  // This hook runs before the early return, since React needs the same hooks on each render. The
  // log's own hooks are in a separate component, so they start only once there is a time zone.
  const timeZone = useLabTimeZone(api);
  if (!loggedInOffline && timeZone !== null) return <AuditLog api={api} timeZone={timeZone} shell={shell} />;
  return (
    <Page title="Audit log">
      {loggedInOffline ? (
        <Notice tone="problem">
          The audit log is kept on the server. You logged in offline, so log out and log in online to see it.
        </Notice>
      ) : (
        <Loading from="server" />
      )}
    </Page>
  );
}

type AuditLogProps = Pick<AuditScreenProps, 'api' | 'shell'> & { timeZone: string };

function AuditLog({ api, timeZone, shell }: AuditLogProps) {
  // The current moment becomes a date by the lab's time zone, so the zone of the computer does not
  // decide which day it is.
  const { range, picker } = useReportRange(calendarDate(new Date(), timeZone));
  const [filters, setFilters] = useState(NO_FILTERS);
  // Merges the change into the latest filters, so the filters that the change does not name stay
  // as they are.
  const narrow = (change: Partial<Filters>) => setFilters(before => ({ ...before, ...change }));
  // Without a range the query is empty too, and the hook then loads nothing and keeps the last
  // entries. This object is new on each render, which is harmless because the hook compares
  // queries by their JSON text.
  const query = range && { ...rangeInstants(range, timeZone), ...toQuery(filters) };
  const { shown, isCurrent, busy, refused, readMore } = useAuditLog(api, shell, query);
  const [openId, open] = useState<string | null>(null);
  // The sort order is kept outside of the table, because each query mounts a new table.
  const [sort, setSort] = useState<TableSort | null>(null);

  const table = useRef<HTMLDivElement>(null);
  // Identifies the list by its query. It stays the same when a further page is appended, so the
  // table keeps its place, and it changes only once entries of another query have arrived.
  const shownQuery = shown && JSON.stringify(shown.query);
  // Stays false until the first list has been shown, so that opening the screen does not move the
  // focus into the table.
  const wasShown = useRef(false);
  // Some rows contain a button that changes the filter. The button disappears with the old list, so the first row of the new list
  // gets the focus.
  useEffect(() => {
    // Moves the focus only if it was lost. Someone who is still in a field of the toolbar stays
    // there when the new list arrives.
    if (wasShown.current && isFocusLost()) {
      table.current?.querySelector<HTMLElement>('tbody [tabindex]')?.focus();
    }
    wasShown.current = shownQuery !== null;
  }, [shownQuery]);

  const entries = shown?.entries ?? [];
  // Falls back to the first entry if none was chosen or the chosen one is not in this list. The
  // chosen id is not cleared, so that entry opens again if a later list contains it. An empty list
  // gives undefined, and the panel then shows its hint.
  const entry = entries.find(({ id }) => id === openId) ?? entries[0];
  // Does nothing for an entry without an actor id, as there is nothing to filter by.
  const onlyPerson = (one: AuditEntry) => one.actorId !== null && narrow({ person: { id: one.actorId, name: whoText(one) } });

  return (
    <Page title="Audit log" toolbar={<Toolbar days={<ReportRange {...picker} />} filters={filters} onNarrow={narrow} />}>
      <div className="flex h-full min-h-0 flex-col gap-2">
        {refused && <LoadProblem problem={refused.problem} onRetry={refused.readAgain} />}
        {!shown && busy && <Loading from="server" />}
        {shown && (
          <div className="flex min-h-0 flex-1 gap-3">
            <div className="flex min-w-0 flex-1 flex-col gap-2">
              <div ref={table} className="min-h-0 flex-1">
                <DataTable
                  // When a filter changes, React mounts a new table. The list then starts at the top, and the table notices again
                  // when its end comes into view.
                  key={shownQuery}
                  label="Audit entries"
                  columns={columnsFor(onlyPerson)}
                  rows={entries}
                  rowKey={({ id }) => id}
                  pageSize={0}
                  sort={sort}
                  onSortChange={setSort}
                  onRowOpen={({ id }) => open(id)}
                  selectedKey={entry?.id ?? null}
                  empty="Nothing matches."
                  onEndReached={readMore}
                />
              </div>
              <p role="status" className="text-small text-muted tabular-nums">
                {count(entries.length, 'entry', 'entries')}
                {shown.nextCursor !== null && (busy ? ' · loading more…' : isCurrent && ' · more as you scroll')}
              </p>
            </div>
            <aside aria-label="Open entry" className="w-75 shrink-0 overflow-x-hidden overflow-y-auto xl:w-100">
              {entry ? (
                <OpenEntry
                  entry={entry}
                  onOnlyPerson={() => onlyPerson(entry)}
                  onOnlyRecord={() => narrow({ targetType: entry.targetType, targetId: entry.targetId })}
                />
              ) : (
                <p className="text-muted">Choose an entry to read it in full.</p>
              )}
            </aside>
          </div>
        )}
      </div>
    </Page>
  );
}

/**
 * The empty value comes first and matches the unset filter, so "Any" is selected at the start. The
 * other choices follow the order of the keys in the given object.
 */
const choicesOf = (words: Readonly<Record<string, string>>) => [
  { value: '', label: 'Any' },
  ...Object.entries(words).map(([value, label]) => ({ value, label })),
];

type ToolbarProps = { days: React.ReactNode; filters: Filters; onNarrow: (change: Partial<Filters>) => void };

/**
 * Holds no state of its own. Clearing the person or the record reports just that one field, so the
 * chosen record type remains after "All records". A type without a word of its own is called
 * "record".
 */
function Toolbar({ days, filters, onNarrow }: ToolbarProps) {
  const { action, targetType, targetId, person } = filters;
  return (
    <>
      {days}
      <SelectField
        label="What"
        labelStyle="inline"
        value={action}
        options={choicesOf(ACTIONS)}
        onChange={action => onNarrow({ action })}
      />
      <SelectField
        label="Record type"
        labelStyle="inline"
        value={targetType}
        options={choicesOf(RECORD_TYPES)}
        onChange={targetType => onNarrow({ targetType })}
      />
      {person && (
        <Only
          words={`Only ${person.name}`}
          tip={`Only ${person.name}`}
          clear="Everyone"
          onClear={() => onNarrow({ person: null })}
        />
      )}
      {targetId && (
        <Only
          words={`Only this ${ownValue(RECORD_WORDS, targetType) ?? 'record'}`}
          tip={`Record ${targetId}`}
          clear="All records"
          onClear={() => onNarrow({ targetId: '' })}
        />
      )}
    </>
  );
}

type OnlyProps = { words: string; tip: string; clear: string; onClear: () => void };

const Only = ({ words, tip, clear, onClear }: OnlyProps) => (
  <span className="inline-flex items-center gap-2 text-small">
    <b title={tip} className="max-w-50 truncate">
      {words}
    </b>
    <Button size="sm" onClick={onClear}>
      {clear}
    </Button>
  </span>
);

/**
 * Built on each render, because the button in the "Who" column needs the current callback.
 */
const columnsFor = (onlyPerson: (entry: AuditEntry) => void): TableColumn<AuditEntry>[] => [
  {
    key: 'when',
    header: 'When',
    // The short time is for the eye only. A screen reader skips it and reads the full text
    // instead.
    cell: entry => (
      <>
        <span aria-hidden="true">{shortWhen(entry)}</span>
        <span className="sr-only">{whenText(entry)}</span>
      </>
    ),
    text: whenText,
    // Sorts by the server's time, since the clock of an offline computer may have been wrong. The
    // displayed text would not sort by time.
    sortValue: ({ receivedAt }) => receivedAt,
    width: '9rem',
    wrap: true,
  },
  {
    key: 'who',
    header: 'Who',
    cell: entry =>
      entry.actorId === null ? (
        whoText(entry)
      ) : (
        <button
          type="button"
          aria-label={`Only ${whoText(entry)}`}
          title={`Show only ${whoText(entry)}`}
          onClick={() => onlyPerson(entry)}
          className="max-w-full truncate font-semibold hover:underline"
        >
          {whoText(entry)}
        </button>
      ),
    text: whoText,
    sortValue: whoText,
    wrap: true,
  },
  { key: 'what', header: 'What', cell: entry => <b>{actionText(entry)}</b>, text: actionText, sortValue: actionText, wrap: true },
  {
    key: 'computer',
    header: 'Computer',
    cell: entry => <span className="text-small text-muted">{whereText(entry)}</span>,
    text: whereText,
    // Entries without a computer get an empty text, so they sort together.
    sortValue: ({ labComputerName }) => labComputerName ?? '',
    priority: 2,
  },
  { key: 'changed', header: 'What changed', cell: changedText, text: changedText },
];
