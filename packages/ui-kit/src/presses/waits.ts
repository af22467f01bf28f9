import { topDialog } from '../dialogs/top-dialog.ts';
import { isBox } from './taker.ts';

/** The dialogs that wait for an answer; null stands for a step of the page itself. */
const waits = new Set<{ dialog: Element | null }>();

/** Until the answer to a decision is there, whatever is pressed was meant for what comes after it. Ends when called back. */
export function holdPresses(dialog: Element | null): () => void {
  const wait = { dialog };
  waits.add(wait);
  return () => waits.delete(wait);
}

/** A dialog that waits holds every press. Beside a step of the page that waits, people may type into a box or go elsewhere. */
export function isHeld(event: UIEvent): boolean {
  const top = topDialog() ?? null;
  return [...waits].some(({ dialog }) => dialog === top && (dialog !== null || !isBeside(event)));
}

const isBeside = (event: UIEvent): boolean =>
  // A box that is locked until the answer takes nothing, and half a value would stand in the next one.
  event instanceof KeyboardEvent ? event.ctrlKey || (isBox(event.target) && !event.target.matches('[readonly]')) : true;
