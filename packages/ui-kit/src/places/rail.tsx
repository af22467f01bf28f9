/*
 * Draws the dark bar of work areas and the separate buttons that can stand at its end. `Rail`
 * builds its buttons from items and marks the one whose id equals `active`, while a `RailButton`
 * is marked by its own `aria-current`. Both get their classes from `railItemLook`, so an open
 * place looks the same in either.
 */
import type { ComponentProps, ReactNode } from 'react';
import { CountBadge } from '../marks/count-badge.tsx';
import { classes } from '../theme/classes.ts';
import { hasCount, navigationButtonProps, type PlaceItem, type PlacesProps } from './place.ts';

export type RailItem = PlaceItem & { icon: ReactNode };

export type RailProps = PlacesProps<RailItem> & { brand?: ReactNode; foot?: ReactNode };

/**
 * The mark at the left edge is a `before` element placed against the button, which is why the
 * button is `relative`.
 */
function railItemLook(open: boolean): string {
  return classes(
    'relative flex w-full flex-col items-center gap-1 px-1 py-2 text-center text-tiny wrap-anywhere focus-visible:-outline-offset-2 focus-visible:outline-rail-mark [&_svg]:size-5',
    open
      ? 'bg-rail-lift font-semibold text-rail-ink before:absolute before:inset-y-0 before:left-0 before:w-0.75 before:bg-rail-mark'
      : 'text-rail-muted hover:text-rail-ink',
  );
}

/** The dark navigation bar on the left edge of the window. */
export function Rail({ label, items, active, onSelect, brand, foot }: RailProps) {
  // The empty `flex-1` element takes the free height and so pushes `foot` to the bottom. Without
  // items there is no `nav`, so screen readers don't meet an empty landmark.
  return (
    <div className="flex h-full w-19 shrink-0 flex-col overflow-y-auto bg-rail text-rail-ink">
      {brand}
      {items.length > 0 && (
        <nav aria-label={label}>
          {items.map(item => (
            <button key={item.id} {...navigationButtonProps(item, active, onSelect)} className={railItemLook(item.id === active)}>
              <span aria-hidden="true" className="relative">
                {item.icon}
                {hasCount(item) && <CountBadge count={item.count} onIcon />}
              </span>
              {item.label}
            </button>
          ))}
        </nav>
      )}
      <div className="flex-1" />
      {foot}
    </div>
  );
}

export type RailButtonProps = Omit<ComponentProps<'button'>, 'type'> & { icon: ReactNode };

/** A button at the end of the navigation bar. Set `aria-current="page"` to highlight it. */
export function RailButton({ icon, children, className, ...rest }: RailButtonProps) {
  // `type` comes after `rest`, so the button can't submit a form around it, whatever is passed in.
  return (
    <button {...rest} type="button" className={classes(railItemLook(rest['aria-current'] === 'page'), className)}>
      <span aria-hidden="true" className="relative">
        {icon}
      </span>
      {children}
    </button>
  );
}
