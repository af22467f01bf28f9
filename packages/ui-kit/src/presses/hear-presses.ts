// People who know their work by heart press keys without looking. The screen may have changed by then, and a value, a payment or an
// approval would be recorded for the wrong patient. Five rules prevent that:
//
// 1. Two for one. The same key or click twice within a moment counts once, if the first one brought up something else.
// 2. Busy. While something is being saved or opened, a key that is meant for what comes next is not taken.
// 3. Nowhere to go. What is typed where nothing takes it, or after its box has disappeared, was meant for something else.
// 4. Questions first. While a question is open, only its answers are taken.
// 5. Say so. Whatever rules 2 to 4 ignore brings the notice, and nothing typed is taken until Esc or a click.
import { topDialog } from '../dialogs/top-dialog.ts';
import { controlOf, isGone, isTypingField } from './boxes.ts';
import { endOpening, isForNext } from './busy.ts';
import { isFocusLost } from './focus-lost.ts';
import {
  drop,
  endNotice,
  ignorePressAndTyping,
  LOOKS_UP_MS,
  noticeShownAt,
  REACTS_MS,
  startIgnoringTyping,
  UNSEEN_MS,
} from './notice.ts';
import { isLockKey, isPartOfPress, leadsAlong, physicalKeyOf, typesIntoBox, typesText } from './which-key.ts';

/** A key pressed twice within so many ms was pressed once, by a trembling hand. */
const TREMBLES_MS = 80;
/** How far apart, in px, the two clicks of a double click may be. */
const SLIP = 8;

/** The last press that counted, if nothing was typed or moved since. */
let last: { event: KeyboardEvent | PointerEvent; at: number; control: Element | null; face: string } | null = null;
/** When the focus last moved. */
let focusMovedAt = 0;
/** The box in which somebody typed last, and when. */
let typed: { box: HTMLElement; at: number } | null = null;
/** What the second of two Enters would have pressed, and when. */
let skipped: { target: EventTarget | null; at: number } | null = null;
/** Until then, what is typed was meant for something else: a letter had no use, or what should have opened did not. */
let nowhereUntil = 0;

function forget() {
  last = typed = skipped = null;
  nowhereUntil = 0;
  endOpening();
}

function noteCounted(event: KeyboardEvent | PointerEvent) {
  forget();
  const control = controlOf(event.target);
  last = { event, at: event.timeStamp, control, face: faceOf(control) };
}

/** What a control says, without signs such as the arrow in a table's heading, and whether its menu is open. */
function faceOf(control: Element | null): string {
  const words = control?.textContent.replaceAll(/[^\p{L}\p{N}]/gu, '');
  return control?.matches('[aria-haspopup][aria-expanded=true]') ? `${words} open` : `${words}`;
}

/** A press came to nothing: what follows within `ms` was meant for what should have opened. */
export function noteNothingOpened(ms = UNSEEN_MS): void {
  endOpening();
  nowhereUntil = performance.now() + ms;
}

/** Ignores the second of two presses that were meant as one. */
export function ignoreSecondPress(event: UIEvent): void {
  drop(event);
  const isEnter = event instanceof KeyboardEvent && event.key === 'Enter';
  if (isEnter) skipped = { target: event.target, at: event.timeStamp };
}

/** Enter, Esc, or a letter outside a box: keys that act at once. Digits name a patient, whose number may be 11. */
function acts(event: KeyboardEvent): boolean {
  const { key, ctrlKey, target } = event;
  if (key === 'Enter') return ctrlKey || !(target instanceof HTMLTextAreaElement);
  if (isTypingField(target)) return key === 'Escape';
  // Beside all controls, a space leads to the first one, which the next space is for.
  if (key === ' ') return controlOf(target) !== null;
  return key === 'Escape' || (typesText(event) && !/\d/.test(key));
}

function isSamePress(event: UIEvent): boolean {
  const before = last?.event;
  if (event instanceof KeyboardEvent && before instanceof KeyboardEvent)
    // People often release Ctrl between two presses of Ctrl+Enter.
    return (
      physicalKeyOf(before) === physicalKeyOf(event) && before.shiftKey === event.shiftKey && (before.ctrlKey || !event.ctrlKey)
    );
  if (event instanceof PointerEvent && before instanceof PointerEvent)
    return Math.hypot(event.x - before.x, event.y - before.y) <= SLIP;
  return false;
}

/** Rule 1, for what came up less than `unseenMs` ago. */
function isSecond(event: UIEvent, unseenMs: number): boolean {
  if (!last || !isSamePress(event)) return false;
  const changedAt = Math.max(last.at, focusMovedAt);
  return event.timeStamp - changedAt < unseenMs && hasChanged(last, controlOf(event.target));
}

/** Whether something else has come up since the last press. */
function hasChanged({ control: from, face }: NonNullable<typeof last>, to: Element | null): boolean {
  // What can be dragged is selected by the first click and held by the second.
  if (to?.closest('[data-drags]')) return false;
  const isByHeart = to?.matches('[data-by-heart]') === true;
  if (from === to) return !isByHeart && faceOf(to) !== face;
  // Enter leads from box to box, and from a search to the next step of what it found.
  const isKnownWay = isByHeart || (isTypingField(to) && from?.closest('dialog') === to.closest('dialog'));
  return !(isTypingField(from) && !isGone(from) && isKnownWay);
}

/** Rules 2 and 3 for keys. */
function isForSomethingElse(event: KeyboardEvent): boolean {
  if (event.key === 'Escape') return false;
  const hasLostBox = typed !== null && isGone(typed.box) && event.timeStamp - typed.at < LOOKS_UP_MS;
  const isAgain = isSamePress(event) && event.timeStamp - (last?.at ?? 0) < LOOKS_UP_MS;
  const isInVain = event.timeStamp < nowhereUntil && !isAgain && (event.key === 'Enter' || typesText(event));
  return isForNext(event) || hasLostBox || isInVain;
}

function hearKey(event: KeyboardEvent) {
  hearLast();
  if (isLockKey(event)) {
    forget();
    endNotice();
  }
  if (isLockKey(event) || isPartOfPress(event)) return;
  if (noticeShownAt() !== null) {
    if (event.key !== 'Escape') return ignorePressAndTyping(event);
    drop(event);
    forget();
    endNotice();
    if (!isForNext(event)) focusOpenRecord();
    return;
  }
  const { target, repeat } = event;
  if (acts(event)) {
    if (repeat) return drop(event);
    if (isSecond(event, REACTS_MS) || (isSamePress(event) && isForNext(event))) return ignoreSecondPress(event);
  } else if (isSamePress(event) && (repeat || event.timeStamp - (last?.at ?? 0) < TREMBLES_MS)) return drop(event);
  if (isForSomethingElse(event)) return ignorePressAndTyping(event);
  if (acts(event)) return noteCounted(event);
  last = typed = null;
  if (typesIntoBox(event) && isTypingField(target)) typed = { box: target, at: event.timeStamp };
}

/** Rules 3 and 4, once everything else has heard the key. */
function hearUntaken(event: KeyboardEvent) {
  const { key, target, defaultPrevented } = event;
  if (!typesText(event) || key === ' ' || defaultPrevented || isTypingField(document.activeElement)) return;
  if (target instanceof HTMLButtonElement && target.closest('dialog, [data-question]')) return startIgnoringTyping();
  // One letter without a use does no harm, but what follows it may. A digit begins a result, and Enter may follow slowly.
  noteNothingOpened(/\d/.test(key) ? LOOKS_UP_MS : UNSEEN_MS);
}

/** Moves this listener behind those that were added since the last key. */
function hearLast(): void {
  window.removeEventListener('keydown', hearUntaken);
  window.addEventListener('keydown', hearUntaken);
}

/** Rule 4 for the arrows, before a list beside the question hears them. After an Enter that didn't count, they would skip its work. */
function hearArrow(event: KeyboardEvent) {
  const { target, timeStamp, defaultPrevented } = event;
  if (!leadsAlong(event) || defaultPrevented || !(target instanceof HTMLElement)) return;
  const isSkipping = target === skipped?.target && timeStamp - skipped.at < LOOKS_UP_MS;
  if (isSkipping || target.matches('[data-mailbox] [data-question] button') || isMainAnswer(target)) ignorePressAndTyping(event);
}

/** Enter would give this answer at once. A dialog that is higher than the window needs its arrows to scroll. */
function isMainAnswer(control: HTMLElement): boolean {
  const dialog = control.matches('button[data-autofocus]') && control.closest('dialog');
  return dialog ? dialog.scrollHeight <= dialog.clientHeight : false;
}

/** After the notice the focus is in the open record, or on its row. */
function focusOpenRecord(): void {
  const isElsewhere = isFocusLost() || document.activeElement?.matches('[data-row]:not([aria-current])');
  if (!isElsewhere || topDialog()) return;
  const rows = [...document.querySelectorAll<HTMLElement>('[data-row]:not([aria-disabled])')].filter(row =>
    row.checkVisibility(),
  );
  (rows.find(row => row.tabIndex === 0) ?? rows[0])?.focus();
}

/** Judges every key and click of the window before anything else hears it. */
export function hearPresses(): () => void {
  let click: PointerEvent | null = null;

  function hearPointer(event: PointerEvent) {
    click = event;
    if (event.button !== 0) return;
    const shownAt = noticeShownAt();
    // A click ends the notice, but not before the notice could be seen.
    if (shownAt !== null && event.timeStamp - shownAt < UNSEEN_MS) return drop(event);
    const isDouble = event.timeStamp - (last?.at ?? 0) < UNSEEN_MS;
    if (isSecond(event, UNSEEN_MS)) return isDouble ? drop(event) : ignorePressAndTyping(event);
    if (isForNext(event)) return isSamePress(event) ? drop(event) : ignorePressAndTyping(event);
    endNotice();
    noteCounted(event);
  }

  const end = new AbortController();
  const first = { signal: end.signal, capture: true };
  window.addEventListener('keydown', hearKey, first);
  window.addEventListener('keydown', hearArrow, { signal: end.signal });
  window.addEventListener('pointerdown', hearPointer, first);
  // The rest of a click that was ignored. A key that presses a button makes a click too, which has no count.
  for (const part of ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const)
    window.addEventListener(part, event => click?.defaultPrevented && event.detail > 0 && drop(event), first);
  window.addEventListener(
    'focusin',
    () => {
      focusMovedAt = performance.now();
      endOpening();
    },
    first,
  );
  // A program or an input method may type without keys.
  window.addEventListener('input', ({ target }) => isTypingField(target) && last && forget(), first);
  // After scrolling, the next click at the same place is meant for what is there now.
  for (const scroll of ['wheel', 'pointercancel'] as const)
    window.addEventListener(scroll, () => last?.event instanceof PointerEvent && forget(), { ...first, passive: true });
  return () => {
    forget();
    window.removeEventListener('keydown', hearUntaken);
    end.abort();
  };
}
