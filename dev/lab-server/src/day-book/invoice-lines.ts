// Makes the day book's lines for invoices. While the month of a line is open, later changes to the invoice change that line.
// After the month is closed, each change gets its own line, on the day when the server received it.
import { firstCancellation } from '@orvane/application';
import { sum } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';
import { findCountingDay, wasClosed } from '../books/closed-months.ts';
import type { Taken } from '../books/records.ts';
import { vendorCategory } from './categories.ts';
import { cancellationText, type Effect, invoiceEffects } from './invoice-effects.ts';
import type { BookLine } from './lines.ts';

export function invoiceLines(books: Books): BookLine[] {
  const { records, setup } = books;
  const lines = new Map<string, BookLine>();
  for (const invoice of books.patientInvoices) {
    /**
     * For each amount of the invoice, the line of the day book to which it was first added. Later changes are added to the same
     * line until its month is closed. After that, they get new lines.
     */
    const homes = new Map<string, BookLine>();
    let before: Effect[] = [];
    for (const moment of momentsOf(books, invoice)) {
      const after = invoiceEffects(books, invoice, moment.position);
      for (const change of changesBetween(before, after)) {
        const home = homes.get(keyOf(change));
        const isOpen = home !== undefined && !wasClosed(records, home.day, moment.position);
        const line = isOpen ? home : lineOf(invoice, change, moment);
        homes.set(keyOf(change), home ?? line);
        line.amountPaise += change.amountPaise;
        line.taxPaise += change.taxPaise;
        if (invoice.clientPays && change.kind !== 'outlab-cost') line.clientPaise += change.amountPaise;
        line.refs = [...new Set([...line.refs, ...change.refs])];
      }
      before = after;
    }
  }
  return [...lines.values()];

  function lineOf(invoice: BookInvoice, change: Effect, moment: Taken): BookLine {
    const { day, late } = findCountingDay(records, change.day, moment, setup.timeZone);
    // The sales of a closed month stay unchanged. So a cancellation that came later gets a line of its own.
    const kind = late && change.kind === 'sale' && cancelledAt(books, invoice, moment) ? 'cancelled' : change.kind;
    const key = late ? `${moment.position} ${kind} ${keyOf(change)}` : keyOf(change);
    const line = lines.get(key) ?? {
      kind,
      day,
      late,
      amountPaise: 0,
      notInResultPaise: 0,
      clientPaise: 0,
      taxPaise: 0,
      category: change.kind === 'outlab-cost' ? vendorCategory(books, change.line) : null,
      details: kind === 'cancelled' ? cancellationText(invoice.number) : change.details,
      refs: [],
      voided: null,
      position: late ? moment.position : records.takenOf(change.recordId).position,
    };
    lines.set(key, line);
    return line;
  }
}

const keyOf = ({ line, day }: Effect): string => `${day} ${line}`;

const cancelledAt = ({ records }: Books, invoice: BookInvoice, { position }: Taken): boolean =>
  records.takenOf(firstCancellation(invoice.records.money)?.id ?? '').position === position;

/**
 * Finds the entries of the server's log that may have changed the invoice's amounts in the day book. Returns each entry's number
 * in the log and the time when the server received it, oldest first.
 */
function momentsOf({ records, costs }: Books, { records: invoice }: BookInvoice): Taken[] {
  const { placed, money, tests } = invoice;
  const first = records.takenOf(placed.id);
  // Until the accounts of the invoice's month are closed, none of its lines in the day book are final. So they are calculated
  // once, from all records received so far.
  if (!wasClosed(records, placed.labBusinessDay, Number.POSITIVE_INFINITY)) {
    return [{ ...first, position: Number.POSITIVE_INFINITY }];
  }
  const later = [
    ...money.map(({ id }) => records.takenOf(id)),
    ...tests.flatMap(({ test, log }) => {
      const moves = log.filter(record => record.type === 'LabTestSourceChanged');
      const sources = [test.sourceId, ...moves.map(({ sourceId }) => sourceId)];
      return [
        ...moves.map(({ id }) => records.takenOf(id)),
        ...sources.flatMap(sourceId => costs.changes(test.content.testId, sourceId)),
      ];
    }),
  ].filter(({ position }) => position > first.position);
  const moments = new Map([first, ...later].map(moment => [moment.position, moment]));
  return [...moments.values()].sort((a, b) => a.position - b.position);
}

/**
 * Returns how an invoice's amounts in the day book have changed. Unchanged amounts are left out. A new sale is included even if
 * its amount is 0, since it is listed among the day's sales.
 */
function changesBetween(before: readonly Effect[], after: readonly Effect[]): Effect[] {
  const gone = before.map(effect => ({ ...effect, amountPaise: -effect.amountPaise, taxPaise: -effect.taxPaise }));
  return [...Map.groupBy([...after, ...gone], keyOf).values()].flatMap(effects => {
    const [first] = effects;
    if (!first) return [];
    const amountPaise = sum(effects, effect => effect.amountPaise);
    const taxPaise = sum(effects, effect => effect.taxPaise);
    if (amountPaise === 0 && taxPaise === 0 && (first.kind !== 'sale' || before.length > 0)) return [];
    return [{ ...first, amountPaise, taxPaise, refs: effects.flatMap(({ refs }) => refs) }];
  });
}
