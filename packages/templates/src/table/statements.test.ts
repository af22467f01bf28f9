/*
 * Checks the printed statements for clients and for outlabs, cell by cell. Each test passes plain
 * data to a table function and compares the finished texts, so formats of dates and amounts are
 * part of what is checked. Both groups share `meta`; the client tests vary one complete statement,
 * while the outlab tests build theirs from single lines.
 */
import { type ClientStatement, tabularReportSchema, type VendorOutlabStatementLine } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import type { TableMeta } from './build.ts';
import { clientStatementTable } from './client-statement.ts';
import { vendorOutlabStatementTable } from './outlab-statement.ts';

/**
 * Asia/Kolkata is 5:30 hours ahead of UTC, so 04:00Z must be printed as 9:30 am.
 */
const meta: TableMeta = { generatedAt: '2026-12-01T04:00:00Z', generatedBy: '', labName: 'City Lab', timeZone: 'Asia/Kolkata' };

/**
 * The figures agree with each other: 100,000 + 0 + 50,000 - 20,000 - 100,000 = 30,000 paise.
 * Amounts are positive for every kind of line, so the minus signs in the table must come from the
 * kind.
 */
const statement: ClientStatement = {
  id: '',
  number: 'S-12',
  clientName: 'Hill Clinic',
  month: '2026-11',
  issuedAt: '2026-12-01T04:00:00Z',
  issuedBy: 'Meera',
  reason: null,
  openingPaise: 100_000,
  changesToEarlierPaise: 0,
  lines: [
    {
      kind: 'patient-invoice',
      day: '2026-11-03',
      patientInvoiceId: '',
      number: 'R1',
      patientName: 'Anna',
      tests: ['ESR', 'Urea'],
      amountPaise: 50_000,
    },
    {
      kind: 'cancellation',
      day: '2026-11-04',
      patientInvoiceId: '',
      number: 'R2',
      patientName: 'Binu',
      reason: 'twice',
      amountPaise: 20_000,
    },
    { kind: 'payment', day: '2026-11-05', modeCode: 'upi', note: 'October', amountPaise: 100_000 },
    { kind: 'payment', day: '2026-11-06', modeCode: 'cash', note: '', amountPaise: 0 },
  ],
  billedPaise: 50_000,
  cancelledPaise: 20_000,
  paidPaise: 100_000,
  closingPaise: 30_000,
  inAdvancePaise: 0,
};

describe("a client's statement", () => {
  it('is printed on the letterhead, with negative amounts for what lowers the debt', () => {
    const table = clientStatementTable(statement, meta);
    expect(table).toMatchObject({
      title: 'Statement S-12',
      subtitle: 'Hill Clinic - Nov 2026 - issued 01-Dec-2026 9:30 am by Meera',
      letterhead: true,
    });
    // The payment of 0 covers two edge cases. Negating 0 gives -0 in JavaScript, yet "0.00" must
    // be printed, and an empty note must leave no colon behind.
    expect(table.sections.map(({ rows }) => rows)).toEqual([
      [
        ['Owed at the start of the month', '1,000.00'],
        ['Changes to earlier months', '0.00'],
        ['Billed', '500.00'],
        ['Cancelled', '-200.00'],
        ['Paid', '-1,000.00'],
        ['Owed at the end of the month', '300.00'],
        ['Paid in advance', '0.00'],
      ],
      [
        ['03-Nov-2026', 'R1 Anna: ESR, Urea', '500.00'],
        ['04-Nov-2026', 'Cancelled R2 Binu: twice', '-200.00'],
        ['05-Nov-2026', 'Payment (upi): October', '-1,000.00'],
        ['06-Nov-2026', 'Payment (cash)', '0.00'],
      ],
    ]);
  });

  it('can be printed however long the reason for issuing it again is', () => {
    // Uncut, this subtitle would have 250 characters: 38 for the name, 58 up to the issuer and 154
    // for the reason in parentheses. The cut to 200 must therefore fall within the reason.
    const clientName = 'Sree Narayana Medical Mission Hospital';
    const again = { ...statement, clientName, issuedBy: 'a staff member', reason: 'x'.repeat(151) };
    const table = clientStatementTable(again, meta);
    expect(table.subtitle).toHaveLength(200);
    expect(table.subtitle).toMatch(/ \(x+…$/);
    // Comparing `error` rather than `success` makes a failing test print what the schema objects
    // to.
    expect(tabularReportSchema.safeParse(table).error).toBeUndefined();
    expect(clientStatementTable({ ...statement, reason: 'A test was missing' }, meta).subtitle).toMatch(
      /Meera \(A test was missing\)$/,
    );
  });
});

describe("an outlab's statement", () => {
  // Gives a complete line, so that a test names only the fields it is about.
  const line = (fields: Partial<VendorOutlabStatementLine>): VendorOutlabStatementLine => ({
    labTestId: '',
    patientInvoiceId: '',
    patientInvoiceNumber: 'R1',
    patientInvoiceDay: '2026-11-02',
    patientName: 'Anna',
    testId: '',
    testName: 'Vitamin D',
    costPaise: 40_000,
    patientInvoiceCancelled: false,
    ...fields,
  });
  // `totalPaise` and `unpricedCount` are 0 in every statement, although the tests expect other
  // totals. These must therefore be worked out from the lines. Without a period, the subtitle
  // shows the two dates.
  const tableOf = (lines: VendorOutlabStatementLine[], period?: string) =>
    vendorOutlabStatementTable(
      { vendorId: '', vendorName: 'North Labs', from: '2026-11-01', to: '2026-11-10', lines, totalPaise: 0, unpricedCount: 0 },
      { ...meta, ...(period && { period }) },
    );

  it('lists every test that was sent, sorted by character code, and adds up the known costs', () => {
    // The lines are passed in the wrong order on purpose. "V" has a lower character code than "a",
    // so "Vitamin D" comes before "afp", which an alphabetical sort would turn round. The
    // cancelled invoice still counts: 400 + 400 = 800.
    const table = tableOf([
      line({ testName: 'afp', costPaise: null }),
      line({ testName: 'Vitamin D', patientInvoiceCancelled: true }),
      line({ patientInvoiceDay: '2026-11-01', patientName: 'Zara' }),
    ]);
    expect(table).toMatchObject({
      title: 'Outlab statement for North Labs',
      subtitle: '01-Nov-2026 to 10-Nov-2026',
      letterhead: true,
    });
    expect(table.sections).toMatchObject([
      {
        heading: 'North Labs',
        rows: [
          ['01-Nov-2026', 'Zara', 'R1', 'Vitamin D', '400.00'],
          ['02-Nov-2026', 'Anna', 'R1', 'Vitamin D (invoice cancelled)', '400.00'],
          ['02-Nov-2026', 'Anna', 'R1', 'afp', 'no cost'],
        ],
        totals: ['3 tests', '1 without a cost', '', 'Total', '800.00'],
      },
    ]);
  });

  it('shows the number of tests in words: "1 test", or "0 tests"', () => {
    // The second cell stays empty when every cost is known.
    expect(tableOf([line({})], '02-Nov-2026').sections[0]?.totals).toEqual(['1 test', '', '', 'Total', '400.00']);
    expect(tableOf([], '02-Nov-2026')).toMatchObject({
      subtitle: '02-Nov-2026',
      sections: [{ totals: ['0 tests', '', '', 'Total', '0.00'] }],
    });
  });
});
