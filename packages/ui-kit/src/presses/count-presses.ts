import { isIncompletePress } from './which-key.ts';

let presses = 0;

/**
 * Returns how often the user has pressed a key, clicked or typed since the page was loaded. If two results are equal, the user hasn't
 * gone on to anything else in between. Ignored presses don't count. Enter doesn't either, because users often press it twice out of
 * habit.
 */
export const countPresses = (): number => presses;

/** Must start after `hearPresses`, which stops the events of ignored presses. */
export function trackPresses(): () => void {
  const note = (event: Event) => {
    if (!(event instanceof KeyboardEvent && (event.key === 'Enter' || isIncompletePress(event)))) presses++;
  };
  const end = new AbortController();
  // Input methods (IME) and other programs type without a key press, so `input` counts too.
  for (const type of ['keydown', 'pointerdown', 'input'])
    window.addEventListener(type, note, { capture: true, signal: end.signal });
  return () => end.abort();
}
