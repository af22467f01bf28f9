import { endOpening, isFocusLost, type MailboxHandle, useOwnRow } from '@orvane/ui-kit';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { LeaveWorkItem } from '../work-item/leave-work-item.ts';

/**
 * Which row of a list is open, and where the keyboard is: in the list, or in what the row opened. It begins with one's own of the
 * last time, in whose place no other patient's opens by itself, though the list may lack it by now.
 */
export function useOpenRow() {
  /** `focusAsk` is a new number whenever the keyboard is to go into what the row opened, and 0 while it stays in the list. */
  const [row, setRow] = useState({ id: useOwnRow(), focusAsk: 0 });
  const asks = useRef(0);
  const list = useRef<MailboxHandle>(null);
  /** Lent by the open invoice while it shows. */
  const leave = useRef<LeaveWorkItem>(null);

  const open = useCallback(
    (id: string | null, takesFocus: boolean) => setRow({ id, focusAsk: takesFocus ? ++asks.current : 0 }),
    [],
  );
  const focusList = useCallback(() => list.current?.focusList(), []);

  const giveBackKeyboard = useKeyboardBefore(focusList);

  /**
   * Runs `go` once the open invoice has made way; of several choices made meanwhile only the last one counts. Answers false
   * where it stays, and says why. `name` is the row's.
   */
  const moveTo = useCallback(
    async (id: string, go: () => void, name?: string): Promise<boolean> => {
      if (!leave.current) {
        go();
        return true;
      }
      const went = await leave.current(go, id, name);
      if (!went) {
        endOpening();
        giveBackKeyboard();
      }
      return went;
    },
    [giveBackKeyboard],
  );

  /** As a mailbox reports it: the pointer moves into the invoice, the arrow keys stay in the list. */
  const choose = useCallback(
    async (id: string, how: 'pointer' | 'keys', name?: string) => {
      const went = await moveTo(id, () => open(id, how === 'pointer'), name);
      // A step that ended meanwhile has led back to the row of before.
      if (went && how === 'keys' && document.activeElement?.matches('[data-row]')) list.current?.focusList(id);
      return went;
    },
    [moveTo, open],
  );

  return { ...row, list, leave, open, moveTo, choose, focusList };
}

/** For a press that came to nothing: gives the keyboard back to what had it before, since a click has taken it by then. */
function useKeyboardBefore(orElse: () => void): () => void {
  const before = useRef<Element | null>(null);
  useEffect(() => {
    const note = () => {
      before.current = document.activeElement;
    };
    const presses = ['pointerdown', 'keydown'] as const;
    for (const press of presses) window.addEventListener(press, note, true);
    return () => {
      for (const press of presses) window.removeEventListener(press, note, true);
    };
  }, []);
  return useCallback(() => {
    const { current } = before;
    // What the open record asks has taken it by now.
    if (!isFocusLost() && !document.activeElement?.matches('[data-row]')) return;
    if (current instanceof HTMLElement && current !== document.body && current.isConnected) current.focus();
    else orElse();
  }, [orElse]);
}

export type OpenRow = ReturnType<typeof useOpenRow>;

/** Nobody has to open the first row: while none is open it opens by itself, and the keyboard stays where it is. */
export function useFirstRow({ id, open }: Pick<OpenRow, 'id' | 'open'>, first: string | undefined, isWaiting = false): void {
  // Before the list is drawn, so that what the row opens is asked for and drawn with it.
  useLayoutEffect(() => {
    if (id === null && first !== undefined && !isWaiting) open(first, false);
  }, [id, first, isWaiting, open]);
}
