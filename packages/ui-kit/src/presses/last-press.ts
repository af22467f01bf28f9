import { isBox, isSame, type Taker, takerOf } from './taker.ts';
import { placeOf } from './which-key.ts';

/** How far apart, in px, the clicks of a double click can lie. */
const SLIP = 8;
/** A hand that trembles presses a key again sooner than this, in ms. */
const TREMBLES_MS = 80;

interface Press {
  event: UIEvent;
  /** The key, with what was held beside it; empty for a click. */
  name: string;
  taker: Taker;
  /** What would take the same press now, and since when. */
  now: Taker;
  since: number;
}

/** The last press that counted, and what has come since to where it was made. */
export class LastPress {
  #last: Press | null = null;
  readonly #watch = new MutationObserver(() => this.lookAgain());

  note(event: UIEvent, name: string): void {
    const taker = takerOf(event.target);
    this.#last = { event, name, taker, now: taker, since: event.timeStamp };
    this.#watch.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true });
  }

  forget(): void {
    this.#last = null;
    this.#watch.disconnect();
  }

  /** The page has changed, or the keyboard has gone elsewhere. */
  lookAgain(): void {
    if (!this.#last) return;
    const { event, now } = this.#last;
    const taker = takerOf(event instanceof MouseEvent ? document.elementFromPoint(event.x, event.y) : document.activeElement);
    if (!isSame(taker, now)) Object.assign(this.#last, { now: taker, since: performance.now() });
  }

  get isClick(): boolean {
    return this.#last?.event instanceof MouseEvent;
  }

  /** Whether it is made the same way again: the same key with none between, or a click at the same place. */
  isRepeatedBy(event: UIEvent, name: string): boolean {
    const last = this.#last;
    if (event instanceof MouseEvent && last?.event instanceof MouseEvent)
      return Math.hypot(event.x - last.event.x, event.y - last.event.y) <= SLIP;
    // Ctrl is often let go between two presses of Ctrl+Enter.
    return last?.name === name || last?.name === `Ctrl+${name}`;
  }

  /** Whether a key is the same one still, held down or trembling, and would type into the box that it has opened. */
  opened(key: KeyboardEvent): boolean {
    const first = this.#last?.event;
    const isSameKey = first instanceof KeyboardEvent && placeOf(first) === placeOf(key);
    return isSameKey && isBox(key.target) && (key.repeat || this.madeFor(key) < TREMBLES_MS);
  }

  /** How long ago, in ms, it was made. */
  madeFor({ timeStamp }: UIEvent): number {
    return timeStamp - (this.#last?.event.timeStamp ?? Number.NEGATIVE_INFINITY);
  }

  /** How long ago, in ms, something else came that would take the same press; a long time where the same one takes it again. */
  changedFor(event: UIEvent): number {
    const last = this.#last;
    const taker = takerOf(event.target);
    const isFree =
      !last || isSame(taker, last.taker) || takesEvery(event, last.taker) || leadsOn(last.taker.control, taker.control);
    return isFree ? Number.POSITIVE_INFINITY : event.timeStamp - last.since;
  }
}

const SWITCHES = '[type=checkbox], [type=radio], [role=switch], [aria-pressed], [aria-expanded]:not([aria-haspopup]), summary';

/** What switches back and forth takes every press, and what can be dragged is chosen first and held then. */
function takesEvery({ target }: UIEvent, last: Taker): boolean {
  if (target instanceof Element && target.closest('[data-drags]')) return true;
  const { control } = takerOf(target);
  const switched = control instanceof HTMLLabelElement ? control.control : control;
  return control === last.control && switched?.matches(SWITCHES) === true;
}

/** Enter leads from box to box. What hands know by heart takes it from a box too, and goes on through its own choices. */
function leadsOn(from: Element | null, to: Element | null): boolean {
  const isLed = isBox(from) && !isGone(from);
  if (to?.matches('[data-by-heart]')) return isLed || to === from;
  return isLed && isBox(to) && from.closest('dialog') === to.closest('dialog');
}

export const isGone = (box: unknown): boolean =>
  !(isBox(box) && box.isConnected && !box.matches(':disabled') && box.checkVisibility());
