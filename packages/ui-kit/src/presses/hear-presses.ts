import { topDialog } from '../dialogs/top-dialog.ts';
import { isFocusLost } from './focus-lost.ts';
import { isGone, LastPress } from './last-press.ts';
import { drop, dropSecond, dropUnseen, LOOKS_UP_MS, lastBefore, lookedUp, missed, note, REACTS_MS, UNSEEN_MS } from './missed.ts';
import { isBox, takerOf } from './taker.ts';
import { isHeld } from './waits.ts';
import { placeOf } from './which-key.ts';

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']);

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

const isAlone = ({ ctrlKey, altKey, metaKey }: KeyPress): boolean => !ctrlKey && !altKey && !metaKey;

/** A letter, a digit or a sign: what is typed, as opposed to what leads on. */
export const typesText = (event: KeyPress): boolean => event.key.length === 1 && isAlone(event);

/** What input methods, and programs that type for people, tell of a letter. */
const UNTOLD: ReadonlySet<string> = new Set(['Process', 'Unidentified']);

/** Whether it types into the box that has the keyboard. */
export const typesIntoBox = (event: KeyPress & Pick<KeyboardEvent, 'target'>): boolean =>
  isBox(event.target) && (typesText(event) || (UNTOLD.has(event.key) && isAlone(event)));

/** To the next row of a list, or to the one before. */
export const leadsAlong = ({ key }: Pick<KeyboardEvent, 'key'>): boolean => key === 'ArrowDown' || key === 'ArrowUp';

/** What hands press after a value in place of Enter, or between two words of it. */
const ENDS_WORD: ReadonlySet<string> = new Set(['Tab', ' ']);

/** An open record's next step, or a row of a list beside which people type results by heart. */
const leadsToValues = (target: EventTarget | null): boolean =>
  target instanceof Element && target.matches('[data-next-step], [data-mailbox]:has([data-types-into]) [data-row]');

/** Hears every press of the window before anything else does. */
export function hearPresses(): () => void {
  const last = new LastPress();
  let click: PointerEvent | null = null;
  /** Whether a key goes on from a dropped one, unless something here takes it. */
  let goesOn = false;

  /** What drops it: alone, in silence, or with all that is typed after it. Null if it counts. */
  function dropOfKey(event: KeyboardEvent, name: string | null) {
    if (missed()) return dropUnseen;
    if (name ? event.repeat : last.opened(event)) return drop;
    const isAgain = name !== null && last.isRepeatedBy(event, name);
    if (isAgain && (isHeld(event) || last.changedFor(event) < REACTS_MS)) return dropSecond;
    if (event.key === 'Escape') return null;
    const before = lastBefore(event);
    // A habit presses twice at once; later the same key is meant for what stood there.
    const isHabit = isAgain && last.madeFor(event) < LOOKS_UP_MS;
    const isForLast =
      (before?.was === 'typed' && isGone(before.on)) ||
      (before?.was === 'in vain' && !isHabit && (name !== null || typesText(event))) ||
      (before?.was === 'untaken' &&
        (before.on === null || before.on === event.target) &&
        (event.key === 'Enter' || (ENDS_WORD.has(event.key) && leadsToValues(event.target))));
    return isForLast || isHeld(event) ? dropUnseen : null;
  }

  function hearKey(event: KeyboardEvent) {
    goesOn = false;
    // Moved behind whatever has begun to hear keys since.
    window.removeEventListener('keydown', hearUntaken);
    window.addEventListener('keydown', hearUntaken, late);
    const endsNotice = event.key === 'Escape' && missed();
    if (isLockKey(event) || endsNotice) {
      last.forget();
      lookedUp();
    }
    if (isLockKey(event) || isPartOfPress(event)) return;
    if (endsNotice) {
      drop(event);
      if (!isHeld(event)) focusOpenRecord();
      return;
    }
    const name = nameOfPress(event);
    const dropIt = dropOfKey(event, name);
    if (dropIt) return dropIt(event);
    const { was, on } = lastBefore(event) ?? {};
    goesOn = was === 'second' && (leadsAlong(event) ? on === event.target : isCharacter(event));
    const isMove = !name && !event.ctrlKey && !event.altKey;
    if (typesIntoBox(event)) note('typed', event.target);
    else if (!isMove || was === 'second' || was === 'typed') lookedUp();
    if (name) last.note(event, name);
    else last.forget();
  }

  function dropOfClick(event: PointerEvent) {
    // A click ends the notice once that could be seen. Each one that comes too early would put that off, so it only goes nowhere.
    if (lastBefore(event)?.was === 'missed') return drop;
    const isAgain = last.isRepeatedBy(event, '');
    if (isAgain && isHeld(event)) return dropSecond;
    if (isAgain && last.changedFor(event) < UNSEEN_MS) return last.madeFor(event) < UNSEEN_MS ? dropSecond : dropUnseen;
    return isHeld(event) ? dropUnseen : null;
  }

  function hearPointer(event: PointerEvent) {
    click = event;
    if (event.button !== 0) return;
    const dropIt = dropOfClick(event);
    if (dropIt) return dropIt(event);
    lookedUp();
    last.note(event, '');
  }

  /** An arrow comes here before the list beside, which would lead on; letters come last, since any key of the page may take them. */
  function hearUntaken(event: KeyboardEvent): void {
    if (event.defaultPrevented || isBox(document.activeElement)) return;
    if (goesOn || passesQuestion(event)) dropUnseen(event);
    else if (isCharacter(event) && (/\d/.test(event.key) || leadsToValues(event.target))) note('untaken');
  }

  const end = new AbortController();
  const late = { signal: end.signal };
  const first = { ...late, capture: true };
  window.addEventListener('keydown', hearKey, first);
  window.addEventListener('keydown', event => leadsAlong(event) && hearUntaken(event), late);
  // Text came in between, also by a way that presses no key.
  window.addEventListener('input', ({ target }) => isBox(target) && !last.isClick && last.forget(), first);
  window.addEventListener('focusin', () => last.lookAgain(), first);
  window.addEventListener('pointerdown', hearPointer, first);
  // A key that presses a button makes a click too, which counts none.
  for (const part of ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const)
    window.addEventListener(part, event => click?.defaultPrevented && event.detail > 0 && drop(event), first);
  // Whoever scrolls sees where the next click goes. A finger that moves the page first touches it.
  for (const scroll of ['wheel', 'pointercancel'] as const)
    window.addEventListener(scroll, () => last.isClick && last.forget(), { ...first, passive: true });
  return () => {
    last.forget();
    end.abort();
  };
}

/** What a key is called that presses something, with what is held beside it; null for one that types or moves. */
function nameOfPress(event: KeyboardEvent): string | null {
  const { key, target, ctrlKey, shiftKey } = event;
  const isTyped = typesText(event) && isBox(target);
  // Digits press nothing: beside a box they name a patient, whose number may be 11.
  const isKey = isCharacter(event) && !isTyped && !/\d/.test(key);
  const isEnter = key === 'Enter' && (ctrlKey || !(target instanceof HTMLTextAreaElement));
  // Beside a control, Space at most leads to one, which the next Space is for.
  const isSpace = key === ' ' && !isTyped && takerOf(target).control !== null;
  const presses = isKey || isEnter || isSpace || key === 'Escape';
  return presses ? (ctrlKey ? 'Ctrl+' : '') + (shiftKey ? 'Shift+' : '') + key.toLowerCase() : null;
}

/** Space presses what has the keyboard. */
const isCharacter = (event: KeyboardEvent): boolean => typesText(event) && event.key !== ' ';

/** What a question has no use for: a letter, and over an open record an arrow, which was meant for the next one. */
function passesQuestion(event: KeyboardEvent): boolean {
  const { target } = event;
  if (!(target instanceof HTMLButtonElement)) return false;
  if (isCharacter(event)) return target.closest('dialog, [data-question]') !== null;
  return leadsAlong(event) && (target.closest('[data-mailbox] [data-question]') !== null || isAnswer(target));
}

/** Enter would give it at once. A dialog that is longer than the window is scrolled by its arrows. */
function isAnswer(button: HTMLButtonElement): boolean {
  const dialog = button.matches('[data-autofocus]') && button.closest('dialog');
  return dialog ? dialog.scrollHeight <= dialog.clientHeight : false;
}

/** After the notice people go on with what is open: a row whose work is done would bring it again. */
function focusOpenRecord(): void {
  const isElsewhere = isFocusLost() || document.activeElement?.matches('[data-row]:not([aria-current])');
  if (!isElsewhere || topDialog()) return;
  const rows = [...document.querySelectorAll<HTMLElement>('[data-row]:not([aria-disabled])')].filter(row =>
    row.checkVisibility(),
  );
  (rows.find(row => row.tabIndex === 0) ?? rows[0])?.focus();
}

/** Held beside another key, or a letter of a word that is being composed. */
export const isPartOfPress = ({ key, isComposing }: KeyboardEvent): boolean => MODIFIERS.has(key) || isComposing;

/** Whoever walks off must find the window locked. */
export const isLockKey = (event: KeyboardEvent): boolean => event.ctrlKey && placeOf(event) === 'KeyL';
