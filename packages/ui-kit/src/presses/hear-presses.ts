// Users who know their work by heart press keys without looking at the screen. If the screen has changed meanwhile, a value, a
// payment or an approval would be recorded for the wrong patient. Five rules prevent that:
//
// 1. **Double press.** If the same key or click comes twice within a moment, and the first one changed the screen, the second is
//    ignored.
// 2. **Busy.** While something is being saved or opened, keys and clicks that are meant for the next view are ignored.
// 3. **No text box.** Text typed where no text box has the focus, or after the text box has disappeared, was meant for something
//    else.
// 4. **Questions first.** While a question is open, only keys and clicks that answer it work.
// 5. **Notice.** If rules 2 to 4 ignore something, a notice says so. Typing is then ignored until the user closes the notice by Esc or
//    a click. Both are ignored until the user can have seen the notice.
//
// These functions apply the rules:
//
// 1. `isSecond` detects the second press, and `hasChanged` whether the first one brought up something else.
// 2. `shouldIgnoreWhileBusy`, in `busy.ts`.
// 3. `hearUnusedKey` notices a character or shortcut that had no effect, and a letter typed into a text box for a number.
//    `isForSomethingElse` then ignores the keys after it.
// 4. `hearArrow` ignores ↑ and ↓, and `hearUnusedKey` letters and digits. Arrow keys still scroll a dialog that is too long.
// 5. `ignorePressAndTypingUntilNoticeClosed`, in `notice.ts`.
//
// The rules apply to every key and click of the window, so a screen doesn't have to guard most of its buttons. The exception is a
// button for content that can change by itself, such as the tests to approve. Its screen uses `useIsPressSeen`. Apart from
// that, a screen only reports:
//
// - `useIgnorePressesWhile`: it is saving or loading something (rule 2).
// - `ignoreKeysWhilePrinting`: it has sent a request to print (rule 2, but Enter doesn't bring the notice).
// - `noteOpening`: Enter in a search box opens a record, which will get the focus (rule 2). `noteOpeningFailed` ends this.
// - `ignoreTypingAfterNothingOpened`: a press had no effect (rule 3).
// - `data-question`: the attribute of a question that is part of the page. Dialogs don't need it (rule 4).
// - `data-by-heart`: the attribute of a button that users press without looking, right after Enter in a text box or several times
//   in a row. Rule 1 then doesn't apply.
// - `data-drags`: the attribute of an area whose elements are moved by dragging. Users click an element, and press it again at
//   once to drag it. So rule 1 doesn't apply.
// - `data-takes-letters`: the attribute of a text box for a number that may also contain letters. In all others, a letter brings the
//   notice (rule 3).
// - `data-submits`: the attribute of a text box for a result. Enter in the last one has no effect. Right after that, Ctrl+Enter
//   still submits the results, and Shift+Enter still leads back to the previous one (rule 3).
// - `data-takes-results`: the attribute of a list where results are entered. They can be words, so rule 3 treats letters there
//   like digits.
//
// After a change, run `PHRASES=3000 npm run browser -- by-heart`. It types random keys and clicks at the front desk, on the bench's
// lists and on Approvals, and prints what was recorded for the wrong patient.
import { topDialog } from '../dialogs/top-dialog.ts';
import { controlOf, isFieldChangedByTyping, isGone, isNumberField, isOnScrollBar } from './boxes.ts';
import { isPrinting, shouldIgnoreWhileBusy } from './busy.ts';
import { isFocusLost } from './focus-lost.ts';
import {
  drop,
  ignorePressAndTypingUntilNoticeClosed,
  ignoreTypingUntilNoticeClosed,
  LOOKS_UP_MS,
  noticeShownAt,
  REACTS_MS,
  READS_MS,
  stopIgnoringTyping,
  UNSEEN_MS,
} from './notice.ts';
import {
  allowTypingAfterNothingOpened,
  endOpening,
  ignoreTypingAfterNothingOpened,
  isSoonAfterNothingOpened,
} from './openings.ts';
import {
  isIncompletePress,
  isLockKey,
  isPrintKey,
  leadsAlong,
  leadsElsewhere,
  leadsToTextBox,
  physicalKeyOf,
  selectsAll,
  typesIntoBox,
  typesText,
} from './which-key.ts';

/** If a key press has opened a text box, the same key is ignored for this many ms, because a trembling hand may press twice. */
const TREMBLES_MS = 80;
/** The largest distance, in px, between the two clicks of a double click. */
const SLIP = 8;

type Position = { x: number; y: number };

/**
 * The last key press or click that wasn't ignored, used to detect accidental double presses. Null if a second press can do no
 * harm, for example after a digit.
 */
let last: {
  event: KeyboardEvent | PointerEvent;
  at: number;
  control: Element | null;
  label: string;
  /** Whether the user pressed Enter in a search box, and the record that this opened has the focus now. */
  hasOpenedRecord: boolean;
} | null = null;
/** When the focus last moved, in ms since the page was loaded. */
let focusMovedAt = 0;
/**
 * When the window last got the focus back from another window or the print dialog. `at` is in ms since the page was loaded.
 * `pointer` is the first mouse position that the page received after that.
 */
let lastWindowFocus = { at: Number.NEGATIVE_INFINITY, isFromPrintDialog: false, pointer: null as Position | null };
/** The text box in which the user typed last, and when. */
let typed: { box: HTMLElement; at: number } | null = null;
/**
 * When the second Enter of a quick double press was last ignored, and which element had the focus then. Only set if that Enter
 * would have pressed a button.
 */
let ignoredEnter: { target: EventTarget | null; at: number } | null = null;

function forget() {
  last = typed = ignoredEnter = null;
  allowTypingAfterNothingOpened();
  endOpening();
}

function noteCounted(event: KeyboardEvent | PointerEvent) {
  forget();
  const control = controlOf(event.target);
  last = { event, at: event.timeStamp, control, label: labelOf(control), hasOpenedRecord: false };
}

/** The control's text, and whether its menu is open. Symbols don't count, such as the arrow in the heading of a sorted column. */
function labelOf(control: Element | null): string {
  const words = control?.textContent.replaceAll(/[^\p{L}\p{N}]/gu, '');
  return isMenuOpen(control) ? `${words} open` : `${words}`;
}

const isMenuOpen = (button: Element | null): boolean => button?.matches('[aria-haspopup][aria-expanded=true]') === true;

/** Whether `event` follows within `ms` after the last press that had an effect. */
const isSoonAfterLast = (event: UIEvent, ms: number) => last !== null && event.timeStamp - last.at < ms;

/**
 * Ignores a press that repeats the one before. If the first one was longer ago than in an accidental double press, the user may
 * have meant both, so the notice about ignored keys appears.
 */
function ignoreRepeatedPress(event: KeyboardEvent | PointerEvent): void {
  if (isSamePress(event) && isSoonAfterLast(event, UNSEEN_MS)) ignoreSecondPress(event);
  else ignorePressAndTypingUntilNoticeClosed(event);
}

/**
 * Ignores the second press of an accidental double press. The notice about ignored keys isn't shown, because the user meant only
 * one press.
 */
export function ignoreSecondPress(event: UIEvent): void {
  drop(event);
  if (event instanceof KeyboardEvent && event.key === 'Enter' && pressesButtonByEnter(event.target))
    ignoredEnter = { target: event.target, at: event.timeStamp };
}

/** Whether Enter presses a button: the focused one, or one in the focused pane with the shortcut Enter, such as "Collect". */
function pressesButtonByEnter(target: EventTarget | null): boolean {
  if (!(target instanceof Element) || isFieldChangedByTyping(target)) return false;
  return controlOf(target) !== null || target.querySelector('[aria-keyshortcuts=Enter]') !== null;
}

/**
 * Whether pressing the key twice by accident could do harm: Enter, Esc, Ctrl+P, or a letter outside a text box. Digits don't
 * count, because users press 1 twice to type a patient's number such as 11.
 */
function isRiskyIfRepeated(event: KeyboardEvent): boolean {
  const { key, ctrlKey, target } = event;
  if (isPrintKey(event)) return true;
  if (key === 'Enter') return ctrlKey || !(target instanceof HTMLTextAreaElement);
  if (isFieldChangedByTyping(target)) return key === 'Escape';
  // Pressing Space twice can do harm only if a control has the focus, such as a button. Otherwise, Space only scrolls or moves
  // the focus.
  if (key === ' ') return controlOf(target) !== null;
  return key === 'Escape' || (typesText(event) && !/\d/.test(key));
}

function isSamePress(event: UIEvent): boolean {
  const before = last?.event;
  if (event instanceof KeyboardEvent && before instanceof KeyboardEvent)
    // Users who press Ctrl+Enter twice by accident often release Ctrl before the second Enter. So Enter after Ctrl+Enter counts
    // as the same press.
    return (
      physicalKeyOf(before) === physicalKeyOf(event) && before.shiftKey === event.shiftKey && (before.ctrlKey || !event.ctrlKey)
    );
  return event instanceof PointerEvent && before instanceof PointerEvent && isSamePlace(event, before);
}

const isSamePlace = (one: Position, other: Position): boolean => Math.hypot(one.x - other.x, one.y - other.y) <= SLIP;

/**
 * Whether this is an accidental second press after the first one has changed the screen. The second press could then activate
 * another button, for example.
 */
function isSecond(event: UIEvent, unseenMs: number): boolean {
  if (!last || !isSamePress(event)) return false;
  const control = controlOf(event.target);
  // A repeated key press or click is ignored just after the focus has moved, because the user may not have seen this yet. The
  // focus also moves when a menu opens, but this isn't counted, so that a second click can close the menu.
  const isOpenMenu = control === last.control && isMenuOpen(control);
  const changedAt = isOpenMenu ? last.at : Math.max(last.at, focusMovedAt);
  return event.timeStamp - changedAt < unseenMs && hasChanged(last, control);
}

/**
 * Whether this may be the second press of an accidental double press. The first one has closed the print dialog or another
 * window, so the page didn't receive it.
 */
function canBeSecondAfterOtherWindow(event: KeyboardEvent | PointerEvent): boolean {
  const { at, isFromPrintDialog, pointer } = lastWindowFocus;
  if (event.timeStamp - at >= (isFromPrintDialog ? UNSEEN_MS : REACTS_MS)) return false;
  // Users return from another window by clicking on the application's window. That click is not ignored. After the print dialog,
  // a click counts if the mouse has moved since.
  if (event instanceof PointerEvent) return isFromPrintDialog && (pointer === null || isSamePlace(event, pointer));
  // In a text box, Enter and Esc do no harm. If Enter were ignored, the next value would be typed behind the previous one.
  return (event.key === 'Enter' || event.key === 'Escape') && !isFieldChangedByTyping(event.target);
}

/**
 * Whether the screen has changed since the last key press or click. If it has, the next press could do something unexpected. `to`
 * is the control that receives the next press.
 */
function hasChanged({ control: from, label, hasOpenedRecord }: NonNullable<typeof last>, to: Element | null): boolean {
  if (to?.closest('[data-drags]')) return false;
  const isByHeart = to?.matches('[data-by-heart]') === true;
  if (from === to) return !isByHeart && labelOf(to) !== label;
  // Users expect Enter to move the focus only in a text box, and only if that text box is still on the page.
  if (!isFieldChangedByTyping(from) || isGone(from)) return true;
  if (isByHeart) return false;
  // The user may not have seen yet which record the search has opened.
  if (hasOpenedRecord) return true;
  // Enter leads from a text box to the next one, as users expect. But they don't expect that a dialog opens or closes.
  return !isFieldChangedByTyping(to) || from.closest('dialog') !== to.closest('dialog');
}

/**
 * Whether the key was probably meant for something else, such as a record that is still loading or a text box that has
 * disappeared.
 */
function isForSomethingElse(event: KeyboardEvent): boolean {
  if (event.key === 'Escape') return false;
  const hasLostBox = typed !== null && isGone(typed.box) && event.timeStamp - typed.at < LOOKS_UP_MS;
  const isDialogUnseen = typed !== null && isBehindDialog(typed.box) && event.timeStamp - focusMovedAt < UNSEEN_MS;
  // Pressing the same key again isn't ignored, except Enter after Ctrl+Enter. This Enter was meant to confirm the submit. If nothing was
  // submitted, it would lead to the next value.
  const isAgain = isSamePress(event) && isSoonAfterLast(event, LOOKS_UP_MS) && !submitsOrGoesBack(last?.event);
  const isTyped = (event.key === 'Enter' && !submitsOrGoesBack(event)) || typesText(event) || typesIntoBox(event);
  const isInVain = isSoonAfterNothingOpened(event) && !isAgain && isTyped;
  return shouldIgnoreWhileBusy(event) || hasLostBox || isDialogUnseen || isInVain;
}

/** Whether Ctrl or Shift was held in a text box for a result. Ctrl+Enter submits the results, and Shift+Enter goes back. */
const submitsOrGoesBack = (event: UIEvent | undefined): boolean =>
  event instanceof KeyboardEvent &&
  (event.ctrlKey || event.metaKey || event.shiftKey) &&
  event.target instanceof Element &&
  event.target.matches('[data-submits]');

const isBehindDialog = (box: Element): boolean => topDialog()?.contains(box) === false;

function hearKey(event: KeyboardEvent) {
  hearLast();
  // Ctrl+L always locks the application, which then reloads the page.
  if (isLockKey(event) || isIncompletePress(event)) return;
  if (canBeSecondAfterOtherWindow(event))
    return lastWindowFocus.isFromPrintDialog ? drop(event) : ignorePressAndTypingUntilNoticeClosed(event);
  // Enter after another key is intended, for example if a program brings the window to the front and types into it.
  lastWindowFocus.at = Number.NEGATIVE_INFINITY;
  const shownAt = noticeShownAt();
  if (shownAt !== null) {
    if (event.key !== 'Escape') return ignorePressAndTypingUntilNoticeClosed(event);
    drop(event);
    // Esc doesn't close the notice before the user can have seen it, or while Esc is held down.
    if (event.repeat || event.timeStamp - shownAt < REACTS_MS) return;
    forget();
    stopIgnoringTyping();
    if (!shouldIgnoreWhileBusy(event)) focusOpenRecord();
    return;
  }
  const { target, repeat } = event;
  if (isRiskyIfRepeated(event)) {
    if (repeat) return drop(event);
    if (isSecond(event, REACTS_MS) || (isSamePress(event) && shouldIgnoreWhileBusy(event))) return ignoreRepeatedPress(event);
  } else if (isSamePress(event) && (repeat || isSoonAfterLast(event, TREMBLES_MS))) return drop(event);
  // Ignores Enter without the notice, because the user will see in the print dialog that nothing is printed yet.
  if (isPrinting() && event.key === 'Enter' && !event.ctrlKey) return drop(event);
  if (isForSomethingElse(event)) return ignorePressAndTypingUntilNoticeClosed(event);
  if (isRiskyIfRepeated(event)) return noteCounted(event);
  last = typed = null;
  // Users who correct or select a typed text are looking at it, for example at a number that opened nothing.
  if ((event.key === 'Backspace' || selectsAll(event)) && isFieldChangedByTyping(target)) allowTypingAfterNothingOpened();
  if (typesIntoBox(event) && isFieldChangedByTyping(target)) typed = { box: target, at: event.timeStamp };
}

/**
 * Ignores the next keys if a typed character or a shortcut had no effect. The user probably thinks that a text box has the focus,
 * and the next keys could press a button.
 */
function hearUnusedKey(event: KeyboardEvent) {
  const { key, target, defaultPrevented, repeat } = event;
  // The user probably believes that another text box has the focus, for example the one for a patient's name.
  if (typesText(event) && !defaultPrevented && /\p{L}/u.test(key) && isNumberField(target))
    return ignorePressAndTypingUntilNoticeClosed(event);
  if (leadsElsewhere(event) && !repeat) {
    // Ctrl+K, for example, does nothing while a dialog is open. The text meant for the search box would be typed into the dialog.
    if (target instanceof Node && topDialog()?.contains(target)) return ignoreTypingUntilNoticeClosed();
    // If the key has opened a text box, text typed now is meant for that box, whatever was typed before.
    if (leadsToTextBox(event) && defaultPrevented) allowTypingAfterNothingOpened();
    else if (leadsToTextBox(event)) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }
  if (!typesText(event) || key === ' ' || defaultPrevented || isFieldChangedByTyping(document.activeElement)) return;
  if (target instanceof HTMLButtonElement && target.closest('dialog, [data-question]')) return ignoreTypingUntilNoticeClosed();
  // At this point, the typed character has had no effect. The next key, such as Enter, could activate a focused button, so keys
  // are ignored for a moment. After a digit, they are ignored for longer, because the user may be typing a whole result and then
  // Enter. Where results are entered, the same is true for a letter.
  ignoreTypingAfterNothingOpened(/\d/.test(key) || areResultsEntered() ? LOOKS_UP_MS : UNSEEN_MS);
}

/** Whether the user sees a list where results are entered. Hidden screens don't count, although they stay in the page. */
const areResultsEntered = (): boolean =>
  [...document.querySelectorAll('[data-takes-results]')].some(list => list.checkVisibility());

/**
 * Adds the listener `hearUnusedKey` again, so that it runs after all other listeners. It must know whether one of them has used
 * the key.
 */
function hearLast(): void {
  window.removeEventListener('keydown', hearUnusedKey);
  window.addEventListener('keydown', hearUnusedKey);
}

/** Ignores arrow keys while a question waits for an answer. They would otherwise open another record. */
function hearArrow(event: KeyboardEvent) {
  const { target, timeStamp, defaultPrevented } = event;
  if (!leadsAlong(event) || defaultPrevented || !(target instanceof HTMLElement)) return;
  const isAfterIgnoredEnter = target === ignoredEnter?.target && timeStamp - ignoredEnter.at < LOOKS_UP_MS;
  if (isAfterIgnoredEnter || target.matches('[data-mailbox] [data-question] button') || isMainAnswer(target))
    ignorePressAndTypingUntilNoticeClosed(event);
}

/**
 * Whether the control is the button that got the focus when its dialog opened. Arrow keys are ignored there, because they were
 * probably meant for the list behind the dialog. False if the dialog is too long for the window, because arrow keys then scroll
 * it.
 */
function isMainAnswer(control: HTMLElement): boolean {
  const dialog = control.matches('button[data-autofocus]') && control.closest('dialog');
  return dialog ? dialog.scrollHeight <= dialog.clientHeight : false;
}

/** Moves the focus to the row of the open record if the focus was lost or is on another row. */
function focusOpenRecord(): void {
  const isElsewhere = isFocusLost() || document.activeElement?.matches('[data-row]:not([aria-current])');
  if (!isElsewhere || topDialog()) return;
  const rows = [...document.querySelectorAll<HTMLElement>('[data-row]:not([aria-disabled])')].filter(row =>
    row.checkVisibility(),
  );
  (rows.find(row => row.tabIndex === 0) ?? rows[0])?.focus();
}

/** After scrolling, a click at the same place is meant for another control, so it isn't an accidental double click. */
function forgetClick() {
  if (last?.event instanceof PointerEvent) last = null;
}

/**
 * Ignores keys and clicks that the user probably meant for another screen, for example because the screen has just changed. The
 * window's other listeners don't receive them.
 */
export function hearPresses(): () => void {
  let click: PointerEvent | null = null;

  function hearPointer(event: PointerEvent) {
    click = event;
    if (event.button !== 0) return;
    if (canBeSecondAfterOtherWindow(event)) return ignorePressAndTypingUntilNoticeClosed(event);
    // After a click in this window, the next press can't be the second one of a double press that closed another window.
    lastWindowFocus.at = Number.NEGATIVE_INFINITY;
    const shownAt = noticeShownAt();
    // A click closes the notice about ignored keys, but not before the user has had time to read it.
    if (shownAt !== null && event.timeStamp - shownAt < READS_MS) return drop(event);
    if (isSecond(event, UNSEEN_MS) || shouldIgnoreWhileBusy(event)) return ignoreRepeatedPress(event);
    stopIgnoringTyping();
    if (isOnScrollBar(event)) forgetClick();
    else noteCounted(event);
  }

  const end = new AbortController();
  const first = { signal: end.signal, capture: true };
  window.addEventListener('keydown', hearKey, first);
  window.addEventListener('keydown', hearArrow, { signal: end.signal });
  window.addEventListener('pointerdown', hearPointer, first);
  // If the `pointerdown` of a click was ignored, the rest of the click is ignored too. A click made with a key has a `detail` of
  // 0 and isn't ignored here.
  for (const part of ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const)
    window.addEventListener(part, event => click?.defaultPrevented && event.detail > 0 && drop(event), first);
  window.addEventListener(
    'focusin',
    () => {
      focusMovedAt = performance.now();
      if (endOpening() && last) last.hasOpenedRecord = true;
    },
    first,
  );
  window.addEventListener(
    'focus',
    ({ target, timeStamp }) => {
      if (target === window) lastWindowFocus = { at: timeStamp, isFromPrintDialog: isPrinting(), pointer: null };
    },
    first,
  );
  window.addEventListener(
    'pointermove',
    ({ x, y }) => {
      lastWindowFocus.pointer ??= { x, y };
    },
    { ...first, passive: true },
  );
  // The back end sends this event if a key had no effect in the print dialog.
  window.addEventListener('keysignored', ignoreTypingUntilNoticeClosed, first);
  // The second press of an accidental double press is ignored. But if text was entered in between, for example by another program
  // or an input method (IME), the second press is intended.
  window.addEventListener('input', ({ target }) => isFieldChangedByTyping(target) && last && forget(), first);
  for (const scroll of ['wheel', 'pointercancel'] as const)
    window.addEventListener(scroll, forgetClick, { ...first, passive: true });
  return () => {
    forget();
    window.removeEventListener('keydown', hearUnusedKey);
    end.abort();
  };
}
