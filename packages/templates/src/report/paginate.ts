// Places a report's blocks down its pages: every department starts one, and a test that fits on a page is never split.
import type { PageGeometry } from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import type { ReportBlock } from './blocks.ts';
import type { ReportDepartment, ReportModel } from './model.ts';
import type { ReportTest } from './released-test.ts';
import { ROUNDING, splitBlock } from './split-block.ts';
import { APART, departmentHeading, endBlock, INDENTED, type SmallPrintLook, testBlocks } from './test-blocks.ts';

export interface PlacedBlock {
  block: ReportBlock;
  /** Its top. */
  y: number;
}

export interface PlannedPage {
  /** Null on the single page of a report that prints no test. */
  department: ReportDepartment | null;
  blocks: PlacedBlock[];
}

const heightOf = (blocks: readonly ReportBlock[]) => blocks.reduce((sum, { height }) => sum + height, 0);

/** The earliest collected of some tests, the first of them where several are; undefined when none was collected. */
export function earliestCollected(tests: Iterable<ReportTest>): ReportTest | undefined {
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

/** Small print has room under it unless that costs a further page: a blood count can fill one to its last line. */
export function paginate(model: ReportModel, measure: TextMeasure, geometry: PageGeometry): PlannedPage[] {
  const apart = planned(model, measure, geometry, APART);
  // There can't be fewer.
  if (apart.length === model.departments.length) return apart;
  const indented = planned(model, measure, geometry, INDENTED);
  return indented.length < apart.length ? indented : apart;
}

function planned(model: ReportModel, measure: TextMeasure, geometry: PageGeometry, smallPrint: SmallPrintLook): PlannedPage[] {
  const pages = new PagePlan(measure, geometry);
  for (const department of model.departments) {
    pages.start(department);
    const sampledAt = earliestCollected(department.tests)?.collectedAt ?? null;
    for (const test of department.tests) pages.placeWhole(testBlocks(test, sampledAt, measure, smallPrint));
  }
  if (model.departments.length === 0) pages.start(null);
  pages.placeWhole([endBlock(model, measure)]);
  return pages.pages;
}

class PagePlan {
  readonly pages: PlannedPage[] = [];
  readonly #measure: TextMeasure;
  readonly #geometry: PageGeometry;
  #department: ReportDepartment | null = null;
  #blocks: PlacedBlock[] = [];
  #cursor = 0;
  /** Where the page's blocks begin, under its heading. */
  #bodyStart = 0;

  constructor(measure: TextMeasure, geometry: PageGeometry) {
    this.#measure = measure;
    this.#geometry = geometry;
  }

  start(department: ReportDepartment | null): void {
    this.#department = department;
    this.#open(department && departmentHeading(department.name, this.#measure));
  }

  /** What fits on a fresh page stays together; what is longer flows block by block. */
  placeWhole(blocks: readonly ReportBlock[]): void {
    const height = heightOf(blocks);
    const fresh = this.#freshSpace();
    if (height > fresh + ROUNDING) {
      for (const block of blocks) this.#flow(block, fresh);
      return;
    }
    if (!this.#fits(height)) this.#continue();
    for (const block of blocks) this.#put(block);
  }

  /** A piece that does not fit here goes to a continued page; at the top of a page it stays, whatever its height. */
  #flow(block: ReportBlock, fresh: number): void {
    const pieces = block.height > fresh + ROUNDING ? splitBlock(block, this.#space(), fresh, this.#measure) : [block];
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
    return height <= this.#space() + ROUNDING;
  }

  /** The most that a continued page can hold. */
  #freshSpace(): number {
    const { bodyTop, reportBodyBottom } = this.#geometry;
    const heading = this.#department ? this.#continuedHeading(this.#department).height : 0;
    return reportBodyBottom - bodyTop - heading;
  }
}
