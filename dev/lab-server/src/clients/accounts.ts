// Calculates what each client owes: opening balances and invoices, minus payments. The amount is negative if the client has paid
// in advance.
import type { ClientBalance, ClientDayBook, OutstandingReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { monthOf, wasClosed } from '../books/closed-months.ts';

type ShownLine = ClientDayBook['lines'][number];

/** A line of a client's account, with its day and the amount that it adds to the debt. */
interface ClientLine {
  day: string;
  owedPaise: number;
  /**
   * Only set on a line that cancels an opening balance. `day` is then the date of the balance, and `changedOn` the day when a
   * user cancelled it.
   */
  changedOn?: string;
  shown: ShownLine;
}

const addsUp = (lines: readonly ClientLine[]): number => sum(lines, ({ owedPaise }) => owedPaise);

/** All lines of a client's account, oldest first. Cancelled and voided lines stay in the list, but add nothing to the debt. */
export function clientLines(books: Books, clientId: string): ClientLine[] {
  return [...invoiceLines(books, clientId), ...paymentLines(books, clientId), ...openingLines(books, clientId)].sort((a, b) =>
    a.day.localeCompare(b.day),
  );
}

const isLate = ({ records }: Books, day: string, id: string): boolean => wasClosed(records, day, records.takenOf(id).position);

function invoiceLines(books: Books, clientId: string): ClientLine[] {
  return books.patientInvoices
    .filter(invoice => invoice.clientPays && invoice.clientId === clientId)
    .map(({ id, number, labBusinessDay: date, patientName, items, totalPaise, cancellation }) => ({
      day: date,
      owedPaise: cancellation ? 0 : totalPaise,
      shown: {
        kind: 'patient-invoice',
        patientInvoiceId: id,
        number,
        date,
        patientName,
        items: items.map(({ name }) => name),
        totalPaise,
        cancelled: cancellation !== null,
        late: isLate(books, date, id),
      },
    }));
}

function paymentLines(books: Books, clientId: string): ClientLine[] {
  return books.records.clientPayments
    .filter(payment => payment.clientId === clientId)
    .map(({ id, paidOn: date, amountPaise, modeCode, note }) => ({
      day: date,
      owedPaise: -amountPaise,
      shown: { kind: 'payment', date, amountPaise, modeCode, note, late: isLate(books, date, id) },
    }));
}

/**
 * The lines of opening balances. A cancelled balance is struck through. If its month was already closed, a separate line reverses
 * it instead.
 */
function openingLines(books: Books, clientId: string): ClientLine[] {
  const { records } = books;
  return records.clientOpenings
    .filter(opening => opening.clientId === clientId)
    .flatMap(({ id, asOf, amountPaise, note }): ClientLine[] => {
      const own = { id, asOf, amountPaise, note, voidReason: null, late: isLate(books, asOf, id) };
      const opening: ClientLine = { day: asOf, owedPaise: amountPaise, shown: { kind: 'opening', ...own, voided: false } };
      const known = records.openingVoids.get(id);
      if (!known) return [opening];
      const voidReason = known.reason;
      if (!isLate(books, asOf, known.id)) {
        return [{ day: asOf, owedPaise: 0, shown: { kind: 'opening', ...own, voided: true, voidReason } }];
      }
      const shown = { kind: 'opening-void', ...own, voidReason, late: true } as const;
      return [opening, { day: asOf, changedOn: known.labBusinessDay, owedPaise: -amountPaise, shown }];
    });
}

export function clientBalances(books: Books, month = monthOf(books.today)): ClientBalance[] {
  return books.setup.invoicing.clients.map(({ id, name }) => {
    const lines = clientLines(books, id);
    const ofMonth = (kind: ShownLine['kind']) =>
      addsUp(lines.filter(({ day, shown }) => shown.kind === kind && monthOf(day) === month));
    return {
      clientId: id,
      name,
      billedThisMonthPaise: ofMonth('patient-invoice'),
      paidThisMonthPaise: -ofMonth('payment'),
      owedPaise: addsUp(lines),
    };
  });
}

/**
 * What clients owed at the end of a day. Invoices that were cancelled after that day are included. Opening balances that were
 * voided before their month was closed are left out, because the accounts of an open month can be corrected.
 */
export function clientsOwedOn(books: Books, day: string): number {
  return sum(books.setup.invoicing.clients, ({ id }) => {
    const cancelledLater = books.patientInvoices.filter(
      ({ clientPays, clientId, labBusinessDay, cancellation }) =>
        clientPays && clientId === id && labBusinessDay <= day && cancellation && cancellation.labBusinessDay > day,
    );
    const owedPaise = addsUp(clientLines(books, id).filter(line => (line.changedOn ?? line.day) <= day));
    return Math.max(0, owedPaise + sum(cancelledLater, ({ totalPaise }) => totalPaise));
  });
}

interface OpenRange {
  from?: string | undefined;
  to?: string | undefined;
}

/** A client's account for a range of days. Without a first or last day, the range is open on that side. */
export function clientDayBook(books: Books, client: { id: string; name: string }, { from = '', to }: OpenRange): ClientDayBook {
  const lines = clientLines(books, client.id);
  return {
    clientId: client.id,
    name: client.name,
    owedPaise: addsUp(lines),
    broughtForwardPaise: addsUp(lines.filter(({ day }) => day < from)),
    lines: lines.filter(({ day }) => from <= day && (!to || day <= to)).map(({ shown }) => shown),
  };
}

const BUCKETS = ['current', '1-month', '2-months', '3-plus'] as const;

const monthNumber = (month: string): number => Number(month.slice(0, 4)) * 12 + Number(month.slice(5));

/** Lists what each client owes, grouped by the age of the debts in months. Payments reduce the oldest debts first. */
export function clientsOutstanding(books: Books): OutstandingReport {
  const thisMonth = monthOf(books.today);
  return books.setup.invoicing.clients.flatMap(({ id: clientId, name }) => {
    const lines = clientLines(books, clientId);
    if (lines.length === 0) return [];
    const payments = lines.filter(({ shown }) => shown.kind === 'payment');
    const charged = Map.groupBy(
      lines.filter(({ shown }) => shown.kind !== 'payment'),
      ({ day }) => monthOf(day),
    );
    let inHandPaise = -addsUp(payments);
    const buckets = { current: 0, '1-month': 0, '2-months': 0, '3-plus': 0 };
    let oldestUnpaidMonth: string | null = null;
    for (const [month, ofMonth] of [...charged].sort(([a], [b]) => a.localeCompare(b))) {
      const chargedPaise = addsUp(ofMonth);
      const openPaise = Math.max(0, chargedPaise - inHandPaise);
      inHandPaise = Math.max(0, inHandPaise - chargedPaise);
      if (openPaise === 0) continue;
      oldestUnpaidMonth ??= month;
      const age = Math.min(Math.max(0, monthNumber(thisMonth) - monthNumber(month)), BUCKETS.length - 1);
      buckets[BUCKETS[age] ?? '3-plus'] += openPaise;
    }
    return [{ clientId, name, buckets, inHandPaise, oldestUnpaidMonth, lastClientPaymentOn: payments.at(-1)?.day ?? null }];
  });
}
