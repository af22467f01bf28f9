import { type RefObject, useLayoutEffect } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { isTypingField } from './boxes.ts';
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

/** Whether a press is meant for what comes next. A busy dialog takes no press; beside a busy page people may type or click. */
export function isForNext(event: UIEvent): boolean {
  const top = topDialog() ?? null;
  return [...work].some(({ dialog }) => dialog === top && (dialog !== null || !isElsewhere(event)));
}

function isElsewhere(event: UIEvent): boolean {
  if (!(event instanceof KeyboardEvent) || event.ctrlKey || physicalKeyOf(event) === 'F5') return true;
  // A read-only box is waiting for the answer itself.
  return isTypingField(event.target) && !event.target.matches('[readonly]');
}
