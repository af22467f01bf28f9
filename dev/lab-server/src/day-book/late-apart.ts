// Lists payments and other amounts that reached the server after their month was closed. Amounts that change the lab's profit or
// loss are left out, because the day book already shows them.
import type { LateApartLine } from '@orvane/contracts';
import { isCash, namesById, sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { findCountingDay, monthOf, wasClosed } from '../books/closed-months.ts';
import type { Taken } from '../books/records.ts';
import { voidOf } from '../books/voids.ts';
import { joinWords } from '../books/words.ts';
import { coveredTests } from '../vendors/covered-tests.ts';
import { refundsOffSales } from './invoice-effects.ts';

interface Moved extends Pick<LateApartLine, 'kind' | 'details' | 'account' | 'amountPaise'> {
  id: string;
  belongsDay: string;
}

export function lateApart(books: Books, month: string): LateApartLine[] {
  return [...patientMoney(books), ...drawerMoney(books), ...clientMoney(books), ...vendorMoney(books)]
    .filter(({ belongsDay, amountPaise }) => monthOf(belongsDay) === month && amountPaise !== 0)
    .flatMap(moved => lateLines(books, moved))
    .sort((a, b) => a.day.localeCompare(b.day));
}

/**
 * Returns up to two lines for a record. One says that it arrived after its month had been closed, the other that it was cancelled
 * after its month had been closed.
 */
function lateLines(books: Books, { id, ...moved }: Moved): LateApartLine[] {
  const { records, setup } = books;
  const counted = findCountingDay(records, moved.belongsDay, records.takenOf(id), setup.timeZone);
  const known = takenBack(books, id);
  const isStruck = known !== null && !wasClosed(records, counted.day, known.position);
  const line = { ...moved, reversal: false, refs: [id] };
  return [
    ...(counted.late && !isStruck ? [{ ...line, day: counted.day }] : []),
    ...(known && !isStruck
      ? [{ ...line, day: findCountingDay(records, known.day, known, setup.timeZone).day, reversal: true }]
      : []),
  ];
}

function takenBack({ records }: Books, id: string): (Taken & { day: string }) | null {
  const opening = records.openingVoids.get(id);
  return opening ? { ...records.takenOf(opening.id), day: opening.labBusinessDay } : voidOf(records, id);
}

/** The name of the account that the money went into or out of: a front-desk computer's cash drawer, or else the payment mode. */
function accountOf({ setup }: Books, modeCode: string, labComputerId: string | null): string {
  const code = setup.computers.find(({ id }) => id === labComputerId)?.invoiceCode;
  if (isCash(modeCode) && code) return `Drawer ${code}`;
  return setup.invoicing.paymentModes.find(mode => mode.code === modeCode)?.name ?? modeCode;
}

function patientMoney(books: Books): Moved[] {
  return books.patientInvoices.flatMap(({ number: details, records: { placed, money } }) => {
    const offSales = new Map(refundsOffSales(placed, money).map(({ refund, offSalesPaise }) => [refund.id, offSalesPaise]));
    return money.flatMap((record): Moved[] => {
      if (record.type !== 'PatientPaymentTaken' && record.type !== 'PatientRefundGiven') return [];
      const { id, labBusinessDay: belongsDay, modeCode, labComputerId } = record;
      const kind = record.type === 'PatientPaymentTaken' ? 'payment' : 'refund';
      // This list contains only money that doesn't change the lab's profit. If the lab refunds more than it owes the patient, the
      // extra amount lowers the profit. So only the extra amount is left out.
      const amountPaise = record.amountPaise - (offSales.get(id) ?? 0);
      return [{ id, kind, belongsDay, details, account: accountOf(books, modeCode, labComputerId), amountPaise }];
    });
  });
}

function drawerMoney(books: Books): Moved[] {
  const { removals, counts } = books.records;
  const drawer = ({ labComputerId }: { labComputerId: string }) => accountOf(books, 'cash', labComputerId);
  return [
    ...removals.map(
      (removal): Moved => ({
        id: removal.id,
        kind: 'removal',
        belongsDay: removal.labBusinessDay,
        details: joinWords('Cash taken out', removal.note),
        account: drawer(removal),
        amountPaise: removal.amountPaise,
      }),
    ),
    ...counts.map(
      (count): Moved => ({
        id: count.id,
        kind: 'count-difference',
        belongsDay: count.labBusinessDay,
        details: joinWords('Count', count.reason),
        account: drawer(count),
        amountPaise: count.countedPaise - count.expectedPaise,
      }),
    ),
  ];
}

function clientMoney(books: Books): Moved[] {
  const names = namesById(books.setup.invoicing.clients);
  const { clientPayments, clientOpenings } = books.records;
  return [
    ...clientPayments.map(
      ({ id, paidOn, clientId, note, modeCode, amountPaise }): Moved => ({
        id,
        kind: 'client-payment',
        belongsDay: paidOn,
        details: joinWords(names.get(clientId), note),
        account: accountOf(books, modeCode, null),
        amountPaise,
      }),
    ),
    ...clientOpenings.map(
      ({ id, asOf, clientId, note, amountPaise }): Moved => ({
        id,
        kind: 'opening',
        belongsDay: asOf,
        details: joinWords(names.get(clientId), note),
        account: '',
        amountPaise,
      }),
    ),
  ];
}

function vendorMoney(books: Books): Moved[] {
  const names = namesById(books.setup.invoicing.vendors);
  const covered = coveredTests(books);
  return [
    ...books.records.entries
      .filter(({ kind, vendorId }) => kind === 'expense' && vendorId !== null)
      .map(
        ({ id, labBusinessDay, payee, note, modeCode, drawer, labComputerId, amountPaise }): Moved => ({
          id,
          kind: 'vendor-payment',
          belongsDay: labBusinessDay,
          details: joinWords(payee, note),
          account: accountOf(books, modeCode, drawer ? labComputerId : null),
          amountPaise,
        }),
      ),
    ...books.records.vendorEntries.map((entry): Moved => {
      const { id, vendorId, note } = entry;
      const shared = { id, details: joinWords(names.get(vendorId), note), account: '' };
      if (entry.type === 'vendor-opening-balance') {
        return { ...shared, kind: 'opening', belongsDay: entry.asOf, amountPaise: entry.amountPaise };
      }
      // This list shows only amounts that don't change the lab's profit. On an outside lab's invoice, these are the costs of the
      // tests. They were already deducted from the profit when the patients were billed.
      const amountPaise = sum(covered.get(id) ?? [], ({ costPaise }) => costPaise);
      return { ...shared, kind: 'vendor-invoice', belongsDay: entry.labBusinessDay, amountPaise };
    }),
  ];
}
