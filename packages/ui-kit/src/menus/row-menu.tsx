import { type KeyboardEvent, useLayoutEffect } from 'react';
import { Button } from '../buttons/button.tsx';
import { letterOf } from '../presses/which-key.ts';
import { classes } from '../theme/classes.ts';
import { MENU_BOX, MENU_ITEM, useMenu } from './use-menu.ts';

export type RowMenuItem = {
  /** Each label must be unique in the menu. */
  label: string;
  disabled?: boolean;
  /** True if the action removes or undoes something. */
  danger?: boolean;
  /** A key that chooses this item while the menu is open. */
  letter?: string;
  onSelect: () => void;
};

export type RowMenuProps = {
  label: string;
  items: readonly RowMenuItem[];
  /** A text on the button, in place of the three dots. */
  text?: string;
  buttonClassName?: string;
  /** Makes the button as wide as its parent. */
  block?: boolean;
  disabled?: boolean;
};

/** A menu with the further actions of a table row, or of a page header. */
export function RowMenu({ label, items, text, buttonClassName, block = false, disabled = false }: RowMenuProps) {
  const menu = useMenu();
  const { open } = menu;
  const { ref: box } = menu.menu;
  const { ref: button } = menu.button;

  useLayoutEffect(() => {
    if (!open || !box.current || !button.current) return;
    const room = scrollBottom(button.current) - button.current.getBoundingClientRect().bottom;
    if (room < box.current.getBoundingClientRect().height) box.current.style.setProperty('position-area', 'top span-left');
  }, [open, box, button]);

  function takeKey(event: KeyboardEvent) {
    const isLetter = !event.ctrlKey && !event.altKey && !event.metaKey;
    const item = items.find(({ letter, disabled }) => isLetter && !disabled && letter === letterOf(event));
    if (!item) return menu.handleItemKeys(event);
    event.preventDefault();
    menu.choose(item.onSelect);
  }

  return (
    <div className={block ? 'block' : 'inline-block'}>
      <Button
        {...menu.button}
        size="xs"
        disabled={disabled}
        aria-label={text ? undefined : label}
        title={text ? undefined : label}
        className={classes(
          block && 'w-full',
          text
            ? buttonClassName
            : 'w-7 not-hover:not-aria-expanded:border-transparent! not-hover:not-aria-expanded:bg-transparent!',
        )}
      >
        {text ?? <span aria-hidden="true">⋯</span>}
        {text && <span aria-hidden="true">▾</span>}
      </Button>
      {open && (
        <div
          {...menu.menu}
          role="menu"
          aria-label={label}
          onKeyDown={takeKey}
          className={classes(MENU_BOX, 'max-w-70 min-w-40 [position-area:bottom_span-left]')}
        >
          {items.map(item => (
            <button
              key={item.label}
              type="button"
              role="menuitem"
              tabIndex={-1}
              disabled={item.disabled}
              onClick={() => menu.choose(item.onSelect)}
              className={classes(MENU_ITEM, item.danger && 'text-warn')}
            >
              {item.label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

/** The bottom edge of the scrolling element around the button, or of the window if nothing scrolls. */
function scrollBottom(button: HTMLElement): number {
  for (let holder = button.parentElement; holder; holder = holder.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(holder).overflowY)) return holder.getBoundingClientRect().bottom;
  }
  return window.innerHeight;
}
