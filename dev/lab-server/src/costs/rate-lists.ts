// The routes for importing the rates of outside labs from a file. The preview and the real import use the same checks.
import { randomUUID } from 'node:crypto';
import { type RateListAnswer, type RateListRequest, rateListRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { sameCode } from '../catalog/short-codes.ts';
import type { Lab } from '../lab.ts';
import { type Ask, post, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { TestSourceRate } from '../setup.ts';
import { isOutlab, usableSource } from '../sources.ts';
import { makeRateAddedEntry, rateOn } from './test-cost.ts';

const { costReaders } = PERMISSION_SETS;

/**
 * The preview hands over only `lab`, and `judge` just reads from it. Storing needs the `change`
 * function, which `apply` takes from the request.
 */
export const rateListRoutes: Route[] = [
  post('/finance/rate-lists/preview', costReaders, rateListRequestSchema, ({ lab }, list) => judge(lab, list)),
  post('/finance/rate-lists/apply', costReaders, rateListRequestSchema, apply),
];

type Row = RateListRequest['rows'][number];
type Line = RateListAnswer['lines'][number];

/**
 * The cost is not compared. Two rows with the costs 1 and 2 for the same test, outside lab and day
 * still count as the same row.
 */
const isSameRow = (a: Row, b: Row): boolean =>
  a.fromDay === b.fromDay && sameCode(a.shortCode, b.shortCode) && sameCode(a.outlab, b.outlab);

/**
 * Each row is judged against the stored costs, not against the rows above it. All copies of a
 * repeated row are refused, since nothing tells which cost is meant. Rows whose test or outside
 * lab wasn't found keep that problem instead.
 */
function judge(lab: Lab, { rows }: RateListRequest): RateListAnswer {
  const lines = rows.map(row => {
    const line = judgeRow(lab, row);
    const isRepeated = line.testId && line.vendorId && rows.filter(other => isSameRow(other, row)).length > 1;
    return isRepeated ? refused(line, 'REPEATED') : line;
  });
  // Unchanged lines are in neither total, so `added` and `refused` together can be less than the
  // number of lines.
  const howMany = (state: Line['state']) => lines.filter(line => line.state === state).length;
  return { lines, added: howMany('new'), refused: howMany('refused') };
}

const refused = (line: Omit<Line, 'state' | 'problem'>, problem: Line['problem']): Line => ({
  ...line,
  state: 'refused',
  problem,
});

function judgeRow(lab: Lab, row: Row): Line {
  const { setup } = lab;
  const test = setup.tests.find(({ content }) => sameCode(content.shortCode, row.shortCode));
  // A second match is kept to detect two active outside labs with the same name. `vendorId` then
  // stays null, so no cost can go to the wrong one.
  const [outlab, another] = (setup.invoicing.vendors ?? []).filter(
    vendor => !vendor.retired && isOutlab(setup, vendor.id) && sameCode(vendor.name, row.outlab),
  );
  // An outside lab may have no source yet. Then `rates` is empty, and the row counts as the test's
  // first cost there.
  const source = setup.sources.find(({ vendorId }) => vendorId && vendorId === outlab?.id);
  const rates = setup.testSourceRates.filter(({ testId, sourceId }) => testId === test?.id && sourceId === source?.id);
  const inForceOn = (day: string) => (test && source ? rateOn(rates, test.id, source.id, day) : null);
  const line = {
    ...row,
    testId: test?.id ?? null,
    testName: test?.content.name ?? null,
    vendorId: outlab && !another ? outlab.id : null,
    currentPaise: inForceOn(lab.today())?.costPaise ?? null,
  };
  if (!test) return refused(line, 'TEST_NOT_FOUND');
  if (!outlab) return refused(line, 'OUTLAB_NOT_FOUND');
  if (another) return refused(line, 'OUTLAB_AMBIGUOUS');
  // Must come before the check for an existing day. Otherwise, importing the same list twice would
  // refuse its lines with RATE_EXISTS instead of calling them unchanged.
  if (inForceOn(row.fromDay)?.costPaise === row.costPaise) return { ...line, state: 'unchanged', problem: null };
  if (rates.some(({ fromDay }) => fromDay === row.fromDay)) return refused(line, 'RATE_EXISTS');
  // A test's first cost at an outside lab may begin in the past. Any further cost must begin today or later, because the profit
  // of past days was already calculated with the existing cost.
  if (rates.length > 0 && row.fromDay < lab.today()) return refused(line, 'RATE_BACKDATED');
  return { ...line, state: 'new', problem: null };
}

/**
 * Judges the list again instead of relying on an earlier preview, because costs may have changed
 * since then.
 */
function apply({ lab, change }: Ask, list: RateListRequest): RateListAnswer {
  const answer = judge(lab, list);
  // Carried from row to row, so that a source added for one row is found again by the next row for
  // the same outside lab.
  let { sources } = lab.setup;
  const added: TestSourceRate[] = [];
  const notes = answer.lines.flatMap(({ state, testId, vendorId, outlab, costPaise, fromDay }) => {
    if (state !== 'new' || !testId || !vendorId) return [];
    const source = usableSource({ ...lab.setup, sources }, { vendorId });
    sources = replaceRow(sources, source);
    added.push({ id: randomUUID(), testId, sourceId: source.id, costPaise, fromDay, note: null });
    return [{ action: 'test-source-rate.added', targetId: testId, after: { runsAt: outlab, costPaise, fromDay } }];
  });
  const testSourceRates = [...lab.setup.testSourceRates, ...added];
  // All new costs are stored in one change, together with their sources. If no line is new,
  // nothing is stored or logged.
  if (notes.length > 0) change(notes, { sources, testSourceRates }, added.map(makeRateAddedEntry));
  return answer;
}
