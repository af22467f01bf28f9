import { Children, type ReactNode } from 'react';

/** A secondary step in a column: 40 px tall, outlined. */
export const sideButton = 'w-full min-h-10! text-lead!';

/** The main step of a column: 46 px tall, filled, the last one. */
export const mainButton =
  'w-full min-h-11.5! border-accent-fill! bg-accent-fill! text-lead! font-semibold text-on-fill! enabled:hover:bg-accent-fill-deep!';

export type MainActionsProps = {
  layout: 'row' | 'column';
  /** The steps, the main one last. */
  children: ReactNode;
};

/** A view's main steps, beside what they act on or at the foot of its right column. */
export function MainActions({ layout, children }: MainActionsProps) {
  if (Children.toArray(children).length === 0) return null;
  if (layout === 'row') {
    return (
      <div role="group" aria-label="Main actions" className="flex flex-wrap justify-end gap-2">
        {children}
      </div>
    );
  }
  return (
    <>
      <div className="flex-1" />
      <div role="group" aria-label="Main actions" className="grid gap-2">
        {children}
      </div>
    </>
  );
}
