/*
 * Shows one issued statement: a card with its number and export, the main figures, the sums that
 * lead to the closing amount, and a table of its lines. The figures come straight from the
 * statement, and only signs are changed for display. The table's columns turn each line into words
 * and a signed amount through `wordsOf` and `signedPaise`, so what is shown, its plain text and
 * its sort order come from the same data.
 */
import type { ClientStatement, ClientStatementLine } from '@orvane/contracts';
import { clientStatementTable } from '@orvane/templates/table';
import { Amount, Button, DataTable, RecordCard, Section, SectionCards, Table, type TableColumn, Td } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { ExportBar, type ExportBarProps } from '../../finance/export-bar.tsx';
import { firstDay, lastDay } from '../../finance/report-days.ts';
import { FigureTiles } from '../../finance/side-column.tsx';
import { tableMeta } from '../../finance/table-meta.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees, signedText } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { dayText, monthText } from './client-text.ts';

type StatementPanelProps = {
  api: ExportBarProps['api'];
  statement: ClientStatement;
  timeZone: string;
  onClose: () => void;
};

/** Shows a statement exactly as it was issued. Its amounts are not calculated again. */
export function StatementPanel({ api, statement, timeZone, onClose }: StatementPanelProps) {
  const { number, month, clientName, issuedAt, issuedBy, reason, lines } = statement;
  // The period runs from the first to the last day of the statement's month. The export bar and
  // the exported table's details both use it, so they must get the same object.
  const period = { from: firstDay(month), to: lastDay(month) };
  const issued = `issued ${formatWhen(issuedAt, timeZone)} by ${issuedBy}`;
  return (
    <div className="grid gap-4">
      <RecordCard
        label="Statement card"
        title={`Statement ${number}`}
        aside={monthText(month)}
        line={joinWithDots(clientName, issued, reason)}
        actions={
          <>
            <ExportBar api={api} period={period} table={() => clientStatementTable(statement, tableMeta(period, timeZone))} />
            <Button size="sm" onClick={onClose}>
              Close
            </Button>
          </>
        }
      />
      <FigureTiles
        label="Statement figures"
        figures={[
          { label: 'Owed at the start', value: formatRupees(statement.openingPaise) },
          { label: 'Billed', value: formatRupees(statement.billedPaise) },
          { label: 'Paid', value: formatRupees(statement.paidPaise) },
          { label: 'Owed at the end', value: formatRupees(statement.closingPaise) },
        ]}
      />
      <SectionCards>
        <Section title="How it adds up">
          <Table>
            <tbody>
              {sumsOf(statement).map(([label, paise]) => (
                <tr key={label}>
                  <Td>{label}</Td>
                  <Td end nowrap>
                    <Amount paise={paise} format={formatRupees} />
                  </Td>
                </tr>
              ))}
            </tbody>
          </Table>
        </Section>
      </SectionCards>
      <DataTable
        label="Statement lines"
        columns={STATEMENT_LINE_COLUMNS}
        rows={lines.map((line, index) => ({ line, index }))}
        rowKey={({ index }) => String(index)}
        empty="Nothing billed, cancelled or paid this month."
        fill={false}
      />
    </div>
  );
}

/**
 * Cancelled and paid amounts are negated here, so that the column reads as a sum from the opening
 * to the closing amount. Nothing is added up or checked. The labels are also the React keys of the
 * rows, so no two may be equal.
 */
const sumsOf = (statement: ClientStatement): [string, number][] => [
  ['Owed at the start of the month', statement.openingPaise],
  ['Changes to earlier months', statement.changesToEarlierPaise],
  ['Billed', statement.billedPaise],
  ['Cancelled', negative(statement.cancelledPaise)],
  ['Paid', negative(statement.paidPaise)],
  ['Owed at the end of the month', statement.closingPaise],
  ['Paid in advance', statement.inAdvancePaise],
];

/** Negates an amount. Subtracting from 0 avoids −0, which would be shown with a minus sign. */
const negative = (paise: number) => 0 - paise;

/**
 * A line together with its position in the statement. The position is the row key, because two
 * lines can have the same content, such as two equal payments on one day. It is assigned before
 * the table gets the rows, so it stays with its line in any sort order.
 */
type LineRow = {
  line: ClientStatementLine;
  index: number;
};

/**
 * Only an invoice raises what the client owes. Cancellations and payments have their amounts
 * negated: a payment of 50000 paise becomes −50000.
 */
const signedPaise = ({ line }: LineRow) => (line.kind === 'patient-invoice' ? line.amountPaise : negative(line.amountPaise));

/** The text of a statement's line, split around the invoice number that it contains. */
function wordsOf(line: ClientStatementLine): { before?: string; number?: string; after: string } {
  // The switch has no default branch. As the return type doesn't allow undefined, strict type
  // checking reports a new kind of line that has no case here.
  switch (line.kind) {
    case 'patient-invoice': {
      // Without tests the separator is left out too, so the text ends with the patient's name.
      const tests = line.tests.length > 0 ? ` · ${line.tests.join(', ')}` : '';
      return { number: line.number, after: ` · ${line.patientName}${tests}` };
    }
    case 'cancellation':
      return { before: 'Cancelled ', number: line.number, after: ` · ${line.patientName} · ${line.reason}` };
    // A payment belongs to no invoice number, so only `after` is set.
    case 'payment':
      return { after: joinWithDots('Payment', line.modeCode, line.note) };
  }
}

/**
 * The number is a separate part so that it can be drawn as an invoice reference between the plain
 * words.
 */
function whatCell({ line }: LineRow): ReactNode {
  const { before, number, after } = wordsOf(line);
  return (
    <>
      {before}
      {number && <PatientInvoiceRef number={number} />}
      {after}
    </>
  );
}

/**
 * `StatementPanel` uses this constant although it is defined further down. That works because the
 * component reads it only when it renders, after the module has loaded.
 */
export const STATEMENT_LINE_COLUMNS: readonly TableColumn<LineRow>[] = [
  {
    key: 'date',
    header: 'Date',
    width: '7rem',
    cell: ({ line }) => dayText(line.day),
    sortValue: ({ line }) => line.day,
  },
  {
    key: 'what',
    header: 'What',
    wrap: true,
    cell: whatCell,
    // The same words as in the cell, as one string. The empty defaults matter: without them, a
    // payment's text would begin with "undefined".
    text({ line }) {
      const { before = '', number = '', after } = wordsOf(line);
      return before + number + after;
    },
    // Sorting by this column puts all payments together, and puts a cancellation next to the
    // invoice with the same number.
    sortValue: ({ line }) => (line.kind === 'payment' ? 'payment' : line.number),
  },
  {
    key: 'amount',
    header: 'Amount',
    align: 'end',
    width: '8rem',
    // The cell, the text and the sort value all use `signedPaise`, so payments sort as negative
    // amounts, just as they are shown.
    cell: row => <Amount paise={signedPaise(row)} format={formatRupees} signed />,
    text: row => signedText(signedPaise(row)),
    sortValue: signedPaise,
  },
];
