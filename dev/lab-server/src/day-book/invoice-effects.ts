// What an invoice does to the day book, as far as its records are known: its sale, its cancellation, refunds that took off
// sales, and what its tests cost at outlabs.
import { decidedFigures, firstCancellation, type MoneyRecord, type StoredPatientInvoice, stateOf } from '@orvane/application';
import { byInstant, sum } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';
import type { InvoiceRecords } from '../books/records.ts';
import { joined } from '../books/words.ts';
import { sourceAt } from '../vendors/covered-tests.ts';

export interface Effect {
  kind: 'sale' | 'cancelled' | 'refund' | 'outlab-cost';
  /** Effects of one line and day are shown as one: all sales, or all tests at one outlab. */
  line: string;
  recordId: string;
  day: string;
  /** In the result: above zero what it adds. */
  amountPaise: number;
  taxPaise: number;
  details: string;
  refs: string[];
}

/** The invoice's effects when the log had come to a place. */
export function invoiceEffects(books: Books, { records }: BookInvoice, position: number): Effect[] {
  const known = records.money.filter(({ id }) => books.records.takenOf(id).position <= position);
  return [...moneyEffects(records.placed, known), ...outlabEffects(books, records, position)];
}

function moneyEffects(placed: StoredPatientInvoice, money: readonly MoneyRecord[]): Effect[] {
  const { id, number, labBusinessDay: day } = placed;
  const { totalPaise, taxPaise } = decidedFigures(placed, money);
  const cancellation = firstCancellation(money);
  // The day's sales lack an invoice that was cancelled on its own day, so there is nothing to take back but its refunds.
  const isSold = !cancellation || cancellation.labBusinessDay > day;
  const sale = isSold ? { amountPaise: totalPaise, taxPaise } : { amountPaise: 0, taxPaise: 0 };
  const refunds = refundsOffSales(placed, money);
  const effects: Effect[] = [
    { kind: 'sale', line: 'sale', recordId: id, day, ...sale, details: 'Sales', refs: [id] },
    ...refunds.map(
      ({ refund, offSalesPaise }): Effect => ({
        kind: 'refund',
        line: refund.id,
        recordId: refund.id,
        day: notBefore(day, refund.labBusinessDay),
        amountPaise: -offSalesPaise,
        taxPaise: 0,
        details: joined('Refund', number),
        refs: [refund.id, id],
      }),
    ),
  ];
  if (!cancellation) return effects;
  const before = refunds.filter(({ refund }) => Date.parse(refund.occurredAt) < Date.parse(cancellation.occurredAt));
  return [
    ...effects,
    {
      kind: 'cancelled',
      line: cancellation.id,
      recordId: cancellation.id,
      day: notBefore(day, cancellation.labBusinessDay),
      amountPaise: sum(before, ({ offSalesPaise }) => offSalesPaise) - sale.amountPaise,
      taxPaise: -sale.taxPaise,
      details: cancelledWords(number),
      refs: [cancellation.id, id],
    },
  ];
}

export const cancelledWords = (number: string): string => joined('Cancelled', number);

/** A computer whose clock was set back may date money before its invoice. */
const notBefore = (placedOn: string, day: string): string => (day < placedOn ? placedOn : day);

/** Only what a refund gives beyond what was due back takes off sales. */
export function refundsOffSales(placed: StoredPatientInvoice, money: readonly MoneyRecord[]) {
  const oldestFirst = money.toSorted(byInstant(({ occurredAt }) => occurredAt));
  return oldestFirst.flatMap((refund, place) => {
    if (refund.type !== 'PatientRefundGiven') return [];
    const dueBack = Math.max(0, stateOf(placed, oldestFirst.slice(0, place)).refundDuePaise);
    return [{ refund, offSalesPaise: Math.max(0, refund.amountPaise - dueBack) }];
  });
}

function outlabEffects(books: Books, { placed, tests }: InvoiceRecords, position: number): Effect[] {
  const { labBusinessDay: day, id: recordId } = placed;
  return tests.flatMap((records): Effect[] => {
    const sourceId = sourceAt(books, records, position);
    const outlab = books.outlabOf(sourceId);
    const costPaise = books.costs.of(records.test.content.testId, sourceId, day, position);
    if (!outlab || !costPaise) return [];
    return [
      {
        kind: 'outlab-cost',
        line: outlab.id,
        recordId,
        day,
        amountPaise: -costPaise,
        taxPaise: 0,
        details: joined(outlab.name, 'Tests sent out'),
        refs: [records.test.id],
      },
    ];
  });
}
