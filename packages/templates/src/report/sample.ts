// A made-up report with two departments, used to show what a letterhead looks like on paper. It contains no patient's data.
import type { CopiedParameter, CopiedRule, CopiedTest, PatientInvoiceReportSignatoryCopy } from '@orvane/contracts';
import type { ReleasedVersion } from '@orvane/domain';
import type { ReportInput, ReportTestInput } from './model.ts';

/** The departments of the made-up tests, in printing order. */
export const DEPARTMENTS = {
  HAEM: { name: 'Haematology', order: 0 },
  BIO: { name: 'Biochemistry', order: 1 },
  RENAL: { name: 'Renal Function', order: 2 },
  LIVER: { name: 'Liver Function', order: 3 },
} as const;

/** Creates a made-up test, like the copy of a catalog test that a lab order contains. */
export function copiedTest(
  shortCode: string,
  name: string,
  departmentCode: keyof typeof DEPARTMENTS,
  parameters: readonly CopiedParameter[],
): CopiedTest {
  // The key type of `DEPARTMENTS` limits `departmentCode`, so this lookup finds an entry for every
  // code that compiles. The report groups tests by code and sorts the groups by this order.
  const { name: departmentName, order: departmentOrder } = DEPARTMENTS[departmentCode];
  // An order of 0 counts as unset and becomes the position counted from 1, so HB, WBC and PLT get
  // 1, 2 and 3. Any other order is kept, and `reportTest` sorts by the result.
  return {
    testId: `test-${shortCode}`,
    shortCode,
    name,
    departmentCode,
    departmentName,
    departmentOrder,
    sampleType: 'Serum',
    sloMinutes: null,
    entryOrder: null,
    parameters: parameters.map((parameter, index) => ({ ...parameter, order: parameter.order || index + 1 })),
  };
}

/**
 * Creates a parameter of a made-up lab test, such as Haemoglobin. `copiedTest` later sets `order` to the parameter's position in
 * the test.
 */
export function param(code: string, name: string, extra: Partial<CopiedParameter> = {}): CopiedParameter {
  // `extra` is spread last so that it can replace any default, as VLDL does with its `resultType`.
  return {
    code,
    name,
    order: 0,
    resultType: 'number',
    options: [],
    unit: '',
    method: '',
    referenceText: '',
    fixedNote: '',
    decimals: null,
    formula: null,
    conditionalNotes: [],
    rules: [],
    ...extra,
  };
}

/**
 * Builds a single verified rule for both sexes and all ages. Null leaves that side open:
 * `range(null, 200)` has only an upper limit. The id comes from the limits alone, so equal limits
 * give equal ids.
 */
export function range(low: number | null, high: number | null): CopiedRule[] {
  return [{ id: `r-${low}-${high}`, sex: null, ageFrom: null, ageTo: null, low, high, verified: true }];
}

/** Creates a made-up person who signs reports. */
export function patientInvoiceReportSignatory(name: string): PatientInvoiceReportSignatoryCopy {
  // Without a staff id, `signerKey` falls back to the name, so two people with the same name would
  // be listed once. Without a signature asset, only the name and qualifications are drawn.
  return { name, qualifications: 'MD Pathology', signatureAssetId: null, staffId: null };
}

/**
 * The keys of `values` must be parameter codes, because `reportTest` looks up results by code.
 * Version 1 prints no revision date; passing a higher `version` in `extra` adds one.
 */
export function released(
  values: Readonly<Record<string, string>>,
  signatories: readonly PatientInvoiceReportSignatoryCopy[],
  extra: Partial<ReleasedVersion> = {},
): ReleasedVersion {
  return {
    version: 1,
    results: Object.entries(values).map(([code, value]) => ({ code, value, calculatedOverride: false, markOverride: null })),
    remark: '',
    patientInvoiceReportSignatories: signatories,
    releasedAt: '2026-11-08T14:00:00+05:30',
    releasedBy: 'technician',
    mode: 'auto',
    reason: null,
    ...extra,
  };
}

/**
 * A null version gives the stage "in-progress", which `buildReportModel` lists as pending. Pass
 * the stage "not-done" to leave the test out altogether.
 */
export function item(
  content: CopiedTest,
  version: ReleasedVersion | null,
  extra: Partial<Pick<ReportTestInput, 'stage' | 'collectedAt'>> = {},
): ReportTestInput {
  return { content, version, stage: version ? 'released' : 'in-progress', collectedAt: '2026-11-08T09:30:00+05:30', ...extra };
}

const haematologist = patientInvoiceReportSignatory('Dr. Meera Varghese');
const biochemist = patientInvoiceReportSignatory('Dr. Thomas Kurian');

/**
 * `referenceText` is printed as written and isn't derived from `rules`, so a changed limit has to
 * be changed in both.
 */
const bloodCount = copiedTest('CBC', 'Complete Blood Count', 'HAEM', [
  param('HB', 'Haemoglobin', {
    unit: 'g/dL',
    referenceText: '12.0 - 15.0',
    rules: range(12, 15),
    method: 'Cyanmethaemoglobin',
  }),
  param('WBC', 'Total WBC Count', { unit: 'cells/cumm', referenceText: '4000 - 11000', rules: range(4000, 11_000) }),
  param('PLT', 'Platelet Count', { unit: 'lakhs/cumm', referenceText: '1.5 - 4.5', rules: range(1.5, 4.5) }),
]);

const fastingGlucose = copiedTest('FBS', 'Glucose Fasting', 'BIO', [
  param('FBS', 'Glucose Fasting', { unit: 'mg/dL', referenceText: '70 - 110', rules: range(70, 110), method: 'GOD-POD' }),
]);

/**
 * The formula names its operand by parameter code. With the sample's TG of 138, VLDL is 138 / 5 =
 * 27.6, so `released` gets no value for it.
 */
const lipidProfile = copiedTest('LIPID', 'Lipid Profile', 'BIO', [
  param('TC', 'Total Cholesterol', { unit: 'mg/dL', referenceText: '< 200', rules: range(null, 200) }),
  param('TG', 'Triglycerides', {
    unit: 'mg/dL',
    referenceText: '< 150',
    rules: range(null, 150),
    method: 'GPO-PAP',
    conditionalNotes: [{ condition: { op: '>', value: 400 }, text: 'Triglycerides above 400 mg/dL: LDL is not calculated.' }],
  }),
  param('HDL', 'HDL Cholesterol', { unit: 'mg/dL', referenceText: '40 - 60', rules: range(40, 60) }),
  param('VLDL', 'VLDL Cholesterol', {
    unit: 'mg/dL',
    referenceText: '< 30',
    resultType: 'calculated',
    formula: 'TG / 5',
    decimals: 1,
  }),
]);

/**
 * The caller adds the rest of `ReportInput`, such as the letterhead setup, the time zone and the
 * print time.
 */
export type SampleReport = Pick<ReportInput, 'patientInvoice' | 'patient' | 'tests'>;

/**
 * `age` and `ageDays` are separate values and must agree: 33 years are about 12,053 days. The last
 * two tests share a department and a signatory, who is therefore listed once.
 */
export const SAMPLE_REPORT: SampleReport = {
  patientInvoice: {
    number: 'R1-081126-1432-007',
    placedAt: '2026-11-08T09:10:00+05:30',
    patientInvoiceDoctorName: 'Dr. Anita Joseph',
  },
  patient: { name: 'Lakshmi Nair', sex: 'female', age: { value: 33, unit: 'years' }, ageDays: 12_053, phone: '9800000007' },
  tests: [
    item(bloodCount, released({ HB: '13.1', WBC: '7200', PLT: '2.4' }, [haematologist])),
    item(fastingGlucose, released({ FBS: '96' }, [biochemist])),
    item(lipidProfile, released({ TC: '186', TG: '138', HDL: '44' }, [biochemist])),
  ],
};
