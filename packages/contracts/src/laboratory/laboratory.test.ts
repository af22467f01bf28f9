import { describe, expect, test } from 'vitest';
import {
  type CopiedTest,
  labReasonSchema,
  labTestLogSchema,
  patientInvoiceHandoverSchema,
  patientOrderOpenedSchema,
  type ResultEntry,
  remarkSchema,
  resultEntrySchema,
} from './index.ts';

const id = '00000000-0000-0000-0000-000000000001';
const labBusinessDay = '2026-11-08';
const result: ResultEntry = { code: 'HB', value: '', calculatedOverride: false, markOverride: null };

test.each([
  ['  sample clotted\n', 'sample clotted'],
  [` ${'a'.repeat(500)} `, 'a'.repeat(500)],
  ['a'.repeat(501), undefined],
  ['   ', undefined],
  ['two\nlines', undefined],
])('the reason %j is read as %j', (typed, reason) => {
  expect(labReasonSchema.safeParse(typed).data).toBe(reason);
});

test('values and remarks may have several lines, up to their limits', () => {
  expect(remarkSchema.safeParse('\n\t'.repeat(1000)).success).toBe(true);
  expect(remarkSchema.safeParse('a'.repeat(2001)).success).toBe(false);
  expect(remarkSchema.safeParse('one\r\ntwo').success).toBe(false);
  expect(resultEntrySchema.safeParse({ ...result, value: 'a'.repeat(500) }).success).toBe(true);
  expect(resultEntrySchema.safeParse({ ...result, value: 'a'.repeat(501) }).success).toBe(false);
});

describe('lab test records', () => {
  const record = { labTestId: id, labBusinessDay };
  const signatory = { name: 'Dr Meera Nair', qualifications: null, signatureAssetId: null };
  const released = (results: number, signatories: number) => ({
    ...record,
    type: 'LabTestReleased',
    after: id,
    mode: 'auto',
    results: Array(results).fill(result),
    remark: '',
    patientInvoiceReportSignatories: Array(signatories).fill(signatory),
  });

  test.each<[string, object, boolean]>([
    ['the first record of a chain', { ...record, type: 'LabTestSubmitted', after: null }, true],
    ['a chained record without the field `after`', { ...record, type: 'LabTestSubmitted' }, false],
    ['a claim, which has no field `after`', { ...record, type: 'LabTestClaimed' }, true],
    ['a claim with the field `after`', { ...record, type: 'LabTestClaimed', after: null }, false],
    ['an unknown type', { ...record, type: 'LabTestLost', after: null }, false],
    ['a release with all it may hold', released(200, 20), true],
    ['a release with a value too many', released(201, 1), false],
    ['a release with a signatory too many', released(1, 21), false],
  ])('%s', (_, value, reads) => {
    expect(labTestLogSchema.safeParse(value).success).toBe(reads);
  });
});

describe('a lab order', () => {
  const parameter = (decimals: number, ageTo: object): CopiedTest['parameters'][number] => ({
    code: 'HB',
    name: 'Haemoglobin',
    order: 0,
    resultType: 'number',
    options: [],
    unit: 'g/dL',
    method: '',
    decimals,
    referenceText: '',
    formula: null,
    fixedNote: '',
    conditionalNotes: [],
    rules: [{ id, sex: null, ageFrom: null, ageTo: ageTo as never, low: 12, high: null, verified: true }],
  });
  const order = (decimals: number, ageTo = { value: 200, unit: 'years' }, further = {}) => ({
    patientInvoiceId: id,
    labBusinessDay,
    tests: [
      {
        id,
        patientInvoiceItemId: id,
        priority: 'stat',
        sourceId: id,
        content: {
          testId: id,
          shortCode: '',
          name: 'Haemoglobin',
          departmentCode: 'HAEM',
          departmentName: '',
          departmentOrder: 0,
          sampleType: '',
          sloMinutes: 50_000,
          entryOrder: null,
          parameters: [{ ...parameter(decimals, ageTo), ...further }],
        },
      },
    ],
  });

  test.each<[string, object, boolean]>([
    ['keeps limits that a saved test may no longer have', order(10), true],
    ['keeps ages in fractions', order(2, { value: 0.5, unit: 'months' }), true],
    ['refuses 11 decimals', order(11), false],
    ['refuses a flag that only the catalog holds', order(2, undefined, { unitAssumed: false }), false],
    ['refuses a hidden mark', order(2, undefined, { hidden: false }), false],
    ['refuses to be empty', { ...order(2), tests: [] }, false],
  ])('%s', (_, value, reads) => {
    expect(patientOrderOpenedSchema.safeParse(value).success).toBe(reads);
  });
});

test.each([
  [200, 1, true],
  [201, 1, false],
  [1, 0, false],
])('a handover of %i tests in version %i is accepted: %s', (tests, version, reads) => {
  const handover = {
    patientInvoiceId: id,
    labBusinessDay,
    document: 'patient-invoice-report',
    how: 'printed',
    tests: Array(tests).fill({ labTestId: id, version }),
    phone: null,
    balanceDuePaise: 0,
    goAheadReason: null,
  };
  expect(patientInvoiceHandoverSchema.safeParse(handover).success).toBe(reads);
});
