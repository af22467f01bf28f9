import type { ReactNode } from 'react';
import {
  BOX_LOOK,
  FIELD_RADIUS,
  INLINE_CONTROL,
  INLINE_LABEL,
  INLINE_ROW,
  STACKED_BOX,
  STACKED_LABEL,
} from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';

export type LabelStyle = 'stacked' | 'inline' | 'hidden';

/**
 * The CSS classes of a control, depending on where its label is. `className` is included only if the label is hidden. Otherwise
 * it is set on the element that contains the label and the control.
 */
export function controlLook(labelStyle: LabelStyle, className: string | undefined): string {
  if (labelStyle === 'stacked') return STACKED_BOX;
  if (labelStyle === 'inline') return INLINE_CONTROL;
  return classes(BOX_LOOK, FIELD_RADIUS, 'fills-width px-2', className);
}

type LabelledProps = { id: string; label: string; labelStyle: LabelStyle; className?: string | undefined; children: ReactNode };

/**
 * Places a control under its label, or beside the label in one outlined row. If the label is hidden, only the control is drawn.
 */
export function Labelled({ id, label, labelStyle, className, children }: LabelledProps) {
  if (labelStyle === 'hidden') return children;
  const inline = labelStyle === 'inline';
  return (
    <div className={classes(inline && INLINE_ROW, className)}>
      <label htmlFor={id} className={inline ? INLINE_LABEL : STACKED_LABEL}>
        {label}
      </label>
      {children}
    </div>
  );
}
