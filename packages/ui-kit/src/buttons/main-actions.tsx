import { Children, type ReactNode } from 'react';

/** A secondary step in a column: 40 px tall, outlined. */
export const sideButton = 'w-full min-h-10! text-lead!';

/** The main step of a column: 46 px tall, filled, the last one. */
export const mainButton =
  'w-full min-h-11.5! border-accent-fill! bg-accent-fill! text-lead! font-semibold text-on-fill! enabled:hover:bg-accent-fill-deep!';

const LAYOUTS = {
  row: 'flex flex-wrap justify-end gap-2',
  column: 'grid gap-2',
  /** A column while the view's right one stands beside the rest, and side by side once that has moved under it. */
  foot: 'grid auto-cols-fr grid-flow-col gap-2 xl:grid-flow-row',
};

export type MainActionsProps = {
  layout: keyof typeof LAYOUTS;
  /** The steps, the main one last. */
  children: ReactNode;
};

/** A view's main steps, beside what they act on or at the foot of its right column. */
export function MainActions({ layout, children }: MainActionsProps) {
  if (Children.toArray(children).length === 0) return null;
  return (
    <>
      {layout === 'column' && <div className="flex-1" />}
      <div role="group" aria-label="Main actions" className={LAYOUTS[layout]}>
        {children}
      </div>
    </>
  );
}
