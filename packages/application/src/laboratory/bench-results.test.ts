/*
 * Runs the laboratory's save, submit, approve and revise commands against a test bench and checks
 * the stored records, the computed results and the refusal codes. A test opens its own bench,
 * directly or through a helper, and puts it in the shared `bench` variable, which the hook closes
 * afterwards. A lab test is first brought to a stage and then changed by commands, each of which
 * needs the id of the latest record that a screen has seen. Since every write changes that id, the
 * tests read it again before the next command, unless they check what happens to an outdated
 * screen.
 */
import { afterEach, expect, test } from 'vitest';
import { openBench, SECRET, type TestBench, value } from '../../test/bench.ts';
import { expectRefusal, type LabSetup } from '../../test/lab.ts';
import { ASHA, BINU, CHITRA, catalog, id, reportSetup, SIGNATORY, TESTS } from '../../test/small-lab.ts';

let bench: TestBench;
afterEach(() => bench.close());

/**
 * The setup entry's id is taken out because `toMatchObject` would otherwise demand it in the
 * signatories of a released record.
 */
const { id: _, ...chitraSigns } = SIGNATORY;
const ashaSigns = { name: 'Dr Asha', qualifications: null, signatureAssetId: null, staffId: ASHA };

/** Orders a lipid profile and marks its sample as collected. The profile's LDL is a calculated value. */
async function lipids(setup?: LabSetup): Promise<string> {
  // Replaces the shared bench, so a test that calls this must not also open one: only the last
  // bench gets closed.
  bench = openBench(setup);
  const { test } = await bench.order([TESTS.lipids]);
  return bench.bring(test(TESTS.lipids), 'collected');
}

/**
 * Reads the latest id on each call, so a save made through this helper is never stale. Tests of
 * stale screens call the command directly. The default values give a calculated LDL of 120, which
 * fits 190 − 50 − 100 / 5.
 */
const save = (labTestId: string, results = [value('TC', '190'), value('HDL', '50'), value('TG', '100')], remark = 'Fasting') =>
  bench.save.execute(bench.as(BINU), { ...bench.seen(labTestId), results, remark });

test('each save replaces all values and the remark, and claims the test', async () => {
  const labTestId = await lipids();
  await save(labTestId);
  const saved = await save(labTestId, [value('HDL', '55')], '');
  // Arrays must match in length, so this also proves that TC and TG from the first save are gone.
  expect(bench.state(labTestId)).toMatchObject({
    results: [value('HDL', '55')],
    remark: '',
    claimedBy: BINU,
    latestId: saved.id,
  });
});

test('values are refused if they do not fit the test or come from a stale screen', async () => {
  const labTestId = await lipids();
  // The last value ends in the letter O instead of a zero, so it looks like 190 but isn't a
  // number.
  for (const [code, results] of [
    ['UNKNOWN_PARAMETER', [value('HB', '14')]],
    ['DUPLICATE_PARAMETER', [value('TC', '190'), value('TC', '191')]],
    ['NOT_A_NUMBER', [value('TC', '19O')]],
  ] as const) {
    await expectRefusal(bench, code, () => save(labTestId, [...results]));
  }
  // Must be read before the save below, which adds a newer record and so makes this screen
  // outdated.
  const screen = bench.seen(labTestId);
  await save(labTestId);
  const late = { ...screen, results: [], remark: '' };
  await expectRefusal(bench, 'LAB_STALE', () => bench.save.execute(bench.as(), late));
  // Null means that the screen saw no record at all, which is just as outdated once one exists.
  await expectRefusal(bench, 'LAB_STALE', () => bench.save.execute(bench.as(), { ...late, expectedLatestId: null }));
  await expectRefusal(bench, 'LAB_STALE', () => bench.submit.execute(bench.as(), { tests: [screen] }));
  // The test isn't submitted yet, but the stale screen is reported because the expected id is
  // checked before the stage.
  await expectRefusal(bench, 'LAB_STALE', () => bench.approve.execute(bench.as(), { tests: [screen], secret: SECRET }));
  await expectRefusal(bench, 'LAB_STALE', () => bench.revise.execute(bench.as(), { ...late, reason: 'Slip', secret: SECRET }));
});

test('a claim by another user does not make a screen stale', async () => {
  const labTestId = await lipids();
  const screen = bench.seen(labTestId);
  // The claim adds a record after the screen was read, but claims are ignored when looking for
  // conflicts. The save below passes if it doesn't throw.
  await bench.claim.execute(bench.as(CHITRA), { labTestId });
  await bench.save.execute(bench.as(), { ...screen, results: [value('TC', '190')], remark: '' });
});

test('results cannot be entered for a patient who is not on this computer', async () => {
  const labTestId = await lipids();
  // The invoice still refers to the patient, so foreign keys are switched off to let the row be
  // deleted alone.
  bench.store.db.exec('PRAGMA foreign_keys = OFF; DELETE FROM patient');
  await expectRefusal(bench, 'PATIENT_NOT_HELD', () => save(labTestId));
});

test('submitting releases results at once in an automatic lab, with calculated values and the department’s signatories', async () => {
  // The test belongs to BIO. HAE comes first and has no signatories, so taking the wrong
  // department would show in the result.
  const departments = [
    { code: 'HAE', patientInvoiceReportSignatories: [] },
    { code: 'BIO', patientInvoiceReportSignatories: [{ ...ashaSigns, id: id(43), staffId: undefined }, SIGNATORY] },
  ];
  const labTestId = await lipids({ report: { approvalMode: 'automatic', departments } });
  // Typed in another order than the expected results, which follow the order of the test's
  // parameters.
  const typed = [value('TG', '100'), value('TC', '190', { markOverride: 'high' }), value('HDL', '50')];
  // The LDL of 7 is outdated: it was calculated before another value was corrected.
  await save(labTestId, [...typed, value('LDL', '7')]);
  // Chitra submits but stays second among the signatories: an automatic release keeps the order of
  // the setup, unlike an approval.
  const [released] = await bench.submit.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId)] });
  expect(released).toMatchObject({
    type: 'LabTestReleased',
    mode: 'auto',
    results: [value('TC', '190', { markOverride: 'high' }), value('HDL', '50'), value('TG', '100'), value('LDL', '120')],
    remark: 'Fasting',
    patientInvoiceReportSignatories: [{ ...ashaSigns, staffId: null }, chitraSigns],
  });
});

test('without a report setup results are released on submitting and nobody signs', async () => {
  const labTestId = await lipids({ report: null });
  // The override keeps the LDL at 130, although HDL and TG are missing. Those two don't appear in
  // the release, because only entered and calculated parameters are kept.
  await save(labTestId, [value('TC', '190'), value('LDL', '130', { calculatedOverride: true })]);
  const tests = [bench.seen(labTestId)];
  expect(await bench.submit.execute(bench.as(), { tests })).toMatchObject([
    {
      mode: 'auto',
      results: [value('TC', '190'), value('LDL', '130', { calculatedOverride: true })],
      patientInvoiceReportSignatories: [],
    },
  ]);
});

test('a batch is not submitted if all saved values of one test are blank', async () => {
  const labTestId = await lipids();
  const other = await bench.testAt('in-progress');
  // A space counts as blank, and a mark set by hand doesn't make up for a missing value.
  await save(labTestId, [value('TC', ' ', { markOverride: 'high' })]);
  // The valid test comes first, so the refusal arises when that test has already been handled in
  // the same transaction.
  const tests = [bench.seen(other), bench.seen(labTestId)];
  await expectRefusal(bench, 'NOTHING_TO_SUBMIT', () => bench.submit.execute(bench.as(), { tests }));
  await expectRefusal(bench, 'NO_TESTS', () => bench.submit.execute(bench.as(), { tests: [] }));
});

test('results of a cancelled invoice cannot be saved, but submitted ones can still be approved', async () => {
  bench = openBench();
  const { patientInvoiceId, test } = await bench.order([TESTS.haemoglobin, TESTS.lipids]);
  const submitted = await bench.bring(test(), 'submitted');
  const labTestId = await bench.bring(test(TESTS.lipids), 'collected');
  // Values are saved before the invoice is cancelled, so that the cancellation is the only reason
  // to refuse the submission.
  await save(labTestId);
  await bench.cancel.execute(bench.as(), { patientInvoiceId, reason: 'Wrong patient' });
  const tests = [bench.seen(labTestId)];
  await expectRefusal(bench, 'PATIENT_INVOICE_CANCELLED', () => save(labTestId));
  await expectRefusal(bench, 'PATIENT_INVOICE_CANCELLED', () => bench.submit.execute(bench.as(), { tests }));
  // Approving doesn't check whether the invoice is cancelled, so this must not throw.
  await bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(submitted)], secret: SECRET });
});

test('a batch is not released if one of its tests was emptied after it was submitted', async () => {
  const labTestId = await lipids();
  const other = await bench.testAt('submitted');
  const approve = (...ids: string[]) => bench.approve.execute(bench.as(CHITRA), { tests: ids.map(bench.seen), secret: SECRET });
  await save(labTestId, [value('TC', '')]);
  // Before submission the missing stage is reported, not the missing values: approving checks for
  // values only if the test is submitted.
  await expectRefusal(bench, 'NOT_SUBMITTED', () => approve(labTestId));
  await save(labTestId);
  await bench.submit.execute(bench.as(), { tests: [bench.seen(labTestId)] });
  // Saving is still allowed after submission and leaves the test submitted, so approving has to
  // check the values again.
  await save(labTestId, [value('TC', ''), value('HDL', ' ')]);
  await expectRefusal(bench, 'NOTHING_TO_SUBMIT', () => approve(other, labTestId));
});

/** A catalog in which the result of every test is a text. */
const textCatalog = {
  ...catalog,
  tests: catalog.tests.map(test => ({
    ...test,
    content: { ...test.content, parameters: test.content.parameters.map(one => ({ ...one, resultType: 'text' as const })) },
  })),
};

test.each(['automatic', 'manual'] as const)(
  'a text without its end can be saved, but neither submitted, approved nor revised, with %s release',
  async approvalMode => {
    bench = openBench({ catalog: textCatalog, report: { approvalMode } });
    const [labTestId, other] = [await bench.testAt('in-progress'), await bench.testAt('in-progress')];
    // A function, because each save or submission changes the latest ids and a stored list would
    // be stale.
    const tests = () => [other, labTestId].map(bench.seen);
    const enter = (text: string) =>
      bench.save.execute(bench.as(), { ...bench.seen(labTestId), results: [value('HB', text)], remark: '' });
    await enter('No atypia is seen… [end missing]');
    await expectRefusal(bench, 'END_MISSING', () => bench.submit.execute(bench.as(), { tests: tests() }));
    await enter('No atypia is seen.');
    await bench.submit.execute(bench.as(), { tests: tests() });
    // With automatic release the submission above has already released both tests, so there is
    // nothing to approve.
    if (approvalMode === 'manual') {
      // The marker lacks its closing bracket here and must still be recognised as a missing end.
      await enter('No atypia is seen… [end missing');
      await expectRefusal(bench, 'END_MISSING', () => bench.approve.execute(bench.as(), { tests: tests(), secret: SECRET }));
      await enter('No atypia is seen.');
      await bench.approve.execute(bench.as(), { tests: tests(), secret: SECRET });
    }
    const revision = { results: [value('HB', 'No atypia… [end missing]')], remark: '', reason: 'Slip', secret: SECRET };
    await expectRefusal(bench, 'END_MISSING', () => bench.revise.execute(bench.as(), { ...bench.seen(labTestId), ...revision }));
  },
);

test('the approver is the first signatory and listed once; a revision is a new version signed by its reviser', async () => {
  // The same two people sign for the department and for the whole lab, yet each may appear only
  // once in the release.
  const signatories = [{ ...ashaSigns, id: id(43) }, SIGNATORY];
  const departments = [{ code: 'BIO', patientInvoiceReportSignatories: signatories }];
  const labTestId = await lipids({ report: { departments, patientInvoiceReportSignatories: signatories } });
  await save(labTestId);
  await bench.submit.execute(bench.as(BINU), { tests: [bench.seen(labTestId)] });

  // Names the test twice, but one record is expected, since duplicates in a batch are dropped. It
  // returns a function so that the refusal check can make the call itself.
  const approve = (secret: string) => () =>
    bench.approve.execute(bench.as(CHITRA), { tests: [bench.seen(labTestId), bench.seen(labTestId)], secret });
  await expectRefusal(bench, 'WRONG_SECRET', approve('1357'));
  // Chitra is second in the setup and moves to the front as the approver.
  expect(await approve(SECRET)()).toMatchObject([
    { mode: 'approved', staffId: CHITRA, patientInvoiceReportSignatories: [chitraSigns, ashaSigns] },
  ]);

  // With TC at 200 the LDL rises from 120 to 130. The spaces around the reason are trimmed before
  // it is stored.
  const revision = {
    results: [value('TC', '200'), value('HDL', '50'), value('TG', '100')],
    remark: 'Repeated',
    reason: ' Slip ',
  };
  const revise = (secret: string) => () =>
    bench.revise.execute(bench.as(CHITRA), { ...bench.seen(labTestId), ...revision, secret });
  await expectRefusal(bench, 'WRONG_SECRET', revise('1357'));
  expect(await revise(SECRET)()).toMatchObject({ reason: 'Slip', patientInvoiceReportSignatories: [chitraSigns, ashaSigns] });
  // The empty objects match any entry, so only the number of results and the LDL are compared.
  // Version 1 must keep its 120 after the revision.
  expect(bench.state(labTestId).versions).toMatchObject([
    { version: 1, mode: 'approved', remark: 'Fasting', results: [{}, {}, {}, { code: 'LDL', value: '120' }] },
    { version: 2, mode: 'revised', remark: 'Repeated', reason: 'Slip', results: [{}, {}, {}, { code: 'LDL', value: '130' }] },
  ]);
});

test('tests submitted for approval can still be approved once the lab releases by itself', async () => {
  bench = openBench();
  const labTestId = await bench.testAt('submitted');
  // Changed only after the test was submitted, because an automatic lab would have released it at
  // once. The mode is still "approved", as it depends on the command and not on the setup.
  bench.reportSetup.current = async () => ({ ...reportSetup, approvalMode: 'automatic' });
  const tests = [bench.seen(labTestId)];
  expect(await bench.approve.execute(bench.as(CHITRA), { tests, secret: SECRET })).toMatchObject([{ mode: 'approved' }]);
});
