import { type RefObject, useLayoutEffect } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { isTypingField } from './boxes.ts';
import { LOOKS_UP_MS } from './notice.ts';
import { physicalKeyOf } from './which-key.ts';

/** Everything that is being saved or loaded now. `dialog` is the dialog that does so, or null for the page itself. */
const work = new Set<{ dialog: Element | null }>();

/** While `isBusy` is true, ignores keys that are meant for what appears next. Without `dialog`, the page itself is busy. */
export function useIgnorePressesWhile(isBusy: boolean, dialog?: RefObject<HTMLDialogElement | null>): void {
  useLayoutEffect(() => {
    if (!isBusy) return;
    const one = { dialog: dialog?.current ?? null };
    work.add(one);
    return () => {
      work.delete(one);
    };
  }, [isBusy, dialog]);
}

/** Until this time, in ms since the page was loaded, a record is opening after Enter in a search box. */
let openingUntil = 0;

/**
 * Called after Enter in a search box. Until the opened record gets the focus, further keys are meant for that record. They are
 * ignored, so that they don't change the search.
 */
export function noteOpening(): void {
  openingUntil = performance.now() + LOOKS_UP_MS;
}

/** Returns whether a record was still opening. */
export function endOpening(): boolean {
  const wasOpening = performance.now() < openingUntil;
  openingUntil = 0;
  return wasOpening;
}

/**
 * Whether a press is meant for what appears next. A busy dialog ignores every press. While the page is busy, users may still
 * click, and type in another text box.
 */
export function isForNext(event: UIEvent): boolean {
  if (event instanceof KeyboardEvent && event.timeStamp < openingUntil) return true;
  const top = topDialog() ?? null;
  return [...work].some(({ dialog }) => dialog === top && (dialog !== null || !isElsewhere(event)));
}

function isElsewhere(event: UIEvent): boolean {
  if (!(event instanceof KeyboardEvent) || event.ctrlKey || physicalKeyOf(event) === 'F5') return true;
  // A text box that is read-only for the moment is waiting for the response itself.
  return isTypingField(event.target) && !event.target.matches('[readonly]');
}
