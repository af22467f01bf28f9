// A box with a few amounts of money side by side, for the screens of the catalog.
import { classes, fitNumberFontSize } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../words/money-text.ts';

const COLUMNS = { 2: 'grid-cols-2', 3: 'grid-cols-3', 4: 'grid-cols-2 @sm:grid-cols-4' };
const TINTS = { in: 'bg-money-in', out: 'bg-money-out' };

export function FigureRow({ cells, children }: { cells: keyof typeof COLUMNS; children: ReactNode }) {
  return (
    <div className="@container">
      <div
        role="group"
        aria-label="Figures"
        // The background shows through the gaps between the cells, as thin lines.
        className={classes('grid gap-px overflow-clip rounded-sheet border bg-line', COLUMNS[cells])}
      >
        {children}
      </div>
    </div>
  );
}

type FigureCellProps = { label: string; figure: ReactNode; under?: string | undefined; tint?: keyof typeof TINTS };

export function FigureCell({ label, figure, under, tint }: FigureCellProps) {
  return (
    <div className={classes('min-w-0 px-2.5 py-2.5 @xl:px-4', tint ? TINTS[tint] : 'bg-paper')}>
      <div className="text-tiny whitespace-nowrap text-muted @xl:text-small">{label}</div>
      <div className="@container text-title font-semibold tabular-nums @xl:text-figure">
        {typeof figure === 'string' ? <Whole>{figure}</Whole> : figure}
      </div>
      {under && (
        <div title={under} className="truncate text-small text-muted">
          {under}
        </div>
      )}
    </div>
  );
}

/** An amount that gets a smaller font if its cell is too narrow. */
const Whole = ({ children }: { children: string }) => <span style={{ fontSize: fitNumberFontSize(children) }}>{children}</span>;

/** The price minus the cost, also in percent of the price. Shows a dash if the price or the cost is unknown. */
export function Margin({ pricePaise, costPaise }: { pricePaise: number | null; costPaise: number | null }) {
  if (pricePaise === null || costPaise === null) return '—';
  const margin = pricePaise - costPaise;
  return (
    <span className={margin < 0 ? 'text-warn' : 'text-ok'}>
      <Whole>{`${margin < 0 ? '−' : ''}${formatRupees(Math.abs(margin))}`}</Whole>
      {pricePaise > 0 && (
        <>
          {/* This blank is outside the text below, so that a narrow cell can break the line here. */ ' '}
          <span className="text-small whitespace-nowrap">· {shareOf(margin, pricePaise)}%</span>
        </>
      )}
    </span>
  );
}

/**
 * Returns the share in whole percent, with halves rounded up. It multiplies before it divides, since 0.145 * 100 is slightly less
 * than 14.5.
 */
export const shareOf = (part: number, whole: number): number => Math.round((part * 100) / whole);
