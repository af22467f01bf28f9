// A client's monthly statement, as it is sent to the client.
import { type ClientStatement, type ClientStatementLine, DEFAULT_TIME_ZONE, type TabularReport } from '@orvane/contracts';
import { formatDateTime } from '../page/index.ts';
import { amount, build, figures, left, section, type TableMeta } from './build.ts';
import { formatDay, formatMonth } from './formats.ts';

/**
 * The balances and totals are taken from the statement as they are, and nothing here recalculates
 * them from the lines. `cancelledPaise` and `paidPaise` are negated, so 5,000 paise paid prints as
 * -50.00. This matches the signs that `owedPaise` gives to the detail lines.
 */
export function clientStatementTable(statement: ClientStatement, meta: TableMeta): TabularReport {
  const { number, clientName, month, issuedBy, reason, lines } = statement;
  const issuedAt = formatDateTime(statement.issuedAt, meta.timeZone ?? DEFAULT_TIME_ZONE);
  // A subtitle passed here replaces the default one, so the lab's name and the period in `meta`
  // don't appear in it. `build` shortens a subtitle that is too long, and the reason stands last,
  // so it is the first part to be lost.
  return build(meta, {
    title: `Statement ${number}`,
    subtitle: `${clientName} - ${formatMonth(month)} - issued ${issuedAt} by ${issuedBy}${reason ? ` (${reason})` : ''}`,
    letterhead: true,
    sections: [
      figures(null, [
        ['Owed at the start of the month', { paise: statement.openingPaise }],
        ['Changes to earlier months', { paise: statement.changesToEarlierPaise }],
        ['Billed', { paise: statement.billedPaise }],
        ['Cancelled', { paise: -statement.cancelledPaise }],
        ['Paid', { paise: -statement.paidPaise }],
        ['Owed at the end of the month', { paise: statement.closingPaise }],
        ['Paid in advance', { paise: statement.inAdvancePaise }],
      ]),
      section('Details', lines, [
        left('Date', 2, line => formatDay(line.day)),
        left('Details', 6, wordsOf),
        amount('Amount', owedPaise),
      ]),
    ],
  });
}

/**
 * Optional parts bring their own punctuation, so that none is left over without them: a `upi`
 * payment without a note reads "Payment (upi)", and an invoice without tests ends after the
 * patient's name.
 */
function wordsOf(line: ClientStatementLine): string {
  switch (line.kind) {
    case 'patient-invoice':
      return `${line.number} ${line.patientName}${line.tests.length > 0 ? `: ${line.tests.join(', ')}` : ''}`;
    case 'cancellation':
      return `Cancelled ${line.number} ${line.patientName}: ${line.reason}`;
    case 'payment':
      return `Payment (${line.modeCode})${line.note ? `: ${line.note}` : ''}`;
  }
}

/** How much a line changes what the client owes. Invoices raise it, and everything else lowers it. */
const owedPaise = ({ kind, amountPaise }: ClientStatementLine): number =>
  kind === 'patient-invoice' ? amountPaise : -amountPaise;
