import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../../words/money-text.ts';

/** Formats an amount. Returns null for zero, which the row shows as a dash. */
export const orDash = (paise: number): string | null => (paise === 0 ? null : formatRupees(paise));

type RowProps = {
  label: string | null;
  /** The formatted amount. Null is shown as a dash. */
  value: string | null;
  /** A name for this row, by which the focus can return to it when the row's dialog closes. */
  part?: string;
  size?: 'large';
  muted?: boolean;
  /** A button or badge after the label. */
  children?: ReactNode;
};

/** One row of the invoice's totals. */
export function Row({ label, value, part, size, muted = false, children }: RowProps) {
  const isLarge = size === 'large';
  return (
    <div data-part={part} className={classes('flex min-h-7 items-center justify-between gap-2', isLarge && 'mt-1 border-t pt-2')}>
      <span className={classes('flex min-w-0 flex-wrap items-center gap-x-1.5', isLarge && 'text-lead font-semibold')}>
        {label}
        {children}
      </span>
      <span
        className={classes(
          'font-mono whitespace-nowrap tabular-nums',
          isLarge && 'text-figure font-semibold',
          (muted || value === null) && 'text-muted',
        )}
      >
        {value ?? '—'}
      </span>
    </div>
  );
}
