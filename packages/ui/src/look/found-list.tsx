import { type ReactNode, useLayoutEffect, useRef } from 'react';

type FoundListProps = { id: string; label: string; children: ReactNode };

/** By which the list finds its box, as the `anchorName` of that. */
export const anchorOf = (listId: string) => `--found${listId.replace(/\W/g, '')}`;

/** Under the box, or over it where the window ends. In the top layer, so that no pane around the box cuts it off. */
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
