// Sums in a narrow column, each after its words.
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

/** Without a value, a dash keeps the line where the eye looks for it. */
export function Line({ label, warn = false, large = false, children }: LineProps) {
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
