import { UNSEEN_MS, useLatest, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useCallback, useState } from 'react';

/**
 * Leaves what is open, such as an invoice, by calling `go`. If something would be lost, the first call only shows a warning, and a
 * second one leaves. Resolves to whether the user has left. `nextId` is the id of the record to open next, if any.
 */
export type Leave = (go: () => void, nextId?: string) => Promise<boolean>;

type Attempt = {
  go: () => void;
  /** Sentences that say what the user would lose by leaving. */
  unsaved: readonly string[];
  /** What the user pressed or chose, such as "Escape". If they do it again after the warning, they leave without saving. */
  trigger: string;
  /** The last sentence of the warning, such as "Press Esc again to leave without it." */
  hint: string;
};

/** `focused` is the element that had the focus before the warning. */
type Warning = Attempt & { focused: Element | null };

/** Warns the user before they leave something unsaved. If they try again, they leave anyway. */
export function useLeaveWarning() {
  const [warning, setWarning] = useState<Warning | null>(null);
  const latest = useLatest(warning);
  const shownFor = useMsSinceUnexpectedChange(warning);

  /** Whether the user tries again. A quick double press counts as one attempt, because nobody can have read the warning yet. */
  const isSecondAttempt = (trigger: string) => latest.current?.trigger === trigger && shownFor() >= UNSEEN_MS;

  /** Calls `go` if nothing would be lost, or if the user was warned about all of it. Otherwise shows a warning and returns false. */
  function leaveOrWarn(attempt: Attempt, isSecond = isSecondAttempt(attempt.trigger)): boolean {
    const { go, unsaved, trigger } = attempt;
    const warnedAbout = latest.current?.trigger === trigger ? latest.current.unsaved : [];
    if (unsaved.length === 0 || (isSecond && unsaved.every(sentence => warnedAbout.includes(sentence)))) {
      setWarning(null);
      go();
      return true;
    }
    // The same warning isn't shown again. It would count as unread, and a user who keeps pressing Esc could never leave.
    const isShown = unsaved.join() === warnedAbout.join();
    if (!isShown) setWarning({ ...attempt, focused: document.activeElement });
    return false;
  }

  return {
    warning: warning && { ...warning, text: [...warning.unsaved, warning.hint].join(' ') },
    forget: useCallback(() => setWarning(null), []),
    isSecondAttempt,
    leaveOrWarn,
  };
}
