// The notice that the last keys were ignored. While it is shown, all keys are ignored. Esc or a click ends it.

/** Within this many ms, nobody can react to a change of the screen. */
export const REACTS_MS = 300;
/** A press within this many ms after a change of the screen was still meant for the old screen. */
export const UNSEEN_MS = 500;
/** After a pause of this many ms, the user has looked at the screen again. */
export const LOOKS_UP_MS = 2000;

let shownAt: number | null = null;
let tell: () => void = () => {};

/** Returns when a key was last ignored with the notice, in ms since the page was loaded. Null while the notice is hidden. */
export const noticeShownAt = (): number | null => shownAt;

export function onNotice(hear: () => void): () => void {
  tell = hear;
  return () => {
    tell = () => {};
  };
}

/** Shows the notice. All keys are ignored until the user ends it. */
export function startIgnoringTyping(): void {
  shownAt = performance.now();
  tell();
}

export function endNotice(): void {
  shownAt = null;
  tell();
}

/** Ignores a press without showing the notice. */
export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Ignores a press that was meant for something else, and shows the notice. */
export function ignorePressAndTyping(event: Event): void {
  drop(event);
  startIgnoringTyping();
}
