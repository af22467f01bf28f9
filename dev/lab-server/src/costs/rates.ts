// The routes for reading and adding the costs of tests at each machine or outside lab.
import { randomUUID } from 'node:crypto';
import {
  type AddTestSourceRateRequest,
  addTestSourceRateRequestSchema,
  type TestSourceRateLine,
  type VendorTestCost,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { Lab } from '../lab.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, post, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { TestSourceRate } from '../setup.ts';
import { isOutlab, labSource, usableSource } from '../sources.ts';
import { makeRateAddedEntry, rateToShow } from './test-cost.ts';

const { costReaders } = PERMISSION_SETS;

export const rateRoutes: Route[] = [
  get('/finance/tests/:testId/source-rates', costReaders, noInput, ({ lab, param }) =>
    ratesOf(lab, known(lab.setup.tests, param('testId')).id),
  ),
  post('/finance/tests/:testId/source-rates', costReaders, addTestSourceRateRequestSchema, addRate),
  get('/finance/sources/:sourceId/test-costs', costReaders, noInput, ({ lab, param }) =>
    costsAt(lab, known(lab.setup.sources, param('sourceId')).id),
  ),
  get('/finance/vendors/:vendorId/test-costs', costReaders, noInput, ({ lab, param }) => vendorCosts(lab, param('vendorId'))),
];

/**
 * A rate stores only the id of its source. The name and the retired state are looked up on each
 * read, so old rates show the current ones.
 */
function line({ setup }: Lab, rate: TestSourceRate): TestSourceRateLine {
  const { name, kind, retired, vendorId } = labSource(setup, known(setup.sources, rate.sourceId));
  return { ...rate, sourceName: name, sourceKind: kind, sourceRetired: retired, vendorId };
}

/**
 * Includes past and future costs, in the order in which they are stored.
 */
const ratesOf = (lab: Lab, testId: string): TestSourceRateLine[] =>
  lab.setup.testSourceRates.filter(rate => rate.testId === testId).map(rate => line(lab, rate));

function addRate({ lab, param, change }: Ask<'testId'>, sent: AddTestSourceRateRequest): TestSourceRateLine {
  const { tests, sources, testSourceRates } = lab.setup;
  const test = known(tests, param('testId'));
  const { costPaise, fromDay, note } = sent;
  // This comes before the checks on the day, so a retired vendor is reported even if the day is
  // also taken.
  const source = usableSource(lab.setup, sent);
  // Days are written as year, month and day, so comparing the strings compares the dates. Unlike
  // in an imported list, even a test's first cost can't begin in the past here.
  if (fromDay < lab.today()) throw conflict('RATE_BACKDATED');
  // The cost itself plays no part, so sending the same rate twice is refused too. The same day at
  // another source is allowed.
  const isSameDay = (rate: TestSourceRate) => rate.testId === test.id && rate.sourceId === source.id && rate.fromDay === fromDay;
  if (testSourceRates.some(isSameDay)) throw conflict('RATE_EXISTS');

  const rate = { id: randomUUID(), testId: test.id, sourceId: source.id, costPaise, fromDay, note };
  const after = { runsAt: labSource(lab.setup, source).name, costPaise, fromDay, note };
  // The source is stored in the same change as the rate, so that the rate never points to a source
  // that the setup doesn't have.
  change(
    { action: 'test-source-rate.added', targetId: test.id, after },
    { sources: replaceRow(sources, source), testSourceRates: [...testSourceRates, rate] },
    [makeRateAddedEntry(rate)],
  );
  // Must come after `change`, because `line` looks up the rate's source in the stored setup.
  return line(lab, rate);
}

/** All tests that have a cost at this machine or outside lab, or run there by default. */
function costsAt(lab: Lab, sourceId: string): VendorTestCost[] {
  const { tests, testSourceRates } = lab.setup;
  return tests.flatMap(({ id, content, defaultSourceId }) => {
    // With 9,000 from today and 9,500 from tomorrow, this is the 9,000. If only the second
    // existed, it would be the 9,500, with tomorrow as `fromDay`.
    const rate = rateToShow(testSourceRates, id, sourceId, lab.today());
    const isDefault = defaultSourceId === sourceId;
    if (!rate && !isDefault) return [];
    const { shortCode, name } = content;
    return [
      { testId: id, shortCode, testName: name, costPaise: rate?.costPaise ?? null, fromDay: rate?.fromDay ?? null, isDefault },
    ];
  });
}

function vendorCosts(lab: Lab, vendorId: string): VendorTestCost[] {
  known(lab.setup.invoicing.vendors ?? [], vendorId);
  if (!isOutlab(lab.setup, vendorId)) throw conflict('NOT_AN_OUTLAB');
  const source = lab.setup.sources.find(one => one.vendorId === vendorId);
  // An outside lab without a source can't have any costs or default tests yet, so its list is
  // empty rather than an error.
  return source ? costsAt(lab, source.id) : [];
}
