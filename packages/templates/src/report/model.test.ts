/*
 * Checks the model that `buildReportModel` makes from an invoice, its tests and the lab's setup,
 * before any of it is laid out on pages. `modelOf` fills in the inputs that a case doesn't care
 * about, and the small tests for glucose, urea and blood count are shared by the cases, which copy
 * them rather than change them. Most cases then look at a single part of the model, such as the
 * status flags, the departments or the marks. The rest cover the wording of conditional references
 * and the reduced view for screens.
 */
import type { CopiedRule, PatientInvoiceReportSignatoryCopy, ReportSetup } from '@orvane/contracts';
import type { ReleasedVersion } from '@orvane/domain';
import { describe, expect, it, test } from 'vitest';
import { buildReportModel, type ReportInput, type ReportTestInput, reportViewOf } from './model.ts';
import { conditionalReference } from './released-test.ts';
import { copiedTest, item, param, patientInvoiceReportSignatory, range, released, SAMPLE_REPORT } from './sample.ts';

const setup: ReportSetup = {
  revision: '1',
  approvalMode: 'manual',
  letterhead: null,
  logo: { type: 'image/png', base64: '' },
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};
/**
 * `more` comes last, so a case can override any input, including the invoice. Times are printed in
 * the zone given here, 5:30 hours ahead of UTC, which turns 12:00 UTC into 5:30 pm.
 */
const modelOf = (tests: readonly ReportTestInput[], more: Partial<ReportInput> = {}) =>
  buildReportModel({
    ...SAMPLE_REPORT,
    tests,
    setup,
    printedAt: '2026-11-08T12:00:00Z',
    timeZone: 'Asia/Kolkata',
    include: 'all',
    ...more,
  });

/**
 * Glucose has the limits 70 to 110, on which the cases about marks depend. The three tests belong
 * to three different departments.
 */
const glucose = copiedTest('FBS', 'Glucose', 'BIO', [param('FBS', 'Glucose', { rules: range(70, 110) })]);
const urea = copiedTest('UREA', 'Urea', 'RENAL', [param('UREA', 'Urea')]);
const counts = copiedTest('CBC', 'Blood count', 'HAEM', [param('HB', 'Haemoglobin')]);
const signer = patientInvoiceReportSignatory('Dr A');
/**
 * The key FBS is the code of the parameter, which here equals the code of the test. `more` sets
 * further fields of the released version, such as its number or remark.
 */
const glucoseIs = (value: string, more: Partial<ReleasedVersion> = {}) => item(glucose, released({ FBS: value }, [signer], more));

test('the sample report', () => {
  const model = modelOf(SAMPLE_REPORT.tests, { sample: true });
  expect(model).toMatchObject({
    labNumber: 'R1-081126-1432-007',
    dayNumber: 'R1-007',
    ageSex: '33 Years / Female',
    reportedOn: '08-Nov-2026 2:00 pm',
    printedOn: '08-Nov-2026 5:30 pm',
    partial: false,
    selected: false,
    sample: true,
  });
  // Reduces each department to its name followed by one list for each test, which holds a pair of
  // value and mark for each parameter.
  const printed = model.departments.map(({ name, tests }) => [
    name,
    ...tests.map(({ parameters }) => parameters.map(({ value, mark }) => [value, mark])),
  ]);
  expect(printed).toEqual([
    [
      'Haematology',
      [
        ['13.1', null],
        ['7200', null],
        ['2.4', null],
      ],
    ],
    // The last value is calculated from the triglycerides.
    [
      'Biochemistry',
      [['96', null]],
      [
        ['186', null],
        ['138', null],
        ['44', null],
        ['27.6', null],
      ],
    ],
  ]);
});

describe('a report without some tests', () => {
  const done = item(glucose, released({ FBS: '90' }, []));
  const waiting = item(urea, null);
  // Like the pending test, this one has no released version. Its stage alone keeps it out of the
  // pending list.
  const notDone = item(counts, null, { stage: 'not-done' });

  // A report is partial if a test that it includes is pending, and selected if a released test is
  // left out. In the third case the released glucose is left out and the pending urea included, so
  // both hold. In the fourth it is the other way round, and neither holds.
  it.each<[string, ReportTestInput[], Partial<ReportInput>, object]>([
    ['is partial if a test is pending', [done, waiting], {}, { partial: true, pending: ['Urea'], selected: false }],
    ['ignores a test marked not done', [done, notDone], {}, { partial: false, pending: [], selected: false }],
    [
      'counts as selected tests if a released test is left out',
      [done, waiting],
      { include: [urea.testId] },
      { partial: true, selected: true },
    ],
    [
      'does not count as selected tests if only a pending test is left out',
      [done, waiting],
      { include: [glucose.testId] },
      { partial: false, selected: false },
    ],
    ['counts as selected tests if the caller has left out tests', [done], { selected: true }, { selected: true }],
    ['can be made without any test', [], {}, { partial: false, selected: false, departments: [], reportedOn: '' }],
  ])('%s', (_, tests, more, expected) => {
    expect(modelOf(tests, more)).toMatchObject(expected);
  });
});

describe('departments', () => {
  it('are sorted by their order and then by code, whatever the order of the tests', () => {
    // ZOO comes before RENAL in the result although its code sorts after it, which shows that the
    // order counts first and the code second.
    const again = { ...counts, departmentCode: 'ZOO', departmentOrder: 1 };
    const model = modelOf([glucose, urea, again, counts].map(content => item(content, released({}, []))));
    expect(model.departments.map(({ code }) => code)).toEqual(['HAEM', 'BIO', 'ZOO', 'RENAL']);
  });

  // A staff id identifies a person if there is one, and otherwise the name does. If one person
  // appears with two spellings, the first spelling is printed.
  const staffed = (name: string, staffId: string): PatientInvoiceReportSignatoryCopy => ({ ...signer, name, staffId });
  it.each<[string, PatientInvoiceReportSignatoryCopy[], string[]]>([
    ['one person whose name is spelled in two ways', [staffed('Dr A', '1'), staffed('Dr A.', '1')], ['Dr A']],
    ['two people with the same name', [staffed('Dr A', '1'), staffed('Dr A', '2')], ['Dr A', 'Dr A']],
    ['people known only by name in older copies', [signer, signer], ['Dr A']],
  ])('are signed by %s', (_, [first, second], names) => {
    // Each person signs a different test of the same department, so the case checks how the
    // signatories of several tests are merged. The check for `one` is there because the
    // destructured entries may be undefined to the type checker.
    const tests = [first, second].map(one => item(glucose, released({}, one ? [one] : [])));
    expect(modelOf(tests).departments[0]?.patientInvoiceReportSignatories.map(({ name }) => name)).toEqual(names);
  });
});

test('the latest release is found by its time, even with different UTC offsets', () => {
  // The first time is 08:30 in UTC and the second 09:00, so the second is the later one and prints
  // as 2:30 pm. Compared as plain text, the first would wrongly look later.
  const tests = ['2026-11-08T14:00:00+05:30', '2026-11-08T09:00:00Z'].map(releasedAt => glucoseIs('90', { releasedAt }));
  expect(modelOf(tests).reportedOn).toBe('08-Nov-2026 2:30 pm');
});

test('only a revision shows its date, and each version prints its own remark', () => {
  // The two entries are versions 1 and 2 of the same test. Version 1 is the original release, so
  // its revision date stays null.
  const versions = [1, 2].map(version => glucoseIs('90', { version, remark: `Remark ${version}` }));
  const [department] = modelOf(versions).departments;
  expect(department?.tests.map(({ revisedOn, remark }) => [revisedOn, remark])).toEqual([
    [null, 'Remark 1'],
    ['08-Nov-2026 2:00 pm', 'Remark 2'],
  ]);
});

// Without a manual mark, the value is compared with the limits 70 to 110: 0 is low, 90 gets no
// letter and 140 is high. A manual mark overrides this, so "normal" removes the H, and "abnormal"
// gives a letter to a value that is not a number. An empty value prints no letter, even with a
// manual mark.
test.each([
  ['0', null, 'L'],
  ['90', null, null],
  ['140', null, 'H'],
  ['140', 'normal', null],
  ['reactive', 'abnormal', 'A'],
  ['', 'high', null],
] as const)('a value %j with the manual mark %s prints the letter %s', (value, markOverride, letter) => {
  // The results are written out in full here because the short form of `released` takes values
  // without manual marks.
  const results = [{ code: 'FBS', value, calculatedOverride: false, markOverride }];
  const [department] = modelOf([glucoseIs('', { results })]).departments;
  expect(department?.tests[0]?.parameters[0]?.mark).toBe(letter);
});

test('the fixed note is printed, and also the notes that the value triggers', () => {
  const noted = param('K', 'Potassium', {
    fixedNote: 'Free of haemolysis.',
    conditionalNotes: [
      { condition: { op: '>', value: 6 }, text: 'Told by phone.' },
      { condition: { op: '<', value: 3 }, text: 'Low.' },
    ],
  });
  // The value 6.4 is above 6 and not below 3, so it triggers the first conditional note and not
  // the second. The fixed note comes before it.
  const content = copiedTest('K', 'Potassium', 'BIO', [noted]);
  const [department] = modelOf([item(content, released({ K: '6.4' }, []))]).departments;
  expect(department?.tests[0]?.parameters[0]?.notes).toEqual(['Free of haemolysis.', 'Told by phone.']);
});

// A single limit is printed as "above" or "below", and an upper age without a lower one counts
// from birth. The last rule guards the number format, as JavaScript would by default write
// 0.0000001 as 1e-7.
test.each<[Partial<CopiedRule>, string]>([
  [{ sex: 'female', low: 11, high: 14 }, 'Pregnancy (female): 11 - 14'],
  [{ ageFrom: { value: 18, unit: 'years' }, high: 200 }, 'Pregnancy (from 18 years on): below 200'],
  [{ sex: 'female', ageTo: { value: 1, unit: 'years' }, low: 0.6 }, 'Pregnancy (female, from birth to 1 year): above 0.6'],
  [{ low: 0.0000001, high: 1.5 }, 'Pregnancy: 0.0000001 - 1.5'],
])('the rule %o is printed as %s', (rule, line) => {
  // `range` returns a list, so its first rule, here without limits, serves as the base that each
  // case fills in.
  const [any] = range(null, null);
  expect(any && conditionalReference({ ...any, condition: 'Pregnancy', ...rule })).toBe(line);
});

test('limits with a condition are printed once they are verified', () => {
  // The first rule has no condition, so it is not among the conditional references. The limits for
  // newborns are not verified and are left out. No result is entered, so the references don't
  // depend on one.
  const rules = [
    ...range(12, 15),
    ...range(11, 14).map(rule => ({ ...rule, condition: 'Pregnancy' })),
    ...range(14, 22).map(rule => ({ ...rule, condition: 'Newborn', verified: false })),
  ];
  const content = copiedTest('HB', 'Haemoglobin', 'HAEM', [param('HB', 'Haemoglobin', { rules })]);
  const [department] = modelOf([item(content, released({}, []))]).departments;
  expect(department?.tests[0]?.parameters[0]?.conditionalReferences).toEqual(['Pregnancy: 11 - 14']);
});

test('screens get a report without letterhead and signatories', () => {
  const model = modelOf([glucoseIs('90')]);
  const view = reportViewOf(model);
  expect(view).not.toHaveProperty('letterhead');
  // The test has a signatory, so the empty list shows that the view removes it. Everything else in
  // the department must stay as it is in the model.
  expect(view.departments).toEqual([{ ...model.departments[0], patientInvoiceReportSignatories: [] }]);
});

test('a report with an invalid invoice number is refused', () => {
  const patientInvoice = { ...SAMPLE_REPORT.patientInvoice, number: 'R1' };
  // The model is built without tests, so the invoice number is the one thing that can be refused.
  // The error is recognised by its code, which leaves its message free to change.
  expect(() => modelOf([], { patientInvoice })).toThrow(expect.objectContaining({ code: 'INVALID_PATIENT_INVOICE_NUMBER' }));
});
