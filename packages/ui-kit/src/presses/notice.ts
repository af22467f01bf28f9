// The notice that the last keys were not used. While it shows, nothing typed is taken; Esc or a click ends it.

/** Nobody reacts sooner than this, in ms, to what has just come up. */
export const REACTS_MS = 300;
/** What came up less than this, in ms, before a press was not seen by then. */
export const UNSEEN_MS = 500;
/** After a rest this long, in ms, a person has looked at the screen again. */
export const LOOKS_UP_MS = 2000;

let shownAt: number | null = null;
let tell: () => void = () => {};

/** When the notice was last needed; null while it is not shown. */
export const noticeShownAt = (): number | null => shownAt;

export function onNotice(hear: () => void): () => void {
  tell = hear;
  return () => {
    tell = () => {};
  };
}

/** From now on nothing typed is taken. */
export function startIgnoringTyping(): void {
  shownAt = performance.now();
  tell();
}

export function endNotice(): void {
  shownAt = null;
  tell();
}

/** Ignores a press without a word. */
export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Ignores a press that was meant for something else, and says so. */
export function ignorePressAndTyping(event: Event): void {
  drop(event);
  startIgnoringTyping();
}
