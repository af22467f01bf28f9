import type { TabularReport } from '@orvane/contracts';
import { BreakTimer } from '../../core/long-work.ts';
import { amountOf } from './amounts.ts';
import { columnName } from './columns.ts';
import { MAIN, REL, XML } from './namespaces.ts';
import { STYLE } from './styles.ts';
import { escapeXml } from './xml.ts';

type Section = TabularReport['sections'][number];
type Align = Section['columns'][number]['align'];

const MAX_WIDTH = 60;

/** Writes one sheet with the rows, the totals, and a header that stays visible when the user scrolls. */
export async function worksheet({ columns, rows, totals }: Section): Promise<string> {
  const letters = columns.map((_, index) => columnName(index + 1));
  const rowOf = (number: number, texts: readonly string[], bold: boolean, alignOf: (index: number) => Align) => {
    const cells = texts.map((text, index) =>
      cell(`${letters[index] ?? columnName(index + 1)}${number}`, text, alignOf(index), bold),
    );
    return `<row r="${number}">${cells.join('')}</row>`;
  };
  // A row may have more cells than the table has columns. The extra cells are left-aligned. Amounts in them stay text, because
  // only right-aligned amounts are written as numbers.
  const asColumn = (index: number): Align => columns[index]?.align ?? 'left';

  const widths = columns.map(({ weight }, index) => {
    const width = Math.min(MAX_WIDTH, 8 + 6 * weight);
    return `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`;
  });
  const labels = columns.map(({ label }) => label);
  const lines = [rowOf(1, labels, true, () => 'left')];
  const breaks = new BreakTimer();
  for (const row of rows) {
    lines.push(rowOf(lines.length + 1, row, false, asColumn));
    if (breaks.due) await breaks.take();
  }
  if (totals) lines.push(rowOf(lines.length + 1, totals, true, asColumn));

  return [
    `${XML}<worksheet xmlns="${MAIN}" xmlns:r="${REL}">`,
    '<sheetViews><sheetView workbookViewId="0">',
    '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/>',
    '</sheetView></sheetViews>',
    `<cols>${widths.join('')}</cols>`,
    `<sheetData>${lines.join('')}</sheetData>`,
    '</worksheet>',
  ].join('');
}

/**
 * Writes one cell. Texts are marked as text, so that they are never read as formulas. Amounts in right-aligned columns become
 * numbers, so that users can calculate with them.
 */
export function cell(ref: string, text: string, align: Align, bold: boolean): string {
  if (text === '') return '';
  const amount = align === 'right' ? amountOf(text) : undefined;
  if (!amount) {
    const style = bold ? ` s="${STYLE.bold}"` : '';
    return `<c r="${ref}"${style} t="inlineStr"><is><t xml:space="preserve">${escapeXml(text)}</t></is></c>`;
  }
  const [plain, heavy] = amount.balance ? [STYLE.balance, STYLE.boldBalance] : [STYLE.amount, STYLE.boldAmount];
  return `<c r="${ref}" s="${bold ? heavy : plain}"><v>${amount.value}</v></c>`;
}
