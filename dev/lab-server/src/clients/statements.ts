// Clients' monthly statements. They are calculated once, when they are issued, and then stored unchanged.
import { randomUUID } from 'node:crypto';
import type { ClientStatement, ClientStatementLine, IssueStatementRequest } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { monthOf } from '../books/closed-months.ts';
import { booksOf } from '../books/lab-books.ts';
import { conflict, known } from '../refusal.ts';
import type { Ask } from '../routes.ts';
import { clientLines } from './accounts.ts';

/**
 * These are the fields that follow from the books alone. `issueStatement` adds the rest, such as
 * the number and the issuer.
 */
type Figures = Omit<ClientStatement, 'id' | 'number' | 'clientName' | 'month' | 'issuedAt' | 'issuedBy' | 'reason'>;

/**
 * Calculates the amounts of a client's monthly statement. `lastClosingPaise` is the closing balance of the previous month's
 * statement. Null if there is no such statement.
 */
export function statementFigures(books: Books, clientId: string, month: string, lastClosingPaise: number | null): Figures {
  const account = clientLines(books, clientId);
  // Months are written as year and month with leading zeros, so comparing them as text gives their
  // order in time. This sum comes from the current books and so reflects corrections made after
  // the last statement.
  const before = sum(
    account.filter(({ day }) => monthOf(day) < month),
    ({ owedPaise }) => owedPaise,
  );
  const ofMonth = account.filter(({ day }) => monthOf(day) === month);
  // Opening balances entered or voided this month are neither bills nor payments. They count as
  // changes to earlier debt.
  const openings = ofMonth.filter(({ shown }) => shown.kind === 'opening' || shown.kind === 'opening-void');
  const lines = statementLines(books, clientId, month);
  const total = (kind: ClientStatementLine['kind']) =>
    sum(
      lines.filter(line => line.kind === kind),
      ({ amountPaise }) => amountPaise,
    );
  const openingPaise = lastClosingPaise ?? before;
  // If the last statement closed with 66_000 and the books now give 4000 for the same point, the
  // change is -62_000. Without an earlier statement the first part is 0, because `openingPaise` is
  // then `before` itself.
  const changesToEarlierPaise = before - openingPaise + sum(openings, ({ owedPaise }) => owedPaise);
  const [billedPaise, cancelledPaise, paidPaise] = [total('patient-invoice'), total('cancellation'), total('payment')];
  // Lines hold cancellations and payments as positive amounts, so they are subtracted here. A
  // negative result means that the client has paid in advance.
  const closingPaise = openingPaise + changesToEarlierPaise + billedPaise - cancelledPaise - paidPaise;
  return {
    openingPaise,
    changesToEarlierPaise,
    lines,
    billedPaise,
    cancelledPaise,
    paidPaise,
    closingPaise,
    inAdvancePaise: Math.max(0, -closingPaise),
  };
}

/** A client's invoices and payments of a month. Cancellations of these invoices are included, even if made in a later month. */
function statementLines(books: Books, clientId: string, month: string): ClientStatementLine[] {
  // Invoices are chosen by their own month. A November cancellation of an October invoice is
  // therefore no line in November, and arrives there through the changes to earlier debt.
  const invoices = books.patientInvoices.filter(
    invoice => invoice.clientPays && invoice.clientId === clientId && monthOf(invoice.labBusinessDay) === month,
  );
  const payments = books.records.clientPayments.filter(
    payment => payment.clientId === clientId && monthOf(payment.paidOn) === month,
  );
  const lines: ClientStatementLine[] = [
    ...invoices.flatMap(({ id, number, patientName, labBusinessDay: day, items, totalPaise: amountPaise, cancellation }) => {
      const named = { patientInvoiceId: id, number, patientName, amountPaise };
      const billed: ClientStatementLine = { kind: 'patient-invoice', day, ...named, tests: items.map(({ name }) => name) };
      if (!cancellation) return [billed];
      // The cancellation line has its own day, which can lie after the end of the month, and
      // repeats the full amount of the invoice.
      const { labBusinessDay, reason } = cancellation;
      return [billed, { kind: 'cancellation' as const, day: labBusinessDay, ...named, reason }];
    }),
    ...payments.map(({ paidOn: day, modeCode, note, amountPaise }) => ({
      kind: 'payment' as const,
      day,
      modeCode,
      note,
      amountPaise,
    })),
  ];
  // The sort is stable, so on the same day a cancellation stays behind its invoice and payments
  // stay behind invoices.
  return lines.sort((a, b) => a.day.localeCompare(b.day));
}

export function issueStatement(
  { lab, person, param, change }: Ask<'clientId'>,
  { month, reason }: IssueStatementRequest,
): ClientStatement {
  const client = known(lab.setup.invoicing.clients, param('clientId'));
  const { clientStatements } = lab.setup;
  // A month can be issued more than once. The last one counts, both for requiring a reason and for
  // the closing balance carried into the next month.
  const issued = (wanted: string) => clientStatements.findLast(one => one.clientId === client.id && one.month === wanted);
  if (issued(month) && !reason?.trim()) throw conflict('REASON_REQUIRED');
  // The number counts the statements of all clients in the lab, so it depends on statements being
  // appended and not removed.
  const statement: ClientStatement = {
    id: randomUUID(),
    number: `S-${String(clientStatements.length + 1).padStart(4, '0')}`,
    clientName: client.name,
    month,
    issuedAt: lab.now(),
    issuedBy: person.name,
    reason,
    ...statementFigures(booksOf(lab), client.id, month, issued(monthBefore(month))?.closingPaise ?? null),
  };
  const { id, number, closingPaise } = statement;
  // The stored copy also gets the client's id, by which `issued` and the list route find it.
  change(
    { action: 'client-statement.issued', targetId: id, after: { number, month, closingPaise }, reason },
    { clientStatements: [...clientStatements, { ...statement, clientId: client.id }] },
  );
  return statement;
}

function monthBefore(month: string): string {
  const first = new Date(`${month}-01T00:00:00Z`);
  // Starting from the first day avoids months of different lengths, and January rolls back to
  // December: 2026-01 gives 2025-12. UTC is used throughout so that the local time zone can't
  // shift the month.
  first.setUTCMonth(first.getUTCMonth() - 1);
  return first.toISOString().slice(0, 7);
}
