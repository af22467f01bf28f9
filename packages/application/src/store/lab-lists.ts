import type {
  CopiedTest,
  ItemKind,
  LabSource,
  Mark,
  PatientAtInvoicing,
  Priority,
  ReportSetup,
  SourceDayAnswer,
} from '@orvane/contracts';
import type { Age, LabTestStage, LabTestState, PatientInvoiceStatus, Sex, Turnaround } from '@orvane/domain';
import type { ChainChoice, LabTestRecord } from './lab-records.ts';
import type { LabOrder, MoneyRecord, StoredPatientInvoice, StoredPatientInvoiceHandover } from './records.ts';

/** A patient as the lab sees them, never with the address. */
export interface HeldPatient {
  id: string;
  name: string;
  sex: Sex;
  age: Age;
  phone: string | null;
  /** False for the stand-in of a patient who has not reached this computer yet. */
  held: boolean;
}

export interface LabPatient extends HeldPatient {
  ageDays: number;
}

/** One invoice with everything its line on the lab's lists is worked out from. */
export interface WorkInvoiceInput {
  patientInvoice: StoredPatientInvoice;
  patientInvoiceEvents: MoneyRecord[];
  patient: HeldPatient;
  /** The first opened first. */
  orders: LabOrder[];
  records: LabTestRecord[];
  chainChoices: ChainChoice[];
  patientInvoiceHandovers: StoredPatientInvoiceHandover[];
  clientName: string | null;
  sourceSetup: ReportSetup | null;
}

/** Where a test runs now and where it may be moved. */
export interface TestSourcing {
  source: Pick<LabSource, 'id' | 'name' | 'kind'> | null;
  sources: LabSource[];
}

export interface MarkedResult {
  code: string;
  value: string;
  calculatedOverride: boolean;
  markOverride: Mark | null;
  mark: Mark | null;
  unit: string;
  released: boolean;
}

export interface LineTest extends TestSourcing {
  labTestId: string;
  shortCode: string;
  sampleType: string;
  container?: string;
  preparation?: string;
  stage: LabTestStage;
  slo: Turnaround;
  /** Absent for someone who may not see values. */
  results?: MarkedResult[];
  /** Every value that is typed is in. A test that was sent back lacks them until something is typed again. */
  filled?: true;
  split?: true;
}

/** One invoice as the lab's lists show it. */
export interface WorkInvoiceLine {
  patientInvoiceId: string;
  dayNumber: string;
  number: string;
  placedAt: string;
  /** As the invoice was made for. */
  patient: HeldPatient;
  /** As the patient's record says since, while another sex or age would judge the results otherwise. */
  patientNow?: PatientAtInvoicing;
  patientInvoiceDoctorName: string | null;
  /** The client that sent the patient, whoever pays. */
  clientName: string | null;
  clientPays: boolean;
  priority: Priority;
  tests: LineTest[];
  items: {
    patientInvoiceItemId: string;
    kind: ItemKind;
    shortCode: string;
    name: string;
    pricePaise: number;
    tests: LineTest[];
  }[];
  stage: PatientInvoiceStatus;
  readyAt: string | null;
  revisedReadyAt: string | null;
  balanceDuePaise: number;
  cancelled: boolean;
  revisedSincePatientInvoiceHandover: boolean;
}

/** A collected test not yet released. */
export interface WorklistTest {
  labTestId: string;
  patientInvoiceId: string;
  patientInvoiceNumber: string;
  dayNumber: string;
  patient: LabPatient;
  test: CopiedTest;
  priority: Priority;
  stage: LabTestStage;
  collectedAt: string;
  slo: Turnaround;
  claimedBy: { staffId: string; name: string } | null;
  sentBackNote: string | null;
}

/** One patient's test in the run of a catalog test. */
export interface RunTest extends TestSourcing {
  labTestId: string;
  patientInvoiceId: string;
  patientInvoiceNumber: string;
  dayNumber: string;
  placedAt: string;
  patient: LabPatient;
  test: CopiedTest;
  priority: Priority;
  stage: LabTestStage;
  results: LabTestState['results'];
  remark: string;
  sentBackNote: string | null;
  latestId: string | null;
  split?: true;
  /** The invoice's day, absent when that is today: day numbers begin anew each day. */
  day?: string;
}

export interface PatientHistory {
  /** Null when this computer holds no record of the patient. */
  patient: {
    id: string;
    name: string;
    sex: Sex;
    age: Age;
    birthYear: number;
    phone: string | null;
    address: string | null;
    firstVisitDay: string | null;
    visits: number;
  } | null;
  earlier: WorkInvoiceLine[];
  total: number;
  /** The lab's server holds results older than every invoice held here. */
  olderOnServer: boolean;
}

/** The moment a list is read at. */
export interface ReadAt {
  now: Date;
  sloAtRiskPercent: number;
}

export interface DayQuery extends ReadAt {
  labBusinessDay: string;
  /** Of the day's invoices only these, where a screen needs a few of them. */
  patientInvoiceIds?: readonly string[] | undefined;
}

export interface WorklistQuery extends ReadAt {
  labBusinessDay: string;
  departmentCode: string | null;
  stage: LabTestStage | null;
  lateOnly: boolean;
}

export interface HistoryPage extends ReadAt {
  today: string;
  limit: number;
  offset: number;
}

/** The reads behind the lab's lists; each loads its invoices whole and hands them to the read models. */
export interface LabListReads {
  page(query: DayQuery): WorkInvoiceLine[];
  /** Unfinished invoices of earlier days, newest first. */
  openWorkInvoices(query: ReadAt & { beforeDay: string }): WorkInvoiceLine[];
  /** The newest that a text finds, `limit` at most, and besides them as many of whoever it names whole. */
  findPatientInvoices(query: { query: string; limit: number }): { patientInvoiceId: string; labBusinessDay: string }[];
  worklist(query: WorklistQuery): WorklistTest[];
  /** `testId` is the catalog test's id. */
  run(query: { testId: string; labBusinessDay: string }): RunTest[];
  sourceDay(labBusinessDay: string): SourceDayAnswer;
  /** Null when the invoice is not held. */
  patientHistory(query: HistoryPage & { patientInvoiceId: string }): PatientHistory | null;
  /** Null when neither the patient nor any invoice of theirs is held. */
  patientRecord(query: HistoryPage & { patientId: string }): PatientHistory | null;
}
