import { isFocusLost, type MailboxHandle, noteOpeningFailed, useLastOpenRowId } from '@orvane/ui-kit';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isDraftId } from '../invoicing/counter/drafts.ts';
import type { Leave } from '../saving/use-leave-warning.ts';

/**
 * Stores which row of a list is open, and whether the focus is in the list or in the open record. When the list is shown again,
 * the same row as before is open. If the list no longer contains that row, no other row opens.
 */
export function useOpenRow() {
  const lastId = useLastOpenRowId();
  // A reload removes the invoices that weren't saved. Opening one of them would request an invoice that doesn't exist.
  const firstId = lastId !== null && isDraftId(lastId) ? null : lastId;
  /**
   * `focusAsk` is a new number each time the focus should move into the opened record. It is 0 while the focus stays in the list.
   * `openings` counts how often a row was opened, even if it was open already.
   */
  const [row, setRow] = useState({ id: firstId, focusAsk: 0, openings: 0 });
  const asks = useRef(0);
  const list = useRef<MailboxHandle>(null);
  /**
   * Leaves the open invoice, but warns first if something would be lost. This is `leaveFor` in `leave-work-item.ts`. Null if no
   * invoice is open.
   */
  const leave = useRef<Leave>(null);

  const open = useCallback((id: string | null, takesFocus: boolean) => {
    const focusAsk = takesFocus ? ++asks.current : 0;
    setRow(({ openings }) => ({ id, focusAsk, openings: openings + 1 }));
  }, []);
  const focusList = useCallback(() => list.current?.focusList(), []);
  const giveBackKeyboard = useKeyboardBefore(focusList);

  /**
   * Calls `go` as soon as the open invoice's running save requests have ended, unless the user chooses another row meanwhile.
   * Resolves to false if the invoice stays open.
   */
  const moveTo = useCallback(
    async (id: string, go: () => void): Promise<boolean> => {
      if (!leave.current) {
        go();
        return true;
      }
      const went = await leave.current(go, id);
      if (!went) {
        // The open invoice didn't close, for example because it shows a warning about unsaved text. The focus returns to where
        // the user chose the other invoice, such as the search box. Choosing that invoice again closes the open one despite the
        // warning.
        noteOpeningFailed();
        giveBackKeyboard();
      }
      return went;
    },
    [giveBackKeyboard],
  );

  /**
   * Opens the invoice that the user chose in the list. A click moves the focus into the invoice; the arrow keys keep it in the
   * list.
   */
  const choose = useCallback(
    async (id: string, how: 'pointer' | 'keys') => {
      const went = await moveTo(id, () => open(id, how === 'pointer'));
      // Saving the previous invoice may have moved the focus back to its row. The focus belongs to the new row.
      if (went && how === 'keys' && document.activeElement?.matches('[data-row]')) list.current?.focusList(id);
      return went;
    },
    [moveTo, open],
  );

  return { ...row, list, leave, open, moveTo, choose, focusList };
}

/**
 * Returns a function that moves the focus back to the element that had it before the last click or key press. If no element had
 * the focus, or that element is gone, the function calls `orElse`.
 */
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
    // Moves the focus back only if it is lost or on a row of the list. If the user is being asked a question, the focus must stay
    // there.
    if (!isFocusLost() && !document.activeElement?.matches('[data-row]')) return;
    if (current instanceof HTMLElement && current !== document.body && current.isConnected) current.focus();
    else orElse();
  }, [orElse]);
}

export type OpenRow = ReturnType<typeof useOpenRow>;

/** Opens the first row automatically if no row is open. The focus doesn't move. */
export function useOpenFirstRow({ id, open }: Pick<OpenRow, 'id' | 'open'>, first: string | undefined, isWaiting = false): void {
  // This is a layout effect, so that it runs before the list is painted. The pane with the opened record then appears together
  // with the list, and its data is requested at once.
  useLayoutEffect(() => {
    if (id === null && first !== undefined && !isWaiting) open(first, false);
  }, [id, first, isWaiting, open]);
}
