// Builds the lines of the day book in the order in which the table shows them.
import type { DayBookLine, DayBookReport, InvoiceRow } from '@orvane/contracts';
import type { ReactNode } from 'react';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { type InvoicesBehind, missingText } from '../invoices-behind.tsx';
import { entryKey, keepCorrectedLinesInPlace, type Places } from './kept-places.ts';

/** An income or expense recorded on this computer. The server's list of such entries, the day book, doesn't have it yet. */
export interface UnsentLine {
  day: string;
  line: UnsentFigures;
  /** The reason that the user gave for voiding the entry, or null if it isn't voided. */
  reason: string | null;
  actions?: ReactNode;
}

/** A line without a balance. The server calculates balances, so entries that aren't sent yet have none. */
export type UnsentFigures = Omit<DayBookLine, 'balancePaise'>;

/** Returns true if a line can be voided or corrected in the day book, the lab's list of income and expenses. */
export const isCorrectableDayBookLine = ({ kind }: Pick<DayBookLine, 'kind'>): boolean =>
  kind === 'expense' || kind === 'income' || kind === 'vendor-payment';

interface Row {
  key: string;
  day: string;
  /**
   * The amounts of this row. Invoice rows have the amounts of the sales line above them, so that they stay below that line when
   * the table is sorted.
   */
  line: UnsentFigures;
  /** The balance after this line, or 0 if the line has none. */
  balancePaise: number;
}

export type LedgerLine = Row &
  (
    | { kind: 'server'; isOpen: boolean }
    | { kind: 'unsent'; actions: ReactNode }
    // `isVoidedNow` is true if the entry was voided while the list was open.
    | { kind: 'voided'; reason: string; isVoidedNow: boolean }
    | { kind: 'invoice'; invoice: InvoiceRow }
    | { kind: 'note'; note: string }
  );

/**
 * Returns the lines of the day book, which lists the lab's income and expenses by day, the newest day first. A line that is
 * voided or corrected while the list is open keeps its place.
 */
export function ledgerLines(
  report: Pick<DayBookReport, 'days' | 'voided'>,
  unsent: readonly UnsentLine[],
  places: Places,
): LedgerLine[] {
  const linesOf = new Map(report.days.map(({ day, lines }) => [day, lines]));
  // Drops entries that were voided before they were sent, unless the list has already shown them.
  const unsentRows = unsent
    .map((one, at) => unsentRow(one, at, places))
    .filter(({ kind, key, day }) => kind === 'unsent' || places.standing.get(day)?.includes(key));
  const days = new Set([...linesOf.keys(), ...unsentRows.map(({ day }) => day), ...report.voided.map(({ day }) => day)]);
  return [...days]
    .sort()
    .reverse()
    .flatMap(day => {
      const newestFirst = serverRows(day, linesOf.get(day) ?? []).reverse();
      const lines = [
        ...unsentRows.filter(row => row.day === day),
        ...newestFirst,
        ...report.voided
          .filter(line => line.day === day)
          .map((line, at) => voidedRow(day, line, `voided ${at}`, line.reason, places)),
      ];
      const placed = keepCorrectedLinesInPlace(
        places,
        day,
        withOwnKeys(lines),
        ({ key }) => key,
        ({ kind }) => kind === 'voided',
      );
      return removeWrongBalances(placed, newestFirst);
    });
}

/**
 * A corrected line keeps its place on the screen, but the server lists it as a new entry. So the server's running balances may be
 * wrong for this line and newer ones of its day, and are removed.
 */
function removeWrongBalances(shown: readonly LedgerLine[], newestFirst: readonly LedgerLine[]): LedgerLine[] {
  const sent = shown.filter(({ kind }) => kind === 'server');
  const oldestMoved = sent.findLastIndex(({ line }, at) => line !== newestFirst[at]?.line);
  const wrong = new Set(sent.slice(0, oldestMoved + 1));
  return shown.map(one => (wrong.has(one) ? { ...one, balancePaise: 0 } : one));
}

/** Gives each line its own key. A server may return two lines for one entry on the same day, and both must be shown. */
function withOwnKeys(lines: readonly LedgerLine[]): LedgerLine[] {
  const seen = new Set<string>();
  return lines.map(line => {
    let { key } = line;
    while (seen.has(key)) key += ' again';
    seen.add(key);
    return { ...line, key };
  });
}

function unsentRow({ day, line, reason, actions }: UnsentLine, at: number, places: Places): LedgerLine {
  const place = `unsent ${at}`;
  if (reason !== null) return voidedRow(day, line, place, reason, places);
  return { kind: 'unsent', key: entryKey(day, line.refs[0] ?? place), day, line, balancePaise: 0, actions };
}

function voidedRow(day: string, line: UnsentFigures, place: string, reason: string, { seenLive }: Places): LedgerLine {
  const [id] = line.refs;
  const isVoidedNow = id !== undefined && seenLive.has(id);
  return { kind: 'voided', key: entryKey(day, id ?? place), day, line, balancePaise: 0, reason, isVoidedNow };
}

/**
 * Converts a day's lines from the server to rows of the ledger. If a line can be corrected, its key contains the id of its
 * record. Other lines, such as sales, get a number instead, because two of them can contain the same invoice.
 */
function serverRows(day: string, lines: readonly DayBookLine[]): LedgerLine[] {
  let place = 0;
  return lines.map(line => ({
    kind: 'server',
    key: entryKey(day, (isCorrectableDayBookLine(line) && line.refs[0]) || String(place++)),
    day,
    line,
    balancePaise: line.balancePaise,
    isOpen: false,
  }));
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
