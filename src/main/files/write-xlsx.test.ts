/*
 * Checks the written workbook in two ways: by reading it back with `readTableFile` and by looking
 * at its unpacked XML. The cases at the end call `cell` directly, to show which texts become
 * numbers.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { readTableFile } from './table-file.ts';
import { cell } from './worksheet.ts';
import { writeXlsx } from './write-xlsx.ts';

const COLUMNS = [
  { label: 'Outlab', align: 'left', weight: 3 },
  { label: '1,000.00', align: 'right', weight: 1 },
] as const;
const section = (rows: string[][], totals: string[] | null = null) => ({ heading: 'Sales', columns: [...COLUMNS], rows, totals });

it('writes a workbook whose first sheet can be read again, with amounts as plain numbers', async () => {
  // The last row has one cell more than there are columns. That cell counts as left-aligned, so
  // "5.00" stays a text, while "2,500.00 Dr" in the right-aligned column becomes -2500.
  const rows = [
    ['മലബാർ & "Sons" <Lab>', '1,23,456.78'],
    ['', '2,500.00 Dr'],
    ['', ''],
    ['=HYPERLINK("http://a")\n ', '12'],
    ['beyond', 'the', '5.00'],
  ];
  const workbook = await writeXlsx({ sections: [section(rows, ['Total', '1,20,956.78']), section([])] });
  // The blank third row is missing here because the reader leaves out blank rows. The second
  // section is missing because only the first visible sheet is read.
  expect(await readTableFile('Sales.XLSX', workbook)).toEqual([
    ['Outlab', '1,000.00'],
    ['മലബാർ & "Sons" <Lab>', '123456.78'],
    ['', '-2500'],
    ['=HYPERLINK("http://a")\n ', '12'],
    ['beyond', 'the', '5.00'],
    ['Total', '120956.78'],
  ]);
  const parts = unzipSync(workbook);
  expect(Object.keys(parts)).toEqual([
    '[Content_Types].xml',
    '_rels/.rels',
    'xl/workbook.xml',
    'xl/_rels/workbook.xml.rels',
    'xl/styles.xml',
    'xl/worksheets/sheet1.xml',
    'xl/worksheets/sheet2.xml',
  ]);
  const sheet = strFromU8(parts['xl/worksheets/sheet1.xml'] ?? new Uint8Array());
  // The width is 8 + 6 × the weight, so the weight 3 gives 26.
  expect(sheet).toContain('<col min="1" max="1" width="26" customWidth="1"/>');
  expect(sheet).toContain('<row r="4"></row>'); // an empty row is kept
  expect(sheet).not.toContain('<f>');
});

// A minus sign and "Dr" cancel each other out, so "-1,000.00 Dr" is written as 1000.
it.each([
  ['1,23,456.78', 'right', false, '<c r="B2" s="2"><v>123456.78</v></c>'],
  ['123,456.70', 'right', true, '<c r="B2" s="4"><v>123456.7</v></c>'],
  ['2,500.00 Dr', 'right', false, '<c r="B2" s="3"><v>-2500</v></c>'],
  ['-1,000.00 Dr', 'right', true, '<c r="B2" s="5"><v>1000</v></c>'],
  ['0.00 Dr', 'right', false, '<c r="B2" s="3"><v>0</v></c>'],
  ['2,500.00', 'left', false, 'text'],
  ['1234.50', 'right', false, 'text'],
  ['12', 'right', false, 'text'],
  ['9,999,999,999,999,999.99', 'right', false, 'text'], // more digits than a workbook's number keeps
  ['', 'left', false, ''],
] as const)('writes %j, aligned %s, as a number or a text', (text, align, bold, written) => {
  const asText = `<c r="B2" t="inlineStr"><is><t xml:space="preserve">${text}</t></is></c>`;
  expect(cell('B2', text, align, bold)).toBe(written === 'text' ? asText : written);
});
