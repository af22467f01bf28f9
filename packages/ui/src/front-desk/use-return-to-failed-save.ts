import { ignoreTypingUntilNoticeClosed, UNSEEN_MS, useLatest } from '@orvane/ui-kit';
import { type RefObject, useCallback, useRef } from 'react';
import type { OpenRow } from '../invoice-lists/use-open-row.ts';
import { isDialogOpen } from '../keys/window-keys.ts';

type FailedSaveInput = {
  row: Pick<OpenRow, 'id' | 'moveTo' | 'open'>;
  isDraft: (id: string) => boolean;
  /** An element of this screen, used to check whether the screen is visible. */
  place: RefObject<Element | null>;
};

/**
 * If saving an invoice fails after the user has opened another one, this hook reopens the unsaved invoice. Keys are then ignored
 * until the user closes a notice. If a dialog or another screen is open, the unsaved invoice only stays in the list.
 */
export function useReturnToFailedSave({ row, isDraft, place }: FailedSaveInput) {
  const last = useRef({ id: '', at: Number.NEGATIVE_INFINITY });

  function returnTo(id: string) {
    ignoreTypingUntilNoticeClosed();
    row.moveTo(id, () => row.open(id, true));
  }

  const latestNote = useLatest((id: string) => {
    last.current = { id, at: performance.now() };
    if (row.id !== id && isDraft(id) && place.current?.checkVisibility() && !isDialogOpen()) returnTo(id);
  });

  return {
    /** Call this if saving an invoice failed. */
    note: useCallback((id: string) => latestNote.current(id), [latestNote]),
    /**
     * Call this before starting a new invoice. Returns true if the open invoice must stay open, because the user hasn't seen yet
     * that saving failed.
     */
    leadsBack(): boolean {
      const { id, at } = last.current;
      const isUnseen = row.id === id && performance.now() - at < UNSEEN_MS;
      if (isUnseen) returnTo(id);
      return isUnseen;
    },
  };
}
