import { type KeyboardEvent, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isFocusLost } from '../presses/focus-lost.ts';

const ITEMS = '[role^="menuitem"]:not(:disabled)';

const DOWN: ReadonlySet<string> = new Set(['ArrowDown']);

/**
 * What the kit's menus share: opening, closing, the keys among the items, and where the focus goes. The menu stands
 * in the top layer, so that no list cuts it off, anchored to its button, which opens it by Enter, Space and the keys
 * of `openedBy`.
 */
export function useMenu(openedBy = DOWN) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  /** One of its items was chosen, and nobody has led the keyboard here since: the next arrow is for what comes after that. */
  const hasActed = useRef(false);
  const id = useId();
  const anchorName = `--menu${id.replace(/\W/g, '')}`;

  /** Closed before anything else happens, so that what follows finds the focus where it will stay. */
  function close(focus: 'on button' | 'if lost') {
    flushSync(() => setOpen(false));
    if (focus === 'on button' || isFocusLost()) button.current?.focus();
  }

  useLayoutEffect(() => {
    if (!open) return;
    menu.current?.togglePopover(true);
    // Without an item that is on, the menu itself hears the keys.
    (menu.current?.querySelector<HTMLElement>(ITEMS) ?? menu.current)?.focus();
  }, [open]);

  const closeIfLost = useEffectEvent(() => close('if lost'));
  useEffect(() => {
    if (!open) return;
    const isOutside = ({ target }: Event) =>
      !(target instanceof Node && (button.current?.contains(target) || menu.current?.contains(target)));
    const closeByClick = (event: MouseEvent) => isOutside(event) && closeIfLost();
    // The key to the search works from everywhere.
    const closeByFocus = (event: FocusEvent) => isOutside(event) && setOpen(false);
    window.addEventListener('click', closeByClick, true);
    window.addEventListener('focusin', closeByFocus);
    return () => {
      window.removeEventListener('click', closeByClick, true);
      window.removeEventListener('focusin', closeByFocus);
    };
  }, [open]);

  function moveAmongItems(event: KeyboardEvent) {
    // A menu inside this one has moved.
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
    /** A chosen item acts once the menu has gone and the focus is back, so that a dialog it opens returns it there. */
    choose(act: () => void) {
      close('on button');
      hasActed.current = true;
      act();
    },
    moveAmongItems,
    closeOnEscape,
    /** For a menu that holds nothing but items: Tab leaves it. */
    handleItemKeys(event: KeyboardEvent) {
      moveAmongItems(event);
      closeOnEscape(event);
      // Once the key has moved the focus on.
      if (event.key === 'Tab') setTimeout(() => close('if lost'));
    },
    button: {
      ref: button,
      'aria-haspopup': 'menu' as const,
      'aria-expanded': open,
      'aria-controls': open ? id : undefined,
      style: { anchorName },
      onClick: () => (open ? close('on button') : setOpen(true)),
      // A dialog that an item opened gives it back.
      onFocus({ relatedTarget }: { relatedTarget: Element | null }) {
        if (relatedTarget && !relatedTarget.closest('dialog')) hasActed.current = false;
      },
      // After a click beside all controls Tab comes from none.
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
    // A click beside its items puts the focus on the menu, so that Esc still closes it and nothing else.
    menu: {
      ref: menu,
      id,
      tabIndex: -1,
      popover: 'manual' as const,
      style: { positionAnchor: anchorName },
    },
  };
}

/** A menu's box; what it inherits from the place of its button is set back. */
export const MENU_BOX =
  'fixed inset-auto m-0 my-1 rounded-field border border-edge bg-paper p-1 text-start text-small font-normal whitespace-normal text-ink shadow-over';

export const MENU_ITEM =
  'flex min-h-8 w-full items-center gap-2 rounded-tag px-2.5 py-1 text-start wrap-anywhere enabled:hover:bg-hover focus:bg-accent-tint focus:outline-none disabled:cursor-not-allowed disabled:opacity-50';
