// The notice that the last key presses or clicks may have been ignored, because they were probably meant for another screen.
// Esc or a click closes the notice. Until then, all other keys are ignored, except Ctrl+L.

/** Within this many ms, nobody can react to a change of the screen. */
export const REACTS_MS = 300;
/** If a key press or click comes within this many ms after the screen changed, we assume that it was meant for the old screen. */
export const UNSEEN_MS = 500;
/** If the user hasn't typed for this many ms, we assume that they have looked at the screen again. */
export const LOOKS_UP_MS = 2000;
/** If a new text appeared at least this many ms ago, we assume that a user who is looking at the screen has read it. */
export const READS_MS = 1000;

let shownAt: number | null = null;
let tell: () => void = () => {};

/**
 * The time when the notice about ignored keys was shown, in ms since the page was loaded. Each ignored key sets this time again.
 * Null if the notice isn't visible.
 */
export const noticeShownAt = (): number | null => shownAt;

export function onIgnoringTypingChange(hear: () => void): () => void {
  tell = hear;
  return () => {
    tell = () => {};
  };
}

/** Shows the notice that typed keys are ignored. They are ignored until the user closes the notice. */
export function ignoreTypingUntilNoticeClosed(): void {
  shownAt = performance.now();
  tell();
}

export function stopIgnoringTyping(): void {
  shownAt = null;
  tell();
}

/** Ignores a key press or click without telling the user. */
export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Ignores this key press or click, and then all keys until Esc or a click. A notice tells the user that keys are ignored. */
export function ignorePressAndTypingUntilNoticeClosed(event: Event): void {
  drop(event);
  ignoreTypingUntilNoticeClosed();
}
