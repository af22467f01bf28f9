/*
 * Renders a button with the user's name, or their initials in a circle, and the panel that it
 * opens. `useMenu` keeps the open state, moves the focus and supplies the props that tie button
 * and panel together. Choosing an item closes the panel and focuses the button before `onSelect`
 * runs. Because `children` can put other controls above the items, the `menu` role sits on the
 * inner list and not on the panel.
 */
import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';
import { MENU_BOX, MENU_ITEM, useMenu } from './use-menu.ts';

export type UserMenuItem = { /** Each label must be unique in the menu. */ label: string; onSelect: () => void };

export type UserMenuProps = {
  name: string;
  /**
   * In compact mode this is only in the text for screen readers; the tooltip holds just the name.
   */
  detail?: string;
  items: readonly UserMenuItem[];
  /** Shows only the user's initials in a circle, for the narrow side menu. */
  compact?: boolean;
  /** Shown in the menu above its items, for example the choice of a theme. */
  children?: ReactNode;
};

export function UserMenu({ name, detail, items, compact = false, children }: UserMenuProps) {
  const menu = useMenu();
  return (
    <div className="inline-block">
      <button
        {...menu.button}
        type="button"
        title={compact ? name : undefined}
        className={
          compact
            ? 'grid size-9 place-items-center rounded-full bg-accent-tint text-small font-bold text-accent hover:ring-2 hover:ring-rail-mark focus-visible:outline-rail-mark'
            : 'flex min-h-9 max-w-80 items-center gap-2 rounded-field px-2 text-start text-body wrap-anywhere hover:bg-hover'
        }
      >
        {compact ? (
          <>
            <span aria-hidden="true">{initials(name)}</span>
            <span className="sr-only">{detail ? `${name} ${detail}` : name}</span>
          </>
        ) : (
          <>
            <span className="min-w-0">
              <span className="block font-semibold">{name}</span>
              {detail && <span className="block text-small text-muted">{detail}</span>}
            </span>
            <span aria-hidden="true">▾</span>
          </>
        )}
      </button>
      {menu.open && (
        // biome-ignore lint/a11y/noStaticElementInteractions: The panel itself can't be operated. It only hears Esc from the controls inside it.
        <div
          {...menu.menu}
          onKeyDown={event => {
            // `handleItemKeys` would also close the panel on Tab, so the controls in `children`
            // couldn't be reached with it. Here, Tab moves through the panel, and `useMenu` closes
            // it once the focus lands outside. Arrow keys pressed in a control that isn't a menu
            // item keep their normal effect.
            menu.moveAmongItems(event);
            menu.closeOnEscape(event);
          }}
          className={classes(
            MENU_BOX,
            'max-w-85 min-w-55',
            compact
              ? 'mx-2 mb-0 [position-area:right_span-top]'
              : '[position-area:bottom_span-left] [position-try-fallbacks:flip-block]',
          )}
        >
          {children && <div className="mb-1 grid gap-3 border-b px-2.5 pt-2 pb-3">{children}</div>}
          <div role="menu" aria-label={name}>
            {items.map(item => (
              <button
                key={item.label}
                type="button"
                role="menuitem"
                onClick={() => menu.choose(item.onSelect)}
                className={MENU_ITEM}
              >
                {item.label}
              </button>
            ))}
          </div>
        </div>
      )}
    </div>
  );
}

/**
 * Uses the first two words that contain a letter: "Ana 2 Maria Berg" gives "AM", and a name
 * without letters gives "?". Spreading a word splits it by code points, so a surrogate pair isn't
 * cut in half.
 */
export function initials(name: string): string {
  const words = name.split(/\s+/u).filter(word => /\p{L}/u.test(word));
  const letters = words.slice(0, 2).map(word => ([...word][0] ?? '').toLocaleUpperCase());
  return letters.join('') || '?';
}
