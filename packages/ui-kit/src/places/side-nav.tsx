/*
 * Groups places by section and draws each group under its heading, as a navigation list beside a
 * page. The grouping is rebuilt on every render from the order of `items`, and a click passes the
 * id of the place to `onSelect`.
 */
import { SECTION_TITLE } from '../sections/section.tsx';
import { classes } from '../theme/classes.ts';
import { navigationButtonProps, type PlaceItem, type PlacesProps } from './place.ts';

export type SideNavItem = Omit<PlaceItem, 'count'> & { /** The heading under which the place is listed. */ section?: string };

/**
 * A list of screens beside a page. Screens without a section come first, then the sections in the order in which they first
 * occur.
 */
export function SideNav({ label, items, active, onSelect }: PlacesProps<SideNavItem>) {
  // A `Map` keeps the order of insertion, so entering `undefined` first puts places without a
  // section on top. Items with the sections A, none, B, A give the groups none, A, B, and both A
  // items share one group.
  const sections = new Map<string | undefined, SideNavItem[]>([[undefined, []]]);
  for (const item of items) {
    const section = sections.get(item.section);
    if (section) section.push(item);
    else sections.set(item.section, [item]);
  }
  // The group without a section exists even if it is empty, so the length is checked before
  // drawing it.
  return (
    <nav aria-label={label} className="grid content-start gap-3">
      {[...sections].map(
        ([section, places]) =>
          places.length > 0 && (
            <div key={section ?? ''} role="group" aria-label={section}>
              {section && <h3 className={classes(SECTION_TITLE, 'px-3 pb-1')}>{section}</h3>}
              {places.map(item => (
                <button
                  key={item.id}
                  {...navigationButtonProps(item, active, onSelect)}
                  className={classes(
                    'flex min-h-8 w-full items-center rounded-r-field border-l-3 px-2.5 py-1 text-start text-body wrap-anywhere',
                    item.id === active
                      ? 'border-accent bg-accent-tint font-semibold text-accent'
                      : 'border-transparent text-ink hover:bg-hover',
                  )}
                >
                  {item.label}
                </button>
              ))}
            </div>
          ),
      )}
    </nav>
  );
}
