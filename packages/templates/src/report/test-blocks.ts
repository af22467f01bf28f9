// Builds the body of a report: department headings, tests with their parameters, methods and notes, and the last line, such as
// "End of Report".
import { CONTENT_RIGHT, CONTENT_WIDTH, FONT_SIZE, lines, MARGIN, type PageColumn, rule, SMALL_FONT_SIZE } from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';
import { block, type Draw, NO_PAGE, paragraph, type ReportBlock, sequence, withGap } from './blocks.ts';
import type { ReportModel } from './model.ts';
import type { ReportParameter, ReportTest } from './released-test.ts';

export const TEST_COLUMN: PageColumn = { label: 'Test', x: MARGIN, width: 190, align: 'left' };
export const RESULT_COLUMN: PageColumn = { label: 'Result', x: 232, width: 80, align: 'left' };
export const UNITS_COLUMN: PageColumn = { label: 'Units', x: 318, width: 70, align: 'left' };
export const REFERENCE_COLUMN: PageColumn = { label: 'Reference', x: 394, width: CONTENT_WIDTH - 358, align: 'left' };
export const REPORT_COLUMNS = [TEST_COLUMN, RESULT_COLUMN, UNITS_COLUMN, REFERENCE_COLUMN] as const;

/** The gap between a result or a unit and the next column, in points. */
const CELL_GAP = 4;

/** How far a test's parameters are indented under its heading, in points. */
export const INDENT = 8;
export const PARAMETER_GAP = 2;
export const TEST_GAP = 6;
export const HEADING_GAP = 6;

/** The layout of a parameter's small print (its method and notes), in points. `gap` is the space below the small print. */
export type SmallPrintLook = { gap: number; indent: number };

export const SMALL_PRINT_WITH_GAP: SmallPrintLook = { gap: 6, indent: INDENT };
/**
 * Used if a smaller gap below the small print (methods and notes) saves a page or keeps a test on one page. The small print is
 * indented further, so that it still looks separate from the next parameter.
 */
export const SMALL_PRINT_INDENTED: SmallPrintLook = { gap: PARAMETER_GAP, indent: 2 * INDENT };

interface Cell {
  text: string;
  x: number;
  width: number;
  font: PageFont;
}

/**
 * The width available to a result. A result without a unit may extend to the reference range. If there is no reference range
 * either, the result may extend to the right margin.
 */
function resultWidth(unit: string, reference: string): number {
  if (unit.trim() !== '') return RESULT_COLUMN.width - CELL_GAP;
  const end = reference.trim() === '' ? CONTENT_RIGHT : UNITS_COLUMN.x + UNITS_COLUMN.width - CELL_GAP;
  return end - RESULT_COLUMN.x;
}

/** A row of four cells. Each cell wraps to its own width, and the row is as high as its highest cell. */
export function parameterRow(name: string, parameter: ReportParameter, indent: number, measure: TextMeasure): Draw {
  const { value, mark, unit, referenceText, conditionalReferences } = parameter;
  const reference = [referenceText, ...conditionalReferences].filter(line => line !== '').join('\n');
  const cells: Cell[] = [
    { text: name, x: TEST_COLUMN.x + indent, width: TEST_COLUMN.width - indent, font: 'regular' },
    {
      text: value && mark ? `${value} ${mark}` : value,
      x: RESULT_COLUMN.x,
      width: resultWidth(unit, reference),
      font: 'bold',
    },
    { text: unit, x: UNITS_COLUMN.x, width: UNITS_COLUMN.width - CELL_GAP, font: 'regular' },
    { text: reference, x: REFERENCE_COLUMN.x, width: REFERENCE_COLUMN.width, font: 'regular' },
  ];
  const paragraphs = cells.map(({ text, x, width, font }) => paragraph(text, x, width, font, FONT_SIZE, measure));
  return (y, page) => {
    const drawn = paragraphs.map(draw => draw(y, page));
    return {
      height: Math.max(measure.lineHeight('regular', FONT_SIZE), ...drawn.map(({ height }) => height)),
      boxes: drawn.flatMap(({ boxes }) => boxes),
    };
  };
}

function smallLine(value: string, indent: number, font: PageFont, measure: TextMeasure): Draw {
  return paragraph(value, MARGIN + indent, CONTENT_WIDTH - indent, font, SMALL_FONT_SIZE, measure);
}

export function parameterSmallPrint({ method, notes }: ReportParameter, indent: number, measure: TextMeasure): Draw {
  return sequence([
    ...(method.trim() === '' ? [] : [smallLine(`Method: ${method}`, indent, 'italic', measure)]),
    ...notes.map(note => smallLine(note, indent, 'regular', measure)),
  ]);
}

/** Whether two times mean the same moment, even with different UTC offsets. */
function sameInstant(a: string | null, b: string | null): boolean {
  return a !== null && b !== null && Date.parse(a) === Date.parse(b);
}

/**
 * Draws notes below the test's name: when the sample was collected, and when the result was revised. The collection time is left
 * out if it equals `departmentSampledAt`, the earliest collection time of the department's tests.
 */
export function testNotes(
  { collectedAt, collectedOn, revisedOn }: ReportTest,
  departmentSampledAt: string | null,
  indent: number,
  measure: TextMeasure,
): Draw {
  const notes: Draw[] = [];
  if (collectedAt && !sameInstant(collectedAt, departmentSampledAt)) {
    const line = smallLine(`Collected ${collectedOn}`, indent, 'italic', measure);
    // The collection time isn't printed if the page already shows the same time at its top. Its space stays empty, so that the
    // test has the same height on every page.
    notes.push((y, page) => (sameInstant(collectedAt, page.sampledAt) ? { ...line(y, page), boxes: [] } : line(y, page)));
  }
  if (revisedOn) notes.push(smallLine(`Revised on ${revisedOn}`, indent, 'italic', measure));
  return sequence(notes);
}

/** A test's name as a heading. Each line is underlined, and the underline is as wide as the line's text. */
function testHeading(name: string, measure: TextMeasure): Draw {
  const wrapped = wrapText(name, CONTENT_WIDTH, 'bold', FONT_SIZE, measure);
  const lineHeight = measure.lineHeight('bold', FONT_SIZE);
  const widths = wrapped.map(line => Math.min(measure.textWidth(line, 'bold', FONT_SIZE), CONTENT_WIDTH));
  return y => ({
    height: wrapped.length * lineHeight + PARAMETER_GAP,
    boxes: [
      ...lines(wrapped, MARGIN, y, CONTENT_WIDTH, 'bold', FONT_SIZE, measure),
      ...widths.map((width, index) => rule(MARGIN, y + (index + 1) * lineHeight, width)),
    ],
  });
}

function testPieces(
  test: ReportTest,
  departmentSampledAt: string | null,
  measure: TextMeasure,
  { gap, indent }: SmallPrintLook,
): Draw[] {
  const [first, ...others] = test.parameters;
  if (first && others.length === 0) {
    return [
      withGap(
        sequence([
          parameterRow(test.name, first, 0, measure),
          testNotes(test, departmentSampledAt, 0, measure),
          parameterSmallPrint(first, 0, measure),
        ]),
        PARAMETER_GAP,
      ),
    ];
  }
  const parameter = (shown: ReportParameter): Draw => {
    const smallPrint = parameterSmallPrint(shown, indent, measure);
    const hasSmallPrint = smallPrint(0, NO_PAGE).height > 0;
    return withGap(sequence([parameterRow(shown.name, shown, INDENT, measure), smallPrint]), hasSmallPrint ? gap : PARAMETER_GAP);
  };
  const heading = [testHeading(test.name, measure), testNotes(test, departmentSampledAt, INDENT, measure)];
  // The first parameter is part of the heading's block, so that both stay on the same page.
  return [sequence([...heading, ...(first ? [parameter(first)] : [])]), ...others.map(parameter)];
}

export function testBlocks(
  test: ReportTest,
  departmentSampledAt: string | null,
  measure: TextMeasure,
  smallPrint = SMALL_PRINT_WITH_GAP,
): ReportBlock[] {
  const pieces = testPieces(test, departmentSampledAt, measure, smallPrint);
  if (test.remark.trim() !== '') {
    // The remark is kept on the page of the test's last value. Alone at the top of the next page, it would seem to be about the
    // test below it.
    const remark = smallLine(`Remark: ${test.remark}`, 0, 'regular', measure);
    pieces.push(sequence([...pieces.splice(-1), remark]));
  }
  return pieces.map((piece, index) => block(index === pieces.length - 1 ? withGap(piece, TEST_GAP) : piece, test));
}

export function departmentHeading(title: string, measure: TextMeasure): ReportBlock {
  return block(withGap(paragraph(title, MARGIN, CONTENT_WIDTH, 'bold', 11, measure, 'center'), HEADING_GAP));
}

export function endBlock({ partial, pending, selected }: ReportModel, measure: TextMeasure): ReportBlock {
  const end = partial ? `Pending: ${pending.join(', ')}` : selected ? 'End of selected tests' : 'End of Report';
  const line = paragraph(end, MARGIN, CONTENT_WIDTH, 'bold', FONT_SIZE, measure, partial ? 'left' : 'center');
  const gap: Draw = () => ({ height: TEST_GAP, boxes: [] });
  return block(sequence([gap, line]));
}
