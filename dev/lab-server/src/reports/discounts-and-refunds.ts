// The report on discounts, refunds and cancellations of some days. A refund or cancellation counts on the day when it was made,
// even if the invoice is older.
import { firstCancellation, type MoneyRecord } from '@orvane/application';
import type { DayRangeQuery, DiscountLine, DiscountsAndRefunds, UndoneLine } from '@orvane/contracts';
import { byInstant, sum } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';
import { isDayInRange, placedOn, uncancelledInvoicesOf } from './days.ts';

export function discountsAndRefunds(books: Books, days: DayRangeQuery): DiscountsAndRefunds {
  const standing = uncancelledInvoicesOf(books.patientInvoices, days);
  return {
    from: days.from,
    to: days.to,
    salesBeforeDiscountPaise: sum(standing, ({ grossPaise }) => grossPaise),
    salesPaise: sum(placedOn(books.patientInvoices, days), ({ totalPaise }) => totalPaise),
    discounts: standing.flatMap(invoice => discountOf(books, invoice)),
    undone: books.patientInvoices
      .flatMap(invoice => undoneOf(books, invoice))
      .filter(({ day }) => isDayInRange(day, days))
      .sort(byInstant(({ at }) => at)),
  };
}

const STATUS = { none: 'applied', applied: 'applied', pending: 'waiting', approved: 'approved', refused: 'refused' } as const;

function discountOf({ setup }: Books, { records, money, ...invoice }: BookInvoice): DiscountLine[] {
  const { discount, discountPaise, grossPaise } = records.placed;
  if (!discount || discountPaise === 0) return [];
  const decision = records.money
    .toSorted(byInstant(({ occurredAt }) => occurredAt))
    .findLast(({ type }) => type === 'PatientInvoiceDiscountDecided');
  const reason = setup.invoicing.patientInvoiceDiscountReasons.find(({ code }) => code === discount.reasonCode);
  return [
    {
      patientInvoiceId: invoice.id,
      number: invoice.number,
      day: invoice.labBusinessDay,
      placedAt: invoice.placedAt,
      patientName: invoice.patientName,
      items: invoice.items.map(({ name }) => name),
      grossPaise,
      discountPaise,
      status: STATUS[money.discountStatus],
      reasonName: reason?.name ?? discount.reasonCode,
      note: discount.note,
      givenBy: invoice.staffName,
      decidedBy: decision ? (setup.staffNames.get(decision.staffId) ?? '') : null,
    },
  ];
}

/** The lines for an invoice's refunds and cancellation. Refunds after the cancellation belong to the cancellation's line. */
function undoneOf({ setup }: Books, { records, money, ...invoice }: BookInvoice): UndoneLine[] {
  const modes = new Map(setup.invoicing.paymentModes.map(({ code, name }) => [code, name]));
  const refunds = records.money.filter(record => record.type === 'PatientRefundGiven');
  const cancellation = firstCancellation(records.money);
  const isEarlier = ({ occurredAt }: MoneyRecord) =>
    !cancellation || Date.parse(occurredAt) < Date.parse(cancellation.occurredAt);

  const line = (record: Pick<MoneyRecord, 'id' | 'labBusinessDay' | 'occurredAt' | 'staffId'>) => ({
    id: record.id,
    patientInvoiceId: invoice.id,
    number: invoice.number,
    day: record.labBusinessDay,
    at: record.occurredAt,
    patientName: invoice.patientName,
    items: invoice.items.map(({ name }) => name),
    by: setup.staffNames.get(record.staffId) ?? '',
  });
  const paidBack = ({ modeCode, amountPaise }: (typeof refunds)[number]) => ({
    mode: modes.get(modeCode) ?? modeCode,
    amountPaise,
  });

  // The amount would be negative if two computers refunded the same money.
  const owedBackPaise = Math.max(0, money.refundDuePaise);
  const before = refunds.filter(isEarlier);
  const lines: UndoneLine[] = before.map((refund, place) => ({
    ...line(refund),
    kind: 'refund',
    amountPaise: refund.amountPaise,
    paidBack: [paidBack(refund)],
    // Only the invoice's last line shows the amount that the lab still owes the patient: the cancellation, or else the last
    // refund. If every line showed it, the debt would look larger.
    owedBackPaise: cancellation || place < before.length - 1 ? 0 : owedBackPaise,
    reason: refund.reason,
  }));
  if (!cancellation) return lines;
  const after = refunds.filter(refund => !isEarlier(refund));
  const undonePaise = invoice.totalPaise - sum(before, ({ amountPaise }) => amountPaise);
  return [
    ...lines,
    {
      ...line(cancellation),
      kind: 'cancellation',
      amountPaise: Math.max(0, undonePaise),
      paidBack: after.map(paidBack),
      owedBackPaise,
      reason: cancellation.reason,
    },
  ];
}
