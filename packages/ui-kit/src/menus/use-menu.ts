import { type KeyboardEvent, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isFocusLost } from '../presses/focus-lost.ts';

const ITEMS = '[role^="menuitem"]:not(:disabled)';

const DOWN: ReadonlySet<string> = new Set(['ArrowDown']);

/**
 * The shared behaviour of all menus: opening, closing, keys and focus. The menu is a popover anchored to its button, so that no
 * scrolling list cuts it off. Besides Enter and Space, the keys in `openedBy` open it.
 */
export function useMenu(openedBy = DOWN) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  /**
   * True after the user has chosen an item. Arrow keys then no longer open the menu, but select the next record in the screen's
   * list.
   */
  const hasActed = useRef(false);
  const id = useId();
  const anchorName = `--menu${id.replace(/\W/g, '')}`;

  /** Closes the menu synchronously. Code after this call can then rely on where the focus is. */
  function close(focus: 'on button' | 'if lost') {
    flushSync(() => setOpen(false));
    if (focus === 'on button' || isFocusLost()) button.current?.focus();
  }

  useLayoutEffect(() => {
    if (!open) return;
    menu.current?.togglePopover(true);
    // If no item is enabled, the menu itself gets the focus, so that it still receives Esc.
    (menu.current?.querySelector<HTMLElement>(ITEMS) ?? menu.current)?.focus();
  }, [open]);

  const closeIfLost = useEffectEvent(() => close('if lost'));
  useEffect(() => {
    if (!open) return;
    const isOutside = ({ target }: Event) =>
      !(target instanceof Node && (button.current?.contains(target) || menu.current?.contains(target)));
    const closeByClick = (event: MouseEvent) => isOutside(event) && closeIfLost();
    // Closes the menu when the focus moves out of it, for example by the shortcut of the search box.
    const closeByFocus = (event: FocusEvent) => isOutside(event) && setOpen(false);
    window.addEventListener('click', closeByClick, true);
    window.addEventListener('focusin', closeByFocus);
    return () => {
      window.removeEventListener('click', closeByClick, true);
      window.removeEventListener('focusin', closeByFocus);
    };
  }, [open]);

  function moveAmongItems(event: KeyboardEvent) {
    // If `defaultPrevented` is true, a menu inside this one has already handled the key.
    if (event.defaultPrevented) return;
    const items = [...(menu.current?.querySelectorAll<HTMLElement>(ITEMS) ?? [])];
    const at = items.indexOf(event.target as HTMLElement);
    if (at < 0) return;
    const to = { ArrowDown: (at + 1) % items.length, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
    if (to === undefined) return;
    event.preventDefault();
    items.at(to)?.focus();
  }

  function closeOnEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    close('on button');
  }

  return {
    open,
    /**
     * Closes the menu, moves the focus to the menu's button, and then runs the chosen item's action. If the action opens a
     * dialog, the button gets the focus back when the dialog closes.
     */
    choose(act: () => void) {
      close('on button');
      hasActed.current = true;
      act();
    },
    moveAmongItems,
    closeOnEscape,
    /** Handles the keys of a menu that contains menu items but no other controls. Tab leaves the menu and closes it. */
    handleItemKeys(event: KeyboardEvent) {
      moveAmongItems(event);
      closeOnEscape(event);
      // A timeout, because the browser moves the focus only after this event.
      if (event.key === 'Tab') setTimeout(() => close('if lost'));
    },
    button: {
      ref: button,
      'aria-haspopup': 'menu' as const,
      'aria-expanded': open,
      'aria-controls': open ? id : undefined,
      style: { anchorName },
      onClick: () => (open ? close('on button') : setOpen(true)),
      // After the user has chosen a menu item, arrow keys select the next record and don't open the menu. This ends when the user
      // moves the focus back to the menu's button, but not when a closing dialog returns the focus.
      onFocus({ relatedTarget }: { relatedTarget: Element | null }) {
        if (relatedTarget && !relatedTarget.closest('dialog')) hasActed.current = false;
      },
      // After the user has chosen an item, `hasActed` stops arrow keys from opening the menu. It is reset when the user returns
      // to the button with Tab. `onFocus` misses this if nothing had the focus before, because `relatedTarget` is then null.
      onKeyUp({ key }: KeyboardEvent) {
        if (key === 'Tab') hasActed.current = false;
      },
      onKeyDown(event: KeyboardEvent) {
        if (open) closeOnEscape(event);
        if (!openedBy.has(event.key) || open || hasActed.current) return;
        event.preventDefault();
        setOpen(true);
      },
    },
    // `tabIndex` lets the menu take the focus when the user clicks between its items. Otherwise Esc would not close it.
    menu: {
      ref: menu,
      id,
      tabIndex: -1,
      popover: 'manual' as const,
      style: { positionAnchor: anchorName },
    },
  };
}

/** The CSS classes of a menu. They reset text styles that the menu would otherwise inherit from its parent element. */
export const MENU_BOX =
  'fixed inset-auto m-0 my-1 rounded-field border border-edge bg-paper p-1 text-start text-small font-normal whitespace-normal text-ink shadow-over';

export const MENU_ITEM =
  'flex min-h-8 w-full items-center gap-2 rounded-tag px-2.5 py-1 text-start wrap-anywhere enabled:hover:bg-hover focus:bg-accent-tint focus:outline-none disabled:cursor-not-allowed disabled:opacity-50';
