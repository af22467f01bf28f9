// Lays out a patient report on A4 pages, ready to be drawn.
import { geometryOfPrinted, type PrintedLetterhead, printedLetterheadFrame } from '../letterhead/index.ts';
import {
  DEFAULT_PAGE_GEOMETRY,
  type LaidOutPage,
  type LetterheadSpace,
  layOutPage,
  type PageFrame,
  type PatientRow,
} from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import type { ReportModel } from './model.ts';
import { findEarliestCollected, type PlannedPage, paginate } from './paginate.ts';
import type { ReportTest } from './released-test.ts';
import { patientInvoiceReportSignatories } from './signatories.ts';
import { REPORT_COLUMNS } from './test-blocks.ts';

/**
 * `letterheadSpace` and `letterhead` work independently: the first reaches the page frame with or
 * without a design, while the second decides the geometry.
 */
export interface LayoutOptions {
  letterheadSpace: LetterheadSpace;
  /** The letterhead that the lab has designed in the application; left out if there is none. */
  letterhead?: PrintedLetterhead | undefined;
}

/** The layout settings of a printed page that depend on the lab's letterhead. */
export function letterheadFrame(
  { letterheadSpace, letterhead }: LayoutOptions,
  document: { printed: string; number: string },
): Pick<PageFrame, 'letterheadSpace' | 'geometry' | 'printedLetterhead'> {
  if (!letterhead) return { letterheadSpace, geometry: DEFAULT_PAGE_GEOMETRY };
  return {
    letterheadSpace,
    geometry: geometryOfPrinted(letterhead),
    printedLetterhead: printedLetterheadFrame(letterhead, letterheadSpace, document),
  };
}

export const SAMPLE_STATUS = 'SAMPLE — not a patient report';

/** The status printed on every page, such as "Partial report". Undefined for a patient's complete report. */
export function statusOf({ sample, partial, selected }: ReportModel): string | undefined {
  // The sample status replaces the others, so a sample is never labelled as partial or selected.
  if (sample) return SAMPLE_STATUS;
  // Parts that don't apply are false and drop out. If both apply, the status is "Partial report ·
  // Selected tests". If neither does, the joined text is empty and becomes undefined.
  return [partial && 'Partial report', selected && 'Selected tests'].filter(Boolean).join(' · ') || undefined;
}

/**
 * Each row holds two pairs of label and value, left and right. The time of sampling is a parameter
 * because it differs from page to page, while the rest is the same throughout the report.
 */
function patientRows(model: ReportModel, sampledOn: string): PatientRow[] {
  return [
    ['Name', model.patientName, 'Lab No', model.labNumber],
    ['Age / Sex', model.ageSex, 'Day No', model.dayNumber],
    ['Phone', model.phone, 'Sampled On', sampledOn],
    ['Referred By', model.referredBy, 'Reported On', model.reportedOn],
    ['', '', 'Printed On', model.printedOn],
  ];
}

function testsOn({ blocks }: PlannedPage): Set<ReportTest> {
  // A test can have several blocks on a page, and the set keeps it once. Blocks without a test,
  // such as headings, add nothing.
  return new Set(blocks.flatMap(({ block }) => block.test ?? []));
}

/**
 * Works in two passes. All blocks are first assigned to pages, since the page count and each
 * page's earliest collection time must be known before anything is drawn for good.
 */
export function layoutReport(model: ReportModel, measure: TextMeasure, options: LayoutOptions): LaidOutPage[] {
  const frame = letterheadFrame(options, { printed: model.printedOn, number: model.labNumber });
  const { geometry } = frame;
  const status = statusOf(model);
  // Uses the same geometry as the frame and the signatories below, or the body could run into
  // them.
  const pages = paginate(model, measure, geometry);
  return pages.map((page, index) => {
    const earliest = findEarliestCollected(testsOn(page));
    const context = { sampledAt: earliest?.collectedAt ?? null };
    const rows = patientRows(model, earliest?.collectedOn ?? '');
    // Draws each block again at its planned position, now with the page's collection time. The
    // positions hold because a block's height doesn't depend on the page.
    const body = page.blocks.flatMap(({ block, y }) => block.draw(y, context).boxes);
    const signatories = page.department?.patientInvoiceReportSignatories ?? [];
    return layOutPage(
      { ...frame, letterhead: model.letterhead, patientRows: rows, columns: REPORT_COLUMNS, status },
      index + 1,
      pages.length,
      [...body, ...patientInvoiceReportSignatories(signatories, measure, geometry)],
      measure,
    );
  });
}
