// A vendor's account in words and running balances.
import type { VendorTab } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { owedText } from '../../invoicing/owed-text.ts';
import { joined } from '../../words/joined.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { lateText } from '../late-text.ts';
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
  /** What the row shows, unless it is the first or the last balance. */
  line?: VendorLine;
  debitPaise?: number;
  creditPaise?: number;
  /** Absent for a voided line, and once it can't be worked out. */
  balancePaise?: number | undefined;
}

const isPayment = ({ kind }: VendorLine) => kind === 'vendor-payment';

/** Whether the lab owes more after the line; a late void takes its line back. */
const adds = (line: VendorLine) => isPayment(line) === line.reversal;

/** A void strikes the line through or, once its month was closed, becomes a line of its own, which may lie in other days. */
export const isTakenBack = ({ id, voided, voidReason }: VendorLine, lines: readonly VendorLine[]): boolean =>
  voided || Boolean(voidReason) || lines.some(line => line.reversal && line.id === id);

function voidWords({ reversal, voided, voidReason }: VendorLine): string | null | undefined {
  if (reversal) return voidReason;
  if (voided) return `Voided: ${voidReason ?? ''}`.trim();
  return voidReason && `Voided later: ${voidReason}`;
}

export function lineDetails(line: VendorLine): string {
  const { kind, invoiceNumber, note, reversal, late, day } = line;
  return joined(
    `${reversal ? 'Voided: ' : ''}${LINE_NAMES[kind]}`,
    invoiceNumber && `No ${invoiceNumber}`,
    note,
    voidWords(line),
    late && lateText(day),
  );
}

/** Newest first, between what is owed at the end of the days and what was owed when they began. */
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
      ? // The server's own figure: it also knows what lies outside these days.
        { key: 'closing', day: to, details: 'Owed now', balancePaise: owedPaise }
      : { key: 'closing', day: to, details: `Balance on ${formatDay(to)}`, balancePaise },
  );
  return rows.reverse();
}

/** The tiles of an account; all stand at zero until it is read. */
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
