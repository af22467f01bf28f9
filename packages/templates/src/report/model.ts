// What a patient report says, before any page is laid out: which released tests print, by which department, who signs
// each, and what is still pending.
import type { CopiedTest, PatientInvoiceReportSignatoryCopy, ReportSetup } from '@orvane/contracts';
import { type Age, dayNumber, type LabTestStage, type ReleasedVersion, type Sex } from '@orvane/domain';
import { formatAgeSex, formatDateTime, type PlainLetterhead, plainLetterheadOf } from '../page/index.ts';
import { type ReportTest, reportTest } from './released-test.ts';

export interface ReportPatient {
  name: string;
  sex: Sex;
  /** As copied when the invoice was placed. */
  age: Age;
  /** The same age as the reference rules read it. */
  ageDays: number;
  phone: string | null;
}

export interface ReportTestInput {
  /** The test as copied into the lab order. */
  content: CopiedTest;
  /** The current released version; null for a test that was never released. */
  version: ReleasedVersion | null;
  stage: LabTestStage;
  /** When the standing sample was collected. */
  collectedAt: string | null;
}

export interface ReportInput {
  patientInvoice: { number: string; placedAt: string; patientInvoiceDoctorName: string | null };
  patient: ReportPatient;
  /** In the invoice's order. */
  tests: readonly ReportTestInput[];
  setup: ReportSetup;
  printedAt: string;
  /** The lab's. */
  timeZone: string;
  /** Catalog test ids, for a copy of some tests only. */
  include: 'all' | readonly string[];
  /** Released tests were left out of this copy before it came here. */
  selected?: boolean;
  /** The made-up report that shows a letterhead. */
  sample?: boolean;
}

export interface ReportDepartment {
  code: string;
  name: string;
  /** Each signer once, in order of first appearance. */
  patientInvoiceReportSignatories: PatientInvoiceReportSignatoryCopy[];
  tests: ReportTest[];
}

/** Texts are as printed; an empty one stands for what is not known. */
export interface ReportModel {
  /** The invoice number. */
  labNumber: string;
  dayNumber: string;
  patientName: string;
  ageSex: string;
  phone: string;
  referredBy: string;
  reportedOn: string;
  printedOn: string;
  /** Some tests are pending. */
  partial: boolean;
  /** Their names. */
  pending: string[];
  /** Released tests were left out. */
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

/** A department's name and place come from its first printed test. */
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

/** Tells signers of one name apart. Copies from before signatories were linked to staff go by name. */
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
