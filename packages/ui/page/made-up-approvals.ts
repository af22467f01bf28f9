// Made-up tests that wait for approval, in the form that `api.test` returns.
import type { LabTestView, MarkedResult, WorkInvoiceLine } from '@orvane/application';
import type { CopiedTest, ResultEntry } from '@orvane/contracts';
import { evaluateSubmittedValues } from '../src/laboratory/approvals/judged-values.ts';
import { BLOOD_COUNT, copiedTest, GLUCOSE, labTestView, parameter, result, rule, URINE } from './made-up-bench.ts';
import { at, invoiceLine, lineTest } from './made-up-invoices.ts';
import { step } from './made-up-steps.ts';

export const submitted = (
  number: number,
  test: CopiedTest,
  results: ResultEntry[],
  change: Partial<Omit<LabTestView, 'state'>> & { remark?: string } = {},
): LabTestView => {
  const { remark = '', ...rest } = change;
  return labTestView(number, test, {
    state: { stage: 'submitted', results, remark, latestId: `${number} ${test.shortCode} submitted` },
    ...rest,
  });
};

const marksOf = (view: LabTestView): MarkedResult[] =>
  [...evaluateSubmittedValues(view).values()].map(({ param, ...value }) => ({
    ...value,
    code: param.code,
    unit: param.unit,
    released: false,
  }));

/** Returns the line of the invoice that contains these tests. */
export function lineOfViews(views: readonly LabTestView[], change: Partial<WorkInvoiceLine> = {}): WorkInvoiceLine {
  const number = Number(views[0]?.dayNumber.split('-')[1]);
  const tests = views.map(view => lineTest(view.test.shortCode, view.state.stage, { results: marksOf(view) }));
  const line = invoiceLine(number, { tests, ...change });
  return { ...line, tests: line.tests.map((test, index) => ({ ...test, labTestId: views[index]?.labTestId ?? '' })) };
}

const before = (value: string, day = '2026-08-06', unit?: string) => ({
  value,
  placedAt: at('10:00', day),
  ...(unit !== undefined && { unit }),
});

/** A glucose test with a normal result. */
export const glucose = (number: number, value = '92') => submitted(number, GLUCOSE, [result('GLUF', value)]);

/** A blood count with very low values. One calculated value was typed over, and one mark was set by hand. */
export const bloodCount = (number: number) =>
  submitted(
    number,
    BLOOD_COUNT,
    [
      result('HB', '2.1'),
      result('RBC', '3.4'),
      result('PCV', '38'),
      result('MCV', '88', { calculatedOverride: true }),
      result('RDW', '14'),
    ],
    {
      remark: 'Sample slightly haemolysed; repeated twice with the same value.',
      previous: { HB: before('11.8', '2026-08-06', 'g/dL'), RBC: before('4.2'), PCV: before('0.39', '2025-11-02', 'L/L') },
    },
  );

export const urine = (number: number) =>
  submitted(
    number,
    URINE,
    [
      result('COLOUR', 'Amber'),
      result('SUGAR', 'Present (+)'),
      result('MICRO', 'Pus cells 8 - 10 /HPF\nNo casts', { markOverride: 'high' }),
    ],
    { previous: { SUGAR: before('Nil') } },
  );

/** A test with a text result, which no reference range can judge. */
export const smear = (number: number, finding = 'High-grade lesion') =>
  submitted(number, copiedTest('PAP', 'Cervical smear', [parameter('FINDING', 'Finding', { resultType: 'text' })]), [
    result('FINDING', finding),
  ]);

/** A child's test whose only reference range is for adults. */
export const childsEnzyme = (number: number) =>
  submitted(
    number,
    copiedTest('ALP', 'Alkaline phosphatase', [
      parameter('ALP', 'Alkaline phosphatase', {
        unit: 'U/L',
        referenceText: 'Adults 44 - 147',
        rules: [rule(44, 147, { ageFrom: { value: 18, unit: 'years' } })],
      }),
    ]),
    [result('ALP', '310')],
    { patient: { ...invoiceLine(number).patient, name: 'Baby of Asha', age: { value: 4, unit: 'months' }, ageDays: 122 } },
  );

/** In range at this age, and yet low enough for a note that prints. */
export const newbornsGlucose = (number: number) =>
  submitted(
    number,
    copiedTest('FBS', 'Glucose, fasting', [
      parameter('GLUF', 'Glucose, fasting', {
        unit: 'mg/dL',
        referenceText: 'Newborns 40 - 60',
        rules: [rule(40, 60)],
        conditionalNotes: [
          { condition: { op: '<', value: 45 }, text: 'Low glucose: the treating doctor should be told at once.' },
        ],
      }),
    ]),
    [result('GLUF', '43')],
    { patient: { ...invoiceLine(number).patient, name: 'Baby of Asha', age: { value: 1, unit: 'days' }, ageDays: 1 } },
  );

/** A test whose result was deleted after it was submitted. */
export const emptied = (number: number) => submitted(number, GLUCOSE, [result('GLUF', ' ')]);

/**
 * A liver test whose albumin was deleted after it was submitted, so its calculated ratio is empty too. The bilirubin was empty from
 * the start.
 */
export function withDeletedValues(number: number): LabTestView {
  const liver = copiedTest('LFT', 'Liver function', [
    parameter('ALT', 'ALT', { rules: [rule(10, 40)] }),
    parameter('BIL', 'Bilirubin'),
    parameter('ALB', 'Albumin'),
    parameter('TP', 'Total protein', { rules: [rule(6, 8)] }),
    parameter('RATIO', 'Albumin share', { resultType: 'calculated', formula: 'ALB / TP' }),
  ]);
  const left = [result('ALT', '31'), result('TP', '7')];
  const records = [
    step('LabTestResultsSaved', '10:00', { results: [...left, result('ALB', '3.5'), result('RATIO', '0.5')] }),
    step('LabTestSubmitted', '10:05'),
    step('LabTestResultsSaved', '10:10', { results: left }),
  ];
  return submitted(number, liver, left, { records });
}

/** The waiting tests of six invoices. */
export const SIX_INVOICES = [
  [glucose(1), urine(1)],
  [smear(2)],
  [urine(3), glucose(3), smear(3)],
  [glucose(4)],
  [urine(5), smear(5)],
  [glucose(6)],
];
