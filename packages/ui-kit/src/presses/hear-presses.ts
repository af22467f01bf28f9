// Hands press for what they last saw: a habit presses twice, and whoever reads from a slip types on without looking up. What has
// come up meanwhile must take none of it.
import { isBox, isSame, type Taker, takerOf } from './taker.ts';

/** What came up less long ago than this, in ms, was not seen by whoever presses again. */
export const UNSEEN_MS = 500;
/** Nobody sees what has come up and presses another key for it sooner than this, in ms. */
export const REACTS_MS = 300;
/** Whoever rests this long, in ms, has looked up: between two values of a list nobody does. */
export const LOOKS_UP_MS = 2000;
/** How far apart, in px, the clicks of a double click can lie. */
const SLIP = 8;

interface Press {
  /** The key, with what was held beside it; empty for a click. */
  key: string;
  x: number;
  y: number;
  taker: Taker;
  /** What would take the same press now, and since when. */
  now: Taker;
  since: number;
}

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']);
const REST_OF_CLICK = ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const;

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

/** A letter, a digit or a sign: what is typed, as opposed to what leads on. */
export const typesText = ({ key, ctrlKey, altKey, metaKey }: KeyPress): boolean =>
  key.length === 1 && !ctrlKey && !altKey && !metaKey;

/** Someone goes on without looking: when they last did, and how long they must rest. */
let goingOn: { at: number; restMs: number; byClick: boolean } | null = null;
const waits = new Set<object>();
let tell: (isMissed: boolean) => void = () => {};

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Drops what was typed on unseen, and says so; all that follows goes nowhere either, until the person has looked up. */
export function dropUnseen(event: Event): void {
  drop(event);
  goingOn = { at: event.timeStamp, restMs: LOOKS_UP_MS, byClick: event instanceof MouseEvent };
  tell(true);
}

/** Until the answer to a decision is there, whatever is pressed was meant for what comes after it. Ends when called back. */
export function holdPresses(): () => void {
  const wait = {};
  waits.add(wait);
  return () => waits.delete(wait);
}

/** Hears every press of the window before anything else does. Tells when it has dropped what was typed on, and when that is over. */
export function hearPresses(onMissed: (isMissed: boolean) => void): () => void {
  let last: Press | null = null;
  /** What the last letter was typed into, and when. */
  let typed: { box: HTMLElement; at: number } | null = null;
  let isTold = false;
  let dropsClick = false;
  tell = isMissed => {
    if (isMissed !== isTold) onMissed(isMissed);
    isTold = isMissed;
  };

  const watch = new MutationObserver(() => {
    if (!last) return;
    const taker = takerOf(last.key === '' ? document.elementFromPoint(last.x, last.y) : document.activeElement);
    if (!isSame(taker, last.now)) Object.assign(last, { now: taker, since: performance.now() });
  });

  function note(event: UIEvent, key: string): void {
    const taker = takerOf(event.target);
    const { x, y } = event instanceof MouseEvent ? event : { x: 0, y: 0 };
    last = { key, x, y, taker, now: taker, since: event.timeStamp };
    watch.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true });
  }
  function forget(): void {
    last = null;
    watch.disconnect();
  }
  /** Text came in between, also by a way that presses no key. */
  function hearText({ target }: Event): void {
    if (isBox(target) && last?.key !== '') forget();
  }

  /** Whether it repeats the last press, and something else would take it that nobody can have seen. */
  function isSecond(event: UIEvent, key: string): boolean {
    // Ctrl is often let go between two presses of Ctrl+Enter.
    if (!last || (last.key !== key && last.key !== `Ctrl+${key}`)) return false;
    if (waits.size > 0) return true;
    const taker = takerOf(event.target);
    if (isSame(taker, last.taker) || leadsOn(last.taker.control, taker.control)) return false;
    return event.timeStamp - last.since < UNSEEN_MS;
  }

  /** Answers whether a press still belongs to what was typed on unseen. */
  function goesOn(event: UIEvent): boolean {
    const isUnseen = goingOn !== null && event.timeStamp - goingOn.at < goingOn.restMs;
    if (isUnseen) dropUnseen(event);
    else goingOn = null;
    return isUnseen;
  }

  /** Whoever goes on at once from a box that has gone meanwhile doesn't see that it has. */
  const isBoxGone = ({ timeStamp }: Event): boolean => typed !== null && timeStamp - typed.at < LOOKS_UP_MS && isGone(typed.box);

  function hearKey(event: KeyboardEvent): void {
    const { key, repeat, target, timeStamp } = event;
    if (isLockKey(event)) typed = null;
    if (isPartOfPress(event) || isLockKey(event)) return;
    const isEscape = key === 'Escape';
    if (isEscape) goingOn = null;
    if (isEscape && isTold) {
      drop(event);
      tell(false);
      forget();
      return;
    }
    if (goesOn(event)) return;
    const isTyped = typesText(event) && isBox(target);
    // Digits press nothing: beside a box they name a patient, whose number may be 11.
    const isLetter = typesText(event) && !isTyped && !/[\d ]/.test(key);
    const isEnter = key === 'Enter' && (event.ctrlKey || !(target instanceof HTMLTextAreaElement));
    // A box that is locked until the answer takes nothing, and half a value would stand in the next one.
    const isBeside = event.ctrlKey || (isTyped && !target.matches('[readonly]'));
    // Beside a control, Space at most leads to one, which the next Space is for.
    const isSpace = key === ' ' && !isTyped && takerOf(target).control !== null;
    const presses = isLetter || isEnter || isEscape || isSpace;
    const name = (event.ctrlKey ? 'Ctrl+' : '') + (event.shiftKey ? 'Shift+' : '') + key.toLowerCase();
    if (presses && (repeat || isSecond(event, name))) {
      drop(event);
      // Unless it was a habit, a letter is the first of more.
      if (isLetter && !repeat) goingOn = { at: event.timeStamp, restMs: REACTS_MS, byClick: false };
    } else if (!isEscape && (isHeld(isBeside) || isBoxGone(event))) {
      dropUnseen(event);
      typed = null;
    } else {
      tell(false);
      typed = isTyped ? { box: target, at: timeStamp } : null;
      if (presses) note(event, name);
      else forget();
    }
  }

  function hearPointer(event: PointerEvent): void {
    dropsClick = false;
    typed = null;
    if (event.button !== 0) return;
    if (!goingOn?.byClick) goingOn = null;
    const isThere = last && Math.hypot(event.x - last.x, event.y - last.y) <= SLIP;
    dropsClick = true;
    if (isThere && isSecond(event, '')) drop(event);
    else if (isHeld(true)) dropUnseen(event);
    else dropsClick = goesOn(event);
    if (dropsClick) return;
    tell(false);
    note(event, '');
  }

  function hearRestOfClick(event: MouseEvent): void {
    // A key that presses a button makes a click too, which counts none.
    if (dropsClick && event.detail > 0) drop(event);
  }

  /** Heard last of all: a letter that a question has no use for was meant for the box that had the keyboard before. */
  function hearUseless(event: KeyboardEvent): void {
    const { target, defaultPrevented } = event;
    if (!defaultPrevented && typesText(event) && event.key !== ' ' && asks(target)) dropUnseen(event);
  }

  window.addEventListener('keydown', hearKey, true);
  window.addEventListener('keydown', hearUseless);
  window.addEventListener('input', hearText, true);
  window.addEventListener('pointerdown', hearPointer, true);
  for (const part of REST_OF_CLICK) window.addEventListener(part, hearRestOfClick, true);
  return () => {
    forget();
    window.removeEventListener('keydown', hearKey, true);
    window.removeEventListener('keydown', hearUseless);
    window.removeEventListener('input', hearText, true);
    window.removeEventListener('pointerdown', hearPointer, true);
    for (const part of REST_OF_CLICK) window.removeEventListener(part, hearRestOfClick, true);
  };
}

/** A dialog that waits holds every press. Beside a step of the page that waits, people may type into a box or go elsewhere. */
const isHeld = (isBeside: boolean): boolean => waits.size > 0 && (!isBeside || document.querySelector('dialog:modal') !== null);

const isGone = (box: HTMLElement): boolean => !box.isConnected || box.matches(':disabled') || !box.checkVisibility();

/** Enter leads from box to box. What hands know by heart takes it from a box too, and goes on through its own choices. */
function leadsOn(from: Element | null, to: Element | null): boolean {
  const isLed = isBox(from) && !isGone(from);
  if (to?.matches('[data-by-heart]')) return isLed || to === from;
  return isLed && isBox(to) && from.closest('dialog') === to.closest('dialog');
}

const asks = (target: EventTarget | null): boolean =>
  target instanceof HTMLButtonElement && target.closest('dialog, [data-question]') !== null;

/** Held beside another key, or a letter of a word that is being composed. */
export const isPartOfPress = ({ key, isComposing }: KeyboardEvent): boolean => MODIFIERS.has(key) || isComposing;

/** Whoever walks off must find the window locked. */
export const isLockKey = ({ code, ctrlKey }: KeyboardEvent): boolean => ctrlKey && code === 'KeyL';
