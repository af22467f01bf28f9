import { type RefObject, useLayoutEffect } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { isTypingField } from './boxes.ts';
import { LOOKS_UP_MS } from './notice.ts';
import { physicalKeyOf } from './which-key.ts';

/** What is being saved or opened now: in a dialog, or in the page itself, for which the dialog is null. */
const work = new Set<{ dialog: Element | null }>();

/** While `isBusy`, keys that are meant for what comes next are ignored. */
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

/** Until then, what is typed is meant for what Enter in a search is opening. */
let openingUntil = 0;

/** For a search box that Enter leads out of. Until the focus has moved, keys are meant for what opens and don't change the search. */
export function noteOpening(): void {
  openingUntil = performance.now() + LOOKS_UP_MS;
}

export function endOpening(): void {
  openingUntil = 0;
}

/** Whether a press is meant for what comes next. A busy dialog takes no press; beside a busy page people may type or click. */
export function isForNext(event: UIEvent): boolean {
  if (event instanceof KeyboardEvent && event.timeStamp < openingUntil) return true;
  const top = topDialog() ?? null;
  return [...work].some(({ dialog }) => dialog === top && (dialog !== null || !isElsewhere(event)));
}

function isElsewhere(event: UIEvent): boolean {
  if (!(event instanceof KeyboardEvent) || event.ctrlKey || physicalKeyOf(event) === 'F5') return true;
  // A read-only box is waiting for the answer itself.
  return isTypingField(event.target) && !event.target.matches('[readonly]');
}
