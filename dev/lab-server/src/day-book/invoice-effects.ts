// Calculates how an invoice affects the day book: through its sale, its cancellation, refunds, and the costs of tests at outside
// labs.
import {
  firstCancellation,
  getInvoiceTotalsAndCancellation,
  type MoneyRecord,
  type StoredPatientInvoice,
  stateOf,
} from '@orvane/application';
import { byInstant, sum } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';
import type { InvoiceRecords } from '../books/records.ts';
import { joinWords } from '../books/words.ts';
import { sourceAt } from '../vendors/covered-tests.ts';

export interface Effect {
  kind: 'sale' | 'cancelled' | 'refund' | 'outlab-cost';
  /**
   * Amounts with the same `line` and `day` are added up in one line of the day book. An amount that arrives after its month was
   * closed gets a separate line.
   */
  line: string;
  recordId: string;
  day: string;
  /**
   * The amount that this effect adds to the day book's result, which is income minus expenses. Negative if it lowers the result.
   */
  amountPaise: number;
  taxPaise: number;
  details: string;
  refs: string[];
}

/**
 * Returns the amounts by which an invoice changes the lab's profit. Ignores entries that come after `position` in the server's
 * log.
 */
export function invoiceEffects(books: Books, { records }: BookInvoice, position: number): Effect[] {
  const known = records.money.filter(({ id }) => books.records.takenOf(id).position <= position);
  return [...moneyEffects(records.placed, known), ...outlabEffects(books, records, position)];
}

function moneyEffects(placed: StoredPatientInvoice, money: readonly MoneyRecord[]): Effect[] {
  const { id, number, labBusinessDay: day } = placed;
  const { totalPaise, taxPaise } = getInvoiceTotalsAndCancellation(placed, money);
  const cancellation = firstCancellation(money);
  // If the invoice is cancelled on the day of its sale, the sale is 0. The cancellation then only adds back refunds that were
  // subtracted from the sales. A later cancellation also subtracts the sale.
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
        details: joinWords('Refund', number),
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
      details: cancellationText(number),
      refs: [cancellation.id, id],
    },
  ];
}

export const cancellationText = (number: string): string => joinWords('Cancelled', number);

/**
 * Returns the later of two days. So a refund or cancellation is never dated before its invoice, even if a computer's clock was
 * set back.
 */
const notBefore = (placedOn: string, day: string): string => (day < placedOn ? placedOn : day);

/**
 * The refunds of an invoice, each with the amount by which it reduces sales. This is the part that the lab didn't owe the
 * patient. Returning money that the patient overpaid doesn't reduce sales.
 */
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
        details: joinWords(outlab.name, 'Tests sent out'),
        refs: [records.test.id],
      },
    ];
  });
}
