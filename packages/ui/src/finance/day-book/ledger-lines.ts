// Builds the lines of the day book in the order in which the table shows them.
import type { VoucherEntry } from '@orvane/application';
import type { DayBookLine, DayBookReport, InvoiceRow } from '@orvane/contracts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { type InvoicesBehind, missingText } from '../invoices-behind.tsx';
import { detailsOf, isCorrectableDayBookLine } from './held-entries.ts';

/** A line without a balance. The server calculates balances, so entries that aren't sent yet have none. */
export type LineFigures = Omit<DayBookLine, 'balancePaise'>;

interface Row {
  key: string;
  day: string;
  /**
   * The amounts of this row. Invoice rows have the amounts of the sales line above them, so that they stay below that line when
   * the table is sorted.
   */
  line: LineFigures;
  /** The balance after this line, or 0 if the line has none. */
  balancePaise: number;
  /** The income or expense of this line as stored on this computer. Only such an entry can be corrected or voided. */
  entry?: VoucherEntry | undefined;
}

export type LedgerLine = Row &
  (
    | { kind: 'server'; isOpen: boolean }
    | { kind: 'unsent' }
    | { kind: 'voided'; reason: string }
    | { kind: 'invoice'; invoice: InvoiceRow }
    | { kind: 'note'; note: string }
  );

/**
 * Returns the lines of the day book, which lists the lab's income and expenses by day, the newest day first. `held` contains the
 * entries that are stored on this computer, and `unsent` those of them that aren't in the server's `report` yet.
 */
export function ledgerLines(
  report: Pick<DayBookReport, 'days' | 'voided'>,
  unsent: readonly VoucherEntry[],
  held: readonly VoucherEntry[],
): LedgerLine[] {
  const entries = new Map(held.map(entry => [entry.id, entry]));
  const linesOf = new Map(report.days.map(({ day, lines }) => [day, lines]));
  const days = new Set([
    ...linesOf.keys(),
    ...unsent.map(({ labBusinessDay }) => labBusinessDay),
    ...report.voided.map(({ day }) => day),
  ]);
  return [...days]
    .sort()
    .reverse()
    .flatMap(day => [
      ...unsent.filter(({ labBusinessDay }) => labBusinessDay === day).map(unsentRow),
      ...serverRows(day, linesOf.get(day) ?? [], entries).reverse(),
      ...report.voided.filter(line => line.day === day).map(voidedRow),
    ]);
}

/**
 * Returns the React key of a line. An entry keeps its key when it is sent, so that its open menu stays open. `times` is the number of
 * earlier lines with the same `name` on that day.
 */
const keyOf = (day: string, name: string, times = 0): string => `${day} ${name} ${times}`;

const unsentRow = (entry: VoucherEntry): LedgerLine => ({
  kind: 'unsent',
  key: keyOf(entry.labBusinessDay, entry.id),
  day: entry.labBusinessDay,
  line: {
    kind: entry.kind,
    plusPaise: entry.kind === 'income' ? entry.amountPaise : 0,
    minusPaise: entry.kind === 'expense' ? entry.amountPaise : 0,
    late: null,
    notInResultPaise: 0,
    details: detailsOf(entry),
    refs: [entry.id],
  },
  balancePaise: 0,
  entry,
});

const voidedRow = (line: DayBookReport['voided'][number], at: number): LedgerLine => ({
  kind: 'voided',
  key: keyOf(line.day, 'voided', at),
  day: line.day,
  line,
  balancePaise: 0,
  reason: line.reason,
});

function serverRows(day: string, lines: readonly DayBookLine[], entries: ReadonlyMap<string, VoucherEntry>): LedgerLine[] {
  const times = new Map<string, number>();
  return lines.map(line => {
    const id = isCorrectableDayBookLine(line) ? line.refs[0] : undefined;
    // A day may have several lines of one kind, and even of one entry.
    const name = id ?? line.kind;
    const before = times.get(name) ?? 0;
    times.set(name, before + 1);
    return {
      kind: 'server',
      key: keyOf(day, name, before),
      day,
      line,
      balancePaise: line.balancePaise,
      entry: entries.get(id ?? ''),
      isOpen: false,
    };
  });
}

/** Inserts the invoices of a sales line below that line, if the user has opened it. */
export function insertInvoicesOfSale(
  lines: readonly LedgerLine[],
  opened: LedgerLine | undefined,
  { invoices, problem }: { invoices: InvoicesBehind | null; problem: string | null },
): LedgerLine[] {
  if (opened?.kind !== 'server') return [...lines];
  const { key, day, line, balancePaise } = opened;
  const note = (text: string): LedgerLine => ({ kind: 'note', key: `${key} ${text}`, day, line, balancePaise, note: text });
  function behind(): LedgerLine[] {
    if (problem !== null) return [note(problem)];
    if (!invoices) return [note('Reading the invoices…')];
    const { found, missing } = invoices;
    const rows = found.map<LedgerLine>(invoice => ({
      kind: 'invoice',
      key: `${key} ${invoice.patientInvoiceId}`,
      day,
      line,
      balancePaise,
      invoice,
    }));
    if (found.length === 0 && missing === 0) rows.push(note('No invoices.'));
    if (missing > 0) rows.push(note(missingText(missing)));
    return rows;
  }
  return lines.flatMap(one => (one === opened ? [{ ...opened, isOpen: true }, ...behind()] : one));
}

export const balanceText = (paise: number): string => (paise < 0 ? `${formatRupees(-paise)} Dr` : `${formatRupees(paise)} Cr`);

export const unsentText = (unsent: number): string => `${count(unsent, 'entry', 'entries')} not sent yet`;

export const missingFromTotalsNote = (unsent: number): string | undefined =>
  unsent === 0 ? undefined : `${unsentText(unsent)} ${unsent === 1 ? 'is' : 'are'} not in these totals`;
