import { type RefObject, useLayoutEffect } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { isBox } from './taker.ts';
import { placeOf } from './which-key.ts';

/** The dialogs that wait for an answer; null stands for a step of the page itself. */
const waits = new Set<{ dialog: Element | null }>();

/** Whatever is pressed while a decision waits for its answer was meant for what comes after it. A `dialog` holds its own presses. */
export function useHeldPresses(isWaiting: boolean, dialog?: RefObject<HTMLDialogElement | null>): void {
  useLayoutEffect(() => {
    if (!isWaiting) return;
    const wait = { dialog: dialog?.current ?? null };
    waits.add(wait);
    return () => {
      waits.delete(wait);
    };
  }, [isWaiting, dialog]);
}

/** A dialog that waits holds every press. Beside a step of the page that waits, people may type into a box or go elsewhere. */
export function isHeld(event: UIEvent): boolean {
  const top = topDialog() ?? null;
  return [...waits].some(({ dialog }) => dialog === top && (dialog !== null || !isBeside(event)));
}

function isBeside(event: UIEvent): boolean {
  if (!(event instanceof KeyboardEvent)) return true;
  const leadsElsewhere = event.ctrlKey || placeOf(event) === 'F5';
  // A box that is locked until the answer takes nothing, and half a value would stand in the next one.
  return leadsElsewhere || (isBox(event.target) && !event.target.matches('[readonly]'));
}
