/*
 * Runs the lists that lab and counter staff read (a day's invoices, the worklist, the run of one
 * test, open invoices, patient history, sources, search) against an in-memory style bench. Each
 * case drives real commands such as collect, save, submit, approve, revise and hand over, then
 * reads a list again and checks how the derived fields moved. Records from a second computer are
 * imitated by copying a stored record under a new id and pulling it in. Times matter throughout:
 * the bench clock starts at 10:00 on 2025-03-10 (+05:30) and moves only when a test moves it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { advanceRemovedBefore } from '../../../../../src/core/repositories/local-state.ts';
import { SqliteSyncStore } from '../../../../../src/core/repositories/sync-store.ts';
import { openBench, SECRET, type TestBench, value } from '../../../test/bench.ts';
import { draftOf, expectRefusal } from '../../../test/lab.ts';
import { BINU, CHANNELS, CHECKUP, CHITRA, CLIENTS, id, SOURCES, TESTS } from '../../../test/small-lab.ts';

/**
 * Shared by the helpers below, which read it when they are called. It is replaced before each
 * test, so invoice numbers, ids and the clock start afresh, and a helper must not run outside a
 * test.
 */
let bench: TestBench;
beforeEach(() => {
  bench = openBench();
});
afterEach(() => bench.close());

const page = async () => (await bench.lists.pageOf(bench.as(), null)).lines;

/**
 * Records a printed report for the given tests. The version is read from the bench state at the
 * moment of the call, so a later revision leaves the recorded version behind. The default for
 * madeAt is also evaluated per call; pass an earlier time to record a handover after the fact.
 */
const handOver = (patientInvoiceId: string, labTestIds: string[], madeAt = bench.clock.now()) =>
  bench.handOver.execute(bench.as(), {
    patientInvoiceId,
    document: 'patient-invoice-report',
    how: 'printed',
    tests: labTestIds.map(labTestId => ({ labTestId, version: bench.state(labTestId).version })),
    phone: null,
    goAheadReason: 'Old patient',
    madeAt,
  });

/**
 * Corrects a released haemoglobin value to 12. CHITRA acts here, with the secret that approvals
 * also need. The spread of bench.seen is evaluated per call, so a second revision builds on the
 * first instead of on an outdated record.
 */
const revise = (labTestId: string) =>
  bench.revise.execute(bench.as(CHITRA), {
    ...bench.seen(labTestId),
    results: [value('HB', '12')],
    remark: '',
    reason: 'Slip',
    secret: SECRET,
  });

/**
 * Takes a urine test through collection, saving, submission and approval with its own result code,
 * PRO. Every step asks bench.seen again, because the step before it has added a record. The id is
 * returned so that the call can stand directly inside a list of tests to hand over.
 */
async function releaseUrine(labTestId: string): Promise<string> {
  await bench.bring(labTestId, 'collected');
  await bench.save.execute(bench.as(), { ...bench.seen(labTestId), results: [value('PRO', 'Nil')], remark: '' });
  await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
  await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)], secret: SECRET });
  return labTestId;
}

test('a day’s list shows the stage of every test, and values marked for the patient’s sex and age at billing', async () => {
  const patientId = await bench.register({ name: 'Devi', sex: 'female', phone: '98765 43210', address: 'Hill Road' });
  const { patientInvoiceId, test } = await bench.order([TESTS.lipids, CHECKUP], patientId);
  const collectedAt = bench.clock.now().toISOString();
  await bench.bring(test(TESTS.lipids), 'collected');
  await bench.save.execute(bench.as(), {
    ...bench.seen(test(TESTS.lipids)),
    results: [value('TC', '210'), value('HDL', '50', { markOverride: 'low' }), value('TG', '100')],
    remark: '',
  });
  // One minute passes after the collection, which is why the list shows 239 minutes left of the
  // 240 that this test may take.
  bench.clock.tick();

  const [line] = await page();
  // Defaults for the four results below, where each entry overrides what differs. The HDL of 50 is
  // low only because of its override. LDL was never entered: it is calculated, and 210 − 50 − 100
  // / 5 gives 140.
  const result = { calculatedOverride: false, markOverride: null, unit: 'mg/dL', released: false };
  const lipids = {
    labTestId: test(TESTS.lipids),
    shortCode: 'LIP',
    sampleType: 'Serum',
    stage: 'in-progress',
    collectedAt,
    slo: { status: 'on-track', minutesLeft: 239 },
    source: { id: SOURCES.analyser, name: 'Analyser', kind: 'in-house' },
    sources: [{ id: SOURCES.analyser }],
    results: [
      { ...result, code: 'TC', value: '210', mark: 'high' },
      { ...result, code: 'HDL', value: '50', mark: 'low', markOverride: 'low' },
      { ...result, code: 'TG', value: '100', mark: 'no-check' },
      { ...result, code: 'LDL', value: '140', mark: 'no-check' },
    ],
  };
  // Tests without a sample have no deadline running yet. The empty results array is a real check,
  // since toMatchObject compares the length of arrays.
  const waiting = { stage: 'waiting', slo: { status: 'none' }, results: [] };
  const checkup = [
    { ...waiting, shortCode: 'HB' },
    { ...waiting, shortCode: 'FBS', preparation: 'Nothing but water for eight hours.' },
  ];
  // The same test objects must appear twice: flat under tests, and grouped under items as they
  // were billed. The package contributes 20,000 paise to the balance of 80,000, which leaves
  // 60,000 for the lipids. Nothing has been paid, so the whole sum is due.
  expect(line).toMatchObject({
    patientInvoiceId,
    dayNumber: 'C1-001',
    patient: { id: patientId, name: 'Devi', sex: 'female', age: { value: 35, unit: 'years' }, phone: '98765 43210', held: true },
    clientName: null,
    priority: 'routine',
    tests: [lipids, ...checkup],
    items: [
      { kind: 'test', shortCode: 'LIP', tests: [lipids] },
      { kind: 'package', shortCode: 'CHK', pricePaise: 20_000, tests: checkup },
    ],
    stage: 'in-the-lab',
    balanceDuePaise: 80_000,
    cancelled: false,
    revisedSincePatientInvoiceHandover: false,
  });
  // toMatchObject ignores extra fields, so the absence of the address needs its own check.
  expect(line?.patient).not.toHaveProperty('address');
});

/**
 * Takes 20,000 paise off. Placing an invoice with it leaves the discount undecided until a
 * separate event decides it.
 */
const discount = { kind: 'amount', amountPaise: 20_000, reasonCode: null, note: null } as const;
/** This client pays for its patients. */
const hospital = { patientInvoiceChannelId: CHANNELS.hospitals, clientId: CLIENTS.hospital };

// The lipids cost 60,000 paise. A charge of 5,000 makes 65,000; an undecided discount already
// counts, so 60,000 − 20,000 makes 40,000; a refused one no longer counts, so 60,000 + 5,000 makes
// 65,000 again. The client's own price is 54,000, with the service charge set to zero.
test.each([
  ['a service charge', { serviceChargePaise: 5000 }, null, 65_000],
  ['a discount that awaits approval', { discount }, null, 40_000],
  ['a refused discount', { discount, serviceChargePaise: 5000 }, 'refused', 65_000],
  ['a client’s lower price', { ...hospital, serviceChargePaise: 0 }, null, 54_000],
] as const)('the total of an invoice counts %s, and stays after a cancellation', async (_, fields, decision, total) => {
  const { patientInvoiceId } = await bench.place(draftOf(await bench.register(), [TESTS.lipids], fields));
  if (decision) {
    // The decision is written straight to the store as an event, without a command. The total has
    // to follow from the events of the invoice, since the draft itself still carries the discount.
    bench.store.tx.patientInvoices.addPatientInvoiceEvent({
      id: bench.ids.next(),
      type: 'PatientInvoiceDiscountDecided',
      patientInvoiceId,
      decision,
      staffId: CHITRA,
      labComputerId: null,
      occurredAt: bench.clock.now().toISOString(),
      labBusinessDay: '2025-03-10',
    });
  }
  expect(await page()).toMatchObject([{ totalPaise: total }]);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Placed twice' });
  // Cancelling clears what is owed but not the total, so the line still tells what the invoice was
  // worth.
  expect(await page()).toMatchObject([{ totalPaise: total, balanceDuePaise: 0, cancelled: true }]);
});

test('an invoice names its channel, and its client if it has one', async () => {
  const patientId = await bench.register();
  await bench.place(draftOf(patientId, [TESTS.lipids], hospital));
  // The same channel without a client: the later clientId overrides the one that the spread brings
  // in.
  await bench.place(draftOf(patientId, [TESTS.lipids], { ...hospital, clientId: null }));
  expect(await page()).toMatchObject([
    { patientInvoiceChannelName: 'Hospitals', clientName: 'City Hospital' },
    { patientInvoiceChannelName: 'Hospitals', clientName: null },
  ]);
});

test('a calculated value appears once on the line, as soon as it can be calculated', async () => {
  const labTestId = (await bench.order([TESTS.lipids])).test(TESTS.lipids);
  await bench.bring(labTestId, 'collected');
  // Reads the list again on each call, so every check below sees the state after the latest
  // command. Only one invoice with one test exists here, which makes the first of each the right
  // one.
  const shownTest = async () => (await page())[0]?.tests[0];
  const shown = async () => (await shownTest())?.results?.map(({ code, value: text }) => `${code} ${text}`);
  const save = (results: ReturnType<typeof value>[]) =>
    bench.save.execute(bench.as(), { ...bench.seen(labTestId), results, remark: '' });
  // With TC alone the LDL can't be calculated, so the line shows just the entered value and the
  // test doesn't count as filled.
  await save([value('TC', '210')]);
  expect(await shown()).toEqual(['TC 210']);
  expect(await shownTest()).not.toHaveProperty('filled');
  // The LDL of 7 is outdated: it was calculated before another value was corrected.
  await save([value('TC', '210'), value('HDL', '50'), value('TG', '100'), value('LDL', '7')]);
  // The entered 7 gives way to the calculated 140, and LDL is listed once instead of once as
  // entered and once as calculated.
  const whole = ['TC 210', 'HDL 50', 'TG 100', 'LDL 140'];
  expect(await shown()).toEqual(whole);
  expect(await shownTest()).toHaveProperty('filled');
  await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
  // Sending back removes the filled flag although no value has changed, and sets
  // isUnchangedSinceSentBack in its place.
  await bench.sendBack.execute(bench.as(CHITRA), { labTestId, note: 'Repeat it' });
  expect(await shownTest()).not.toHaveProperty('filled');
  expect(await shownTest()).toHaveProperty('isUnchangedSinceSentBack');
  // These are the same three values as before. The new save is what swaps the two flags back, not
  // a difference in the values. LDL is left out and must still come back by calculation.
  await save([value('TC', '210'), value('HDL', '50'), value('TG', '100')]);
  expect(await shownTest()).toHaveProperty('filled');
  expect(await shownTest()).not.toHaveProperty('isUnchangedSinceSentBack');
  await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
  await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)], secret: SECRET });
  expect(await shown()).toEqual(whole);
});

test('an invoice stays on the list with its values if its patient is not on this computer', async () => {
  await bench.testAt('in-progress');
  // Foreign keys are switched off first, because SQLite would otherwise object to deleting a
  // patient that other rows refer to. This leaves an invoice whose patient row is missing.
  bench.store.db.exec('PRAGMA foreign_keys = OFF; DELETE FROM patient');
  const stranger = {
    name: 'Patient not on this computer',
    sex: 'other',
    age: { value: 0, unit: 'years' },
    phone: null,
    held: false,
  };
  // The value 14.2 stays visible but carries no mark, as the sex and age to judge it by are gone.
  // The worklist must cope too, with an age of 0 days.
  expect(await page()).toMatchObject([{ patient: stranger, tests: [{ results: [{ value: '14.2', mark: null }] }] }]);
  expect(await bench.lists.worklist(bench.as(), {})).toMatchObject([{ patient: { ...stranger, ageDays: 0 } }]);
});

test('an invoice is ready when its tests are done, handed over with a full report, and partly handed over after a revision', async () => {
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin, TESTS.urine, TESTS.glucose]);
  const stage = async () => (await page())[0]?.stage;
  expect(await stage()).toBe('awaiting-collection');
  const hb = await bench.bring(test(), 'released');
  expect(await stage()).toBe('partly-ready');
  // A test that is marked not done counts as finished. Once urine and glucose are both settled
  // this way, the one released result is enough to make the invoice ready, and a report with that
  // result alone is a full one.
  await bench.bring(test(TESTS.urine), 'not-done');
  await bench.bring(test(TESTS.glucose), 'not-done');
  expect(await page()).toMatchObject([{ stage: 'ready', revisedSincePatientInvoiceHandover: false }]);
  await handOver(patientInvoiceId, [hb]);
  expect(await page()).toMatchObject([{ stage: 'handed-over', revisedSincePatientInvoiceHandover: false }]);
  // The report that was handed over holds the earlier version, so the invoice falls back from
  // handed-over to partly-handed-over and the revision flag goes up.
  await revise(hb);
  expect(await page()).toMatchObject([{ stage: 'partly-handed-over', revisedSincePatientInvoiceHandover: true }]);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Wrong patient' });
  expect(await page()).toMatchObject([{ stage: 'cancelled', cancelled: true }]);
});

test('after a partial report, an invoice has nothing new to give until another result is released or revised', async () => {
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin, TESTS.urine, TESTS.glucose]);
  // The flag may be absent from a line, which counts as false here.
  const isAllGiven = async () => (await page())[0]?.latestResultsGiven ?? false;
  const hb = await bench.bring(test(), 'released');
  expect(await isAllGiven()).toBe(false);
  // Urine and glucose have no results yet, so one handed-over result is everything there is to
  // give. The flag says nothing about whether the invoice is complete.
  await handOver(patientInvoiceId, [hb]);
  expect(await isAllGiven()).toBe(true);
  const urine = await releaseUrine(test(TESTS.urine));
  expect(await isAllGiven()).toBe(false);
  // This report contains only the urine. Earlier handovers are remembered per test, so the two
  // reports together cover both results.
  await handOver(patientInvoiceId, [urine]);
  expect(await isAllGiven()).toBe(true);
  await revise(hb);
  expect(await isAllGiven()).toBe(false);
});

test('a revision makes printed copies outdated until a recorded report contains the test', async () => {
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin, TESTS.urine, TESTS.glucose]);
  const hb = await bench.bring(test(), 'released');
  // Only the urine is in the recorded report; haemoglobin is released but not recorded as given.
  // Its revision below still makes copies outdated.
  await handOver(patientInvoiceId, [await releaseUrine(test(TESTS.urine))]);
  const outdatedSince = async () => (await page())[0]?.copiesOutdatedSince;
  expect(await outdatedSince()).toBeUndefined();
  for (const _ of ['first revision', 'second revision']) {
    // Moves the clock before each revision so that their times differ. The second round then
    // proves that the time of the latest revision is shown, not that of the first.
    bench.clock.tick();
    await revise(hb);
    expect(await outdatedSince()).toBe(bench.clock.now().toISOString());
  }
  await handOver(patientInvoiceId, [hb]);
  expect(await outdatedSince()).toBeUndefined();
});

test('handing over the invoice itself does not count as a report, and cancelled invoices leave the worklist', async () => {
  const given = await bench.order();
  await bench.bring(given.test(), 'released');
  // This hands over the bill, with an empty list of tests. The invoice must stay ready below,
  // because its report has not been given to anyone.
  await bench.handOver.execute(bench.as(), {
    patientInvoiceId: given.patientInvoiceId,
    document: 'patient-invoice',
    how: 'printed',
    tests: [],
    phone: null,
    goAheadReason: null,
  });
  const cancelled = await bench.order();
  await bench.bring(cancelled.test(), 'collected');
  const work = async () => [
    (await page()).map(({ stage }) => stage),
    (await bench.lists.worklist(bench.as(), {})).length,
    (await bench.lists.run(bench.as(), TESTS.haemoglobin)).length,
  ];
  // The released test is missing from both the worklist and the run, so each counts just the
  // collected one. Cancelling that invoice then empties both, while the day's list keeps it as
  // cancelled.
  expect(await work()).toEqual([['ready', 'in-the-lab'], 1, 1]);
  await bench.cancel.execute(bench.as(), { patientInvoiceId: cancelled.patientInvoiceId, reason: 'Left' });
  expect(await work()).toEqual([['ready', 'cancelled'], 0, 0]);
});

test.each([
  ['at once', false],
  ['only after the new value was approved', true],
])(
  'a report must be handed over again after the value of another computer was chosen. Its handover is recorded %s',
  async (_, isLate) => {
    const { patientInvoiceId, test } = await bench.order();
    const labTestId = await bench.bring(test(), 'released');
    // Taken before the clock moves on, so that the late case can record a handover that happened
    // before the other value was chosen.
    const madeAt = bench.clock.now();
    const handedOver = { stage: 'handed-over', revisedSincePatientInvoiceHandover: false };
    if (!isLate) {
      await handOver(patientInvoiceId, [labTestId]);
      expect(await page()).toMatchObject([handedOver]);
    }

    const saved = bench.store.tx.lab.records(labTestId).find(({ type }) => type === 'LabTestResultsSaved');
    if (saved?.type !== 'LabTestResultsSaved') throw new Error('Nothing was saved');
    // A copy of the saved record with a new id and another value. It follows the same earlier
    // record as ours, so pulling it splits the history of the test into two branches.
    const theirs = { ...saved, id: bench.ids.next(), results: [value('HB', '4.1')] };
    // Must be read before the pull, while our branch is still the only one and its latest record
    // is plain to see.
    const ours = bench.seen(labTestId).expectedLatestId ?? '';
    await bench.pull(theirs);
    bench.clock.tick();
    // Settles the split in favour of the other computer and names our latest record as the one
    // that was given up. The approval belonged to our branch, so the chosen value must be
    // submitted and approved anew.
    await bench.store.unitOfWork.run(({ lab }) =>
      lab.addChainChoice({
        id: bench.ids.next(),
        labTestId,
        chosenHeadId: theirs.id,
        supersededHeadIds: [ours],
        staffId: CHITRA,
        chosenAt: bench.clock.now().toISOString(),
      }),
    );
    await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
    await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)], secret: SECRET });
    // Nothing but madeAt differs between this call and the last one of the test: both send the
    // version that is current by now. The handover time alone therefore has to show that the paper
    // held the old value.
    if (isLate) await handOver(patientInvoiceId, [labTestId], madeAt);
    const results = [{ value: '4.1', released: true }];
    expect(await page()).toMatchObject([
      { stage: 'partly-handed-over', revisedSincePatientInvoiceHandover: true, tests: [{ results }] },
    ]);
    await handOver(patientInvoiceId, [labTestId]);
    expect(await page()).toMatchObject([handedOver]);
  },
);

test('a run includes today’s tests that wait for their sample, but not those of earlier days', async () => {
  const collected = await bench.testAt('collected');
  const { patientInvoiceId, test } = await bench.order();
  const run = () => bench.lists.run(bench.as(), TESTS.haemoglobin);
  const stages = async () => (await run()).map(({ labTestId, stage }) => [labTestId, stage]);
  expect(await stages()).toEqual([
    [collected, 'collected'],
    [test(), 'waiting'],
  ]);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Left' });
  // A second order that stays open. Without it, the waiting test would be missing the next day
  // simply because its invoice was cancelled, and the rule about earlier days would go unchecked.
  await bench.order();
  // A day later the uncollected test drops out, while the collected one stays because its sample
  // is still to be worked on.
  bench.clock.tick(24 * 60 * 60_000);
  expect(await stages()).toEqual([[collected, 'collected']]);
});

test('a run marks a test that two computers worked on', async () => {
  const labTestId = await bench.testAt('in-progress');
  const run = () => bench.lists.run(bench.as(), TESTS.haemoglobin);
  expect((await run())[0]).not.toHaveProperty('split');
  const saved = bench.store.tx.lab.records(labTestId).at(-1);
  if (!saved) throw new Error('Nothing was saved');
  // The copy of the latest record makes two branches. The stage then falls back from in-progress
  // to collected, the last point that both branches share.
  await bench.pull({ ...saved, id: bench.ids.next() });
  expect(await run()).toMatchObject([{ labTestId, stage: 'collected', split: true }]);
});

test('a test whose sample two computers recorded does not wait for collection', async () => {
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin]);
  const labTestId = test(TESTS.haemoglobin);
  await bench.bring(labTestId, 'collected');
  // The first record is the collection itself. Splitting there leaves no collection that both
  // branches share, yet the test must show as collected and not as waiting, since a sample exists
  // either way.
  const [collected] = bench.store.tx.lab.records(labTestId);
  if (!collected) throw new Error('Nothing was collected');
  await bench.pull({ ...collected, id: bench.ids.next() });
  const tests = [{ labTestId, stage: 'collected', split: true }];
  expect(await page()).toMatchObject([{ patientInvoiceId, stage: 'in-the-lab', tests, items: [{ tests }] }]);
  // Without a row in the run, users who type values down the column would give this patient's value to the next one.
  expect(await bench.lists.run(bench.as(), TESTS.haemoglobin)).toMatchObject(tests);
});

/**
 * Only the year is known. On the bench's date, 2019 gives an age of 6 and 1980 an age in the
 * forties.
 */
const bornIn = (year: number) => ({ birth: { year, month: null, day: null } });

// The patient is a woman of 35 at billing. Becoming male or 6 years old brings in other reference
// rules, so the new details are shown. Moving to the forties does not, so nothing is shown.
test.each([
  ['another sex', { sex: 'male' }, { sex: 'male', age: { value: 35, unit: 'years' } }],
  ['an age that other rules are for', bornIn(2019), { sex: 'female', age: { value: 6, unit: 'years' } }],
  ['an age that the same rules are for', bornIn(1980), undefined],
] as const)('a corrected sex or age is shown only if other reference rules apply: %s', async (_, corrected, patientNow) => {
  const patientId = await bench.register({ sex: 'female' });
  const { patientInvoiceId, test } = await bench.order([TESTS.lipids], patientId);
  await bench.bring(test(TESTS.lipids), 'collected');
  expect((await page())[0]).not.toHaveProperty('patientNow');
  const held = bench.store.tx.patients.findById(patientId);
  if (!held) throw new Error('No such patient');
  // Saves the correction directly to the patient, after billing. The invoice keeps its own sex and
  // age, which the checks on line.patient and row.patient rely on.
  await bench.store.unitOfWork.run(tx => tx.patients.save({ ...held, ...corrected }));
  const [line] = await page();
  expect(line?.patient).toMatchObject({ sex: 'female', age: { value: 35 } });
  expect(line?.patientNow).toEqual(patientNow);
  // The bench still judges results by the patient's sex and age at billing.
  const [row] = await bench.lists.run(bench.as(), TESTS.lipids);
  expect(row?.patient).toMatchObject({ sex: 'female', age: { value: 35 } });
  expect(row?.patientNow).toEqual(patientNow);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'To be made again' });
  // A cancelled invoice no longer needs the warning, even though the patient's details still
  // differ.
  expect((await page())[0]).not.toHaveProperty('patientNow');
});

test('a line says that a sample was collected, even if the collection was undone', async () => {
  const { test } = await bench.order([TESTS.haemoglobin, TESTS.urine]);
  const wasCollected = async () => (await page())[0]?.wasSampleCollected ?? false;
  expect(await wasCollected()).toBe(false);
  const labTestId = await bench.bring(test(), 'collected');
  expect(await wasCollected()).toBe(true);
  await bench.undo.execute(bench.as(), { labTestId });
  // Undoing returns the stage to waiting, but the fact that blood was once drawn is kept for the
  // line.
  expect([bench.state(labTestId).stage, await wasCollected()]).toEqual(['waiting', true]);
});

test('a line says why a sample was rejected, until a new one is collected or the invoice is cancelled', async () => {
  const { patientInvoiceId, test } = await bench.order();
  const labTestId = await bench.bring(test(), 'collected');
  await bench.reject.execute(bench.as(), { labTestId, reason: 'Clotted' });
  // Gives one entry per test, so a test without a reason shows as undefined instead of vanishing
  // from the array.
  const rejectReasons = async () => (await page()).flatMap(({ tests }) => tests.map(({ rejectReason }) => rejectReason));
  expect(await rejectReasons()).toEqual(['Clotted']);
  await bench.bring(labTestId, 'collected');
  expect(await rejectReasons()).toEqual([undefined]);
  // Undoing the new collection brings the old reason back: the rejection is the latest thing that
  // still stands.
  await bench.undo.execute(bench.as(), { labTestId });
  expect(await rejectReasons()).toEqual(['Clotted']);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Left' });
  expect(await rejectReasons()).toEqual([undefined]);
});

test('a late sample postpones the ready time of an invoice unless another test takes longer', async () => {
  const { test } = await bench.order([TESTS.haemoglobin, TESTS.glucose]);
  const readyAt = '2025-03-10T06:30:00.000Z'; // glucose takes two hours
  // Haemoglobin is collected an hour late, at 05:30Z, but it is quick enough to be done by 06:30Z,
  // when glucose was due anyway. No new time is needed.
  bench.clock.tick(60 * 60_000);
  await bench.bring(test(TESTS.haemoglobin), 'collected');
  expect(await page()).toMatchObject([{ readyAt, revisedReadyAt: null }]);
  bench.clock.tick();
  // Glucose is collected at 05:31Z, and two hours more make 07:31Z. The promised readyAt stays as
  // it was; the later time goes into its own field, and disappears once glucose is marked not
  // done.
  await bench.bring(test(TESTS.glucose), 'collected');
  expect(await page()).toMatchObject([{ readyAt, revisedReadyAt: '2025-03-10T07:31:00.000Z' }]);
  await bench.bring(test(TESTS.glucose), 'not-done');
  expect(await page()).toMatchObject([{ readyAt, revisedReadyAt: null }]);
});

test('invoices of earlier days stay on the list until they are done and handed over, and return after a revision', async () => {
  const open = async () => (await bench.lists.openWorkInvoices(bench.as())).map(({ patientInvoiceId }) => patientInvoiceId);
  const first = await bench.order([TESTS.haemoglobin, TESTS.urine]);
  await bench.bring(first.test(TESTS.urine), 'not-done');
  bench.clock.tick();
  const second = await bench.order();
  const notDone = await bench.order();
  const cancelled = await bench.order();
  await bench.bring(notDone.test(), 'not-done');
  await bench.cancel.execute(bench.as(), { patientInvoiceId: cancelled.patientInvoiceId, reason: 'Left' });
  // These invoices belong to today, so the list of earlier days is empty however unfinished they
  // are.
  expect(await open()).toEqual([]);

  // Ten past midnight by the lab's clock is still 10 March in UTC. The list must therefore go by
  // the lab's own day. The newer invoice comes first, and those cancelled or not done are absent.
  bench.clock.set('2025-03-11T00:10:00+05:30');
  expect(await open()).toEqual([second.patientInvoiceId, first.patientInvoiceId]);
  const hb = await bench.bring(first.test(), 'released');
  await handOver(first.patientInvoiceId, [hb]);
  expect(await open()).toEqual([second.patientInvoiceId]);
  await revise(hb);
  expect(await open()).toEqual([second.patientInvoiceId, first.patientInvoiceId]);
});

test('the worklist sorts by priority, then by due time; a run keeps the order of billing', async () => {
  // Places an invoice with one item at the given priority and brings its test to a stage. The
  // lab's order is looked up in the store, because placing returns only the invoice id.
  const place = async (itemId: string, priority: 'routine' | 'stat', stage: 'collected' | 'released' = 'collected') => {
    const draft = draftOf(await bench.register(), [itemId]);
    const items = draft.items.map(item => ({ ...item, priority }));
    const { patientInvoiceId } = await bench.place({ ...draft, items });
    const [order] = bench.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId);
    return bench.bring(order?.tests[0]?.id ?? '', stage);
  };
  const urine = await place(TESTS.urine, 'routine');
  const sugar = await place(TESTS.glucose, 'routine');
  const lateHb = await place(TESTS.haemoglobin, 'routine');
  // After 61 minutes the haemoglobin is overdue, while glucose with its two hours is not.
  bench.clock.tick(61 * 60_000);
  const statHb = await place(TESTS.haemoglobin, 'stat');
  await place(TESTS.haemoglobin, 'stat', 'released');

  const worklist = async (filters: Parameters<typeof bench.lists.worklist>[1]) =>
    (await bench.lists.worklist(bench.as(), filters)).map(({ labTestId }) => labTestId);
  // The urgent test comes first although it was billed last. The others follow by due time, which
  // here is the reverse of the order in which they were placed.
  expect(await worklist({})).toEqual([statHb, lateHb, sugar, urine]);
  expect(await worklist({ lateOnly: true })).toEqual([lateHb]);
  expect(await worklist({ departmentCode: 'BIO' })).toEqual([sugar, urine]);
  expect(await worklist({ stage: 'submitted' })).toEqual([]);
  // An invoice isn't urgent any more once its urgent test is released.
  expect((await page()).map(({ priority }) => priority)).toEqual(['routine', 'routine', 'routine', 'stat', 'routine']);
  const run = await bench.lists.run(bench.as(), TESTS.haemoglobin);
  // Billing order puts the routine test before the urgent one, so rows match the order of the
  // samples. The released test is left out.
  expect(run.map(({ labTestId }) => labTestId)).toEqual([lateHb, statHb]);
  expect(run[0]).toMatchObject({ latestId: bench.state(lateHb).latestId, results: [], remark: '', source: { name: 'Analyser' } });
});

test('the latest claim counts, in whatever order claims arrive, and shows the name from the staff list', async () => {
  const labTestId = await bench.testAt('collected');
  const claimant = async () => (await bench.lists.worklist(bench.as(), {}))[0]?.claimedBy;
  expect(await claimant()).toBeNull();
  bench.clock.tick();
  const claim = await bench.claim.execute(bench.as(BINU), { labTestId });
  // This claim arrives second but was made at 10:00:30, before the claim of 10:01, so it must not
  // win. The next one, of 10:02, does win, and its unknown staff id gets a placeholder name.
  await bench.pull({ ...claim, id: bench.ids.next(), staffId: CHITRA, occurredAt: '2025-03-10T10:00:30+05:30' });
  expect(await claimant()).toEqual({ staffId: BINU, name: 'Binu' });
  await bench.pull({ ...claim, id: bench.ids.next(), staffId: id(99), occurredAt: '2025-03-10T10:02:00+05:30' });
  expect(await claimant()).toEqual({ staffId: id(99), name: 'Someone not on this computer' });
});

test('the history of a patient lists earlier invoices with tests and leaves out cancelled ones', async () => {
  const patientId = await bench.register({ address: 'Hill Road' });
  const { openPatientOrder } = bench.counter;
  // Replaced for one invoice, so that it is billed without reaching the lab. It must be restored
  // before the loop, whose invoices need their tests.
  bench.counter.openPatientOrder = () => {};
  await bench.place(draftOf(patientId, [TESTS.urine])); // counts as a visit, though it has no tests
  bench.counter.openPatientOrder = openPatientOrder;

  const invoices: string[] = [];
  for (let visit = 0; visit < 13; visit++) {
    invoices.push((await bench.order([TESTS.urine], patientId)).patientInvoiceId);
    bench.clock.tick(24 * 60 * 60_000);
  }
  const [oldest = '', cancelled = '', open = ''] = [invoices[0], invoices[1], invoices[12]];
  await bench.cancel.execute(bench.as(), { patientInvoiceId: cancelled, reason: 'Left' });

  const first = await bench.lists.patientHistory(bench.as(), open);
  // Of the 12 invoices before the open one, the cancelled one is left out: 11. Visits count 14
  // invoices, including the one without tests, less the cancelled one: 13.
  expect(first).toMatchObject({
    total: 11,
    olderOnServer: false,
    patient: { address: 'Hill Road', firstVisitDay: '2025-03-10', visits: 13 },
  });
  // An offset of 10.9 is taken as 10. The first page held ten invoices, so this page holds the
  // eleventh, the oldest. Rounding up would skip it.
  const second = await bench.lists.patientHistory(bench.as(), open, 10.9);
  const earlier = [...first.earlier, ...second.earlier].map(({ patientInvoiceId }) => patientInvoiceId);
  expect(earlier).toEqual([...invoices.slice(2, 12).reverse(), oldest]);
  // Seen from the cancelled invoice, only the very first one is earlier. The count of visits
  // doesn't depend on which invoice is open.
  expect(await bench.lists.patientHistory(bench.as(), cancelled)).toMatchObject({ total: 1, patient: { visits: 13 } });
  // The patient owes every invoice that isn't cancelled: those of older pages, and the one without tests.
  expect(await bench.lists.patientRecord(bench.as(), patientId, -1)).toMatchObject({
    total: 12,
    earlier: { length: 10 },
    owing: { length: 13, 0: { dayNumber: 'C1-001', balanceDuePaise: 12_000 } },
  });

  await expectRefusal(bench, 'PATIENT_INVOICE_NOT_FOUND', () => bench.lists.patientHistory(bench.as(), id(5)));
  await expectRefusal(bench, 'PATIENT_NOT_FOUND', () => bench.lists.patientRecord(bench.as(), id(5)));
});

test('the sources of a day list where each test was run, also for cancelled invoices', async () => {
  const { patientInvoiceId, test } = await bench.order([TESTS.glucose]);
  // Moves the test before the cancellation. sourceId must show the source chosen here, while
  // sourceIds keeps listing the sources that the test may use.
  await bench.changeSource.execute(bench.as(), { labTestIds: [test(TESTS.glucose)], sourceId: SOURCES.outlab });
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Left' });
  const { day, sources, lines } = await bench.lists.sourceDay(bench.as(), null);
  expect([day, sources.length]).toEqual(['2025-03-10', 4]);
  expect(lines).toEqual([
    {
      labTestId: test(TESTS.glucose),
      patientInvoiceId,
      patientInvoiceNumber: 'C1-100325-1000-001',
      patientName: 'Ravi',
      testId: TESTS.glucose,
      testName: 'Fasting glucose',
      sourceId: SOURCES.outlab,
      sourceIds: [SOURCES.bench, SOURCES.outlab],
      patientInvoiceCancelled: true,
    },
  ]);
  expect(await bench.lists.sourceDay(bench.as(), '2025-03-09')).toMatchObject({ lines: [] });
});

test('an invoice is found by number or by name', async () => {
  const { patientInvoiceId } = await bench.order([TESTS.urine], await bench.register({ name: 'Ánu Thomas' }));
  const found = [{ patientInvoiceId, labBusinessDay: '2025-03-10' }];
  // The short form c1-1 finds C1-001, so neither case nor leading zeros matter. Part of a name is
  // enough, also in capitals.
  for (const query of ['c1-1', 'C1-100325-1000-001', 'ÁNU']) expect(await bench.lists.find(bench.as(), query)).toEqual(found);
  expect(await bench.lists.find(bench.as(), 'Binu')).toEqual([]);
});

test('a day’s list says since which day this computer has all finished invoices', async () => {
  const completeFrom = async () => (await bench.lists.pageOf(bench.as(), null)).completeFrom;
  expect(await completeFrom()).toBeNull();
  const sync = new SqliteSyncStore(bench.store.db, bench.store.unitOfWork, bench.clock, '1.0.0');
  await sync.markSetUp('2025-03-11T09:00:00Z');
  // This day lies 180 days before the set-up. A second set-up at a later time leaves it unchanged.
  expect(await completeFrom()).toBe('2024-09-12');
  await sync.markSetUp('2025-10-11T09:00:00Z');
  expect(await completeFrom()).toBe('2024-09-12');
  // The later of the two limits counts. Removal up to August lies before the set-up limit and
  // changes nothing. Removal up to the middle of 31 December leaves that day incomplete, so the
  // first whole day is 1 January.
  advanceRemovedBefore(bench.store.db, '2024-08-01T09:00:00Z');
  expect(await completeFrom()).toBe('2024-09-12');
  advanceRemovedBefore(bench.store.db, '2024-12-31T09:00:00Z');
  expect(await completeFrom()).toBe('2025-01-01');
});
