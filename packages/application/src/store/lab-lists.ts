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

/** A patient as shown in the laboratory, without the address. */
export interface HeldPatient {
  id: string;
  name: string;
  sex: Sex;
  age: Age;
  phone: string | null;
  /** False for the placeholder of a patient who isn't on this computer yet. */
  held: boolean;
}

export interface LabPatient extends HeldPatient {
  ageDays: number;
}

/** An invoice with all records that are needed for its line in the lab's lists. */
export interface WorkInvoiceInput {
  patientInvoice: StoredPatientInvoice;
  patientInvoiceEvents: MoneyRecord[];
  patient: HeldPatient;
  /** The orders of the invoice, oldest first. */
  orders: LabOrder[];
  records: LabTestRecord[];
  chainChoices: ChainChoice[];
  patientInvoiceHandovers: StoredPatientInvoiceHandover[];
  clientName: string | null;
  patientInvoiceChannelName: string | null;
  sourceSetup: ReportSetup | null;
}

/** The source (machine or outside lab) that runs a test now, and the sources to which it may be moved. */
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
  /** When the sample was taken. Missing while a sample is needed. */
  collectedAt?: string;
  /** Why the last sample was rejected. Set only while a new sample is needed. */
  rejectReason?: string;
  slo: Turnaround;
  /** The test's values. Missing if the user may not see results. */
  results?: MarkedResult[];
  /** True if all values that are entered by hand are saved. After an approver sent the test back, they must be saved again. */
  filled?: true;
  /** True if the test was sent back, or marked as not done and reopened, and its values haven't been saved since. */
  isUnchangedSinceSentBack?: true;
  split?: true;
}

/** One invoice as the lab's lists show it. */
export interface WorkInvoiceLine {
  patientInvoiceId: string;
  dayNumber: string;
  number: string;
  placedAt: string;
  /** The patient with the sex and age recorded at billing. */
  patient: HeldPatient;
  /**
   * The patient's current sex and age. Set only if the sex was corrected after billing, or if a corrected age changes which
   * reference ranges apply.
   */
  patientNow?: PatientAtInvoicing;
  patientInvoiceDoctorName: string | null;
  /** The client who sent the patient, even if the patient pays. */
  clientName: string | null;
  /** How the patient came to the lab, such as "Home collection". Null if this computer doesn't know the channel yet. */
  patientInvoiceChannelName: string | null;
  clientPays: boolean;
  /** The highest priority of the unfinished tests. */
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
  /** The invoice's total with its discount, service charge and tax. A refused discount is not subtracted. */
  totalPaise: number;
  balanceDuePaise: number;
  cancelled: boolean;
  revisedSincePatientInvoiceHandover: boolean;
  /** True if a sample of the invoice was ever collected, even if it was then rejected or the collection was undone. */
  wasSampleCollected?: true;
  /** True if every result released so far was handed over with its latest values. Other tests may still be unfinished. */
  latestResultsGiven?: true;
  /**
   * The time when released results were last corrected. Reports printed earlier show old values. Tests whose report was recorded
   * as given to the patient don't count, because `revisedSincePatientInvoiceHandover` covers those.
   */
  copiesOutdatedSince?: string;
}

/** A test whose sample is collected, but whose results aren't released yet. */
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

/** A test on the screen "By run", where the results of one kind of test are entered for many patients. */
export interface RunTest extends TestSourcing, Pick<WorkInvoiceLine, 'patientNow'> {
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
  earlierNotDoneReason: string | null;
  isUnchangedSinceSentBack: boolean;
  latestId: string | null;
  /** When the current sample was collected. Null if it wasn't. */
  collectedAt: string | null;
  split?: true;
  /**
   * The date of the invoice, or undefined if it is today. Lists show the date because the short invoice numbers start again every
   * day.
   */
  day?: string;
}

export interface PatientHistory {
  /** Null if the patient's data isn't stored on this computer. */
  patient: {
    id: string;
    name: string;
    sex: Sex;
    age: Age;
    birthYear: number;
    phone: string | null;
    address: string | null;
    /** Null if the patient has no visit, or may have had an earlier one that this computer doesn't know of. */
    firstVisitDay: string | null;
    /** The number of the patient's visits on this computer. */
    visits: number;
  } | null;
  earlier: WorkInvoiceLine[];
  total: number;
  /** All invoices on which the patient still owes money, newest first. Some of them may be missing from `earlier`. */
  owing: Pick<WorkInvoiceLine, 'dayNumber' | 'balanceDuePaise'>[];
  /** Whether older visits of the patient are only on the server. Null if this computer doesn't know. */
  olderOnServer: boolean | null;
}

/** What this computer knows about a patient's visits that it doesn't have. */
export interface VisitsElsewhere {
  /**
   * This computer fetched results of earlier invoices from the server. This is the time when the oldest of them was placed. Null if no
   * results were fetched.
   */
  earliestPlacedAt: string | null;
  /** The days of the first and the last visit that were removed from this computer. Null if none was removed. */
  removed: { firstDay: string; lastDay: string } | null;
  /** Whether the patient may have visited the lab before this computer had its records. */
  mayHaveUnknownVisits: boolean;
}

/**
 * `now` is the time at which a list is read. A test counts as at risk of being late once it has used `sloAtRiskPercent` of its
 * target time.
 */
export interface ReadAt {
  now: Date;
  sloAtRiskPercent: number;
}

export interface DayQuery extends ReadAt {
  labBusinessDay: string;
  /** If given, only these invoices of the day are read. */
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

/** An invoice that a search has found. */
export interface FoundPatientInvoice {
  patientInvoiceId: string;
  labBusinessDay: string;
  /** Set on the last invoice if the search has left out others that match too. */
  hasMore?: true;
}

export interface LabListReads {
  /** Finished invoices from before this time may be missing on this computer. Null if none are missing. */
  missingBefore(): string | null;
  page(query: DayQuery): WorkInvoiceLine[];
  /** Unfinished invoices of earlier days, newest first. */
  openWorkInvoices(query: ReadAt & { beforeDay: string }): WorkInvoiceLine[];
  /**
   * Newest first. If the query is a patient's full name, the result can be longer than `limit`, because exact matches are added.
   */
  findPatientInvoices(query: { query: string; limit: number }): FoundPatientInvoice[];
  worklist(query: WorklistQuery): WorklistTest[];
  /**
   * Returns the rows of the screen "By run", where the results of one test are entered for many patients. Also returns today's
   * tests that wait for their sample, because the screen names them. `testId` is the test's id in the catalog.
   */
  run(query: { testId: string; labBusinessDay: string }): RunTest[];
  sourceDay(labBusinessDay: string): SourceDayAnswer;
  /** An invoice's patient with their earlier invoices. Null if the invoice isn't on this computer. */
  patientHistory(query: HistoryPage & { patientInvoiceId: string }): PatientHistory | null;
  /** A patient with their invoices. Null if this computer has no data of the patient, not even an invoice. */
  patientRecord(query: HistoryPage & { patientId: string }): PatientHistory | null;
}
