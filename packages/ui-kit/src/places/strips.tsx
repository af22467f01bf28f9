/*
 * Draws two horizontal rows of navigation buttons from the same kind of items. In both,
 * `navigationButtonProps` supplies the click handler and the accessible name, and `NameAndCount`
 * draws the visible label and badge, so the rows differ only in layout and look.
 */
import type { ReactNode } from 'react';
import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { CountBadge } from '../marks/count-badge.tsx';
import { classes } from '../theme/classes.ts';
import { hasCount, navigationButtonProps, type PlaceItem, type PlacesProps } from './place.ts';

/** The navigation between the screens of a work area. */
export function SubNav({ label, items, active, onSelect, end }: PlacesProps & { end?: ReactNode }) {
  // `end` stands outside the `nav`, so its content isn't part of the landmark. The automatic
  // margin moves it to the right edge.
  return (
    <div className="flex flex-wrap items-center gap-2">
      <nav aria-label={label} className="flex flex-wrap gap-0.5 rounded-field bg-hover p-0.5">
        {items.map(item => (
          <button
            key={item.id}
            {...navigationButtonProps(item, active, onSelect)}
            className={classes(
              'inline-flex min-h-8 items-center gap-1.5 rounded-tag px-3 text-body',
              item.id === active ? 'bg-paper font-semibold text-ink shadow-raised' : 'text-muted hover:text-ink',
            )}
          >
            <NameAndCount item={item} />
          </button>
        ))}
      </nav>
      {end && <div className="ml-auto">{end}</div>}
    </div>
  );
}

/**
 * A row that scrolls sideways instead of wrapping, as `SubNav` does. The focus outline is drawn
 * inwards, because the scrolling row would cut it off. Every button has borders of the same width,
 * so choosing one changes only their colour and moves nothing.
 */
export function SectionBar({ label, items, active, onSelect }: PlacesProps) {
  return (
    <nav aria-label={label} className="flex h-10 shrink-0 gap-5 overflow-x-auto overflow-y-hidden border-b bg-paper px-4">
      {items.map(item => (
        <button
          key={item.id}
          {...navigationButtonProps(item, active, onSelect)}
          className={classes(
            'inline-flex shrink-0 items-center gap-1.5 border-y-2 border-t-transparent text-body whitespace-nowrap focus-visible:-outline-offset-2',
            item.id === active ? 'border-b-accent font-semibold text-ink' : 'border-b-transparent text-muted hover:text-ink',
          )}
        >
          <NameAndCount item={item} />
        </button>
      ))}
    </nav>
  );
}

/**
 * A count that is missing or zero gives no badge, and `navigationButtonProps` then leaves the
 * count out of the name too.
 */
function NameAndCount({ item }: { item: PlaceItem }) {
  return (
    <>
      <BoldWidthText>{item.label}</BoldWidthText>
      {hasCount(item) && <CountBadge count={item.count} />}
    </>
  );
}
