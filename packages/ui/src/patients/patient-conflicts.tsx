/*
 * Lists the refused patient changes in a table, with a panel below it for resolving each one.
 * Opening a table row scrolls to the matching panel and focuses it. When a panel has settled its
 * change, the status is reported as changed and the list is read again. The new list clears the
 * shared error message and makes the remaining panels reload the server's version.
 */
import type { PatientChangeItem } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { DataTable, IconButton, isFocusLost, Notice, Pill, type TableColumn } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { OpenIcon } from '../look/action-icons.tsx';
import type { ShellLink } from '../menu/shell-link.ts';
import { formatWhenHere } from '../words/time-text.ts';
import { conflictElementId, PatientConflict } from './patient-conflict.tsx';
import { useRefusedPatientChanges } from './use-refused-patient-changes.ts';

const POLL_MS = 2000;
const TITLE = 'Patient detail conflicts';

const COLUMNS: readonly TableColumn<PatientChangeItem>[] = [
  {
    key: 'what',
    header: 'What',
    width: '11rem',
    // Sorts by the plain `kind`, because the cell shows an element and not a comparable value.
    sortValue: ({ kind }) => kind,
    cell: ({ kind }) =>
      kind === 'refused' ? <Pill tone="late">Refused patient change</Pill> : <Pill tone="soon">Patient conflict</Pill>,
  },
  {
    key: 'patient',
    header: 'Patient',
    sortValue: ({ patientName }) => patientName,
    text: ({ patientName }) => patientName,
    cell: ({ patientName }) => <b>{patientName}</b>,
  },
  { key: 'author', header: 'By', sortValue: ({ author }) => author, cell: ({ author }) => author },
  {
    key: 'when',
    header: 'When',
    // Sorts by the moment as a number. The displayed text need not be in order of time when sorted
    // by its letters.
    sortValue: ({ occurredAt }) => Date.parse(occurredAt),
    cell: ({ occurredAt }) => formatWhenHere(occurredAt),
  },
];

type PatientConflictsProps = {
  /**
   * The panels need only `conflictCurrent` and `resolveConflict`.
   */
  api: Pick<Bridge, 'listConflicts' | 'syncStatus' | 'conflictCurrent' | 'resolveConflict'>;
  canApplyMine: boolean;
  loggedInOffline: boolean;
  shell: Pick<ShellLink, 'reportReadProblem' | 'reportDraft' | 'statusChanged'>;
  pollMs?: number | undefined;
};

/** The changes to patients' details that the server has refused, to be resolved one by one. Renders nothing if there are none. */
export function PatientConflicts({ api, canApplyMine, loggedInOffline, shell, pollMs = POLL_MS }: PatientConflictsProps) {
  const { changes, readChanges } = useRefusedPatientChanges(api, shell, pollMs);
  // One message is shared by all panels, so the words reported last replace the earlier ones.
  const [unreadable, setUnreadable] = useState<string | null>(null);
  const section = useRef<HTMLElement>(null);
  // Removes the old error message. It no longer applies, because the patients' details are loaded again for each new list of
  // changes.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => setUnreadable(null), [changes]);
  // This return has to stay below the hooks, because React needs the same hooks to run in every
  // render.
  if (!changes || changes.length === 0) return null;

  return (
    <section ref={section} tabIndex={-1} aria-label={TITLE} className="grid gap-3 p-3 focus:outline-none">
      <h3 className="text-lead font-semibold">{TITLE}</h3>
      {loggedInOffline && <Notice>You logged in offline. Log out and log in online to resolve changes.</Notice>}
      {unreadable && <Notice>{unreadable}</Notice>}
      <DataTable
        label={TITLE}
        columns={COLUMNS}
        rows={changes}
        rowKey={({ id }) => id}
        rowLabel={({ patientName }) => patientName}
        fill={false}
        onRowOpen={goTo}
        actions={change => (
          <IconButton icon={<OpenIcon />} label="Resolve" name={`Resolve ${change.patientName}`} onClick={() => goTo(change)} />
        )}
      />
      {changes.map(change => (
        <PatientConflict
          key={change.id}
          api={api}
          change={change}
          canApplyMine={canApplyMine}
          loggedInOffline={loggedInOffline}
          reportDraft={shell.reportDraft}
          onUnreadable={setUnreadable}
          onSettled={async () => {
            // The panel awaits this whole callback, so its buttons stay disabled until the list
            // has been read again. This prevents a second choice for a change that is already
            // resolved.
            shell.statusChanged();
            await readChanges();
            // The focused button may have disappeared together with the resolved change. This section then gets the focus.
            if (isFocusLost()) section.current?.focus();
          }}
        />
      ))}
    </section>
  );
}

/**
 * The panel is found by the element id that `conflictElementId` builds for both sides, and its
 * `tabIndex` of -1 lets it take the focus. If it is no longer on the page, nothing happens.
 */
function goTo({ id }: PatientChangeItem) {
  const part = document.getElementById(conflictElementId(id));
  part?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  // Focusing an element normally scrolls to it at once, which would cut off the smooth scrolling
  // started above.
  part?.focus({ preventScroll: true });
}
