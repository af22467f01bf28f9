// What was pressed for something that nobody can have seen goes nowhere, and nor does what is typed after it. As long as that is so
// a notice says it: it ends by Esc or by a click, never by itself.

/** What came up less long ago than this, in ms, was not seen by whoever presses again. */
export const UNSEEN_MS = 500;

/** When the last of it was dropped; null while all counts. */
let droppedAt: number | null = null;
let tell: () => void = () => {};

export const isMissed = (): boolean => droppedAt !== null;

/** For the notice: hears whenever it comes or goes. */
export function onMissed(hear: () => void): () => void {
  tell = hear;
  return () => {
    tell = () => {};
  };
}

function note(at: number | null): void {
  const wasMissed = isMissed();
  droppedAt = at;
  if (isMissed() !== wasMissed) tell();
}

/** Nothing that is typed from now on is taken, until the person has looked up. */
export const holdTyping = (): void => note(performance.now());

/** The person presses for what is there now, or someone else has taken their place. */
export const lookedUp = (): void => note(null);

export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Drops what was pressed unseen, and holds all that is typed after it. */
export function dropUnseen(event: Event): void {
  drop(event);
  holdTyping();
}

/** A click ends it once the notice could be seen. Each one that comes too early would put that off, so it only goes nowhere. */
export const isTooEarly = ({ timeStamp }: Event): boolean => droppedAt !== null && timeStamp - droppedAt < UNSEEN_MS;
