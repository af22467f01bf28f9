import type { ComponentPropsWithRef, ElementType } from 'react';
import { classes } from '../theme/classes.ts';

// What stays in view while a surface moves under it takes its ground.
const FLAT = 'rounded-sheet border bg-sheet [--pane-ground:var(--color-sheet)]';

export const PAPER = 'rounded-sheet border bg-paper [--pane-ground:var(--color-paper)]';

const TONES = {
  flat: FLAT,
  /** The name that older callers know `flat` by. */
  card: FLAT,
  /** For a card that holds grey tables or lists of its own. */
  paper: PAPER,
  /** For a part set straight on what holds it. */
  plain: '',
  raised: 'rounded-panel bg-ground shadow-raised',
  recessed: 'rounded-panel bg-ground inset-shadow-sunk',
};

export type SurfaceTone = keyof typeof TONES;

export type SurfaceProps<Element extends ElementType = 'div'> = {
  as?: Element;
  tone?: SurfaceTone;
} & Omit<ComponentPropsWithRef<Element>, 'as' | 'tone'>;

/** The ground that a block is drawn on. */
export function Surface<Element extends ElementType = 'div'>({ as, tone = 'flat', className, ...rest }: SurfaceProps<Element>) {
  const Drawn: ElementType = as ?? 'div';
  return <Drawn {...rest} className={classes(TONES[tone], className)} />;
}
