// Table cells for the day book, which lists the lab's money entries by day. They show the heading of a day, the totals, and
// voided lines.
import { formatDay } from '@orvane/templates/table';
import { Amount, IconButton, Pill, type TableTotals } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { AddIcon } from '../../look/action-icons.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { credit, debit } from '../money-cells.tsx';

export type AddForDay = (day: string) => void;

export const dayLabel = (day: string, onAdd?: AddForDay): ReactNode => (
  <span className="inline-flex items-center gap-2">
    {formatDay(day)}
    {onAdd && (
      <IconButton
        icon={<AddIcon />}
        label="Add"
        name={`Add an entry for ${formatDay(day)}`}
        collapse="always"
        variant="text"
        onClick={() => onAdd(day)}
      />
    )}
  </span>
);

/** The totals row. Without `netPaise`, its balance cell stays empty. */
export function ledgerTotals(
  label: string | undefined,
  minusPaise: number,
  plusPaise: number,
  netPaise?: number,
  note?: string,
): TableTotals {
  return {
    label: 'Totals',
    cells: {
      details: (
        <span className="whitespace-normal">
          {label ?? 'Total'} {note && <span className="text-small font-normal text-muted">{note}</span>}
        </span>
      ),
      debit: debit(minusPaise),
      credit: credit(plusPaise),
      balance: netPaise !== undefined && <Amount signed paise={netPaise} format={formatRupees} />,
    },
  };
}

export const voidedText = (reason: string): string => `Voided: ${reason}`;

export const VoidedDetails = ({ details, reason }: { details: string; reason: string }) => (
  <>
    <span className="text-muted line-through">{details}</span>
    <WrappingPill>{voidedText(reason)}</WrappingPill>
  </>
);

/** A label that wraps onto several lines instead of widening its cell. */
export const WrappingPill = ({ children }: { children: string }) => (
  <span className="flex min-w-0 text-start *:whitespace-normal">
    <Pill>{children}</Pill>
  </span>
);
