import { MAIN, XML } from './namespaces.ts';
import { escapeXml } from './xml.ts';

/** The built-in format with two decimals and digits grouped in threes. Spreadsheet programs have no built-in Indian grouping. */
const AMOUNT_FORMAT_ID = 4;
const BALANCE_FORMAT_ID = 164;
/** Shows a balance with "Cr" or "Dr". A debit balance is stored as a negative number and shown without the minus sign. */
const BALANCE_FORMAT = '#,##0.00 "Cr";#,##0.00 "Dr";0.00 "Cr"';

/** The index of each cell style in the list `cellXfs` below. */
export const STYLE = { text: 0, bold: 1, amount: 2, balance: 3, boldAmount: 4, boldBalance: 5 } as const;

const styled = (format: number, font: 0 | 1): string =>
  `<xf numFmtId="${format}" fontId="${font}" fillId="0" borderId="0" xfId="0"${format ? ' applyNumberFormat="1"' : ''}${font ? ' applyFont="1"' : ''}/>`;

const FONT = '<sz val="11"/><name val="Calibri"/>';

export const STYLES = [
  `${XML}<styleSheet xmlns="${MAIN}">`,
  `<numFmts count="1"><numFmt numFmtId="${BALANCE_FORMAT_ID}" formatCode="${escapeXml(BALANCE_FORMAT)}"/></numFmts>`,
  `<fonts count="2"><font>${FONT}</font><font><b/>${FONT}</font></fonts>`,
  '<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>',
  '<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>',
  '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>',
  '<cellXfs count="6">',
  styled(0, 0),
  styled(0, 1),
  styled(AMOUNT_FORMAT_ID, 0),
  styled(BALANCE_FORMAT_ID, 0),
  styled(AMOUNT_FORMAT_ID, 1),
  styled(BALANCE_FORMAT_ID, 1),
  '</cellXfs>',
  '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>',
  '</styleSheet>',
].join('');
