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

/** The look of the control itself under each label style; a hidden label's box lets the caller's class set its width. */
export function controlLook(labelStyle: LabelStyle, className: string | undefined): string {
  if (labelStyle === 'stacked') return STACKED_BOX;
  if (labelStyle === 'inline') return INLINE_CONTROL;
  return classes(BOX_LOOK, FIELD_RADIUS, 'fills-width px-2', className);
}

type LabelledProps = { id: string; label: string; labelStyle: LabelStyle; className?: string | undefined; children: ReactNode };

/** A control under its label, behind it on one outlined row, or alone with the label as its name only. */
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
