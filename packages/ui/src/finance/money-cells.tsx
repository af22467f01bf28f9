// Amounts as the cells of money tables show them.
import { Amount, Figure, type MoneyTint } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../words/money-text.ts';

export const OWED: MoneyTint = 'owed';

/** Stands for nothing, in a cell or a line of figures. */
export const Dash = () => <span className="text-muted">—</span>;

/** An amount in a row of totals, where nothing is ₹0. */
export const totalCell = (paise: number): ReactNode => <Amount paise={paise} format={formatRupees} />;

/** An amount without a sign or colour of its own. */
export const moneyCell = (paise: number): ReactNode => (paise === 0 ? <Dash /> : totalCell(paise));

/** The heading of a money column: "Price · in". */
export const toward = (header: string, tint: MoneyTint): string => `${header} · ${tint}`;

/**
 * An amount in a ledger's column of money going one way; one below zero went the other way and shows the other sign. The
 * column's tint says the direction too, so the ink stays plain.
 */
export function ledgerAmount(paise: number, struck = false, sign?: '+' | '−'): ReactNode {
  if (paise === 0) return <Dash />;
  const shown = paise > 0 ? sign : sign === '−' ? '+' : '−';
  return <Figure text={`${shown ?? ''}${formatRupees(Math.abs(paise))}`} className={struck && 'text-muted line-through'} />;
}

/** Of a ledger's money columns: a narrow one has room for a bill, a wide one for a month's sales to the paisa. */
export const LEDGER_WIDTHS = { amount: 'clamp(6.5rem, 15cqw, 9rem)', balance: 'clamp(7.25rem, 18cqw, 10.5rem)' };

type MarginBand = { tint: MoneyTint | undefined; ink: string };

/** By the least ratio of margin to price. */
const MARGIN_BANDS: readonly [number, MarginBand][] = [
  [0.75, { tint: 'in', ink: 'text-ok' }],
  [0.5, { tint: undefined, ink: '' }],
  [0, { tint: 'owed', ink: 'text-late' }],
  [Number.NEGATIVE_INFINITY, { tint: 'out', ink: 'font-bold text-warn' }],
];

const bandOf = (ratio: number | null) => MARGIN_BANDS.find(([least]) => ratio !== null && ratio >= least)?.[1];

/** The ground of a margin's cell; null is a test without a price. */
export const marginTint = (ratio: number | null): MoneyTint | undefined => bandOf(ratio)?.tint;
export const marginInk = (ratio: number | null): string => bandOf(ratio)?.ink ?? '';

/** Says what these colours mean, under the tables that have them. */
export const MarginColours = () => (
  <p className="text-small text-muted">
    Margins in green keep three quarters of the price or more, in amber less than half, in red nothing.
  </p>
);

/** Money out, and money in, as ledgers show them. */
export const debit = (paise: number, struck?: boolean): ReactNode => ledgerAmount(paise, struck, '−');
export const credit = (paise: number, struck?: boolean): ReactNode => ledgerAmount(paise, struck, '+');
