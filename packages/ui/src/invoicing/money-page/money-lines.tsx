// A list of amounts with their labels, for a narrow column.
import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

export function Lines({ label, children }: { label: string; children: ReactNode }) {
  return (
    <dl aria-label={label} className="grid gap-1 border-b pb-3">
      {children}
    </dl>
  );
}

type LineProps = { label: string; warn?: boolean; large?: boolean; children: ReactNode };

/** One amount with its label. A missing amount is shown as a dash, so that all rows keep their places. */
export function AmountLine({ label, warn = false, large = false, children }: LineProps) {
  return (
    <div className="flex items-baseline justify-between gap-3">
      <dt className={large ? 'font-semibold' : 'text-muted'}>{label}</dt>
      <dd
        className={classes(
          'max-w-3/4 shrink-0 text-end wrap-break-word tabular-nums',
          large && 'text-figure font-semibold',
          warn && 'font-semibold text-warn',
          children === null && 'text-muted',
        )}
      >
        {children ?? '—'}
      </dd>
    </div>
  );
}
