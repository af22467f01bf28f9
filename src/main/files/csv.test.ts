import { expect, it } from 'vitest';
import { parseCsv, toCsv } from './csv.ts';

it('reads back exactly what it wrote, whatever the texts contain', async () => {
  const rows = [
    ['രോഗി', ' padded', 'a "b", c', 'two\r\nlines', '"', ''],
    ['', '=1', "it's"],
  ];
  expect(toCsv(rows)).toBe(`\uFEFFരോഗി," padded","a ""b"", c","two\r\nlines","""",\r\n,=1,it's\r\n`);
  expect(await parseCsv(toCsv(rows))).toEqual(rows);
});

it.each<[string, string[][]]>([
  ['a,"b,c"\n\n , \r\nd', [['a', 'b,c'], ['d']]],
  ['a\rb\r\nc\n', [['a'], ['b'], ['c']]],
  ['5" pipe,"x"y,""', [['5" pipe', 'xy', '']]],
  ['a,', [['a', '']]],
  ['\uFEFF"a"', [['a']]],
  ['', []],
])('reads %j', async (text, rows) => {
  expect(await parseCsv(text)).toEqual(rows);
});

it('refuses a quote that is never closed', async () => {
  await expect(parseCsv('a,"b\nc')).rejects.toThrow('CSV_UNCLOSED_QUOTE');
});
