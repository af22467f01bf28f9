// Hands know by heart the way to what they work on, and type on at once. Keys that come before it has the keyboard wait for it, and
// are then typed there in their order; where it doesn't come, they go nowhere.
import { isLockKey, isPartOfPress, typesText } from './hear-presses.ts';
import { drop, dropUnseen, holdTyping, LOOKS_UP_MS, noteInVain } from './missed.ts';
import { isBox } from './taker.ts';

/** What the keys are for, as a selector, and what had the keyboard before it. */
let opening: { place: string; from: Element | null } | null = null;
let waiting: KeyboardEvent[] = [];
let pressedAt = 0;
let frame = 0;

/** Something opens in which a control that `place` selects will take the keyboard. */
export function awaitOpening(place: string): void {
  opening = { place, from: document.activeElement };
  pressedAt = performance.now();
}

/** It doesn't open after all, or has nothing to type into. */
export function endOpening(): void {
  if (!opening) return;
  if (giveUp()) holdTyping();
  else noteInVain();
}

/** Answers whether anything was typed for it. A second Enter alone is a double press, of which nobody needs to hear. */
function giveUp(): boolean {
  const isTyped = waiting.some(({ key }) => key !== 'Enter');
  opening = null;
  waiting = [];
  return isTyped;
}

/** Each key once the one before has been drawn: it may have led elsewhere, or opened what the rest is for. */
function typeNext(): void {
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(() => {
    const key = opening ? undefined : waiting.shift();
    if (!key) return;
    press(key);
    typeNext();
  });
}

const EDITS: Partial<Record<string, string>> = { Backspace: 'delete', Delete: 'forwardDelete' };

/** As if it came only now; a browser leaves what its own keys do undone. */
function press(key: KeyboardEvent): void {
  const control = document.activeElement ?? document.body;
  const event = new KeyboardEvent('keydown', key);
  if (!control.dispatchEvent(event)) return;
  const edit = EDITS[event.key];
  if (isBox(control) && typesText(event)) document.execCommand('insertText', false, event.key);
  else if (isBox(control) && edit) document.execCommand(edit);
  else if (control instanceof HTMLButtonElement && event.key === 'Enter') control.click();
  else dropUnseen(event);
}

/** Must hear the keys before whatever else does. */
export function hearTypedAhead(): () => void {
  function hearKey(event: KeyboardEvent): void {
    if (isPartOfPress(event) || !event.isTrusted) return;
    const { key, timeStamp } = event;
    const leadsAway = key === 'Escape' || (key !== 'Enter' && (event.ctrlKey || event.altKey || event.metaKey));
    if (leadsAway || (opening && timeStamp - pressedAt >= LOOKS_UP_MS)) {
      if (giveUp() && !isLockKey(event)) dropUnseen(event);
    } else if (opening || waiting.length > 0) {
      drop(event);
      waiting.push(event);
      pressedAt = timeStamp;
    }
  }

  function hearFocus({ target }: FocusEvent): void {
    if (!opening || target === opening.from || !(target instanceof Element)) return;
    if (!target.matches(opening.place)) {
      endOpening();
      return;
    }
    opening = null;
    // A double press is one press: an Enter before the first value would step over it.
    while (isBox(target) && waiting[0]?.key === 'Enter') waiting.shift();
    typeNext();
  }

  const end = new AbortController();
  const first = { capture: true, signal: end.signal };
  window.addEventListener('keydown', hearKey, first);
  window.addEventListener('focusin', hearFocus, first);
  // The person presses for what is there, and yet what they typed before went nowhere.
  window.addEventListener('mousedown', () => giveUp() && holdTyping(), first);
  return () => end.abort();
}
