// Hands press for what they last saw: a habit presses twice, and whoever reads from a slip types on without looking up. What has
// come up meanwhile must take none of it.
import { isGone, LastPress } from './last-press.ts';
import { drop, dropUnseen, isMissed, isTooEarly, lookedUp, UNSEEN_MS } from './missed.ts';
import { isBox, takerOf } from './taker.ts';
import { isHeld } from './waits.ts';

/** Nobody sees what has come up and presses a key for it sooner than this, in ms. */
export const REACTS_MS = 300;
/** Whoever rests this long, in ms, has looked up: between two values of a list nobody does. */
export const LOOKS_UP_MS = 2000;

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']);
const LEADS_ALONG: ReadonlySet<string> = new Set(['ArrowDown', 'ArrowUp']);
const REST_OF_CLICK = ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const;

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

/** A letter, a digit or a sign: what is typed, as opposed to what leads on. */
export const typesText = ({ key, ctrlKey, altKey, metaKey }: KeyPress): boolean =>
  key.length === 1 && !ctrlKey && !altKey && !metaKey;

/**
 * The last press that was dropped without a word: nobody needs to hear of it unless they type on for what it should have brought.
 * Any key within `holdsMs` does.
 */
let untold: { at: number; holdsMs: number } | null = null;

/** Drops a press as the second of two that were meant as one. A letter may yet be the first of more. */
export function dropSecond(event: UIEvent): void {
  drop(event);
  const isLetter = event instanceof KeyboardEvent && typesText(event) && event.key !== ' ';
  untold = { at: event.timeStamp, holdsMs: isLetter ? REACTS_MS : 0 };
}

/** Drops a click on a record that can't be opened. Keys pressed at once for it would reach the one that is open. */
export function dropChoice(event: UIEvent): void {
  drop(event);
  untold = { at: event.timeStamp, holdsMs: LOOKS_UP_MS };
}

/** What becomes of a press: it counts, it goes nowhere alone, or what is typed after it does too. */
type Fate = 'counts' | 'goes nowhere' | 'is a second one' | 'is unseen';

const DROPS = { 'goes nowhere': drop, 'is a second one': dropSecond, 'is unseen': dropUnseen };

/** Hears every press of the window before anything else does. */
export function hearPresses(): () => void {
  const last = new LastPress();
  /** What the last letter was typed into, and when. */
  let typed: { box: HTMLElement; at: number } | null = null;
  let dropsClick = false;

  /** Whoever goes on at once from a box that has gone meanwhile doesn't see that it has. */
  const isBoxGone = ({ timeStamp }: Event): boolean => typed !== null && timeStamp - typed.at < LOOKS_UP_MS && isGone(typed.box);

  const isWithin = ({ timeStamp }: Event, ms: number): boolean => untold !== null && timeStamp - untold.at < ms;

  function fateOfKey(event: KeyboardEvent, name: string | null): Fate {
    const isEscape = event.key === 'Escape';
    if (name && event.repeat) return 'goes nowhere';
    if (isMissed() || isWithin(event, untold?.holdsMs ?? 0)) return 'is unseen';
    if (name && last.isRepeatedBy(event, name) && (isHeld(event) || last.changedFor(event) < REACTS_MS)) return 'is a second one';
    return !isEscape && (isHeld(event) || isBoxGone(event)) ? 'is unseen' : 'counts';
  }

  function hearKey(event: KeyboardEvent): void {
    if (isLockKey(event)) {
      typed = null;
      lookedUp();
    }
    if (isPartOfPress(event) || isLockKey(event)) return;
    if (event.key === 'Escape') untold = null;
    if (isMissed() && event.key === 'Escape') {
      drop(event);
      lookedUp();
      last.forget();
      return;
    }
    const name = nameOfPress(event);
    const fate = fateOfKey(event, name);
    if (fate === 'is unseen') typed = null;
    if (fate !== 'counts') {
      DROPS[fate](event);
      return;
    }
    const isTyped = typesText(event) && isBox(event.target);
    typed = isTyped ? { box: event.target, at: event.timeStamp } : null;
    if (isTyped || (name && !typesText(event))) untold = null;
    if (name) last.note(event, name);
    else last.forget();
  }

  function fateOfClick(event: PointerEvent): Fate {
    if (isTooEarly(event)) return 'goes nowhere';
    const isAgain = last.isRepeatedBy(event, '');
    if (isAgain && isHeld(event)) return 'is a second one';
    if (isAgain && last.changedFor(event) < UNSEEN_MS) return last.madeFor(event) < UNSEEN_MS ? 'is a second one' : 'is unseen';
    return isHeld(event) ? 'is unseen' : 'counts';
  }

  function hearPointer(event: PointerEvent): void {
    dropsClick = false;
    typed = null;
    if (event.button !== 0) return;
    const fate = fateOfClick(event);
    if (fate !== 'counts') {
      dropsClick = true;
      DROPS[fate](event);
      return;
    }
    untold = null;
    lookedUp();
    last.note(event, '');
  }

  function hearRestOfClick(event: MouseEvent): void {
    // A key that presses a button makes a click too, which counts none.
    if (dropsClick && event.detail > 0) drop(event);
  }

  /** Text came in between, also by a way that presses no key. */
  function hearText({ target }: Event): void {
    if (isBox(target) && !last.isClick) last.forget();
  }
  /** Whoever scrolls sees where the next click goes. */
  function hearScroll(): void {
    if (last.isClick) last.forget();
  }
  const hearFocus = () => last.lookAgain();

  /**
   * Heard after all but the list beside: a letter that nothing here takes was meant for what should have come up, and the next one
   * might press something. An arrow would lead to the next record as if this one were done.
   */
  function hearUseless(event: KeyboardEvent): void {
    const isLetter = typesText(event) && event.key !== ' ';
    if (!isLetter && !(LEADS_ALONG.has(event.key) && isWithin(event, REACTS_MS))) return;
    const isTaken = event.defaultPrevented || isBox(document.activeElement);
    if (!isTaken && (untold || asks(event.target))) dropUnseen(event);
    if (isLetter) untold = null;
  }

  const ends = [
    hear('keydown', hearKey, true),
    hear('keydown', hearUseless, false),
    hear('input', hearText, true),
    hear('focusin', hearFocus, true),
    hear('pointerdown', hearPointer, true),
    ...REST_OF_CLICK.map(part => hear(part, hearRestOfClick, true)),
    hear('wheel', hearScroll, true),
    // A finger that moves the page first touches it.
    hear('pointercancel', hearScroll, true),
  ];
  return () => {
    last.forget();
    for (const end of ends) end();
  };
}

function hear<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
  capture: boolean,
): () => void {
  window.addEventListener(type, listener, { capture, passive: type === 'wheel' });
  return () => window.removeEventListener(type, listener, { capture });
}

/** What a key is called that presses something, with what is held beside it; null for one that types or moves. */
function nameOfPress(event: KeyboardEvent): string | null {
  const { key, target, ctrlKey, shiftKey } = event;
  const isTyped = typesText(event) && isBox(target);
  // Digits press nothing: beside a box they name a patient, whose number may be 11.
  const isLetter = typesText(event) && !isTyped && !/[\d ]/.test(key);
  const isEnter = key === 'Enter' && (ctrlKey || !(target instanceof HTMLTextAreaElement));
  // Beside a control, Space at most leads to one, which the next Space is for.
  const isSpace = key === ' ' && !isTyped && takerOf(target).control !== null;
  const presses = isLetter || isEnter || isSpace || key === 'Escape';
  return presses ? (ctrlKey ? 'Ctrl+' : '') + (shiftKey ? 'Shift+' : '') + key.toLowerCase() : null;
}

const asks = (target: EventTarget | null): boolean =>
  target instanceof HTMLButtonElement && target.closest('dialog, [data-question]') !== null;

/** Held beside another key, or a letter of a word that is being composed. */
export const isPartOfPress = ({ key, isComposing }: KeyboardEvent): boolean => MODIFIERS.has(key) || isComposing;

/** Whoever walks off must find the window locked. */
export const isLockKey = ({ code, ctrlKey }: KeyboardEvent): boolean => ctrlKey && code === 'KeyL';
