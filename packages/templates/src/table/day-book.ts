// The printed day book. A closed month shows the profit or loss saved at closing, and entries that arrived later are in separate
// tables.
import type { ClosedMonth, DayBookLine, DayBookReport, LateApartLine, TabularReport, TabularSection } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import {
  build,
  figures,
  joinTexts,
  left,
  paiseOrEmpty,
  right,
  type SummedColumn,
  section,
  summedSection,
  type TableMeta,
} from './build.ts';
import { formatBalance, formatDay, MONTH_NAMES, shortDay } from './formats.ts';

/**
 * The date is passed beside the month because `closedAt` is a point in time: near midnight, its
 * date in UTC can differ from the one in the lab.
 */
export interface ClosedMonthShown {
  month: ClosedMonth;
  /** The date on which the month was closed, in the lab's time zone. */
  closedOnDay: string;
}

/**
 * Only the two amounts, so that the same column functions serve full lines, voided lines and the
 * placeholder row in `lateInResult`.
 */
type Moved = Pick<DayBookLine, 'plusPaise' | 'minusPaise'>;

const plusOf = ({ plusPaise }: Moved): string => paiseOrEmpty(plusPaise);
const minusOf = ({ minusPaise }: Moved): string => paiseOrEmpty(minusPaise);

/** Builds the printed day book, which lists the lab's income and expenses by day. `note` says what is missing from its totals. */
export function dayBookTable(report: DayBookReport, meta: TableMeta, closed?: ClosedMonthShown, note?: string): TabularReport {
  const { byCategory, voided } = report;
  // `??` and not `||`: a month saved with a result of exactly 0 must show 0, not the net of the
  // report.
  const sections = [dayBook(report, closed?.month.resultPaise ?? report.netPaise, note)];
  // Both tables are added for a closed month even if nothing arrived late; each then says so in a
  // row of its own.
  if (closed) sections.push(lateInResult(closed.month), lateApart(closed.month));
  if (byCategory.length > 0) sections.push(categories(byCategory));
  sections.push(apart(report));
  if (voided.length > 0) sections.push(voidedEntries(voided));
  return build(meta, {
    title: 'Day book',
    note: closed && closingNote(closed),
    sections,
  });
}

/**
 * An empty `closedByName` makes the inner `&&` yield an empty string, so the note ends after the
 * date.
 */
function closingNote({ month: { closedByName }, closedOnDay }: ClosedMonthShown): string {
  return `Closed on ${shortDay(closedOnDay)}${closedByName && ` by ${closedByName}`}`;
}

/**
 * The plus and minus totals come from the report, but the balance total is `resultPaise`. In a
 * closed month it can therefore differ from plus minus minus, and from the balance of the last
 * line.
 */
function dayBook({ days, plusPaise, minusPaise }: DayBookReport, resultPaise: number, note?: string): TabularSection {
  // Copies the day onto every line, because the table is flat and each row prints its own date. A
  // day without lines gives no row.
  const entries = days.flatMap(({ day, lines }) => lines.map(line => ({ ...line, day })));
  return summedSection('Day book', entries, [
    left('Date', 2, entry => formatDay(entry.day), ''),
    left('Details', 6, detailsOf, joinTexts(['Total', note], ' · ')),
    right('Plus (Rs)', 2, plusOf, formatPaise(plusPaise)),
    right('Minus (Rs)', 2, minusOf, formatPaise(minusPaise)),
    right('Balance', 3, entry => formatBalance(entry.balancePaise), formatBalance(resultPaise)),
  ]);
}

/**
 * A vendor payment doesn't change the result, so its amount is written into the text, as in "City
 * Reagents · Rs 200.00 (not in result)".
 */
function detailsOf({ kind, details, notInResultPaise, late }: DayBookLine): string {
  const paid = kind === 'vendor-payment' ? ` · Rs ${formatPaise(notInResultPaise)} (not in result)` : '';
  return `${details}${paid}${late ? ` · Late, for ${formatDay(late.belongsDay)}` : ''}`;
}

/**
 * Late entries are dated by their arrival, so the day they belong to has to be in the text.
 * Without such a day the text stays as it is.
 */
const forDay = (details: string, belongsDay: string | undefined): string =>
  belongsDay ? `${details} · for ${formatDay(belongsDay)}` : details;

const voidedDetails = (details: string, reason: string): string => `${details} · Voided: ${reason}`;

/**
 * Decides which late table a line goes to: `lateInResult` keeps the lines for which this is true,
 * and `lateApart` considers the others. Both must use the same test, or a line could appear twice
 * or not at all.
 */
const countsInResult = ({ kind }: DayBookLine): boolean => kind !== 'vendor-payment';

/**
 * For "2026-11", the last two characters give 11, and index 10 is November. A number outside 1 to
 * 12 gives an empty name.
 */
const monthName = ({ month }: ClosedMonth): string => MONTH_NAMES[Number(month.slice(-2)) - 1] ?? '';

/**
 * Works out what the result would be by adding the late lines to the saved result, which itself
 * stays unchanged. The sum covers `late` only, so with nothing but voided entries it equals the
 * saved result.
 */
function lateInResult(closed: ClosedMonth): TabularSection {
  const late = closed.late
    .filter(countsInResult)
    .map(line => ({ ...line, details: forDay(line.details, line.late?.belongsDay) }));
  const voided = closed.lateVoided.filter(countsInResult).map(line => ({
    ...line,
    details: voidedDetails(forDay(line.details, line.late?.belongsDay), line.reason),
  }));
  // A voided entry doesn't count, but is listed so that readers see that it existed.
  const resultPaise = closed.resultPaise + sum(late, ({ plusPaise, minusPaise }) => plusPaise - minusPaise);
  // Spreading makes a new array, so sorting doesn't reorder the caller's data. On the same day,
  // valid entries stay ahead of voided ones.
  const arrived = [...late, ...voided].sort((a, b) => compareDays(a.day, b.day));

  const month = monthName(closed);
  const heading = `Late for ${month}, in the result`;
  // `day` is optional because the placeholder row has none. In the totals row, the last column
  // holds the corrected result with Cr or Dr, not a sum of the minus amounts.
  const columns: SummedColumn<Moved & { day?: string | undefined; details: string }>[] = [
    left('Arrived', 2, line => dayOrEmpty(line.day), ''),
    left('Details', 6, line => line.details, 'Had they arrived in time, the result would read'),
    right('Plus (Rs)', 2, plusOf, ''),
    right('Minus (Rs)', 2, minusOf, formatBalance(resultPaise)),
  ];
  if (arrived.length > 0) return summedSection(heading, arrived, columns);
  const details = `Nothing for ${month} that counts in the result has come in since it was closed.`;
  // Uses the same columns, but `section` leaves out their totals. The zero amounts print as empty
  // cells.
  return section(heading, [{ details, plusPaise: 0, minusPaise: 0 }], columns);
}

const dayOrEmpty = (day: string | undefined): string => (day ? formatDay(day) : '');

/** Compares two days for sorting. A missing day comes first. */
function compareDays(a = '', b = ''): number {
  // Days are written as year, month, day with leading zeros, so comparing them as strings puts
  // them in date order. The empty default is smaller than any day.
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** Without "Voided:", the reversal of a payment would look like a second payment. */
export const lateEntryDetails = ({ details, reversal }: LateApartLine): string => (reversal ? `Voided: ${details}` : details);

interface ApartRow {
  day?: string | undefined;
  details: string;
  account: string;
  /** The row's amount; null for a row that only says that there are no entries. */
  amountPaise: number | null;
}

function lateApart(closed: ClosedMonth): TabularSection {
  // A late payment to a vendor can be in both `lateApart` and `late`. The refs show which records
  // are about the same payment.
  const listed = new Set(closed.lateApart.flatMap(({ refs }) => refs));
  // One shared ref is enough to drop a line: with `b` listed, a line with the refs `a` and `b` is
  // left out. A line without refs can't be matched and is kept.
  const unlisted = closed.late.filter(line => !countsInResult(line) && !line.refs.some(ref => listed.has(ref)));
  // Records from `lateApart` come first, in their given order, followed by the unmatched lines.
  // Those carry no account, and their amount is in `notInResultPaise`.
  const rows: ApartRow[] = [
    ...closed.lateApart.map(line => ({ ...line, details: forDay(lateEntryDetails(line), line.belongsDay) })),
    ...unlisted.map(({ day, details, late, notInResultPaise }) => ({
      day,
      details: forDay(details, late?.belongsDay),
      account: '',
      amountPaise: notInResultPaise,
    })),
  ];
  const month = monthName(closed);
  const details = `No payment, removal or opening balance for ${month} has come in since it was closed.`;
  // Null keeps the amount cell empty; a 0 would be formatted as an amount.
  if (rows.length === 0) rows.push({ details, account: '', amountPaise: null });
  return section(`Late for ${month}, shown apart`, rows, [
    left('Arrived', 2, row => dayOrEmpty(row.day)),
    left('Details', 5, row => row.details),
    left('Account', 5, row => row.account),
    right('Amount (Rs)', 2, ({ amountPaise }) => (amountPaise === null ? '' : formatPaise(amountPaise))),
  ]);
}

function categories(byCategory: DayBookReport['byCategory']): TabularSection {
  return section('By category', byCategory, [
    left('Category', 5, category => category.name),
    left('Kind', 2, ({ kind }) => (kind === 'expense' ? 'Expense' : 'Income')),
    right('Amount (Rs)', 3, category => formatPaise(category.amountPaise)),
  ]);
}

function apart({ sales, apart }: DayBookReport): TabularSection {
  return figures('Sales and figures kept apart', [
    ['Sales paid by patients', { paise: sales.patientPaysPaise }],
    ['Sales paid by clients', { paise: sales.clientPaysPaise }],
    ['Tax in sales', { paise: sales.taxPaise }],
    ['Collected of sales', { paise: apart.collectedOfSalesPaise }],
    ['Patients still unpaid', { paise: apart.patientUnpaidPaise }],
    ['Owed by clients', { paise: apart.clientsOwedPaise }],
    ['Owed to vendors', { paise: apart.vendorsOwedPaise }],
    ['Paid to vendors', { paise: apart.paidToVendorsPaise }],
    ['Vendors not invoiced yet', { paise: apart.vendorsUnbilledPaise }],
  ]);
}

/**
 * Has no totals row, as these amounts count towards nothing. The reason is part of the details.
 */
function voidedEntries(voided: DayBookReport['voided']): TabularSection {
  return section('Voided entries', voided, [
    left('Details', 6, line => voidedDetails(line.details, line.reason)),
    right('Plus (Rs)', 2, plusOf),
    right('Minus (Rs)', 2, minusOf),
  ]);
}
