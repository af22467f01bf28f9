import type { Flag } from '@orvane/application';
import { canSettleFlag, localParts, ownValue } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { classes, Loading, Mailbox, type MailboxHandle, Page, useLastOpenRowId } from '@orvane/ui-kit';
import { useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ShellLink } from '../menu/shell-link.ts';
import { PatientConflicts } from '../patients/patient-conflicts.tsx';
import { useLabTimeZone } from '../reading/lab-time-zone.ts';
import { LoadProblem } from '../records/load-problem.tsx';
import { MoveKeys } from '../records/move-keys.tsx';
import { formatWhen, formatWhenHere, OWN_ZONE, shortDate } from '../words/time-text.ts';
import { FlagDetail } from './flag-detail.tsx';
import { type FlagOrder, isOpen, SORTS, sortFlagsOpenFirst } from './flag-order.ts';
import { flagText } from './flag-words.ts';
import { flagRecordView } from './flagged-record.ts';
import { SettleFlagDialog } from './settle-flag-dialog.tsx';
import { useAllFlagsWithRecords } from './use-all-flags-with-records.ts';

type FlagsScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  canApplyMine: boolean;
  loggedInOffline: boolean;
  /**
   * True if the user has switched from this computer's own lab to another lab's data. Flags (warnings about records) then come
   * only from the server.
   */
  away: boolean;
  shell: ShellLink;
  pollMs?: number;
};

/**
 * The Flags page. It lists records that the server accepted although they broke a rule. It also lists refused changes to
 * patients' details.
 */
export function FlagsScreen({ api, permissions, canApplyMine, loggedInOffline, away, shell, pollMs }: FlagsScreenProps) {
  const [ofFlags, ofConflicts] = useSharedReport(shell);
  const { read, problem, readAgain, settled } = useAllFlagsWithRecords(api, ofFlags);
  const timeZone = useLabTimeZone(api);
  const [chosen, choose] = useState(useLastOpenRowId());
  const [order, setOrder] = useState<FlagOrder>('open');
  const [settling, setSettling] = useState<Flag | null>(null);

  const list = useRef<MailboxHandle>(null);

  const recordOf = (flag: Flag) => flagRecordView(flag, read ? ownValue(read.records, flag.id) : undefined);
  const flags = read ? sortFlagsOpenFirst(read.flags, order, flag => recordOf(flag).name) : [];
  const open = flags.find(({ id }) => id === chosen) ?? flags[0];
  // If no flag is selected, the first one is shown. It is then selected here, so that a new flag above it doesn't take its place.
  if (open && open.id !== chosen) choose(open.id);
  const written = (instant: string) =>
    timeZone === null ? formatWhenHere(instant) : `${formatWhen(instant, timeZone)}${timeZone === 'UTC' ? ' UTC' : ''}`;

  return (
    <Page title="Flags" subtitle="Work done offline is kept. A flag means it broke a rule and someone has to look at it.">
      {!read && !problem && <Loading from={away ? 'server' : 'computer'} onRetry={readAgain} />}
      {!read && <LoadProblem problem={problem} onRetry={readAgain} />}
      {read && (
        // The list fills the page, unless changes that the server refused are listed below it.
        <div className={classes('border-b last:h-full last:border-b-0', flags.length === 0 ? 'h-48' : 'h-3/5 min-h-80')}>
          <Mailbox
            ref={list}
            label="Flags"
            items={flags.map(flag => {
              const [words, record] = [flagText(flag.code, flag.detail), recordOf(flag).name];
              return {
                id: flag.id,
                label: `${words}, ${record}`,
                title: words,
                aside: shortDate(localParts(flag.raisedAt, timeZone ?? OWN_ZONE)),
                detail: record,
                heading: isOpen(flag) ? 'Open' : 'Settled',
              };
            })}
            view={order}
            selected={open?.id ?? null}
            onSelect={choose}
            sort={{ value: order, options: SORTS, onChange: setOrder }}
            empty="No flags."
            footer={`${flags.filter(isOpen).length} open · ${flags.length} in all`}
            nothingOpen="Choose a flag to see it (↑ ↓ moves)"
          >
            <MoveKeys />
            {open && (
              <FlagDetail
                flag={open}
                record={recordOf(open)}
                written={written}
                canSettle={canSettleFlag(permissions, open.area)}
                shell={shell}
                onSettle={() => setSettling(open)}
              />
            )}
          </Mailbox>
        </div>
      )}
      {!away && (
        <PatientConflicts
          api={api}
          canApplyMine={canApplyMine}
          loggedInOffline={loggedInOffline}
          shell={ofConflicts}
          pollMs={pollMs}
        />
      )}
      <SettleFlagDialog
        api={api}
        flag={settling}
        record={settling && recordOf(settling).name}
        onSettled={flag => {
          // The button that opened the dialog is gone once the flag is settled, so the focus moves to the list.
          flushSync(() => {
            setSettling(null);
            settled(flag);
            choose(flag.id);
          });
          list.current?.focusList();
          shell.statusChanged();
        }}
        onCancel={() => setSettling(null)}
      />
    </Page>
  );
}

/**
 * Returns a copy of `shell` for each of the page's two lists: flags and refused changes. With the same `shell`, a list that loads
 * successfully would hide the loading problem of the other list.
 */
function useSharedReport(shell: ShellLink): [ShellLink, ShellLink] {
  return useMemo(() => {
    const failing = [false, false];
    const linkOf = (which: number): ShellLink => ({
      ...shell,
      reportReadProblem(isFailing) {
        failing[which] = isFailing;
        shell.reportReadProblem(failing.includes(true));
      },
    });
    return [linkOf(0), linkOf(1)];
  }, [shell]);
}
