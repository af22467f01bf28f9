// Draws everything around the body of a report or invoice page: letterhead, patient, column headings, status and page number.
import type { PrintedLetterheadFrame } from '../letterhead/index.ts';
import { fitEnd, fitLine, type TextMeasure, toSingleSpaces, wrapBy } from '../text/index.ts';
import type { PageGeometry } from './geometry.ts';
import { type Align, type LaidOutPage, type PageBox, rule, text } from './marks.ts';
import { drawFooter, drawHeader, type PlainLetterhead } from './plain-letterhead.ts';
import { CONTENT_WIDTH, FONT_SIZE, HALF_CONTENT_WIDTH, MARGIN, PAGE_MIDDLE_X } from './sizes.ts';

export interface PageColumn {
  label: string;
  x: number;
  width: number;
  align: Align;
}

/** A row with two labels and their values. If a label is empty, its half of the row prints nothing. */
export type PatientRow = readonly [leftLabel: string, leftValue: string, rightLabel: string, rightValue: string];

/** "blank" leaves the space empty for paper that already has a letterhead. */
export type LetterheadSpace = 'print' | 'blank';

export interface PageFrame {
  letterhead: PlainLetterhead;
  letterheadSpace: LetterheadSpace;
  patientRows: readonly PatientRow[];
  columns: readonly PageColumn[];
  /** A note about the whole document that is printed on every page, such as "Partial report". */
  status?: string | undefined;
  geometry: PageGeometry;
  /** The designed letterhead, if the lab has one. It replaces the plain one, and may show the page number itself. */
  printedLetterhead?: PrintedLetterheadFrame | undefined;
}

const PATIENT_ROWS = 5;
const PATIENT_ROW_HEIGHT = 13;
const LABEL_WIDTH = 64;
const COLON_WIDTH = 8;
const VALUE_WIDTH = 185.64;

/**
 * Splits a patient's name into two lines if it is too long for one. If it is too long even for two, its middle is left out, because
 * the names of twins may differ only at the end, such as "twin 1".
 */
function splitName(name: string, measure: TextMeasure): string[] {
  const widthOf = (part: string) => measure.textWidth(part, 'bold', FONT_SIZE);
  const flat = toSingleSpaces(name);
  const [first = ''] = wrapBy(flat, VALUE_WIDTH, widthOf);
  const rest = flat.slice(first.length).trimStart();
  return rest === '' ? [first] : [first, fitEnd(rest, VALUE_WIDTH, widthOf)];
}

/** Draws the patient's details. The name, in the first row, may take two lines if the left half has a free row. */
export function patientBlock(rows: readonly PatientRow[], measure: TextMeasure, geometry: PageGeometry): PageBox[] {
  const half = (x: number, row: number, label: string, values: readonly string[]): PageBox[] => {
    if (label === '') return [];
    const top = (line: number) => geometry.patientTop + 2 + PATIENT_ROW_HEIGHT * (row + line);
    return [
      text(x, top(0), LABEL_WIDTH, label, 'regular', FONT_SIZE),
      text(x + LABEL_WIDTH, top(0), COLON_WIDTH, ':', 'regular', FONT_SIZE),
      ...values.flatMap((value, line) =>
        value === '' ? [] : text(x + LABEL_WIDTH + COLON_WIDTH, top(line), VALUE_WIDTH, value, 'bold', FONT_SIZE),
      ),
    ];
  };
  const fit = (value: string) => [fitLine(value, VALUE_WIDTH, 'bold', FONT_SIZE, measure)];
  const hasFreeRow = !rows[PATIENT_ROWS - 1]?.[0];
  const name = rows[0]?.[1] ?? '';
  const nameLines = hasFreeRow ? splitName(name, measure) : fit(name);
  return rows.slice(0, PATIENT_ROWS).flatMap(([leftLabel, leftValue, rightLabel, rightValue], row) => {
    const left =
      row === 0 ? half(MARGIN, 0, leftLabel, nameLines) : half(MARGIN, row + nameLines.length - 1, leftLabel, fit(leftValue));
    return [...left, ...half(PAGE_MIDDLE_X, row, rightLabel, fit(rightValue))];
  });
}

function columnHeads(columns: readonly PageColumn[], { columnHeadTop }: PageGeometry): PageBox[] {
  return [
    rule(MARGIN, columnHeadTop, CONTENT_WIDTH),
    ...columns.map(({ label, x, width, align }) => text(x, columnHeadTop + 4, width, label, 'bold', FONT_SIZE, align)),
    rule(MARGIN, columnHeadTop + 18, CONTENT_WIDTH),
  ];
}

/** Draws everything on a page except its body and a designed letterhead. */
export function drawFrame(frame: PageFrame, pageNumber: number, pageCount: number, measure: TextMeasure): PageBox[] {
  const { letterhead, geometry, status, printedLetterhead } = frame;
  const plain = frame.letterheadSpace === 'print' && !printedLetterhead;
  const pageLine = (x: number, value: string, font: 'bold' | 'regular', align: Align): PageBox =>
    text(x, geometry.pageLineTextTop, HALF_CONTENT_WIDTH, value, font, FONT_SIZE, align);
  return [
    ...(plain ? drawHeader(letterhead, measure) : []),
    ...patientBlock(frame.patientRows, measure, geometry),
    ...columnHeads(frame.columns, geometry),
    ...(status ? [pageLine(MARGIN, status, 'bold', 'left')] : []),
    ...(printedLetterhead?.printsPageNumber
      ? []
      : [pageLine(PAGE_MIDDLE_X, `Page ${pageNumber} of ${pageCount}`, 'regular', 'right')]),
    ...(plain ? drawFooter(letterhead, measure) : []),
  ];
}

/** Puts together a whole page: its letterhead, its frame and its body. */
export function layOutPage(
  frame: PageFrame,
  pageNumber: number,
  pageCount: number,
  body: readonly PageBox[],
  measure: TextMeasure,
): LaidOutPage {
  const boxes = [...drawFrame(frame, pageNumber, pageCount, measure), ...body];
  const { printedLetterhead } = frame;
  return printedLetterhead ? { letterhead: printedLetterhead.boxes(pageNumber, pageCount), boxes } : { boxes };
}
