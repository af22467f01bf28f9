/*
 * Runs `dayBookTable` on one small November report and compares the sections it returns: headings,
 * rows and totals. The first group passes no closed month, so the balance total comes from the
 * report. The second passes one built by `closedMonth`, whose saved result replaces that total and
 * which adds the two tables of late entries. All tests share `report` and `meta`; a test that
 * needs other data spreads them into a new object, so no test changes what another one reads.
 */
import type { ClosedMonth, DayBookLine, DayBookReport, TabularReport } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import type { TableMeta } from './build.ts';
import { dayBookTable } from './day-book.ts';

const meta: TableMeta = {
  generatedAt: '2026-12-03T04:00:00Z',
  generatedBy: '',
  labName: '',
  period: '01-Nov-2026 to 30-Nov-2026',
};

/**
 * `fields` is spread last, so a test names only what matters to it. The defaults describe an
 * expense that moves no money and isn't late.
 */
const line = (fields: Partial<DayBookLine>): DayBookLine => ({
  kind: 'expense',
  plusPaise: 0,
  minusPaise: 0,
  late: null,
  notInResultPaise: 0,
  details: 'Rent',
  refs: [],
  balancePaise: 0,
  ...fields,
});
/**
 * Lies in November, the month that `closedMonth` closes, so an entry with it belongs to that month
 * although it arrived in December.
 */
const late = { belongsDay: '2026-11-30' };

/**
 * The result is 500,000 - 600,000 = -100,000 paise. The vendor payment leaves the running balance
 * at -100,000, because its 200.00 is kept out of the result. The figures under `sales` and `apart`
 * differ from one another, so a row that reads the wrong field fails the test.
 */
const report: DayBookReport = {
  days: [
    { day: '2026-11-01', lines: [line({ kind: 'sale', details: 'Sales', plusPaise: 500_000, balancePaise: 500_000 })] },
    {
      day: '2026-11-02',
      lines: [
        line({ minusPaise: 600_000, balancePaise: -100_000, late: { belongsDay: '2026-10-31' } }),
        line({ kind: 'vendor-payment', details: 'City Reagents', notInResultPaise: 20_000, balancePaise: -100_000 }),
      ],
    },
  ],
  plusPaise: 500_000,
  minusPaise: 600_000,
  netPaise: -100_000,
  byCategory: [],
  sales: { patientPaysPaise: 500_000, clientPaysPaise: 7, taxPaise: 8 },
  voided: [],
  apart: {
    patientUnpaidPaise: 1,
    clientsOwedPaise: 2,
    vendorsOwedPaise: 3,
    collectedOfSalesPaise: 4,
    paidToVendorsPaise: 5,
    vendorsUnbilledPaise: 6,
  },
  countedElsewhere: [],
  asOfSeq: '1',
};

/**
 * The saved result of 700,000 differs from the report's net of -100,000, so a test can tell which
 * of the two was printed.
 */
const closedMonth = (fields: Partial<ClosedMonth> = {}) => ({
  month: {
    month: '2026-11',
    closedAt: '2026-12-02T04:00:00Z',
    closedBy: '',
    closedByName: 'Meera',
    accounts: [],
    resultPaise: 700_000,
    late: [],
    lateVoided: [],
    lateApart: [],
    ...fields,
  },
  closedOnDay: '2026-12-02',
});

/**
 * Gives undefined if no section has the heading, hence the `?.` at most uses.
 */
const sectionOf = ({ sections }: TabularReport, heading: string) => sections.find(section => section.heading === heading);
const headings = ({ sections }: TabularReport) => sections.map(({ heading }) => heading);

describe('the day book', () => {
  it('lists each line with its amount and the balance after it', () => {
    const table = dayBookTable(report, meta);
    expect(table).toMatchObject({ title: 'Day book', subtitle: meta.period, letterhead: false });
    expect(headings(table)).toEqual(['Day book', 'Sales and figures kept apart']);
    expect(sectionOf(table, 'Day book')).toMatchObject({
      rows: [
        ['01-Nov-2026', 'Sales', '5,000.00', '', '5,000.00 Cr'],
        ['02-Nov-2026', 'Rent · Late, for 31-Oct-2026', '', '6,000.00', '1,000.00 Dr'],
        ['02-Nov-2026', 'City Reagents · Rs 200.00 (not in result)', '', '', '1,000.00 Dr'],
      ],
      totals: ['', 'Total', '5,000.00', '6,000.00', '1,000.00 Dr'],
    });
    // `toEqual` also fixes the order and number of the rows. One paisa prints as 0.01, so each
    // small amount shows which field its row was read from.
    expect(sectionOf(table, 'Sales and figures kept apart')?.rows).toEqual([
      ['Sales paid by patients', '5,000.00'],
      ['Sales paid by clients', '0.07'],
      ['Tax in sales', '0.08'],
      ['Collected of sales', '0.04'],
      ['Patients still unpaid', '0.01'],
      ['Owed by clients', '0.02'],
      ['Owed to vendors', '0.03'],
      ['Paid to vendors', '0.05'],
      ['Vendors not invoiced yet', '0.06'],
    ]);
    // `undefined` skips the closed month, which shows that a note works for an open month too. It
    // ends up in the label of the totals row, at index 1.
    const lacking = dayBookTable(report, meta, undefined, '1 entry not sent yet is not in these totals');
    expect(sectionOf(lacking, 'Day book')?.totals?.[1]).toBe('Total · 1 entry not sent yet is not in these totals');
  });

  it('adds tables of categories and voided entries if there are any', () => {
    const table = dayBookTable(
      {
        ...report,
        byCategory: [{ categoryId: '', name: 'Rent', kind: 'expense', amountPaise: 600_000 }],
        voided: [{ ...line({ minusPaise: 100 }), day: '2026-11-02', reason: 'typed twice' }],
      },
      meta,
    );
    // The two optional tables have fixed places: categories come before the figures kept apart,
    // and voided entries come last.
    expect(headings(table)).toEqual(['Day book', 'By category', 'Sales and figures kept apart', 'Voided entries']);
    expect(sectionOf(table, 'By category')?.rows).toEqual([['Rent', 'Expense', '6,000.00']]);
    expect(sectionOf(table, 'Voided entries')?.rows).toEqual([['Rent · Voided: typed twice', '', '1.00']]);
  });
});

describe('a closed month', () => {
  it('keeps the result saved at closing, and shows who closed the month', () => {
    const table = dayBookTable(report, meta, closedMonth());
    expect(table.subtitle).toBe(`${meta.period} - Closed on 2 Dec by Meera`);
    // Without a name the " by " must go as well, so the pattern is anchored to the end of the
    // subtitle.
    expect(dayBookTable(report, meta, closedMonth({ closedByName: '' })).subtitle).toMatch(/Closed on 2 Dec$/);
    expect(sectionOf(table, 'Day book')?.totals?.at(-1)).toBe('7,000.00 Cr');
    // With nothing late there is one explaining row and no totals, since the result would be the
    // same as the saved one.
    expect(sectionOf(table, 'Late for November, in the result')).toMatchObject({
      rows: [['', 'Nothing for November that counts in the result has come in since it was closed.', '', '']],
      totals: null,
    });
    expect(sectionOf(table, 'Late for November, shown apart')?.rows).toEqual([
      ['', 'No payment, removal or opening balance for November has come in since it was closed.', '', ''],
    ]);
  });

  it('shows what the result would be with late entries; voided entries are listed but not counted', () => {
    // The water line has neither a `day` nor a `late` mark, which covers entries whose arrival
    // date isn't known.
    const month = closedMonth({
      late: [
        { ...line({ details: 'Gas', minusPaise: 10_000, late }), day: '2026-12-05' },
        { ...line({ kind: 'income', details: 'Scrap', plusPaise: 5_000, late }), day: '2026-12-04' },
        line({ details: 'Water', minusPaise: 1_000 }),
      ],
      lateVoided: [{ ...line({ details: 'Tea', minusPaise: 300, late }), day: '2026-12-04', reason: 'not ours' }],
    });
    // The result is 700,000 + 5,000 - 10,000 - 1,000 = 694,000 paise, or 6,940.00; the voided 300
    // for tea is left out. Water has no day and so comes first. Scrap and Tea share a day, and
    // Scrap stays ahead because valid entries are put before voided ones and the sort is stable.
    expect(sectionOf(dayBookTable(report, meta, month), 'Late for November, in the result')).toMatchObject({
      rows: [
        ['', 'Water', '', '10.00'],
        ['04-Dec-2026', 'Scrap · for 30-Nov-2026', '50.00', ''],
        ['04-Dec-2026', 'Tea · for 30-Nov-2026 · Voided: not ours', '', '3.00'],
        ['05-Dec-2026', 'Gas · for 30-Nov-2026', '', '100.00'],
      ],
      totals: ['', 'Had they arrived in time, the result would read', '', '6,940.00 Cr'],
    });
  });

  it('lists a late vendor payment only once, though two records contain it', () => {
    const payment = (details: string, refs: string[]) => ({
      ...line({ kind: 'vendor-payment', details, notInResultPaise: 900, late, refs }),
      day: '2026-12-06',
    });
    // "Known" shares the ref `b` with the record in `lateApart`, so only that record is printed.
    // "Unknown" has just the ref `c`, which no record there contains, so it gets a row of its own
    // with an empty account.
    const month = closedMonth({
      late: [payment('Known', ['a', 'b']), payment('Unknown', ['c'])],
      lateApart: [
        {
          kind: 'vendor-payment',
          day: '2026-12-06',
          belongsDay: '2026-11-30',
          details: 'Paid',
          account: 'Bank',
          amountPaise: 900,
          reversal: false,
          refs: ['b'],
        },
      ],
    });
    expect(sectionOf(dayBookTable(report, meta, month), 'Late for November, shown apart')?.rows).toEqual([
      ['06-Dec-2026', 'Paid · for 30-Nov-2026', 'Bank', '9.00'],
      ['06-Dec-2026', 'Unknown · for 30-Nov-2026', '', '9.00'],
    ]);
  });
});
