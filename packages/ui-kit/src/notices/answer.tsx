import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { classes } from '../theme/classes.ts';
import { bringIntoView } from './bring-into-view.ts';

/**
 * What answers a key: a refusal, a question, what was done. It comes into view at once and stays there while its column moves
 * under it, so it stands in a flex column that is as long as the work. What stands here as the screen opens scrolls nothing.
 */
export function Answer({ className, children }: { className?: string; children: ReactNode }) {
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
        // Where fields keep clear of it, it stands in the room that they leave.
        'scroll-mt-[calc(-1*var(--answer-room,0px))]',
        className,
      )}
    >
      {children}
    </div>
  );
}
