// Distributes a report's blocks over pages. Every department starts a new page, and a test that fits on a page is never split.
import type { PageGeometry } from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import type { ReportBlock } from './blocks.ts';
import type { ReportDepartment, ReportModel } from './model.ts';
import type { ReportTest } from './released-test.ts';
import { HEIGHT_TOLERANCE, splitBlock } from './split-block.ts';
import {
  departmentHeading,
  endBlock,
  PARAMETER_GAP,
  SMALL_PRINT_INDENTED,
  SMALL_PRINT_WITH_GAP,
  type SmallPrintLook,
  TEST_GAP,
  testBlocks,
} from './test-blocks.ts';

/** How far the last line of a report can move up. A gap as between two parameters stays above it. */
const END_GAPS = 2 * TEST_GAP - PARAMETER_GAP;

export interface PlacedBlock {
  block: ReportBlock;
  /** The distance from the top of the page to the top of the block. */
  y: number;
}

export interface PlannedPage {
  /** The department that the page belongs to; null if the report prints no test. */
  department: ReportDepartment | null;
  blocks: PlacedBlock[];
}

const heightOf = (blocks: readonly ReportBlock[]) => blocks.reduce((sum, { height }) => sum + height, 0);

/** The test that was collected first, or undefined if none was collected. For equal times it is the first in the list. */
export function findEarliestCollected(tests: Iterable<ReportTest>): ReportTest | undefined {
  let earliest: ReportTest | undefined;
  let earliestAt = Number.POSITIVE_INFINITY;
  for (const test of tests) {
    const at = test.collectedAt === null ? Number.POSITIVE_INFINITY : Date.parse(test.collectedAt);
    if (at < earliestAt) {
      earliest = test;
      earliestAt = at;
    }
  }
  return earliest;
}

/**
 * Plans the pages of a report. Smaller gaps below the printed notes and laboratory methods are used only if the report then needs
 * fewer pages, or if fewer tests are split between the same number of pages.
 */
export function paginate(model: ReportModel, measure: TextMeasure, geometry: PageGeometry): PlannedPage[] {
  const apart = planned(model, measure, geometry, SMALL_PRINT_WITH_GAP);
  // In every layout, each department starts a new page. If each department fits on one page, no other layout can need fewer
  // pages or split fewer tests.
  if (apart.length === model.departments.length) return apart;
  const indented = planned(model, measure, geometry, SMALL_PRINT_INDENTED);
  const pagesSaved = apart.length - indented.length;
  const isBetter = pagesSaved > 0 || (pagesSaved === 0 && countSplits(indented) < countSplits(apart));
  return isBetter ? indented : apart;
}

/** Counts the page breaks that fall within a test. */
function countSplits(pages: readonly PlannedPage[]): number {
  const testsByPage = pages.map(({ blocks }) => blocks.flatMap(({ block }) => block.test ?? []));
  return testsByPage.filter(([first], index) => first && first === testsByPage[index - 1]?.at(-1)).length;
}

function planned(model: ReportModel, measure: TextMeasure, geometry: PageGeometry, smallPrint: SmallPrintLook): PlannedPage[] {
  const pages = new PagePlan(measure, geometry);
  for (const department of model.departments) {
    pages.start(department);
    const sampledAt = findEarliestCollected(department.tests)?.collectedAt ?? null;
    for (const test of department.tests) pages.placeWhole(testBlocks(test, sampledAt, measure, smallPrint));
  }
  if (model.departments.length === 0) pages.start(null);
  pages.placeEnd(endBlock(model, measure));
  return pages.pages;
}

class PagePlan {
  readonly pages: PlannedPage[] = [];
  readonly #measure: TextMeasure;
  readonly #geometry: PageGeometry;
  #department: ReportDepartment | null = null;
  #blocks: PlacedBlock[] = [];
  #cursor = 0;
  /** The top of the page's first block, below the department's heading. */
  #bodyStart = 0;

  constructor(measure: TextMeasure, geometry: PageGeometry) {
    this.#measure = measure;
    this.#geometry = geometry;
  }

  start(department: ReportDepartment | null): void {
    this.#department = department;
    this.#open(department && departmentHeading(department.name, this.#measure));
  }

  /** Keeps the blocks together if they fit on an empty page. Otherwise they are placed one by one. */
  placeWhole(blocks: readonly ReportBlock[]): void {
    const height = heightOf(blocks);
    const fresh = this.#freshSpace();
    if (height > fresh + HEIGHT_TOLERANCE) {
      for (const block of blocks) this.#flow(block, fresh);
      return;
    }
    if (!this.#fits(height)) this.#continue();
    for (const block of blocks) this.#put(block);
  }

  /** Places the last line of the report. It moves up into the gaps above it if it would otherwise need a page of its own. */
  placeEnd(end: ReportBlock): void {
    const missing = end.height - this.#space();
    if (missing > 0 && missing <= END_GAPS) this.#cursor -= missing;
    this.placeWhole([end]);
  }

  /**
   * Places a block, and splits it if it is higher than a new page (`fresh`). A piece that doesn't fit goes to the next page. But
   * if the current page is still empty, the piece is placed there anyway.
   */
  #flow(block: ReportBlock, fresh: number): void {
    const pieces = block.height > fresh + HEIGHT_TOLERANCE ? splitBlock(block, this.#space(), fresh, this.#measure) : [block];
    for (const piece of pieces) {
      if (!this.#fits(piece.height) && this.#cursor > this.#bodyStart) this.#continue();
      this.#put(piece);
    }
  }

  #continue(): void {
    this.#open(this.#department && this.#continuedHeading(this.#department));
  }

  #continuedHeading({ name }: ReportDepartment): ReportBlock {
    return departmentHeading(`${name} (continued)`, this.#measure);
  }

  #open(heading: ReportBlock | null): void {
    this.#blocks = [];
    this.pages.push({ department: this.#department, blocks: this.#blocks });
    this.#cursor = this.#geometry.bodyTop;
    if (heading) this.#put(heading);
    this.#bodyStart = this.#cursor;
  }

  #put(block: ReportBlock): void {
    this.#blocks.push({ block, y: this.#cursor });
    this.#cursor += block.height;
  }

  #space(): number {
    return this.#geometry.reportBodyBottom - this.#cursor;
  }

  #fits(height: number): boolean {
    return height <= this.#space() + HEIGHT_TOLERANCE;
  }

  /**
   * The height available on a new page, below the department's heading. That heading is repeated there with the word
   * "(continued)".
   */
  #freshSpace(): number {
    const { bodyTop, reportBodyBottom } = this.#geometry;
    const heading = this.#department ? this.#continuedHeading(this.#department).height : 0;
    return reportBodyBottom - bodyTop - heading;
  }
}
