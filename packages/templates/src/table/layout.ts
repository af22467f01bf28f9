// Lays out a table report on A4 pages: first its title, then its tables. A table that continues on another page repeats its
// header there.
import { DEFAULT_TIME_ZONE, type ReportSetup, type TabularReport, type TabularSection } from '@orvane/contracts';
import {
  CONTENT_WIDTH,
  drawFooter,
  drawHeader,
  FONT_SIZE,
  formatDateTime,
  HALF_CONTENT_WIDTH,
  type LaidOutPage,
  type LetterheadSpace,
  lines,
  MARGIN,
  PAGE_LINE_TEXT_TOP,
  PAGE_LINE_TOP,
  PAGE_MIDDLE_X,
  type PageBox,
  type PlainLetterhead,
  plainLetterheadOf,
  rule,
  text,
} from '../page/index.ts';
import { type PageFont, type TextMeasure, wrapText } from '../text/index.ts';
import { CELL_PADDING } from './columns.ts';
import { ROW_GAP, sectionBlocks } from './rows.ts';

const LETTERHEAD_BODY_TOP = 138;
const BODY_BOTTOM = PAGE_LINE_TOP - 6;

const SECTION_GAP = 12;
const TITLE_SIZE = 14;
const HEADING_SIZE = 11;

export interface TabularOptions {
  letterheadSpace: LetterheadSpace;
  letterhead?: PlainLetterhead;
  /** The lab's time zone. */
  timeZone?: string;
}

/** The pages drawn so far, and how far the last one is filled. */
class Paper {
  readonly pages: PageBox[][] = [[]];
  readonly #top: number;
  y: number;

  constructor(top: number) {
    this.#top = top;
    this.y = top;
  }

  get isFresh(): boolean {
    return this.y <= this.#top;
  }

  hasRoomFor(height: number): boolean {
    return this.y + height <= BODY_BOTTOM;
  }

  startPage(): void {
    this.pages.push([]);
    this.y = this.#top;
  }

  /** Adds boxes to the page one by one, because `push(...marks)` fails with too many boxes. */
  put(marks: readonly PageBox[], height: number): void {
    const page = this.pages.at(-1);
    for (const mark of marks) page?.push(mark);
    this.y += height;
  }
}

export function layoutTabular(report: TabularReport, measure: TextMeasure, options: TabularOptions): LaidOutPage[] {
  const paper = new Paper(report.letterhead ? LETTERHEAD_BODY_TOP : MARGIN);
  const write = (words: string, font: PageFont, size: number) => {
    const wrapped = wrapText(words, CONTENT_WIDTH, font, size, measure);
    const height = wrapped.length * measure.lineHeight(font, size);
    paper.put(lines(wrapped, MARGIN, paper.y, CONTENT_WIDTH, font, size, measure), height);
  };

  const madeOn = formatDateTime(report.generatedAt, options.timeZone ?? DEFAULT_TIME_ZONE);
  write(report.title, 'bold', TITLE_SIZE);
  write(report.subtitle, 'regular', FONT_SIZE);
  write(`Made on ${madeOn} by ${report.generatedBy}`, 'regular', FONT_SIZE);
  paper.y += SECTION_GAP;
  for (const section of report.sections) {
    putSection(section, paper, measure);
    paper.y += SECTION_GAP;
  }
  return framed(paper.pages, report, measure, options);
}

function putSection(section: TabularSection, paper: Paper, measure: TextMeasure): void {
  const { header, rows, totals } = sectionBlocks(section, measure);
  const putHeader = () => {
    const { y } = paper;
    const marks = [rule(MARGIN, y, CONTENT_WIDTH), ...header.marksAt(y + 1), rule(MARGIN, y + header.height + 1, CONTENT_WIDTH)];
    paper.put(marks, header.height + 3);
  };
  /** Starts a new page, with the header at its top, if a row of this height doesn't fit. */
  const makeRoomFor = (height: number) => {
    if (paper.hasRoomFor(height)) return;
    paper.startPage();
    putHeader();
  };

  const heading = section.heading === null ? [] : wrapText(section.heading, CONTENT_WIDTH, 'bold', HEADING_SIZE, measure);
  const headingHeight = section.heading === null ? 0 : heading.length * measure.lineHeight('bold', HEADING_SIZE) + 3;
  // A heading must be on the same page as the start of its table.
  const start = headingHeight + header.height + 3 + ((rows[0] ?? totals)?.height ?? 0);
  if (!paper.isFresh && !paper.hasRoomFor(start)) paper.startPage();

  paper.put(lines(heading, MARGIN, paper.y, CONTENT_WIDTH, 'bold', HEADING_SIZE, measure), headingHeight);
  putHeader();
  for (const row of rows) {
    makeRoomFor(row.height);
    paper.put(row.marksAt(paper.y), row.height);
  }
  if (rows.length === 0) {
    const none = text(MARGIN + CELL_PADDING, paper.y, CONTENT_WIDTH, 'No entries.', 'italic', FONT_SIZE);
    paper.put([none], measure.lineHeight('italic', FONT_SIZE) + ROW_GAP);
  }
  if (totals) {
    makeRoomFor(totals.height + 2);
    paper.put([rule(MARGIN, paper.y, CONTENT_WIDTH), ...totals.marksAt(paper.y + 2)], totals.height + 2);
  }
}

/** Adds the page numbers and the letterhead. This comes last, since the number of pages is known only at the end. */
function framed(
  pages: readonly PageBox[][],
  report: TabularReport,
  measure: TextMeasure,
  { letterheadSpace, letterhead }: TabularOptions,
): LaidOutPage[] {
  const printed = report.letterhead && letterheadSpace === 'print' ? letterhead : undefined;
  const around = printed ? [...drawHeader(printed, measure), ...drawFooter(printed, measure)] : [];
  return pages.map((marks, index) => {
    const pageLine = `Page ${index + 1} of ${pages.length}`;
    const pageNumber = text(PAGE_MIDDLE_X, PAGE_LINE_TEXT_TOP, HALF_CONTENT_WIDTH, pageLine, 'regular', FONT_SIZE, 'right');
    return { boxes: [...around, pageNumber, ...marks] };
  });
}

/** Lays out a table report with the letterhead from the report setup. */
export function tabularPages(
  report: TabularReport,
  {
    setup,
    measure,
    letterheadSpace,
    timeZone,
  }: { setup: ReportSetup; measure: TextMeasure; letterheadSpace: LetterheadSpace; timeZone: string },
): LaidOutPage[] {
  return layoutTabular(report, measure, { letterheadSpace, letterhead: plainLetterheadOf(setup), timeZone });
}
