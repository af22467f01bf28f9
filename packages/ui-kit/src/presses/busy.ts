import { type RefObject, useLayoutEffect } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { isClickOnNothing, isFieldChangedByTyping } from './boxes.ts';
import { isRecordOpening } from './openings.ts';
import { physicalKeyOf } from './which-key.ts';

/**
 * The saves and other requests that are running now. `dialog` is the dialog that waits for the request, or null if the page
 * itself waits.
 */
const work = new Set<{ dialog: Element | null }>();

/**
 * While `isBusy` is true, ignores keys that were probably meant for what is shown next. In an open `dialog`, ignores all clicks,
 * and all keys except Esc and Ctrl+L. Without `dialog`, clicks on controls and typing in text boxes still work.
 */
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

/** How many print requests are running. */
let prints = 0;

/**
 * Ignores all keys except Esc and Ctrl+L until the request to print has its response. Text that the user types meanwhile brings
 * the notice about ignored keys. If the notice is visible when the print dialog opens, the dialog ignores Space and Enter at first.
 */
export async function ignoreKeysWhilePrinting<Outcome>(request: Promise<Outcome>): Promise<Outcome> {
  prints++;
  try {
    return await request;
  } finally {
    prints--;
  }
}

/** Whether a print dialog is open or about to open. */
export const isPrinting = (): boolean => prints > 0;

/**
 * Whether to ignore a key press or click, because the user probably meant it for a view that isn't shown yet. If a dialog waits
 * for a request, all keys and clicks are ignored. If a page waits, the following still work: clicks on enabled controls, Ctrl
 * shortcuts, F5 and typing in a text box. While printing, and after `noteOpening` until the record has opened, all keys are ignored.
 * `hearKey` makes exceptions for Esc and Ctrl+L.
 */
export function shouldIgnoreWhileBusy(event: UIEvent): boolean {
  if (event instanceof KeyboardEvent && (isPrinting() || isRecordOpening(event))) return true;
  const top = topDialog() ?? null;
  const isAwaited = [...work].some(({ dialog }) => dialog === top);
  return top ? isAwaited : (isAwaited || isRecordOpening(event)) && !isForShownView(event);
}

function isForShownView(event: UIEvent): boolean {
  // Other clicks were probably meant for a control that isn't shown or enabled yet, such as a value of the next record.
  if (event instanceof PointerEvent) return !isClickOnNothing(event);
  if (!(event instanceof KeyboardEvent) || event.ctrlKey || physicalKeyOf(event) === 'F5') return true;
  // Users may go on typing in a text box while a request is running. A text box that waits for this request is read-only, so its
  // keys are ignored.
  return isFieldChangedByTyping(event.target) && !event.target.matches('[readonly]');
}
