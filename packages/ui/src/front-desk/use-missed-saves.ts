import { holdTyping, UNSEEN_MS } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { isDialogOpen } from '../keys/window-keys.ts';
import type { OpenRow } from '../laboratory/lists/use-open-row.ts';

const LOOK_AGAIN_MS = 200;

type MissedSavesInput = {
  row: Pick<OpenRow, 'id' | 'moveTo' | 'open'>;
  isDraft: (id: string) => boolean;
  /** In sight while this screen is. */
  place: RefObject<Element | null>;
};

/**
 * Hands save an invoice and go on without looking. Where nothing came of the save before they could see that, they are led back to
 * it, and typing is held; what they have typed for the next one stays there.
 */
export function useMissedSaves({ row, isDraft, place }: MissedSavesInput) {
  const last = useRef({ id: '', at: Number.NEGATIVE_INFINITY });
  const [missed, setMissed] = useState<string | null>(null);
  const ledTo = useRef<string | null>(null);

  function leadTo(id: string) {
    ledTo.current = id;
    holdTyping();
    row.moveTo(id, () => row.open(id, true));
  }

  const look = useEffectEvent((missed: string) => {
    if (!place.current?.checkVisibility()) return;
    const isAway = row.id !== missed && isDraft(missed);
    // What a dialog asks comes first, and so does the one that they were led to before.
    if (isAway && (isDialogOpen() || row.id === ledTo.current)) return;
    setMissed(null);
    if (isAway) leadTo(missed);
  });
  useEffect(() => {
    if (missed === null) return;
    look(missed);
    const timer = setInterval(() => look(missed), LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [missed]);

  return {
    /** Nothing came of saving this one, and it says why. */
    note: useCallback((id: string) => {
      last.current = { id, at: performance.now() };
      setMissed(id);
    }, []),
    /** For the step to the next invoice. Answers whether it was asked for too early, and the person is still here. */
    leadsBack(): boolean {
      const { id, at } = last.current;
      const isUnseen = row.id === id && performance.now() - at < UNSEEN_MS;
      if (isUnseen) leadTo(id);
      return isUnseen;
    },
  };
}
