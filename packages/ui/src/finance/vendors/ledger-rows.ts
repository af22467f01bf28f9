// Builds the rows of a vendor's ledger, with descriptions and running balances.
import type { VendorTab } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { lateText } from '../late-text.ts';
import { owedText } from '../owed-text.ts';
import type { DayRange } from '../report-days.ts';
import type { TileFigure } from '../side-column.tsx';

export type VendorLine = VendorTab['lines'][number];

export const LINE_NAMES: Record<VendorLine['kind'], string> = {
  'vendor-opening-balance': 'Opening balance',
  'vendor-invoice': 'Invoice received',
  'vendor-payment': 'Payment',
};

export interface LedgerRow {
  key: string;
  day: string;
  details: string;
  /** The record that the row shows. Undefined for the first and last rows, which only show a balance. */
  line?: VendorLine;
  debitPaise?: number;
  creditPaise?: number;
  /** Undefined for a voided line, and for all lines if the opening balance is unknown. */
  balancePaise?: number | undefined;
}

const isPayment = ({ kind }: VendorLine) => kind === 'vendor-payment';

/** True if the line increases what the lab owes. A `reversal` line has the opposite effect of the line that it cancels. */
const adds = (line: VendorLine) => isPayment(line) === line.reversal;

/**
 * Returns true if the line has been voided. If its month was already closed at that time, `voided` stays false, and a separate
 * `reversal` line cancels the amount. The `reversal` line may be outside the shown days, so `voidReason` is checked too.
 */
export const isVoidedLine = ({ id, voided, voidReason }: VendorLine, lines: readonly VendorLine[]): boolean =>
  voided || Boolean(voidReason) || lines.some(line => line.reversal && line.id === id);

function voidWords({ reversal, voided, voidReason }: VendorLine): string | null | undefined {
  if (reversal) return voidReason;
  if (voided) return `Voided: ${voidReason ?? ''}`.trim();
  return voidReason && `Voided later: ${voidReason}`;
}

/** The text in the details column of a vendor's account. */
export function lineDetails(line: VendorLine): string {
  const { kind, invoiceNumber, note, reversal, late, day } = line;
  return joinWithDots(
    `${reversal ? 'Voided: ' : ''}${LINE_NAMES[kind]}`,
    invoiceNumber && `No ${invoiceNumber}`,
    note,
    voidWords(line),
    late && lateText(day),
  );
}

/** Returns the rows, newest first. The closing balance is at the top, the opening balance at the bottom. */
export function ledgerRows(tab: VendorTab, { from, to }: DayRange, today: string): LedgerRow[] {
  const { owedPaise, broughtForwardPaise, lines } = tab;
  const rows: LedgerRow[] = [
    { key: 'brought-forward', day: from, details: 'Brought forward', balancePaise: broughtForwardPaise },
  ];
  let balancePaise = broughtForwardPaise;
  for (const line of lines) {
    const { id, day, amountPaise, reversal, voided } = line;
    const isAdded = adds(line);
    if (!voided && balancePaise !== undefined) balancePaise += isAdded ? amountPaise : -amountPaise;
    rows.push({
      key: reversal ? `${id}:void` : id,
      day,
      details: lineDetails(line),
      line,
      ...(isAdded ? { debitPaise: amountPaise } : { creditPaise: amountPaise }),
      balancePaise: voided ? undefined : balancePaise,
    });
  }
  rows.push(
    to === today
      ? // The server's balance includes lines outside the shown days.
        { key: 'closing', day: to, details: 'Owed now', balancePaise: owedPaise }
      : { key: 'closing', day: to, details: `Balance on ${formatDay(to)}`, balancePaise },
  );
  return rows.reverse();
}

/** The figures above a vendor's ledger; ₹0 while it loads. */
export function vendorFigures(tab: VendorTab | null): TileFigure[] {
  const total = (wanted: (line: VendorLine) => boolean) =>
    sum(
      (tab?.lines ?? []).filter(line => !line.voided && wanted(line)),
      ({ amountPaise, reversal }) => (reversal ? -amountPaise : amountPaise),
    );
  return [
    { label: 'Owed now', value: tab ? owedText(tab.owedPaise) : formatRupees(0) },
    { label: 'Billed in these days', value: formatRupees(total(line => !isPayment(line))) },
    { label: 'Paid in these days', value: formatRupees(total(isPayment)) },
    { label: 'Not invoiced yet', value: formatRupees(tab?.notInvoiced?.totalPaise ?? 0) },
  ];
}
