// Shows whether this computer's data is in sync with the lab's server: a coloured dot, a short text, and details on request.
import type { SyncStatus } from '@orvane/application';
import { classes, StatusLamp } from '@orvane/ui-kit';
import { useState } from 'react';
import { CompactStatus } from './compact-status.tsx';
import { CHECKING, NotSentList, type StatusShown, ToReview } from './status-parts.tsx';
import { alarmFor, lampTone, PROBLEM, wordsFor } from './sync-status-words.ts';

const UNREADABLE = 'Could not read the local data';

type SyncStatusBannerProps = {
  /** The sync status, or null until it has loaded. */
  status: SyncStatus | null;
  /** Whether the sync status or the open page's data can't be loaded. */
  unreadable?: boolean;
  onOpenFlags?: (() => void) | undefined;
  /** Descriptions of the refused changes that the user may see. If there are none, the reasons in `status` are shown instead. */
  notSent?: readonly string[] | undefined;
  /** "strip" is for the status bar at the bottom of the window, "compact" for a single line on a page. */
  mode?: 'full' | 'compact' | 'strip';
};

export function SyncStatusBanner({ status, unreadable = false, onOpenFlags, notSent, mode = 'full' }: SyncStatusBannerProps) {
  const words = status && wordsFor(status);
  const shown: StatusShown = {
    tone: lampTone(status, unreadable),
    alarm: unreadable ? 'Can’t read data' : status && alarmFor(status),
    short: words?.short ?? CHECKING,
    problems: [...(unreadable ? [UNREADABLE] : []), ...(words?.problems ?? [])],
    words,
    lines: words?.notSent ? (notSent?.length ? notSent : words.waiting) : [],
    onOpenFlags,
  };
  const title = detailOf(shown);
  if (mode === 'full') return <FullStatus shown={shown} title={title} />;
  return <CompactStatus shown={shown} title={title} status={status} strip={mode === 'strip'} />;
}

/** Returns the tooltip with all details of the sync status. */
function detailOf({ problems, words }: StatusShown): string {
  if (!words) return problems[0] ?? CHECKING;
  const { waiting, summary, notSent, toReview, lastSynced } = words;
  const states = [summary, notSent, toReview].filter(part => part !== null).join(' · ');
  return [...problems, ...waiting, states, lastSynced].filter(line => line !== null).join('\n');
}

function FullStatus({ shown, title }: { shown: StatusShown; title: string }) {
  const [listsNotSent, setListsNotSent] = useState(false);
  const { tone, short, problems, words, lines } = shown;
  return (
    <div role="status" data-tone={tone} title={title} className="flex items-start gap-2 text-small">
      <StatusLamp tone={tone} size="sm" />
      <div className="grid justify-items-start gap-1.5">
        <span aria-hidden="true" className="font-bold">
          {short}
        </span>
        {problems.map(problem => (
          <span key={problem} className={PROBLEM}>
            {problem}
          </span>
        ))}
        {words?.notSent && (
          <button
            type="button"
            aria-expanded={listsNotSent}
            onClick={() => setListsNotSent(!listsNotSent)}
            className={classes(PROBLEM, 'underline-offset-3 hover:underline')}
          >
            {words.notSent}
          </button>
        )}
        {listsNotSent && words?.notSent && <NotSentList lines={lines} />}
        <ToReview shown={shown} />
        <span className="sr-only">{words ? words.summary : CHECKING}</span>
        {words?.lastSynced && <span className="sr-only">{words.lastSynced}</span>}
      </div>
    </div>
  );
}
