// Decides what a patient report contains, before its pages are laid out. The report contains the released tests of each
// department, the people who sign them, and the names of the pending tests.
import type { CopiedTest, PatientInvoiceReportSignatoryCopy, ReportSetup } from '@orvane/contracts';
import { type Age, dayNumber, type LabTestStage, type ReleasedVersion, type Sex } from '@orvane/domain';
import { formatAgeSex, formatDateTime, type PlainLetterhead, plainLetterheadOf } from '../page/index.ts';
import { type ReportTest, reportTest } from './released-test.ts';

export interface ReportPatient {
  name: string;
  sex: Sex;
  /** The age saved when the invoice was placed. */
  age: Age;
  /** The value of `age` in days. It decides which normal ranges apply. */
  ageDays: number;
  phone: string | null;
}

export interface ReportTestInput {
  /** The test as copied into the lab order. */
  content: CopiedTest;
  /** The current released version; null for a test that was never released. */
  version: ReleasedVersion | null;
  stage: LabTestStage;
  /** The collection time of the test's latest sample that wasn't rejected. */
  collectedAt: string | null;
}

export interface ReportInput {
  patientInvoice: { number: string; placedAt: string; patientInvoiceDoctorName: string | null };
  patient: ReportPatient;
  /** The tests in the order of the invoice. */
  tests: readonly ReportTestInput[];
  setup: ReportSetup;
  printedAt: string;
  /** The lab's time zone. */
  timeZone: string;
  /** The ids of the catalog tests to print, or "all". */
  include: 'all' | readonly string[];
  /** Whether the caller has left out some released tests. The report is then marked "Selected tests". */
  selected?: boolean;
  /** Whether this is the made-up report that shows what a letterhead looks like. */
  sample?: boolean;
}

export interface ReportDepartment {
  code: string;
  name: string;
  /** The people who sign this department's tests, in the order of the tests. Nobody is listed twice. */
  patientInvoiceReportSignatories: PatientInvoiceReportSignatoryCopy[];
  tests: ReportTest[];
}

/** The texts of a report as they are printed. An unknown value is an empty text. */
export interface ReportModel {
  /** The invoice number, which the report shows as "Lab No". */
  labNumber: string;
  dayNumber: string;
  patientName: string;
  ageSex: string;
  phone: string;
  referredBy: string;
  reportedOn: string;
  printedOn: string;
  /** Whether some tests are still pending. */
  partial: boolean;
  /** The names of the pending tests. */
  pending: string[];
  /** True if only some of the released tests were selected for this copy. */
  selected: boolean;
  sample: boolean;
  departments: ReportDepartment[];
  letterhead: PlainLetterhead;
}

type ReleasedTest = ReportTestInput & { version: ReleasedVersion };

const isReleased = (test: ReportTestInput): test is ReleasedTest => test.version !== null;

export function buildReportModel(input: ReportInput): ReportModel {
  const { patientInvoice, patient, setup, printedAt, timeZone, include, selected = false, sample = false } = input;
  const wanted = ({ content }: ReportTestInput) => include === 'all' || include.includes(content.testId);
  const done = input.tests.filter(({ stage }) => stage !== 'not-done');
  const included = done.filter(wanted);
  const printed = included.filter(isReleased);
  const pending = included.filter(test => !isReleased(test)).map(({ content }) => content.name);
  return {
    labNumber: patientInvoice.number,
    dayNumber: dayNumber(patientInvoice.number),
    patientName: patient.name,
    ageSex: formatAgeSex(patient),
    phone: patient.phone ?? '',
    referredBy: patientInvoice.patientInvoiceDoctorName ?? '',
    reportedOn: latestRelease(printed, timeZone),
    printedOn: formatDateTime(printedAt, timeZone),
    partial: pending.length > 0,
    pending,
    selected: selected || done.some(test => isReleased(test) && !wanted(test)),
    sample,
    departments: departmentsOf(printed, patient, timeZone),
    letterhead: plainLetterheadOf(setup),
  };
}

function latestRelease(tests: readonly ReleasedTest[], timeZone: string): string {
  const latest = Math.max(...tests.map(({ version }) => Date.parse(version.releasedAt)));
  return tests.length > 0 ? formatDateTime(new Date(latest).toISOString(), timeZone) : '';
}

/** Groups the tests by department. The name and order of a department are taken from its first test in `tests`. */
function departmentsOf(tests: readonly ReleasedTest[], patient: ReportPatient, timeZone: string): ReportDepartment[] {
  const departments = new Map<string, ReportDepartment & { order: number }>();
  for (const test of tests) {
    const { departmentCode: code, departmentName: name, departmentOrder: order } = test.content;
    const department = departments.get(code) ?? { code, name, order, patientInvoiceReportSignatories: [], tests: [] };
    departments.set(code, department);
    department.tests.push(reportTest(test, test.version, patient, timeZone));
    addSigners(department.patientInvoiceReportSignatories, test.version.patientInvoiceReportSignatories);
  }
  return [...departments.values()]
    .sort((a, b) => a.order - b.order || (a.code < b.code ? -1 : 1))
    .map(({ order: _, ...department }) => department);
}

function addSigners(signers: PatientInvoiceReportSignatoryCopy[], more: readonly PatientInvoiceReportSignatoryCopy[]): void {
  const known = new Set(signers.map(signerKey));
  for (const signer of more) {
    if (known.has(signerKey(signer))) continue;
    known.add(signerKey(signer));
    signers.push(signer);
  }
}

/**
 * Returns a key that identifies a signatory, since two people may have the same name. Older reports contain no staff id, so the
 * key is then the name.
 */
export function signerKey({ staffId, name }: PatientInvoiceReportSignatoryCopy): string {
  return staffId ? `staff:${staffId}` : `name:${name}`;
}

export type ReportView = Omit<ReportModel, 'letterhead'>;

/** The report as screens show it, without the letterhead and the signatories. */
export function reportViewOf({ letterhead: _, ...model }: ReportModel): ReportView {
  return {
    ...model,
    departments: model.departments.map(department => ({ ...department, patientInvoiceReportSignatories: [] })),
  };
}
