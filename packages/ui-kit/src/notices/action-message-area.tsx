import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { classes } from '../theme/classes.ts';
import { bringIntoView } from './bring-into-view.ts';

/**
 * Shows the result of an action: an error, a question or a confirmation. A new message scrolls into view, and stays visible while
 * the user scrolls. For this, the parent element must be a flex column that grows with its content.
 */
export function ActionMessageArea({ className, children }: { className?: string; children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  const last = useRef<string | null>(null);
  useLayoutEffect(() => {
    const words = place.current?.textContent ?? '';
    const isNew = last.current !== null && last.current !== words;
    last.current = words;
    if (isNew && words !== '') bringIntoView(place.current);
  });
  return (
    <div
      ref={place}
      className={classes(
        'sticky top-(--pane-head,-0.375rem) bottom-(--pane-foot,-0.75rem) z-2 bg-(--pane-ground,var(--color-sheet)) py-1 empty:hidden',
        // Cancels the scroll padding (`--answer-room`) for this message. Other elements need that padding, so that this message
        // doesn't cover them.
        'scroll-mt-[calc(-1*var(--answer-room,0px))]',
        className,
      )}
    >
      {children}
    </div>
  );
}
