import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { topDialog } from '../dialogs/top-dialog.ts';
import { controlOf, isFieldChangedByTyping } from '../presses/boxes.ts';
import { isFocusLost } from '../presses/focus-lost.ts';
import { isIncompletePress, leadsAlong, letterOf } from '../presses/which-key.ts';

export const hasModifier = ({
  shiftKey,
  altKey,
  ctrlKey,
  metaKey,
}: Pick<KeyboardEvent, 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'>) => shiftKey || altKey || ctrlKey || metaKey;

/**
 * Where a key was pressed: in the search box above the list while it is empty or holds text, on the heading of a group, in the
 * open record, or on an element that contains the whole list.
 */
type Place = 'empty-search' | 'search' | 'heading' | 'item' | 'around';

/**
 * Lets the list react to keys pressed outside it. `hear` is called for keys that the focused control doesn't use itself. If the
 * user clicks outside the list but not on a control, arrow keys scroll instead, until a control gets the focus. After Enter or
 * Ctrl+S in a text box, arrow keys also move through the list from a text box. This is true even if Enter has moved the focus to
 * another text box. It ends when the user types, presses Tab or clicks. Until then, the ref `isEntered` is true. `typedAt` is when
 * the user last typed into the search box, in ms since the page was loaded.
 */
export function useKeysOutsideList(
  list: RefObject<HTMLElement | null>,
  hear: (event: KeyboardEvent, place: Place) => void,
): { isEntered: RefObject<boolean>; typedAt: RefObject<number> } {
  const tellKey = useEffectEvent(hear);
  const isEntered = useRef(false);
  const typedAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => {
    let scrolls = false;
    /**
     * Whether the focus is in this list, in its open record, or in a dialog opened from them. If no control has the focus at the
     * start, this is true. Probably a control in the open record had the focus, and was then removed or disabled.
     */
    let isHere = isFocusLost();
    const mailbox = () => list.current?.closest('[data-mailbox]');
    // Whether the element is in the list, in the open record or in the window's footer. The footer counts because Tab leads there
    // from the open record, and arrow keys should still open the next record.
    const isInMailbox = (target: Element) => mailbox()?.contains(target) === true || target.closest('[data-foot]') !== null;
    function hearKey(event: KeyboardEvent) {
      const { target } = event;
      // If the key press has already moved the focus away from `target`, another listener has handled the key, so it is ignored
      // here.
      if (scrolls || event.defaultPrevented || hasModifier(event) || target !== document.activeElement || topDialog()) return;
      if (!(target instanceof Element) || !list.current?.checkVisibility()) return;
      const search = findSearchBox(list.current);
      if (target === search) {
        if (!leadsAlong(event)) return;
        if (search.value.trim() !== '') tellKey(event, 'search');
        else if (!showsIn(mailbox(), '[data-question]')) tellKey(event, 'empty-search');
        return;
      }
      const isLost = target === document.body;
      const isAround = !isLost && target !== list.current && target.contains(list.current);
      const isFree =
        (isEntered.current && target instanceof HTMLInputElement && !target.closest('[data-question]')) || !usesArrows(target);
      const isInItem = isLost ? isHere : !isAround && isInMailbox(target) && isFree;
      if (isAround) tellKey(event, 'around');
      else if (isInItem && !isKept(target, mailbox())) tellKey(event, list.current.contains(target) ? 'heading' : 'item');
    }
    function noteKey(event: KeyboardEvent) {
      if (leadsAlong(event) || event.key === 'Escape' || isIncompletePress(event)) return;
      const endsTyping = event.key === 'Enter' || (event.ctrlKey && letterOf(event) === 's');
      isEntered.current = endsTyping && event.target instanceof HTMLInputElement;
    }
    function noteFocus({ target }: FocusEvent) {
      if (!(target instanceof Element) || target.closest('dialog')) return;
      isHere = isInMailbox(target);
      if (controlOf(target)) scrolls = false;
    }
    function noteClick({ target }: PointerEvent) {
      isEntered.current = false;
      scrolls = !controlOf(target) && !(target instanceof Element && list.current?.contains(target));
    }
    function noteInput({ target, timeStamp }: Event) {
      if (target === findSearchBox(list.current)) typedAt.current = timeStamp;
    }
    const end = new AbortController();
    const first = { signal: end.signal, capture: true };
    window.addEventListener('keydown', hearKey, { signal: end.signal });
    window.addEventListener('keydown', noteKey, first);
    window.addEventListener('pointerdown', noteClick, first);
    window.addEventListener('focusin', noteFocus, first);
    window.addEventListener('input', noteInput, first);
    return () => end.abort();
  }, [list]);
  return { isEntered, typedAt };
}

/** Whether the open record must stay open when the user presses an arrow key, for example because it is unfinished. */
function isKept(target: Element, mailbox: Element | null | undefined): boolean {
  if (mailbox?.contains(target)) return target.closest('[data-keeps-arrows]') !== null;
  const foot = target.closest('[data-foot]');
  if (foot?.querySelector('[aria-expanded=true]')) return true;
  const kept = foot ? '[data-keeps-arrows], [data-question]' : '[data-keeps-arrows]';
  return showsIn(mailbox, kept);
}

const showsIn = (mailbox: Element | null | undefined, selector: string): boolean =>
  [...(mailbox?.querySelectorAll(selector) ?? [])].some(item => item.checkVisibility());

/**
 * Whether the control itself needs the arrow keys: a text box, a selection list, a radio button, a slider, a menu or a scrollable
 * area. If any other control uses an arrow key, it calls `preventDefault`, so that the list ignores the key.
 */
const usesArrows = (target: Element): boolean =>
  (isFieldChangedByTyping(target) && !target.matches('[readonly]')) ||
  target.matches('[type=radio], [type=range], [role=menu]') ||
  isScrolled(target);

/**
 * Whether the focused element is a scrollable area. All other elements that can have the focus are controls or have a `tabindex`.
 */
const isScrolled = (target: Element): boolean => !target.matches('[tabindex]') && !controlOf(target);

export const findSearchBox = (list: Element | null) => list?.parentElement?.querySelector<HTMLInputElement>('input[type=search]');

/** Moves the focus to the search box, for example when a list is empty and has no row to focus. */
export function focusSearch(list: Element | null) {
  const search = findSearchBox(list);
  search?.focus();
  search?.select();
}
