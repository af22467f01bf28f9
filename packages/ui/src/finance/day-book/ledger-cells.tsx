// What the ledgers of the money book share: a day's heading, the totals, a voided line.
import { formatDay } from '@orvane/templates/table';
import { Amount, IconButton, Pill, type TableTotals } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { AddIcon } from '../../look/action-icons.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { credit, debit } from '../money-cells.tsx';

export type AddForDay = (day: string) => void;

/** A day's heading, with its own Add where entries can be made. */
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

/** The totals row; without a result its balance cell stays empty. */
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

export const Struck = ({ children }: { children: ReactNode }) => <span className="text-muted line-through">{children}</span>;

/** A line that no longer counts, and why. */
export const VoidedDetails = ({ details, reason }: { details: string; reason: string }) => (
  <>
    <Struck>{details}</Struck>
    <VoidedPill reason={reason} />
  </>
);

export const VoidedPill = ({ reason }: { reason: string }) => <LinePill>{voidedText(reason)}</LinePill>;

/** In the place of its buttons, so that a row just voided grows no higher and moves none below it. */
export const VoidedNowPill = ({ reason }: { reason: string }) => (
  <span title={voidedText(reason)} className="flex min-w-0 shrink-99 *:truncate">
    <Pill>{voidedText(reason)}</Pill>
  </span>
);

/** On lines of its own, no wider than its cell. */
export const LinePill = ({ children }: { children: string }) => (
  <span className="flex min-w-0 text-start *:whitespace-normal">
    <Pill>{children}</Pill>
  </span>
);
