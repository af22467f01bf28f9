import { flushSync } from 'react-dom';

/** How long the user waits at most for a running save before going on, in ms. */
export const LONGEST_WAIT_MS = 3000;

const underWay = new Set<Promise<unknown>>();

/**
 * Locking or reloading the page waits for this save. Otherwise, the back end would refuse the save, or the page would show old
 * data.
 */
export async function delayLockAndReloadFor(saving: Promise<unknown>): Promise<void> {
  underWay.add(saving);
  await Promise.allSettled([saving]);
  underWay.delete(saving);
}

/** Call this before an action by a shortcut key or timer, because some fields save only when they lose the focus. */
export function blurFocusedField(): HTMLElement | null {
  const field = document.querySelector<HTMLElement>('main :focus');
  flushSync(() => field?.blur());
  return field;
}

export async function waitBrieflyForRunningSaves(): Promise<void> {
  const longest = new Promise(resolve => setTimeout(resolve, LONGEST_WAIT_MS));
  await Promise.race([longest, Promise.allSettled(underWay)]);
}
