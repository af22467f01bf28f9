import { strToU8, zipSync } from 'fflate';
import { expect, it } from 'vitest';
import { pack } from './pack.ts';
import { readXlsx } from './read-xlsx.ts';
import { readTableFile } from './table-file.ts';

const WORKBOOK =
  '<workbook><sheets><sheet name="a &gt; > b" sheetId="7" r:id="rId9"/><sheet sheetId="1" r:id="rId1"/></sheets></workbook>';
const RELATIONSHIPS =
  '<Relationships><Relationship Target="worksheets/sheet1.xml" Id="rId1"/><Relationship Id="rId9" Target="/xl/worksheets/prices.xml"/></Relationships>';

/** Creates a workbook as another program would write it, with the given cells on its first sheet. */
const workbook = (sheetData: string, parts: Record<string, string> = {}) =>
  pack(
    Object.entries({
      'xl/workbook.xml': WORKBOOK,
      'xl/_rels/workbook.xml.rels': RELATIONSHIPS,
      'xl/worksheets/prices.xml': `<worksheet><cols><col min="1"/></cols><sheetData>${sheetData}</sheetData></worksheet>`,
      ...parts,
    }).map(([name, text]) => ({ name, text })),
  );
const STRINGS =
  '<sst><si><t>one</t></si><si><r><rPr><b/></rPr><t>t</t></r><r><t xml:space="preserve">wo </t></r></si><si/></sst>';

it.each<[string, string, string[][]]>([
  [
    'shared texts and a skipped cell',
    '<row r="1"><c r="A1" t="s" s="4"><v>1</v></c><c s="1" t="s" r="C1"><v>0</v></c></row>',
    [['two ', '', 'one']],
  ],
  ['a shared text that is not there', '<row><c t="s"><v>9</v></c><c t="s"><v/></c><c><v>1</v></c></row>', [['', '', '1']]],
  ['cells without a place', '<row><c r="B1"><v>1</v></c><c><v>2</v></c><c r="A1"><v>3</v></c></row>', [['3', '1', '2']]],
  ['rows and cells that close themselves', '<row r="1"/><row><c r="A2"/><c r="B2"><v>5</v></c></row><row></row>', [['', '5']]],
  [
    'a formula by its saved value',
    '<row><c t="str"><f>A1&amp;"x"</f><v>a&amp;lt;</v></c><c t="b"><v>1</v></c><c t="b"><v>0</v></c></row>',
    [['a&lt;', 'TRUE', 'FALSE']],
  ],
  [
    'entities',
    '<row><c t="inlineStr"><is><t>&#233;&#xE9;&#1114112;&copy;<![CDATA[<&lt;]]></t></is></c></row>',
    [['éé&#1114112;&copy;<&lt;']],
  ],
  ['prefixes and remarks', '<x:row><!-- <row> --><x:c r="A1" x:note=">"><x:v>7</x:v></x:c></x:row>', [['7']]],
  [
    'a price that was stored with an error',
    '<row><c><v>33.299999999999997</v></c><c t="str"><v>33.299999999999997</v></c></row>',
    [['33.3', '33.299999999999997']],
  ],
])('reads %s', async (_, sheetData, rows) => {
  expect(await readXlsx(await workbook(sheetData, { 'xl/sharedStrings.xml': STRINGS }))).toEqual(rows);
});

it.each<[string, string, string, string]>([
  ['is left out', '', '<c><f>B2*1.1</f></c>', '=…'],
  ['is empty', '', '<c><f>B2*1.1</f><v></v></c>', '=…'],
  ['waits for the workbook to be opened', '<calcPr calcId="1" fullCalcOnLoad="1"/>', '<c><f>B2*1.1</f><v>0</v></c>', '=…'],
  ['comes to 0', '<calcPr calcId="1"/>', '<c><f>B2*0</f><v>0</v></c>', '0'],
  ['comes to no text', '', '<c t="str"><f>""</f><v></v></c>', ''],
  ['is typed as 0', '<calcPr fullCalcOnLoad="1"/>', '<c><v>0</v></c>', '0'],
])('recognises a formula that was never calculated: its value %s', async (_, settings, cell, text) => {
  const bytes = await workbook(`<row><c t="inlineStr"><is><t>HB</t></is></c>${cell}</row>`, {
    'xl/workbook.xml': WORKBOOK.replace('</workbook>', `${settings}</workbook>`),
  });
  expect(await readXlsx(bytes)).toEqual([['HB', text]]);
});

const CALCULATED_WHEN_OPENED = WORKBOOK.replace('</workbook>', '<calcPr fullCalcOnLoad="1"/></workbook>');

it.each<[string, string, string[][]]>([
  [
    'are written as 0',
    '<row><c t="str"><v>HB</v></c><c><f t="array" ref="B1:C2">A1:A2*1.1</f><v>0</v></c><c><v>0</v></c><c><v>0</v></c></row>' +
      '<row><c t="str"><v>CBC</v></c><c><v>0</v></c><c><v>150</v></c></row><row><c t="str"><v>ESR</v></c><c><v>0</v></c></row>',
    [
      ['HB', '=…', '=…', '0'],
      ['CBC', '=…', '150'],
      ['ESR', '0'],
    ],
  ],
  [
    'are left out',
    '<row><c t="str"><v>HB</v></c><c><f t="array" ref="B1:C3">A1:A3</f></c></row>' +
      '<row><c r="A2" t="str"><v>CBC</v></c><c r="C2" s="1"/></row><row><c r="A3"/></row><row><c t="str"><v>ESR</v></c></row>',
    [['HB', '=…', '=…'], ['CBC', '=…', '=…'], ['ESR']],
  ],
  [
    'are prices typed over a formula that was copied down',
    '<row><c><f t="shared" ref="A1:A2" si="0">B1</f><v>0</v></c></row><row><c><v>0</v></c></row>',
    [['=…'], ['0']],
  ],
])('recognises array formulas that were never calculated: their cells %s', async (_, sheetData, rows) => {
  expect(await readXlsx(await workbook(sheetData, { 'xl/workbook.xml': CALCULATED_WHEN_OPENED }))).toEqual(rows);
});

it('reads the same dates from workbooks that count from 1900 and from 1904', async () => {
  const row =
    '<row><c s="1"><v>44889</v></c><c s="2"><v>44889</v></c><c s="3"><v>44889</v></c><c><v>44889</v></c><c s="1"><v/></c></row>';
  const styles =
    '<styleSheet><numFmts><numFmt numFmtId="164" formatCode="dd\\-mmm"/><numFmt numFmtId="165" formatCode="[Red]0.00&quot; a day&quot;"/></numFmts>' +
    '<cellStyleXfs><xf numFmtId="14"/></cellStyleXfs><cellXfs><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="164"/><xf numFmtId="165"/></cellXfs></styleSheet>';
  const read = async (settings: string) =>
    readXlsx(
      await workbook(row, { 'xl/styles.xml': styles, 'xl/workbook.xml': WORKBOOK.replace('<sheets>', `${settings}<sheets>`) }),
    );
  expect(await read('<workbookPr date1904="1"/>')).toEqual([['46351', '46351', '44889', '44889', '']]);
  expect(await read('<workbookPr date1904="0"/>')).toEqual([['44889', '44889', '44889', '44889', '']]);
});

it('reads the first visible sheet', async () => {
  const bytes = await workbook('<row><c><v>150</v></c></row>', {
    'xl/workbook.xml': WORKBOOK.replace(
      '<sheets>',
      '<sheets><sheet state="hidden" r:id="rId1"/><sheet state="veryHidden" r:id="rId1"/>',
    ),
    'xl/worksheets/sheet1.xml': '<worksheet><sheetData><row><c><v>120</v></c></row></sheetData></worksheet>',
  });
  expect(await readXlsx(bytes)).toEqual([['150']]);
});

it('marks the rows covered by a merged cell', async () => {
  const rows =
    '<row r="2"><c><v>1</v></c><c><v>46351</v></c></row><row r="4"><c><v>2</v></c></row><row r="5"><c><v>3</v></c></row>';
  const bytes = await workbook(rows, {
    'xl/worksheets/prices.xml': `<worksheet><sheetData>${rows}</sheetData><mergeCells><mergeCell ref="B2:C4"/></mergeCells></worksheet>`,
  });
  expect(await readXlsx(bytes)).toEqual([['1', '46351'], ['2', '(merged)'], ['3']]);
});

const rows = (count: number) => '<row><c><v>1</v></c></row><row><c><v> </v></c></row>'.repeat(count);

it.each<[string, () => Uint8Array | Promise<Uint8Array>, string]>([
  ['a text', () => strToU8('short_code,price'), 'NOT_A_WORKBOOK'],
  ['nothing', () => new Uint8Array(), 'NOT_A_WORKBOOK'],
  ['another archive', () => zipSync({ 'a.txt': strToU8('a') }), 'NOT_A_WORKBOOK'],
  ['a workbook without its sheet', () => workbook('', { 'xl/_rels/workbook.xml.rels': '' }), 'NOT_A_WORKBOOK'],
  ['a sheet that breaks off', () => workbook('<row><c r="A1'), 'NOT_A_WORKBOOK'],
  ['an endless text', () => workbook(`<row><c><v>${'&#49;'.repeat(250_000)}</v></c></row>`), 'NOT_A_WORKBOOK'],
  ['a damaged sheet', async () => (await workbook(rows(50))).map((byte, at) => (at === 480 ? byte ^ 1 : byte)), 'NOT_A_WORKBOOK'],
  ['too many rows', () => workbook(rows(5001)), 'TOO_MANY_ROWS'],
  ['a cell far to the right', () => workbook('<row><c r="ZZZZZZ1"><v>1</v></c></row>'), 'FILE_TOO_BIG'],
  ['many rows that reach far to the right', () => workbook('<row><c r="XFD1"/></row>'.repeat(200)), 'FILE_TOO_BIG'],
  [
    'endless merged cells',
    () => workbook(`<row r="9999999"><c><v>1</v></c></row><mergeCell ref="A1:A9999999"/>`),
    'FILE_TOO_BIG',
  ],
  [
    'endless tags, in one cell and in one shared text',
    () =>
      workbook(`<row><c>${'<v>1'.repeat(5_000_000)}`, {
        'xl/sharedStrings.xml': `<si>${'<t>1'.repeat(5_000_000)}`,
      }),
    'FILE_TOO_BIG',
  ],
  [
    'one long text in many cells',
    () =>
      workbook('<row><c t="s"><v>0</v></c></row>'.repeat(100), {
        'xl/sharedStrings.xml': `<si><t>${'long'.repeat(250_000)}</t></si>`,
      }),
    'FILE_TOO_BIG',
  ],
])('refuses %s', async (_, bytes, code) => {
  await expect(readTableFile('rates.xlsx', await bytes())).rejects.toMatchObject({ code });
});

it.each<[string, () => ReturnType<typeof workbook>]>([
  ['a tag of equal signs', () => workbook(`<row><c ${'='.repeat(500_000)}/></row>`)],
  [
    'a long number format that many styles use',
    () =>
      workbook('', {
        'xl/workbook.xml': WORKBOOK.replace('<sheets>', '<workbookPr date1904="1"/><sheets>'),
        'xl/styles.xml':
          `<styleSheet><numFmt numFmtId="164" formatCode="${'\\0'.repeat(100_000)}"/>` +
          `<cellXfs>${'<xf numFmtId="164"/>'.repeat(10_000)}</cellXfs></styleSheet>`,
      }),
  ],
])('reads %s quickly', async (_, make) => {
  const bytes = await make();
  const before = process.threadCpuUsage();
  await readXlsx(bytes);
  const { user } = process.threadCpuUsage(before);
  expect(user / 1000).toBeLessThan(1000); // milliseconds; with nested searches through the text, it would take many seconds
});

it.each([
  ['rates.txt', new Uint8Array(), 'NOT_A_TABLE_FILE'],
  ['rates.csv', new Uint8Array(5 * 1024 * 1024 + 1), 'FILE_TOO_BIG'],
  ['rates.csv', strToU8('a\n\n'.repeat(5001)), 'TOO_MANY_ROWS'],
])('refuses %s with the right reason', async (name, bytes, code) => {
  await expect(readTableFile(name, bytes)).rejects.toMatchObject({ code });
});

it('doesn’t count blank rows', async () => {
  expect(await readTableFile('rates.xlsx', await workbook(rows(5000)))).toHaveLength(5000);
  expect(await readTableFile('Rates.CSV', strToU8('a\n\n'.repeat(5000)))).toHaveLength(5000);
});
