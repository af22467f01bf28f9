import { ignoreTypingUntilNoticeClosed, subscribeToDialogs, UNSEEN_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { OpenRow } from '../invoice-lists/use-open-row.ts';
import { isDialogOpen } from '../keys/window-keys.ts';

type MissedSavesInput = {
  row: Pick<OpenRow, 'id' | 'moveTo' | 'open'>;
  isDraft: (id: string) => boolean;
  /** An element of this screen, used to check whether the screen is visible. */
  place: RefObject<Element | null>;
};

/**
 * If saving an invoice fails after the user has opened another one, this hook reopens the unsaved invoice. Keys are then ignored
 * until the user closes a notice.
 */
export function useReturnToFailedSave({ row, isDraft, place }: MissedSavesInput) {
  const last = useRef({ id: '', at: Number.NEGATIVE_INFINITY });
  const [missed, setMissed] = useState<string | null>(null);
  const ledTo = useRef<string | null>(null);

  function leadTo(id: string) {
    ledTo.current = id;
    ignoreTypingUntilNoticeClosed();
    row.moveTo(id, () => row.open(id, true));
  }

  // Renders the list again when a dialog closes, if the user must still be taken back to an invoice that couldn't be saved.
  const isBehindDialog = useSyncExternalStore(subscribeToDialogs, () => missed !== null && isDialogOpen());
  // Takes the user back to the invoice that couldn't be saved. Runs after each render, because the list renders again when another
  // invoice opens or its screen is shown again.
  useEffect(() => {
    if (missed === null || !place.current?.checkVisibility()) return;
    const isAway = row.id !== missed && isDraft(missed);
    // The user isn't taken back to the failed invoice while a dialog is open, or while they correct another invoice that couldn't
    // be saved.
    if (isAway && (isBehindDialog || row.id === ledTo.current)) return;
    setMissed(null);
    if (isAway) leadTo(missed);
  });

  return {
    /** Remembers that saving this invoice failed. */
    note: useCallback((id: string) => {
      last.current = { id, at: performance.now() };
      setMissed(id);
    }, []),
    /**
     * Call this before starting a new invoice. Returns true if the open invoice must stay open, because the user hasn't seen yet
     * that saving failed.
     */
    leadsBack(): boolean {
      const { id, at } = last.current;
      const isUnseen = row.id === id && performance.now() - at < UNSEEN_MS;
      if (isUnseen) leadTo(id);
      return isUnseen;
    },
  };
}
