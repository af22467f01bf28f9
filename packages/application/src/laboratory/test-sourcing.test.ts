/*
 * Covers where a lab test is run and how it is moved to another source. Moves go through the
 * command on a shared bench and are stored as records; `sourcing` then reads the order and those
 * records back and works out the current source and the ones on offer. Setup and catalog both
 * influence the answer, so some tests pass a different setup or swap the catalog for a while.
 * Anything changed on the bench, such as its clock or catalog, has to be put back for later tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBench, type TestBench } from '../../test/bench.ts';
import { expectRefusal } from '../../test/lab.ts';
import { BINU, catalog, reportSetup, SOURCES, TESTS } from '../../test/small-lab.ts';
import { testSourcing } from './test-sourcing.ts';

let bench: TestBench;
beforeAll(() => {
  bench = openBench();
});
afterAll(() => bench.close());

const move = (labTestIds: string[], sourceId: string) => bench.changeSource.execute(bench.as(), { labTestIds, sourceId });

/** Orders a glucose test. The lab's setup allows it on the bench and at the outlab. It also lists an analyser that is retired. */
const glucose = async () => (await bench.order([TESTS.glucose])).test(TESTS.glucose);

/** The source that runs the test, and the sources to which it could be moved with this setup. */
function sourcing(labTestId: string, setup = reportSetup as typeof reportSetup | null) {
  const { lab } = bench.store.tx;
  const held = lab.orderOfTest(labTestId)?.tests.find(({ id }) => id === labTestId);
  if (!held) throw new Error('No such test');
  const { source, sources } = testSourcing(held, lab.records(labTestId), setup);
  return [source?.id, sources.map(({ id }) => id)];
}

test('a test runs at the default source of the lab or else of the catalog, until it is moved', async () => {
  const { test } = await bench.order([TESTS.glucose, TESTS.urine]);
  const [sugar, urine] = [test(TESTS.glucose), test(TESTS.urine)];
  expect(sourcing(sugar)).toEqual([SOURCES.bench, [SOURCES.bench, SOURCES.outlab]]);
  expect(sourcing(urine)).toEqual([SOURCES.analyser, [SOURCES.analyser]]);
  // Without a setup, neither a source nor a choice of sources is given, even for a test that has a
  // source with one.
  expect(sourcing(sugar, null)).toEqual([undefined, []]);

  expect(await move([sugar], SOURCES.outlab)).toMatchObject([
    { type: 'LabTestSourceChanged', labTestId: sugar, sourceId: SOURCES.outlab },
  ]);
  expect(sourcing(sugar)).toEqual([SOURCES.outlab, [SOURCES.bench, SOURCES.outlab]]);
  // Moving a test to the source it already has writes no record, so the result is empty.
  expect(await move([sugar], SOURCES.outlab)).toEqual([]);
  // With no entry for the test in the setup, the source to which it was moved still holds and is
  // the only one offered.
  expect(sourcing(sugar, { ...reportSetup, testSources: [] })).toEqual([SOURCES.outlab, [SOURCES.outlab]]);
});

test('the latest move counts, in whatever order moves arrive; at the same instant, the one with the higher id', async () => {
  const labTestId = await glucose();
  const [here] = await move([labTestId], SOURCES.outlab);
  // Narrows the record's type, so that the copies below can replace `sourceId`.
  if (here?.type !== 'LabTestSourceChanged') throw new Error('Nothing was moved');
  // The first two copies share the instant of the local move, so the id decides, and the one
  // starting with F beats the one starting with 0. The third arrives last but happened earlier, so
  // it must not win. The winning source is one to which the command would refuse to move glucose:
  // a move that arrives from elsewhere counts regardless.
  await bench.pull(
    { ...here, id: '00000000-0000-4000-8000-00000000000a', sourceId: SOURCES.bench },
    { ...here, id: 'FFFFFFFF-0000-4000-8000-000000000000', sourceId: SOURCES.analyser },
    { ...here, id: bench.ids.next(), sourceId: SOURCES.bench, occurredAt: '2025-03-10T04:29:00Z' },
  );
  expect(sourcing(labTestId)[0]).toBe(SOURCES.analyser);
});

test('a test can be moved back although the clock of the computer that moved it is ahead', async () => {
  const labTestId = await glucose();
  await move([labTestId], SOURCES.outlab);
  // By this clock the second move happens five minutes before the first. If the latest move were
  // picked by bare clock time, the test would stay at the outlab.
  bench.clock.tick(-5 * 60_000);
  await move([labTestId], SOURCES.bench);
  expect(sourcing(labTestId)[0]).toBe(SOURCES.bench);
  bench.clock.tick(5 * 60_000);
});

test('either all tests of a batch are moved or none', async () => {
  const [sugar, urine] = [await glucose(), (await bench.order([TESTS.urine])).test(TESTS.urine)];
  // The outlab is available for glucose but not for urine, so the whole batch is refused.
  await expectRefusal(bench, 'SOURCE_NOT_AVAILABLE', () => move([sugar, urine], SOURCES.outlab));
  await expectRefusal(bench, 'SOURCE_NOT_AVAILABLE', () => move([sugar], SOURCES.retired));
  // The analyser is in use, as urine runs there, but the setup doesn't offer it for glucose.
  await expectRefusal(bench, 'SOURCE_NOT_AVAILABLE', () => move([sugar], SOURCES.analyser));
  await expectRefusal(bench, 'NO_TESTS', () => move([], SOURCES.outlab));
  // `move` acts as the bench's default user, so this case calls the command directly as BINU. The
  // same move succeeds for the default user in the first test.
  const binu = { labTestIds: [sugar], sourceId: SOURCES.outlab };
  await expectRefusal(bench, 'FORBIDDEN', () => bench.changeSource.execute(bench.as(BINU), binu));
});

test('a test that the setup does not list can only be moved to the default source of the catalog', async () => {
  const labTestId = (await bench.order([TESTS.urine])).test(TESTS.urine);
  // The catalog changes after the order is placed. The order keeps the analyser as its source,
  // while the catalog now names the bench as default.
  const moved = catalog.tests.map(test => (test.id === TESTS.urine ? { ...test, defaultSourceId: SOURCES.bench } : test));
  // Kept so that the last line can restore it; later tests on this bench would otherwise run
  // without a catalog.
  const held = bench.counter.catalog.current;
  bench.counter.catalog.current = async () => ({ ...catalog, tests: moved });
  await expectRefusal(bench, 'SOURCE_NOT_AVAILABLE', () => move([labTestId], SOURCES.outlab));
  // One record proves that the test was really moved, since a move to its current source would
  // return none.
  expect(await move([labTestId], SOURCES.bench)).toHaveLength(1);
  bench.counter.catalog.current = async () => null;
  expect(await move([labTestId], SOURCES.analyser)).toHaveLength(1); // the source chosen when the invoice was placed
  bench.counter.catalog.current = held;
});
