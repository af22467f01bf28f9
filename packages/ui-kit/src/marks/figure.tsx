import { classes } from '../theme/classes.ts';
import { fitCellFontSize } from './fit-number-font-size.ts';

export type FigureProps = { text: string; className?: string | false };

/** A number in a monospaced font. It never wraps or gets cut off; in a narrow table cell a long one gets a smaller font. */
export const Figure = ({ text, className }: FigureProps) => (
  <span style={{ fontSize: fitCellFontSize(text) }} className={classes('font-mono whitespace-nowrap tabular-nums', className)}>
    {text}
  </span>
);
