import { type ReactNode, useLayoutEffect, useRef } from 'react';

type FoundListProps = { id: string; label: string; children: ReactNode };

/** Returns the CSS anchor name that connects a list with its search box. Set it as the box's `anchorName`. */
export const anchorOf = (listId: string) => `--found${listId.replace(/\W/g, '')}`;

/** The list of matches below or above a search box. As a popover, it isn't cut off by the parts around the box. */
export function FoundList({ id, label, children }: FoundListProps) {
  const list = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    list.current?.togglePopover(true);
  }, []);
  return (
    <div
      ref={list}
      role="listbox"
      id={id}
      aria-label={label}
      popover="manual"
      style={{ positionAnchor: anchorOf(id) }}
      className="fixed inset-auto m-0 my-1 max-h-80 w-[anchor-size(width)] overflow-y-auto rounded-field border border-edge bg-paper text-ink shadow-over [position-area:bottom] [position-try-fallbacks:flip-block]"
    >
      {children}
    </div>
  );
}
