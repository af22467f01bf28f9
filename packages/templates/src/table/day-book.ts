// The day book on paper. A closed month prints its frozen result, and what came in for it since stands in tables apart.
import type { ClosedMonth, DayBookLine, DayBookReport, LateApartLine, TabularReport, TabularSection } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, figures, joined, left, paiseOrEmpty, right, section, type TableMeta } from './build.ts';
import { formatBalance, formatDay, MONTH_NAMES, shortDay } from './formats.ts';

export interface ClosedMonthShown {
  month: ClosedMonth;
  /** The lab's day on which it was closed. */
  closedOnDay: string;
}

const PLUS_AND_MINUS = [right('Plus (Rs)'), right('Minus (Rs)')];

const plusAndMinus = ({ plusPaise, minusPaise }: DayBookLine): string[] => [paiseOrEmpty(plusPaise), paiseOrEmpty(minusPaise)];

export function dayBookTable(report: DayBookReport, meta: TableMeta, closed?: ClosedMonthShown): TabularReport {
  const { byCategory, voided } = report;
  const sections = [dayBook(report, closed?.month.resultPaise ?? report.netPaise)];
  if (closed) sections.push(lateInResult(closed.month), lateApart(closed.month));
  if (byCategory.length > 0) sections.push(categories(byCategory));
  sections.push(apart(report));
  if (voided.length > 0) sections.push(voidedEntries(voided));
  return build(meta, {
    title: 'Day book',
    ...(closed && { subtitle: joined([meta.labName, meta.period, closingNote(closed)]) }),
    sections,
  });
}

function closingNote({ month: { closedByName }, closedOnDay }: ClosedMonthShown): string {
  return `Closed on ${shortDay(closedOnDay)}${closedByName && ` by ${closedByName}`}`;
}

function dayBook({ days, plusPaise, minusPaise }: DayBookReport, resultPaise: number): TabularSection {
  const rows = days.flatMap(({ day, lines }) =>
    lines.map(line => [formatDay(day), detailsOf(line), ...plusAndMinus(line), formatBalance(line.balancePaise)]),
  );
  return section('Day book', [left('Date', 2), left('Details', 6), ...PLUS_AND_MINUS, right('Balance', 3)], rows, [
    '',
    'Total',
    formatPaise(plusPaise),
    formatPaise(minusPaise),
    formatBalance(resultPaise),
  ]);
}

function detailsOf({ kind, details, notInResultPaise, late }: DayBookLine): string {
  const paid = kind === 'vendor-payment' ? ` · Rs ${formatPaise(notInResultPaise)} (not in result)` : '';
  return `${details}${paid}${late ? ` · Late, for ${formatDay(late.belongsDay)}` : ''}`;
}

const forDay = (details: string, belongsDay: string | undefined): string =>
  belongsDay ? `${details} · for ${formatDay(belongsDay)}` : details;

const voidedDetails = (details: string, reason: string): string => `${details} · Voided: ${reason}`;

const countsInResult = ({ kind }: DayBookLine): boolean => kind !== 'vendor-payment';

const monthName = ({ month }: ClosedMonth): string => MONTH_NAMES[Number(month.slice(-2)) - 1] ?? '';

function lateInResult(closed: ClosedMonth): TabularSection {
  const late = closed.late.filter(countsInResult).map(line => ({
    line,
    details: forDay(line.details, line.late?.belongsDay),
    countsPaise: line.plusPaise - line.minusPaise,
  }));
  // A voided entry no longer counts, but the reader must see that it came and went.
  const voided = closed.lateVoided.filter(countsInResult).map(line => ({
    line,
    details: voidedDetails(forDay(line.details, line.late?.belongsDay), line.reason),
    countsPaise: 0,
  }));
  const arrived = [...late, ...voided].sort((a, b) => compareDays(a.line.day, b.line.day));

  const month = monthName(closed);
  const nothing = `Nothing for ${month} that counts in the result has come in since it was closed.`;
  const resultPaise = closed.resultPaise + sum(arrived, ({ countsPaise }) => countsPaise);
  return section(
    `Late for ${month}, in the result`,
    [left('Arrived', 2), left('Details', 6), ...PLUS_AND_MINUS],
    arrived.length === 0
      ? [['', nothing, '', '']]
      : arrived.map(({ line, details }) => [dayOrEmpty(line.day), details, ...plusAndMinus(line)]),
    arrived.length === 0 ? null : ['', 'Had they arrived in time, the result would read', '', formatBalance(resultPaise)],
  );
}

const dayOrEmpty = (day: string | undefined): string => (day ? formatDay(day) : '');

/** A line without a day comes first. */
function compareDays(a = '', b = ''): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** The void of a payment would else read as one more payment. */
export const apartDetails = ({ details, reversal }: LateApartLine): string => (reversal ? `Voided: ${details}` : details);

function lateApart(closed: ClosedMonth): TabularSection {
  const listed = new Set(closed.lateApart.flatMap(({ refs }) => refs));
  const rows = [
    ...closed.lateApart.map(line => [
      formatDay(line.day),
      forDay(apartDetails(line), line.belongsDay),
      line.account,
      formatPaise(line.amountPaise),
    ]),
    ...closed.late
      .filter(line => !countsInResult(line) && !line.refs.some(ref => listed.has(ref)))
      .map(({ day, details, late, notInResultPaise }) => [
        dayOrEmpty(day),
        forDay(details, late?.belongsDay),
        '',
        formatPaise(notInResultPaise),
      ]),
  ];
  const month = monthName(closed);
  const nothing = `No payment, removal or opening balance for ${month} has come in since it was closed.`;
  return section(
    `Late for ${month}, shown apart`,
    [left('Arrived', 2), left('Details', 5), left('Account', 5), right('Amount (Rs)')],
    rows.length === 0 ? [['', nothing, '', '']] : rows,
  );
}

function categories(byCategory: DayBookReport['byCategory']): TabularSection {
  return section(
    'By category',
    [left('Category', 5), left('Kind', 2), right('Amount (Rs)', 3)],
    byCategory.map(({ name, kind, amountPaise }) => [name, kind === 'expense' ? 'Expense' : 'Income', formatPaise(amountPaise)]),
  );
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

function voidedEntries(voided: DayBookReport['voided']): TabularSection {
  return section(
    'Voided entries',
    [left('Details', 6), ...PLUS_AND_MINUS],
    voided.map(line => [voidedDetails(line.details, line.reason), ...plusAndMinus(line)]),
  );
}
