import { Children, type ReactNode } from 'react';

/** Classes for a secondary button in a column of actions. */
export const sideButton = 'w-full min-h-10! text-lead!';

/** Classes for the main button of a column of actions: 46 px tall, filled. Place this button after the others. */
export const mainButton =
  'w-full min-h-11.5! border-accent-fill! bg-accent-fill! text-lead! font-semibold text-on-fill! enabled:hover:bg-accent-fill-deep!';

const LAYOUTS = {
  row: 'flex flex-wrap justify-end gap-2',
  column: 'grid gap-2',
  /** One column in a wide window. In a narrow window, the buttons are side by side. */
  foot: 'grid auto-cols-fr grid-flow-col gap-2 xl:grid-flow-row',
};

export type MainActionsProps = {
  layout: keyof typeof LAYOUTS;
  /** The buttons. The main button comes last. */
  children: ReactNode;
};

/** The group of a view's main buttons, such as "Take payment". */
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
