// Components shared by the full and the compact display of the sync status.
import { classes } from '@orvane/ui-kit';
import { PROBLEM, type SyncWords } from './sync-status-words.ts';

/** Shown until the sync status has loaded. */
export const CHECKING = 'Checking sync…';

/** The content of the sync status. The full and the compact layout both show it. */
export type StatusShown = {
  tone: 'warn' | 'idle' | 'ok';
  /** A short warning if someone has to do something, such as "Update needed". */
  alarm: string | null;
  short: string;
  problems: readonly string[];
  /** The texts of the sync status, or null until it has loaded. */
  words: SyncWords | null;
  /** The changes that weren't sent, with the reasons. */
  lines: readonly string[];
  onOpenFlags: (() => void) | undefined;
};

export function NotSentList({ lines }: { lines: readonly string[] }) {
  return (
    <ul aria-label="Changes not sent" className="grid list-disc gap-1 pl-4 text-small">
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Two changes may have the same text.
        <li key={index} className="wrap-anywhere">
          {line}
        </li>
      ))}
    </ul>
  );
}

/** The number of changes that someone must review. It links to the Flags page if the user can open that page. */
export function ToReview({ shown: { words, onOpenFlags } }: { shown: StatusShown }) {
  if (!words?.toReview) return null;
  if (!onOpenFlags) return <span className={PROBLEM}>{words.toReview}</span>;
  return (
    <button
      type="button"
      onClick={onOpenFlags}
      className={classes(PROBLEM, 'justify-self-start underline-offset-3 hover:underline')}
    >
      {words.toReview}
    </button>
  );
}
