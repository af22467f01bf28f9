/*
 * Runs the commands that record, undo and reject sample collections, from orders placed on a bench
 * that the whole file shares. Tests read the outcome from the returned records, the stored
 * records, the outbox or the folded state of the lab test. The clock is shared as well and moves
 * when a test ticks it, so a test that sets it back must move it forward again. Several cases
 * depend on who recorded a collection, which is a different person from the one who took the
 * sample.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBench, type TestBench } from '../../test/bench.ts';
import { expectRefusal } from '../../test/lab.ts';
import { ASHA, BINU, CHITRA, TESTS } from '../../test/small-lab.ts';

let bench: TestBench;
beforeAll(() => {
  bench = openBench();
});
afterAll(() => bench.close());

/**
 * `by` is the user who records the collection and becomes its `staffId`, while BINU is named as
 * having taken the sample. The right to undo follows `by`. The default time is read at each call,
 * so it follows the ticks.
 */
const collect = (labTestIds: string[], collectedAt = bench.clock.now().toISOString(), by = ASHA) =>
  bench.collect.execute(bench.as(by), { labTestIds, collectedBy: BINU, collectedAt });

test('one collection covers several tests, with one record and one outbox entry for each', async () => {
  const { test } = await bench.order([TESTS.haemoglobin, TESTS.glucose]);
  const [hb, sugar] = [test(TESTS.haemoglobin), test(TESTS.glucose)];
  // Placing the order may have queued entries of its own, so the entries of the collection are
  // those after this count.
  const before = bench.store.outbox.pending().length;
  // The repeated id yields no second record, and the results keep the order of first appearance:
  // sugar, then haemoglobin.
  const records = await collect([sugar, hb, sugar]);
  const collected = {
    type: 'LabTestSampleCollected',
    after: null,
    staffId: ASHA,
    collectedBy: BINU,
    labBusinessDay: '2025-03-10',
  };
  expect(records).toMatchObject([
    { ...collected, labTestId: sugar },
    { ...collected, labTestId: hb },
  ]);
  expect(bench.store.tx.lab.records(hb)).toEqual([records[1]]);
  const entries = bench.store.outbox.pending().slice(before);
  // An entry's aggregate is the new record and not the lab test, which fits its base version of 0.
  expect(entries.map(entry => entry.aggregateId)).toEqual(records.map(({ id }) => id));
  const [{ id: _id, staffId: _staff, occurredAt, ...payload } = {}] = records;
  expect(entries[0]).toMatchObject({
    type: 'LabTestSampleCollected',
    aggregateType: 'lab-test-log',
    baseVersion: 0,
    payload,
    occurredAt,
  });
});

test('if one test of a batch cannot be collected, none is', async () => {
  const { test } = await bench.order([TESTS.haemoglobin, TESTS.glucose, TESTS.urine]);
  await collect([test(TESTS.urine)]);
  // The test that is already collected stands last, so the command has handled the other two by
  // the time it throws. They depend on the unit of work being abandoned as a whole.
  const batch = [test(TESTS.haemoglobin), test(TESTS.glucose), test(TESTS.urine)];
  await expectRefusal(bench, 'ALREADY_COLLECTED', () => collect(batch));
  await expectRefusal(bench, 'NO_TESTS', () => collect([]));
});

test('a collection time must lie between the invoice and now, whatever its UTC offset', async () => {
  const { test } = await bench.order([TESTS.haemoglobin, TESTS.glucose]);
  const placedAt = bench.clock.now().getTime();
  // This moves the clock one minute on, as the limits below show: 60,000 ms after the invoice is
  // accepted and 60,001 is in the future.
  bench.clock.tick();
  const after = (ms: number) => new Date(placedAt + ms).toISOString();
  const hb = [test(TESTS.haemoglobin)];
  await expectRefusal(bench, 'COLLECTED_BEFORE_PATIENT_INVOICE', () => collect(hb, after(-1)));
  await expectRefusal(bench, 'COLLECTED_IN_FUTURE', () => collect(hb, after(60_001)));
  // Both limits are inclusive, so the instant of the invoice itself is accepted. Writing the
  // offset as +00:00 changes the text but not the instant, so times must be parsed before they are
  // compared. The upper limit then needs the glucose test, as haemoglobin is now collected.
  await collect(hb, after(0).replace('Z', '+00:00'));
  await collect([test(TESTS.glucose)], after(60_000));
});

test('a sample can be collected at once although the front desk’s clock is ahead, but not later than now', async () => {
  const { test } = await bench.order();
  // The front desk has recorded a collection by mistake.
  await collect([test()]);
  await bench.undo.execute(bench.as(ASHA), { labTestId: test() });
  // Now lies five minutes before the invoice and before the undo. A collection one minute ago is
  // thus six minutes older than the invoice and still accepted, whereas 21 minutes ago is too
  // early.
  bench.clock.tick(-5 * 60_000);
  const at = (ms: number) => new Date(bench.clock.now().getTime() + ms).toISOString();
  await expectRefusal(bench, 'COLLECTED_IN_FUTURE', () => collect([test()], at(1)));
  await expectRefusal(bench, 'COLLECTED_BEFORE_PATIENT_INVOICE', () => collect([test()], at(-21 * 60_000)));
  await collect([test()], at(-60_000));
  // Restores the shared clock for the tests that follow.
  bench.clock.tick(5 * 60_000);
});

test('only the user who recorded a collection can undo it', async () => {
  const labTestId = await bench.testAt('collected');
  const undo = (by: string) => bench.undo.execute(bench.as(by), { labTestId });
  await expectRefusal(bench, 'NOT_YOURS', () => undo(CHITRA));
  await undo(ASHA);
  expect(bench.state(labTestId)).toMatchObject({ stage: 'waiting', collections: [] });
});

test('after a second collection, only the user who recorded that one can undo it', async () => {
  const labTestId = await bench.testAt('collected');
  await bench.reject.execute(bench.as(), { labTestId, reason: 'Clotted' });
  // Rejecting the first sample makes the test collectable again. Passing `undefined` selects the
  // default time, so that the third argument can name CHITRA as the recorder.
  await collect([labTestId], undefined, CHITRA);
  await expectRefusal(bench, 'NOT_YOURS', () => bench.undo.execute(bench.as(ASHA), { labTestId }));
  await bench.undo.execute(bench.as(CHITRA), { labTestId });
  // The undone second collection disappears, but the rejected first one stays with its reason.
  expect(bench.state(labTestId)).toMatchObject({ stage: 'waiting', collections: [{ rejectReason: 'Clotted' }] });
});

test('a collection that was discarded in favour of another gives its user no right to undo the other', async () => {
  const labTestId = await bench.testAt('collected');
  const [ours] = bench.store.tx.lab.records(labTestId);
  if (!ours) throw new Error('Nothing was collected');
  // The copy keeps `after: null`, so both records claim to be the first of the test and conflict.
  const theirs = { ...ours, id: bench.ids.next(), staffId: CHITRA };
  await bench.pull(theirs);
  await bench.store.unitOfWork.run(() =>
    bench.store.tx.lab.addChainChoice({
      id: bench.ids.next(),
      labTestId,
      chosenHeadId: ours.id,
      supersededHeadIds: [theirs.id],
      staffId: CHITRA,
      chosenAt: bench.clock.now().toISOString(),
    }),
  );
  // Once the choice is stored, the search for the latest collection skips the discarded record and
  // finds ASHA's. CHITRA is refused although she both recorded a collection and made the choice.
  await expectRefusal(bench, 'NOT_YOURS', () => bench.undo.execute(bench.as(CHITRA), { labTestId }));
  await bench.undo.execute(bench.as(ASHA), { labTestId });
  expect(bench.state(labTestId).stage).toBe('waiting');
});
