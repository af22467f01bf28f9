// What the forms of the sync status have in common.
import { classes } from '@orvane/ui-kit';
import { PROBLEM, type SyncWords } from './sync-status-words.ts';

/** Said until the server has answered once. */
export const CHECKING = 'Checking sync…';

/** The status in words, as each form shows them. */
export type StatusShown = {
  tone: 'warn' | 'idle' | 'ok';
  /** Needs someone to act, in two or three words. */
  alarm: string | null;
  short: string;
  problems: readonly string[];
  /** Null while nothing is known. */
  words: SyncWords | null;
  /** What was not sent, and why. */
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

/** The conflicts, with the way to settle them where the person has it. */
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
