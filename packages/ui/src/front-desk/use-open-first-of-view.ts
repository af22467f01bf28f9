import { LOOKS_UP_MS, useLatest } from '@orvane/ui-kit';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { HandoverView } from './handover-views.ts';

type ChosenView = {
  view: HandoverView;
  /** The id of the open invoice. */
  id: string | null;
  /** Whether the open invoice is in `view`. */
  isInView: boolean;
  /** The id of the first invoice in the list. Undefined if none may open now. */
  first: string | undefined;
  /** Leaves the open invoice, which may first wait for its saves, and then calls `go`. */
  leave: (nextId: string, go: () => void) => void;
  open: (id: string) => void;
};

/**
 * If the user chooses a view that doesn't list the open invoice, opens the first invoice of that view. Otherwise the user could
 * print the report of a patient who isn't in the list.
 */
export function useOpenFirstOfView({ view, id, isInView, first, leave, open }: ChosenView) {
  /**
   * The open invoice, and the view that listed it last. If the invoice leaves this view, it stays open, for example when its
   * report is handed over. `view` is null if the invoice was open before a reload and no view has listed it since.
   */
  const [last, setLast] = useState<{ id: string | null; view: HandoverView | null }>({ id, view: null });
  const [firstView] = useState(view);
  const isNew = last.id !== id;
  if (isNew || (isInView && last.view !== view)) setLast({ id, view });
  const isOfOtherView = !isNew && !isInView && last.view !== view;

  // After a reload, no other invoice opens by itself, because the user could mistake it for the one that was open before.
  const isReloaded = last.view === null && view === firstView;
  const next = isOfOtherView && !isReloaded ? first : undefined;
  const latestNext = useLatest(next);

  const openedAt = useRef(Number.NEGATIVE_INFINITY);
  const openFirst = useEffectEvent((id: string) =>
    leave(id, () => {
      // The user may have chosen another view while the open invoice was being saved.
      if (latestNext.current !== id) return;
      openedAt.current = performance.now();
      open(id);
    }),
  );
  // A layout effect opens the invoice before the view is painted.
  useLayoutEffect(() => {
    if (next !== undefined) openFirst(next);
  }, [next]);

  return {
    /** Whether the open invoice belongs to another view than the chosen one. It must then be hidden. */
    isOfOtherView,
    /** Whether an invoice has just opened by itself, so that the user may not have seen it yet. */
    hasJustOpenedFirst: () => performance.now() - openedAt.current < LOOKS_UP_MS,
  };
}
