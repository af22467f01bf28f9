// The rows of a client's ledger: the balance before the first day, each entry, and the balance at the end.
import type { ClientDayBook, ClientStatement } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import { lateText } from '../../finance/late-text.ts';
import type { DayRange } from '../../finance/report-days.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { dayText, monthText } from './client-text.ts';

type Line = ClientDayBook['lines'][number];
type Of<Kind extends Line['kind']> = Extract<Line, { kind: Kind }>;
export type InvoiceLine = Of<'patient-invoice'>;
export type OpeningLine = Of<'opening'>;

/** `edge` is the first or last row, which shows only a balance. `opening` is an opening balance that a user has entered. */
type Subject =
  | { kind: 'edge' }
  | { kind: 'opening'; opening: OpeningLine }
  | { kind: 'opening-void' }
  | { kind: 'invoices'; invoices: readonly InvoiceLine[]; late: boolean }
  | { kind: 'invoice'; invoice: InvoiceLine }
  | { kind: 'payment' }
  | { kind: 'statement'; statement: ClientStatement };

export type LedgerRow = Subject & {
  key: string;
  day: string;
  details: string;
  /** How much this row adds to what the client owes. */
  debitPaise?: number;
  /** How much this row subtracts from what the client owes. */
  creditPaise?: number;
  /** What the client owes after this row. */
  balancePaise?: number;
  /** True if the entry was cancelled or voided, and therefore doesn't count. */
  struck?: boolean;
};

/** The order of the rows within one day. */
const ORDER = { opening: 0, 'opening-void': 0, invoices: 1, payment: 2, statement: 3 };

type DatedRow = Extract<LedgerRow, { kind: keyof typeof ORDER }>;

function invoicesRow(invoices: readonly InvoiceLine[], date: string, late: boolean): DatedRow {
  const counted = invoices.filter(({ cancelled }) => !cancelled);
  const cancelled = invoices.length - counted.length;
  return {
    kind: 'invoices',
    key: `invoices-${date}${late ? ':late' : ''}`,
    day: date,
    details: joinWithDots('Invoices', `${counted.length}`, cancelled > 0 && `${cancelled} cancelled`, late && lateText(date)),
    debitPaise: counted.reduce((sum, { totalPaise }) => sum + totalPaise, 0),
    invoices,
    late,
  };
}

type NamesMode = (code: string) => string;

function lineRow(line: Exclude<Line, InvoiceLine>, index: number, modeName: NamesMode): DatedRow {
  const { amountPaise, note } = line;
  switch (line.kind) {
    case 'payment':
      return {
        kind: 'payment',
        key: `payment-${index}`,
        day: line.date,
        details: joinWithDots('Payment', modeName(line.modeCode), note, line.late && lateText(line.date)),
        creditPaise: amountPaise,
      };
    case 'opening-void':
      return {
        kind: 'opening-void',
        key: `${line.id}:void`,
        day: line.asOf,
        details: joinWithDots('Opening balance voided', note, line.voidReason, line.late && lateText(line.asOf)),
        creditPaise: amountPaise,
      };
    case 'opening': {
      const voided = line.voided && joinWithDots('Voided', line.voidReason);
      return {
        kind: 'opening',
        key: line.id,
        day: line.asOf,
        details: joinWithDots('Opening balance', note, voided, line.late && lateText(line.asOf)),
        debitPaise: amountPaise,
        struck: line.voided,
        opening: line,
      };
    }
  }
}

/**
 * Whether an opening balance was voided. In an open month it is marked as voided; after the month was closed, the voiding is an
 * entry of its own.
 */
export const isVoidedOpening = ({ id, voided }: OpeningLine, lines: readonly Line[]): boolean =>
  voided || lines.some(line => line.kind === 'opening-void' && line.id === id);

/**
 * Combines the invoices of each day into one row. Invoices that reached the server after their month was closed get a separate
 * row.
 */
function dayBookRows(lines: readonly Line[], modeName: NamesMode): DatedRow[] {
  const others: DatedRow[] = [];
  const groups = new Map<string, [InvoiceLine, ...InvoiceLine[]]>();
  lines.forEach((line, index) => {
    if (line.kind !== 'patient-invoice') {
      others.push(lineRow(line, index, modeName));
      return;
    }
    const group = `${line.date} ${line.late}`;
    const known = groups.get(group);
    if (known) known.push(line);
    else groups.set(group, [line]);
  });
  return [...others, ...[...groups.values()].map(group => invoicesRow(group, group[0].date, group[0].late))];
}

const statementRow = (statement: ClientStatement, day: string): DatedRow => ({
  kind: 'statement',
  key: statement.id,
  day,
  details: joinWithDots('Statement issued', monthText(statement.month)),
  statement,
});

const issuedAt = (row: DatedRow) => (row.kind === 'statement' ? Date.parse(row.statement.issuedAt) : 0);

type Ledger = {
  dayBook: Pick<ClientDayBook, 'owedPaise' | 'broughtForwardPaise' | 'lines'>;
  statements: readonly ClientStatement[];
  range: DayRange;
  today: string;
  timeZone: string;
  modeName: NamesMode;
};

/** The rows of the ledger, the oldest first. */
export function ledgerRows({ dayBook, statements, range, today, timeZone, modeName }: Ledger): LedgerRow[] {
  const { from, to } = range;
  const issued = statements
    .map(statement => statementRow(statement, calendarDate(statement.issuedAt, timeZone)))
    .filter(({ day }) => day >= from && day <= to);
  const rows = [...dayBookRows(dayBook.lines, modeName), ...issued].sort(
    (a, b) => a.day.localeCompare(b.day) || ORDER[a.kind] - ORDER[b.kind] || issuedAt(a) - issuedAt(b),
  );

  let balance = dayBook.broughtForwardPaise;
  const withBalance = rows.map((row): LedgerRow => {
    if (row.struck || row.kind === 'statement') return row;
    balance += (row.debitPaise ?? 0) - (row.creditPaise ?? 0);
    return { ...row, balancePaise: balance };
  });
  return [
    { kind: 'edge', key: 'brought-forward', day: from, details: 'Brought forward', balancePaise: dayBook.broughtForwardPaise },
    ...withBalance,
    {
      kind: 'edge',
      key: 'closing',
      day: to,
      // If the last day shown is before today, the balance is calculated from the rows, because the current balance may include
      // later entries.
      ...(to === today
        ? { details: 'Owed now', balancePaise: dayBook.owedPaise }
        : { details: `Balance on ${dayText(to)}`, balancePaise: balance }),
    },
  ];
}

/** Returns one row for each invoice of a day, sorted by invoice number. These rows are shown when the user expands the day. */
export function invoiceRows(row: LedgerRow): LedgerRow[] {
  if (row.kind !== 'invoices') return [];
  return [...row.invoices]
    .sort((a, b) => a.number.localeCompare(b.number))
    .map(invoice => ({
      kind: 'invoice',
      key: `invoice-${invoice.patientInvoiceId}`,
      day: row.day,
      details: joinWithDots(invoice.number, invoice.patientName, invoice.items.join(', '), invoice.cancelled && 'Cancelled'),
      debitPaise: invoice.totalPaise,
      struck: invoice.cancelled,
      invoice,
    }));
}
