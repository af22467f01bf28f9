/*
 * Puts several groups of filters behind one button. The component stores no choice itself: each
 * section brings its active id, and a pick goes back to the caller through that section's
 * `onChange`. The labels of the active options decide the button's text, name and look, and
 * whether Clear is offered. `useMenu` supplies the open state and the key handling, and every pick
 * passes through its `choose`.
 */
import { filterPillLook, type PillSize } from '../filters/filter-pills.tsx';
import { classes } from '../theme/classes.ts';
import { RadioMenuItem } from './radio-menu-item.tsx';
import { MENU_BOX, MENU_ITEM, useMenu } from './use-menu.ts';

export type PillMenuSection = {
  /** Each label must be unique among the sections. */
  label: string;
  options: readonly { id: string; label: string; count?: number }[];
  active: string | null;
  /** Called with null when the active option is chosen again, or cleared. */
  onChange: (id: string | null) => void;
};

export type PillMenuProps = {
  label: string;
  /**
   * Shown on the button only while no filter is active.
   */
  text?: string;
  sections: readonly PillMenuSection[];
  size?: PillSize;
  /** "start" aligns the start edges of the menu and its button, "end" aligns their end edges. */
  align?: 'end' | 'start';
};

/** A menu at the end of a row of filters, for those that don't fit in the row. Its button shows which of them are active. */
export function PillMenu({ label, text = 'More', sections, size = 'md', align = 'end' }: PillMenuProps) {
  // The hook has to run before the early return below, because React needs the same hooks in every
  // render, and the sections may be empty in one and filled in the next.
  const menu = useMenu();
  const shown = sections.filter(section => section.options.length > 0);
  if (shown.length === 0) return null;
  // Collects the active labels in the order of the sections. An active id that is not among its
  // section's options adds nothing.
  const on = shown.flatMap(section => section.options.filter(option => option.id === section.active).map(option => option.label));
  // With "Late" and "Sent out" active, the button reads "Late +1". The full list is in its title
  // and its accessible name.
  const others = on.length > 1 ? ` +${on.length - 1}` : '';
  return (
    <>
      <button
        {...menu.button}
        type="button"
        aria-label={on.length > 0 ? `${label}: ${on.join(', ')}` : label}
        title={on.length > 0 ? on.join(' · ') : undefined}
        className={classes(filterPillLook(size, on.length > 0), 'gap-1')}
      >
        {on.length > 0 ? `${on[0]}${others}` : text} <span aria-hidden="true">▾</span>
      </button>
      {menu.open && (
        <div
          {...menu.menu}
          role="menu"
          aria-label={label}
          onKeyDown={menu.handleItemKeys}
          className={classes(
            MENU_BOX,
            'max-h-[60vh] max-w-75 min-w-55 overflow-y-auto [position-try-fallbacks:flip-block]',
            align === 'end' ? '[position-area:bottom_span-left]' : '[position-area:bottom_span-right]',
          )}
        >
          {shown.map((section, index) => (
            <div
              key={section.label}
              role="group"
              aria-label={section.label}
              className={index > 0 ? 'mt-1 border-t pt-1' : undefined}
            >
              <span aria-hidden="true" className="block px-2.5 pt-1 text-tiny font-semibold text-muted">
                {section.label}
              </span>
              {section.options.map(option => {
                // Picking another option of the section reports just the new id, without a null
                // before it.
                const chosen = option.id === section.active;
                return (
                  <RadioMenuItem
                    key={option.id}
                    label={option.label}
                    count={option.count}
                    chosen={chosen}
                    onChoose={() => menu.choose(() => section.onChange(chosen ? null : option.id))}
                  />
                );
              })}
            </div>
          ))}
          {on.length > 0 && (
            <div className="mt-1 border-t pt-1">
              <button
                type="button"
                role="menuitem"
                tabIndex={-1}
                onClick={() => menu.choose(() => clear(shown))}
                className={classes(MENU_ITEM, 'font-semibold text-accent')}
              >
                Clear
              </button>
            </div>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Calls `onChange` once for each section with an active option, all within one click. A caller
 * that keeps several filters in one state object must therefore base each change on the latest
 * state, or the last call would bring back what the earlier ones cleared.
 */
function clear(sections: readonly PillMenuSection[]) {
  for (const section of sections) {
    if (section.options.some(option => option.id === section.active)) section.onChange(null);
  }
}
