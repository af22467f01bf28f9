// The months of the lab's books: which are closed, which can be closed, and which late records have arrived for them.
import { randomUUID } from 'node:crypto';
import type { ClosedMonth, MoneyMonth } from '@orvane/contracts';
import { DAY_MS, rangeInstants } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { monthOf } from '../books/closed-months.ts';
import { booksOf } from '../books/lab-books.ts';
import type { Records } from '../books/records.ts';
import { discountRequests } from '../discounts/requests.ts';
import { serverFlags } from '../flags/list.ts';
import type { Lab } from '../lab.ts';
import { conflict, notFound } from '../refusal.ts';
import type { Ask } from '../routes.ts';
import { lateApart } from './late-apart.ts';
import { dayBookLines } from './lines.ts';
import { dayBook, shownLine, voidedLine } from './report.ts';

/** All months from the first money record until now. */
export function moneyMonths(lab: Lab): MoneyMonth[] {
  const books = booksOf(lab);
  const { records, today, setup } = books;
  const { closings } = records;
  const thisMonth = monthOf(today);
  const closed = closings.at(-1)?.month ?? '';
  let isNext = true;
  return monthsUpTo(closings[0]?.month ?? firstMonth(records, thisMonth), thisMonth).map((month): MoneyMonth => {
    const open = { month, closedAt: null, closedBy: null, closedByName: null, warnings: null };
    if (month <= closed) {
      const closing = closings.find(one => one.month === month);
      if (!closing) return { ...open, status: 'closed' };
      const { closedAt, closedBy } = closing;
      return { ...open, status: 'closed', closedAt, closedBy, closedByName: setup.staffNames.get(closedBy) ?? '' };
    }
    if (!isNext || month === thisMonth) return { ...open, status: 'open' };
    isNext = false;
    return { ...open, status: 'closable', warnings: warningsFor(lab, books, month) };
  });
}

/**
 * Warns of anything that may still change the month's figures, such as computers that haven't synced. The month can be closed
 * anyway.
 */
function warningsFor(lab: Lab, books: Books, month: string): MoneyMonth['warnings'] {
  const ended = Date.parse(rangeInstants(daysOf(month), books.setup.timeZone).to);
  return {
    computersBehind: lab.setup.computers
      .filter(({ blockedAt, retiredAt }) => !blockedAt && !retiredAt)
      .map(({ id, name }) => ({ id, name, lastSyncedAt: lab.seen(id).lastSyncedAt }))
      .filter(({ lastSyncedAt }) => !lastSyncedAt || Date.parse(lastSyncedAt) <= ended),
    openFlags: serverFlags(books.records).filter(({ settledAt }) => !settledAt).length,
    waitingDiscounts: discountRequests(books).length,
  };
}

function firstMonth(records: Records, thisMonth: string): string {
  const { invoices, entries, vendorEntries, counts, removals, clientPayments, voids } = records;
  // Voided entries are ignored. Otherwise one entry with a mistyped year could add years of empty months, and users would have to
  // close them all.
  const standing = entries.filter(({ id }) => !voids.has(id));
  const days = [
    ...[...invoices.values()].map(({ placed }) => placed.labBusinessDay),
    ...[...standing, ...counts, ...removals].map(({ labBusinessDay }) => labBusinessDay),
    // Opening balances are left out, because they are dated before the lab's books begin. With them, the first month would be too
    // early.
    ...vendorEntries.flatMap(entry => (entry.type === 'vendor-invoice' ? [entry.labBusinessDay] : [])),
    ...clientPayments.map(({ paidOn }) => paidOn),
  ];
  return days.reduce((first, day) => (monthOf(day) < first ? monthOf(day) : first), thisMonth);
}

function monthsUpTo(first: string, last: string): string[] {
  const months = [first];
  for (let month = monthAfter(first); month <= last; month = monthAfter(month)) months.push(month);
  return months;
}

const monthAfter = (month: string): string => monthOf(new Date(Date.parse(`${month}-01`) + 31 * DAY_MS).toISOString());

export const daysOf = (month: string): { from: string; to: string } => ({
  from: `${month}-01`,
  to: new Date(Date.parse(`${monthAfter(month)}-01`) - DAY_MS).toISOString().slice(0, 10),
});

export function closedMonth(lab: Lab, month: string): ClosedMonth {
  const books = booksOf(lab);
  const closing = books.records.closings.find(one => one.month === month);
  if (!closing) throw notFound();
  const { closedAt, closedBy, resultPaise } = closing;
  const late = dayBookLines(books).filter(line => line.late && monthOf(line.late.belongsDay) === month);
  return {
    month,
    closedAt,
    closedBy,
    closedByName: books.setup.staffNames.get(closedBy) ?? '',
    // No screen shows the month's ledger accounts, so this list is left empty.
    accounts: [],
    resultPaise,
    late: late.filter(({ voided }) => voided === null).map(line => ({ ...shownLine(line, 0), day: line.day })),
    lateVoided: late.flatMap(voidedLine),
    lateApart: lateApart(books, month),
  };
}

/** Closes a month forever. Throws if the month hasn't ended, or if an earlier month is still open. */
export function closeMonth({ lab, param, change }: Ask<'month'>): MoneyMonth {
  const month = param('month');
  const find = () => moneyMonths(lab).find(one => one.month === month);
  if (find()?.status !== 'closable') throw conflict('MONTH_NOT_CLOSABLE');
  const resultPaise = dayBook(booksOf(lab), daysOf(month)).netPaise;
  const id = randomUUID();
  change({ action: 'money-month.closed', targetId: id, after: { month, resultPaise } }, {}, [
    { aggregateType: 'money-month', aggregateId: id, type: 'MonthClosed', payload: { month, resultPaise } },
  ]);
  const closed = find();
  if (!closed) throw notFound();
  return closed;
}
