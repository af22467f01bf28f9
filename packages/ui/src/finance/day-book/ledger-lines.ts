// The lines of the day book in the order in which they stand under their days.
import type { DayBookLine, DayBookReport, InvoiceRow, VoidedDayBookLine } from '@orvane/contracts';
import type { ReactNode } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { type InvoicesBehind, missingText } from '../invoices-behind.tsx';

/** An entry of this computer that the server's day book doesn't hold yet. */
export interface UnsentLine {
  day: string;
  line: UnsentFigures;
  actions?: ReactNode;
}

/** The server reckons the balance, so a line that it doesn't hold has none. */
export type UnsentFigures = Omit<DayBookLine, 'balancePaise'>;

/** A sale that shows its invoices, by its place among the lines that the server gives for its day. */
export interface OpenedSale {
  day: string;
  place: number;
}

/** Its record can be voided or corrected. */
export const isEntryLine = ({ kind }: Pick<DayBookLine, 'kind'>): boolean =>
  kind === 'expense' || kind === 'income' || kind === 'vendor-payment';

interface Row {
  key: string;
  day: string;
  /** Rows under a sale hold the sale's own line, so that no order parts them. */
  line: UnsentFigures;
}

export type LedgerLine = Row &
  (
    | { kind: 'server'; place: number; balancePaise: number; isOpen: boolean }
    | { kind: 'unsent'; actions: ReactNode }
    | { kind: 'voided'; reason: string }
    | { kind: 'invoice'; invoice: InvoiceRow }
    | { kind: 'note'; note: string }
  );

type BehindSale = { invoices: InvoicesBehind | null; problem: string | null };

/** Newest day first; within a day what isn't sent yet, then the server's lines from the newest, then what was voided. */
export function ledgerLines(
  report: Pick<DayBookReport, 'days' | 'voided'>,
  unsent: readonly UnsentLine[],
  opened: OpenedSale | null,
  behind: BehindSale,
): LedgerLine[] {
  const linesOf = new Map(report.days.map(({ day, lines }) => [day, lines]));
  const days = new Set([...linesOf.keys(), ...unsent.map(({ day }) => day), ...report.voided.map(({ day }) => day)]);
  return [...days]
    .sort()
    .reverse()
    .flatMap(day => [
      ...unsent.filter(line => line.day === day).map((line, at) => unsentRow(line, at)),
      ...(linesOf.get(day) ?? [])
        .map((line, place) => serverRows(line, day, place, opened, behind))
        .reverse()
        .flat(),
      ...report.voided.filter(line => line.day === day).map(voidedRow),
    ]);
}

const unsentRow = ({ day, line, actions }: UnsentLine, at: number): LedgerLine => ({
  kind: 'unsent',
  key: `unsent ${line.refs[0] ?? `${day} ${at}`}`,
  day,
  line,
  actions,
});

const voidedRow = (line: VoidedDayBookLine, at: number): LedgerLine => ({
  kind: 'voided',
  key: `voided ${line.day} ${at}`,
  day: line.day,
  line,
  reason: line.reason,
});

function serverRows(
  line: DayBookLine,
  day: string,
  place: number,
  opened: OpenedSale | null,
  { invoices, problem }: BehindSale,
): LedgerLine[] {
  const key = `${day} ${place}`;
  const isOpen = line.kind === 'sale' && opened?.day === day && opened.place === place;
  const own: LedgerLine = { kind: 'server', key, day, line, place, balancePaise: line.balancePaise, isOpen };
  if (!isOpen) return [own];
  const note = (text: string): LedgerLine => ({ kind: 'note', key: `${key} ${text}`, day, line, note: text });
  if (problem !== null) return [own, note(problem)];
  if (!invoices) return [own, note('Reading the invoices…')];
  const { found, missing } = invoices;
  const rows = found.map<LedgerLine>(invoice => ({
    kind: 'invoice',
    key: `${key} ${invoice.patientInvoiceId}`,
    day,
    line,
    invoice,
  }));
  if (found.length === 0 && missing === 0) rows.push(note('No invoices.'));
  if (missing > 0) rows.push(note(missingText(missing)));
  return [own, ...rows];
}

/** As in ₹1,200 Dr, when the lab is behind. */
export const balanceText = (paise: number): string => (paise < 0 ? `${formatRupees(-paise)} Dr` : `${formatRupees(paise)} Cr`);

export function unsentNote(unsent: number): string | undefined {
  if (unsent === 0) return undefined;
  const [entries, are] = unsent === 1 ? ['entry', 'is'] : ['entries', 'are'];
  return `${unsent} ${entries} not sent yet ${are} not in these totals`;
}
