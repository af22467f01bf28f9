import { classes } from '../theme/classes.ts';
import { cellFigureSize } from './figure-size.ts';

export type FigureProps = { text: string; className?: string | false };

/** A figure: monospace, never wrapped, never cut; set smaller in a cell that is too narrow for it. */
export const Figure = ({ text, className }: FigureProps) => (
  <span style={{ fontSize: cellFigureSize(text) }} className={classes('font-mono whitespace-nowrap tabular-nums', className)}>
    {text}
  </span>
);
