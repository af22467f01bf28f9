// Hands press for what they last saw: a habit presses twice, and whoever reads from a slip types on without looking up. What has come
// up meanwhile must take none of it. So a press may bring a notice, which drops it and all that is typed after it:
//
//   the last press                           | the next one brings the notice | until
//   -----------------------------------------|--------------------------------|-----------------------------------------------------
//   counted                                  | never**                        |
//   was typed into a box                     | if the box has gone since      | a press counts, or 2 seconds
//   was the second of two meant as one*      | if it goes on from there       | a press counts, or 2 seconds
//   was in vain, as a click on a dimmed row* | if it types or presses         | a press counts that is no arrow or Tab, or 2 seconds
//   was a digit*** that nothing took         | if it is Enter***              | a press counts that is no arrow or Tab, or 2 seconds
//   brought the notice                       | always                         | Esc, a lock, or a click half a second later
//
// * Dropped in silence. What goes on from there is a letter that nothing here takes, or an arrow away from a record whose work the
// dropped Enter would have done.
//
// ** But for two that hold whatever came before: a dialog that waits for its answer takes no press, and a question that is open no
// letter and no arrow to the next record, since it is answered first.
//
// *** Where the next press leads to values, a letter too, since results may be words; and before Tab and Space as well. An arrow from
// an emptied search counts as one where it leads to nobody, but only for Enter in that search.
import { takesEnter } from './taker.ts';

/** Nobody sees what has come up and presses a key for it sooner than this, in ms. */
export const REACTS_MS = 300;
/** What came up less long ago than this, in ms, was not seen by whoever presses again. */
export const UNSEEN_MS = 500;
/** Whoever rests this long, in ms, has looked up: between two values of a list nobody does. */
export const LOOKS_UP_MS = 2000;

interface Last {
  was: 'typed' | 'second' | 'in vain' | 'untaken' | 'missed';
  /** What it was typed into, what a dropped Enter would have pressed, or the search whose arrow led nowhere. */
  on: EventTarget | null;
  /** When it matters no more, as events are stamped; with the notice, when a click may end it. */
  until: number;
}

/** Null if it counted and leaves nothing. */
let last: Last | null = null;
let tell: () => void = () => {};

export function note(was: Last['was'], on: EventTarget | null = null, forMs = LOOKS_UP_MS): void {
  // Only the person ends the notice.
  if (missed() && was !== 'missed') return;
  last = { was, on, until: performance.now() + forMs };
  tell();
}

/** The person presses for what is there now, or someone else has taken their place. */
export function lookedUp(): void {
  last = null;
  tell();
}

/** What the last press was, as long as that matters for this one. */
export const lastBefore = ({ timeStamp }: Event): Last | null => (last && timeStamp < last.until ? last : null);

/** The last press that the notice is about; null while there is none. */
export const missed = (): Last | null => (last?.was === 'missed' ? last : null);

/** For the notice. */
export function onMissed(hear: () => void): () => void {
  tell = hear;
  return () => {
    tell = () => {};
  };
}

export function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Drops a press as the second of two that were meant as one. */
export function dropSecond(event: UIEvent): void {
  drop(event);
  const isWork = event instanceof KeyboardEvent && event.key === 'Enter' && takesEnter(event.target);
  note('second', isWork ? event.target : null);
}

/** Nothing that is typed from now on is taken, until the person has looked up. */
export const holdTyping = (): void => note('missed', null, UNSEEN_MS);

/** A way on came to nothing: what is typed on at once was meant for what should have opened. */
export const noteInVain = (): void => note('in vain', null, UNSEEN_MS);

/** Drops what was pressed unseen, and holds all that is typed after it. */
export function dropUnseen(event: Event): void {
  drop(event);
  holdTyping();
}
