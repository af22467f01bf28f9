// Formats amounts for the cells of money tables.
import { Amount, Figure, type MoneyTint } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../words/money-text.ts';

export const OWED: MoneyTint = 'owed';

/** A dash, shown instead of a zero amount. */
export const Dash = () => <span className="text-muted">—</span>;

/** An amount in a totals row. Zero is shown as "₹0", not as a dash. */
export const totalCell = (paise: number): ReactNode => <Amount paise={paise} format={formatRupees} />;

/** An amount in a normal row. Zero is shown as a dash. */
export const moneyCell = (paise: number): ReactNode => (paise === 0 ? <Dash /> : totalCell(paise));

/** Adds the direction of the money to a column heading, such as "Price · in". */
export const toward = (header: string, tint: MoneyTint): string => `${header} · ${tint}`;

/** `sign` is shown before a positive amount. A negative amount gets the opposite sign, or a minus if there is no `sign`. */
export function ledgerAmount(paise: number, struck = false, sign?: '+' | '−'): ReactNode {
  if (paise === 0) return <Dash />;
  const shown = paise > 0 ? sign : sign === '−' ? '+' : '−';
  return <Figure text={`${shown ?? ''}${formatRupees(Math.abs(paise))}`} className={struck && 'text-muted line-through'} />;
}

/** Money columns have room for one invoice's amount in a narrow table, and for a month's total sales in a wide one. */
export const LEDGER_WIDTHS = { amount: 'clamp(6.5rem, 15cqw, 9rem)', balance: 'clamp(7.25rem, 18cqw, 10.5rem)' };

type MarginBand = { tint: MoneyTint | undefined; ink: string };

/** The colours for profit margins. Each pair starts with the lowest ratio of profit to price for which its colours are used. */
const MARGIN_BANDS: readonly [number, MarginBand][] = [
  [0.75, { tint: 'in', ink: 'text-ok' }],
  [0.5, { tint: undefined, ink: '' }],
  [0, { tint: 'owed', ink: 'text-late' }],
  [Number.NEGATIVE_INFINITY, { tint: 'out', ink: 'font-bold text-warn' }],
];

const bandOf = (ratio: number | null) => MARGIN_BANDS.find(([least]) => ratio !== null && ratio >= least)?.[1];

/** Returns the background colour for a profit margin. `ratio` is the margin divided by the price, or null without a price. */
export const marginTint = (ratio: number | null): MoneyTint | undefined => bandOf(ratio)?.tint;
export const marginInk = (ratio: number | null): string => bandOf(ratio)?.ink ?? '';

/** Explains the colours of the profit margins, below the tables that use them. */
export const MarginColours = () => (
  <p className="text-small text-muted">Margins: green is 75% of the price or more, amber is under 50%, red is a loss.</p>
);

/** Amounts of money out (debit) and money in (credit), as shown in ledgers. */
export const debit = (paise: number, struck?: boolean): ReactNode => ledgerAmount(paise, struck, '−');
export const credit = (paise: number, struck?: boolean): ReactNode => ledgerAmount(paise, struck, '+');
