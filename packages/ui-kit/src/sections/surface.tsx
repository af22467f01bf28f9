import type { ComponentPropsWithRef, ElementType } from 'react';
import { classes } from '../theme/classes.ts';

// `--pane-ground` is the background colour of sticky elements, such as the save bar. It hides the content that scrolls under
// them.
const FLAT = 'rounded-sheet border bg-sheet [--pane-ground:var(--color-sheet)]';

export const PAPER = 'rounded-sheet border bg-paper [--pane-ground:var(--color-paper)]';

const TONES = {
  flat: FLAT,
  /** An alias of `flat`, still used by older code. */
  card: FLAT,
  /** White, for a card that contains grey tables or lists. */
  paper: PAPER,
  /** Without background and border. */
  plain: '',
  raised: 'rounded-panel bg-ground shadow-raised',
  recessed: 'rounded-panel bg-ground inset-shadow-sunk',
};

export type SurfaceTone = keyof typeof TONES;

export type SurfaceProps<Element extends ElementType = 'div'> = {
  as?: Element;
  tone?: SurfaceTone;
} & Omit<ComponentPropsWithRef<Element>, 'as' | 'tone'>;

/** A block with one of the standard backgrounds. */
export function Surface<Element extends ElementType = 'div'>({ as, tone = 'flat', className, ...rest }: SurfaceProps<Element>) {
  const Drawn: ElementType = as ?? 'div';
  return <Drawn {...rest} className={classes(TONES[tone], className)} />;
}
