/*
 * Checks what a test's screen, a printed report and a printed invoice show for the same stored
 * data. Each case orders tests on a bench with its own store and clock, then reads them back
 * through `readTest`, `readDocument` or the lists. The cases cover where sex and age come from,
 * the doctor's name, earlier results, tests changed on two computers, and data that can't be read.
 * Several change the store directly, to create states that another computer or a missing patient
 * would cause.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openBench, SECRET, type TestBench, value } from '../../test/bench.ts';
import { draftOf, expectRefusal } from '../../test/lab.ts';
import { CHITRA, DOCTOR, id, OTHER_LAB, TESTS } from '../../test/small-lab.ts';

let bench: TestBench;
// A new bench for each test keeps records, ids and clock ticks from reaching the next one.
beforeEach(() => {
  bench = openBench();
});
afterEach(() => bench.close());

/**
 * Changes the name, sex and birth in the patient's record only. The orders keep the sex and age
 * from billing, so the two sources can be told apart.
 */
const rename = async (patientId: string) => {
  const held = bench.store.tx.patients.findById(patientId);
  if (!held) throw new Error('No such patient');
  await bench.store.unitOfWork.run(tx =>
    tx.patients.save({ ...held, name: 'Raveena', sex: 'female', birth: { year: 2000, month: null, day: null } }),
  );
};

/** Adds a second order to an invoice, as another computer could create it. Its patient is a girl of 8 months. */
const openSecondOrder = (patientInvoiceId: string, labTestId: string) =>
  bench.store.unitOfWork.run(({ lab }) => {
    const [first] = lab.ordersOfPatientInvoice(patientInvoiceId);
    const [test] = first?.tests ?? [];
    if (!first || !test) throw new Error('No order to copy');
    const patient = { sex: 'female', age: { value: 8, unit: 'months' } } as const;
    // The copied order and its test need ids of their own, and `labTestId` comes from the caller
    // so that it can read this test later.
    lab.saveOrder({
      ...first,
      id: bench.ids.next(),
      openedAt: '2025-03-10T04:30:00.001Z',
      patient,
      tests: [{ ...test, id: labTestId }],
    });
  });

test('sex and age come from the test’s own order, on a report from the first order, and on an invoice from the patient’s record', async () => {
  const patientId = await bench.register();
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin], patientId);
  const second = bench.ids.next();
  await openSecondOrder(patientInvoiceId, second);
  await rename(patientId);
  const now = { id: patientId, name: 'Raveena', phone: null, held: true };

  // The name is the new one from the record, but sex and age are those of the second order. Eight
  // months at 30.4375 days each make 243.5 days.
  const view = await bench.readTest.execute(bench.as(), second);
  expect(view).toMatchObject({ dayNumber: 'C1-001', patientInvoiceNumber: 'C1-100325-1000-001', recordIds: [], chains: null });
  expect(view.patient).toEqual({ ...now, sex: 'female', age: { value: 8, unit: 'months' }, ageDays: 243.5 });

  // The report covers both orders but shows the patient of the first: 35 years of 365.25 days are
  // 12,783.75 days.
  const report = await bench.readDocument.report(bench.as(), patientInvoiceId);
  expect(report.patient).toEqual({ ...now, sex: 'male', age: { value: 35, unit: 'years' }, ageDays: 12_783.75 });
  expect(report.tests.map(({ test: { id: testId }, state }) => [testId, state.stage])).toEqual([
    [test(), 'waiting'],
    [second, 'waiting'],
  ]);

  // The invoice ignores both orders. A birth year of 2000 gives 25 years on the invoice's day in
  // 2025, which is 9131.25 days.
  const document = await bench.readDocument.patientInvoice(bench.as(), patientInvoiceId);
  expect(document.patient).toEqual({ ...now, sex: 'female', age: { value: 25, unit: 'years' }, ageDays: 9131.25 });
  expect(document.money.balanceDuePaise).toBe(15_000);
});

test.each([
  ['chosen from the list', { patientInvoiceDoctorId: DOCTOR }, 'Dr Devi'],
  ['typed by name', { patientInvoiceDoctorName: 'Dr Menon' }, 'Dr Menon'],
  ['none', {}, null],
])('the report, the invoice and the list show the same doctor: %s', async (_, doctor, name) => {
  const draft = draftOf(await bench.register(), [TESTS.haemoglobin], doctor);
  const { patientInvoiceId } = await bench.place(draft);
  const report = await bench.readDocument.report(bench.as(), patientInvoiceId);
  const invoice = await bench.readDocument.patientInvoice(bench.as(), patientInvoiceId);
  // A null `day` lists today's invoices, which include the one just placed.
  const { lines } = await bench.lists.pageOf(bench.as(), null);
  const named = [report.patientInvoice, invoice.patientInvoice, ...lines];
  // Three names are expected, so this also fails if the list has more than one line.
  expect(named.map(({ patientInvoiceDoctorName }) => patientInvoiceDoctorName)).toEqual([name, name, name]);
});

test('shows the last result of each parameter from an earlier invoice', async () => {
  const patientId = await bench.register();
  // Takes one new invoice of the same patient from order to approval. `bench.seen` is called again
  // before each step, because the step before added a record and so changed the latest id.
  const release = async (text: string) => {
    const { test } = await bench.order([TESTS.haemoglobin], patientId);
    await bench.bring(test(), 'collected');
    await bench.save.execute(bench.as(), { ...bench.seen(test()), results: [value('HB', text)], remark: '' });
    await bench.submit.execute(bench.as(), { tests: [bench.seen(test())] });
    await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(test())], secret: SECRET });
    return test();
  };
  const read = (labTestId: string) => bench.readTest.execute(bench.as(), labTestId);
  const previous = async (labTestId: string) => (await read(labTestId)).previous;
  const first = await release('11');
  const atTheSameInstant = await release('12');
  // Until this tick the clock stands still, so the first two invoices have the same `placedAt` and
  // neither counts as earlier than the other. Only the third has earlier results.
  bench.clock.tick();
  const second = await release('13');
  expect(await previous(first)).toEqual({});
  expect(await previous(atTheSameInstant)).toEqual({});
  const { placedAt } = await read(first);
  // Both earlier invoices qualify with the same time, and the value of the first, 11, is expected.
  expect(await previous(second)).toEqual({ HB: { value: '11', unit: 'g/dL', placedAt } });
});

test('a test that two computers changed can be opened, but its report waits for a choice between them', async () => {
  const { patientInvoiceId, test } = await bench.order();
  const labTestId = await bench.bring(test(), 'collected');
  const screen = bench.seen(labTestId);
  const ours = await bench.save.execute(bench.as(), { ...screen, results: [value('HB', '11')], remark: '' });
  // The copy keeps the `after` of our record, so both records follow the same one and the history
  // splits there.
  const theirs = { ...ours, id: bench.ids.next(), staffId: CHITRA };
  await bench.pull(theirs);
  // The state stops at the last record that both computers share, so the stage is still
  // `collected` although each has saved results. The two saves appear as chains, and `recordIds`
  // lists all three records.
  expect(await bench.readTest.execute(bench.as(), labTestId)).toMatchObject({
    state: { stage: 'collected' },
    records: [{ id: screen.expectedLatestId }],
    chains: [{ headId: ours.id }, { headId: theirs.id }],
    recordIds: [screen.expectedLatestId, ours.id, theirs.id],
  });
  expect(await bench.lists.page(bench.as(), '2025-03-10')).toMatchObject([{ tests: [{ split: true, stage: 'collected' }] }]);
  await expectRefusal(bench, 'TEST_SPLIT', () => bench.readDocument.report(bench.as(), patientInvoiceId));
});

test('tests of another lab and of patients who are not on this computer cannot be read', async () => {
  const { patientInvoiceId, test } = await bench.order();
  const elsewhere = { ...bench.as(), labId: OTHER_LAB };
  const { readTest, readDocument } = bench;
  // A test of another lab gives the same error as one that doesn't exist.
  await expectRefusal(bench, 'TEST_NOT_FOUND', () => readTest.execute(elsewhere, test()));
  await expectRefusal(bench, 'PATIENT_INVOICE_NOT_FOUND', () => readDocument.patientInvoice(elsewhere, patientInvoiceId));
  await expectRefusal(bench, 'PATIENT_INVOICE_NOT_FOUND', () => readDocument.report(bench.as(), id(5)));
  // Foreign keys are turned off so that the patient can be deleted while the invoice stays. The
  // reads below then find the invoice and fail only at its patient.
  bench.store.db.exec('PRAGMA foreign_keys = OFF; DELETE FROM patient');
  await expectRefusal(bench, 'PATIENT_NOT_HELD', () => readTest.execute(bench.as(), test()));
  await expectRefusal(bench, 'PATIENT_NOT_HELD', () => readDocument.report(bench.as(), patientInvoiceId));
});
