import { describe, expect, it } from 'vitest';
import { tabularReportSchema } from './table-report.ts';

const column = { label: 'Amount', align: 'right', weight: 1 };
const section = { heading: null, columns: [column, column, column], rows: [['a', 'b', 'c']], totals: null };
const reportOf = (fields: object, sections: object[] = [section]) => ({
  title: 'Day book',
  subtitle: '',
  generatedAt: '2026-11-08T04:00:00Z',
  generatedBy: '',
  letterhead: true,
  sections,
  ...fields,
});

describe('a table report', () => {
  it('reports for every row and for the totals how many cells they must have', () => {
    const rows = [['a', 'b', 'c'], ['a', 'b'], [], ['a', 'b', 'c']];
    const report = reportOf({}, [section, { ...section, rows, totals: ['a', 'b', 'c', 'd'] }]);
    expect(tabularReportSchema.safeParse(report).error?.issues).toMatchObject([
      { path: ['sections', 1, 'rows', 1], message: 'Row 2 must have 3 cells' },
      { path: ['sections', 1, 'rows', 2], message: 'Row 3 must have 3 cells' },
      { path: ['sections', 1, 'totals'], message: 'Totals must have 3 cells' },
    ]);
  });

  it('accepts any characters in cells, and the maximum number of rows', () => {
    const cell = `Line\r\n${'\u0000'.repeat(1994)}`;
    const report = reportOf({}, [{ ...section, rows: Array(20_000).fill([cell, '', '']), totals: ['', '', ''] }]);
    expect(tabularReportSchema.parse(report)).toEqual(report);
  });

  it.each([
    ['no section', reportOf({}, [])],
    ['21 sections', reportOf({}, Array(21).fill(section))],
    ['20001 rows', reportOf({}, [{ ...section, rows: Array(20_001).fill(['a', 'b', 'c']) }])],
    ['a cell of 2002 units, though 1001 characters', reportOf({}, [{ ...section, rows: [['a', 'b', '😀'.repeat(1001)]] }])],
    ['no column', reportOf({}, [{ ...section, columns: [], rows: [] }])],
    ['13 columns', reportOf({}, [{ ...section, columns: Array(13).fill(column), rows: [] }])],
    ['a column without weight', reportOf({}, [{ ...section, columns: [{ ...column, weight: 0 }], rows: [] }])],
    ['a blank title', reportOf({ title: '  ' })],
  ])('is refused with %s', (_, report) => {
    expect(tabularReportSchema.safeParse(report).success).toBe(false);
  });
});
