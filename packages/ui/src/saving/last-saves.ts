import { flushSync } from 'react-dom';

/** Whoever leaves waits no longer than this for a save. */
export const LONGEST_WAIT_MS = 3000;

const underWay = new Set<Promise<unknown>>();

/**
 * Has a lock and a refresh wait for what a closing screen still saves: the back end takes nothing from a locked window, and read
 * sooner, a refreshed one would show what stood there before.
 */
export async function saveBeforeLeaving(saving: Promise<unknown>): Promise<void> {
  underWay.add(saving);
  await Promise.allSettled([saving]);
  underWay.delete(saving);
}

/** Some fields are saved on leaving them, which neither a key nor the clock does. Gives the field that had the keyboard. */
export function leaveField(): HTMLElement | null {
  const field = document.querySelector<HTMLElement>('main :focus');
  flushSync(() => field?.blur());
  return field;
}

/** Settles once all that is under way has ended, and after a moment in any case. */
export async function lastSaves(): Promise<void> {
  const longest = new Promise(resolve => setTimeout(resolve, LONGEST_WAIT_MS));
  await Promise.race([longest, Promise.allSettled(underWay)]);
}
