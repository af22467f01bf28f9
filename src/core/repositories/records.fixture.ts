// Makes small valid records for tests. Each test names only the fields that matter to it.
import type {
  CancellationRecord,
  LabOrder,
  LabTestRecord,
  PatientPaymentRecord,
  PatientRefundRecord,
  StoredPatientInvoice,
  StoredPatientInvoiceHandover,
} from '@orvane/application';
import type { ChangeEntry, CopiedTest } from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';

/**
 * The lab business day that the makers here put on their records. It is the date in `AT`, but
 * nothing derives one from the other, so a test that overrides a time may have to override the day
 * too.
 */
export const DAY = '2026-11-08';
/**
 * The default moment for records here. 09:00 UTC is 14:30 at UTC+5:30, which is how `081126-1430`
 * in the numbers made by `invoice` fits it. That part of the number is fixed text and stays the
 * same if `placedAt` is overridden.
 */
export const AT = '2026-11-08T09:00:00.000Z';

const made = { labId: 'lab', labComputerId: 'counter-1', staffId: 'asha' };

/**
 * `details` is spread last, so its fields win over the defaults. The merge is shallow: a test that
 * passes `birth` must give the whole object.
 */
export const patient = (id: string, details: Partial<PatientState> = {}): PatientState => ({
  id,
  labId: 'lab',
  version: 1,
  name: `Patient ${id}`,
  sex: 'female',
  birth: { year: 1980, month: null, day: null },
  phone: null,
  address: null,
  ...details,
});

/** An unpaid invoice with one test for 500 rupees. */
export const invoice = (id: string, details: Partial<StoredPatientInvoice> = {}): StoredPatientInvoice => ({
  ...made,
  id,
  placedAt: AT,
  number: `R1-081126-1430-${id.replace(/\D/g, '').padStart(3, '0')}`,
  patientId: 'patient',
  patientInvoiceChannelId: 'walk-in',
  clientId: null,
  clientPays: false,
  patientInvoiceDoctorId: null,
  patientInvoiceDoctorName: null,
  tags: [],
  items: [
    {
      id: `${id}-item`,
      kind: 'test',
      itemId: 'sugar',
      shortCode: 'GLU',
      name: 'Blood sugar',
      pricePaise: 50_000,
      priority: 'routine',
      tags: [],
      sloMinutes: 60,
    },
  ],
  discount: null,
  discountStatus: 'none',
  serviceChargePaise: 0,
  taxRateBp: 0,
  grossPaise: 50_000,
  discountPaise: 0,
  taxPaise: 0,
  totalPaise: 50_000,
  readyAt: null,
  labBusinessDay: DAY,
  ...details,
});

/**
 * The part that payments, refunds and cancellations have in common. It carries no amount, because
 * a cancellation has none.
 */
const money = (id: string, patientInvoiceId: string) => ({
  id,
  patientInvoiceId,
  staffId: 'asha',
  labComputerId: 'counter-1',
  occurredAt: AT,
  labBusinessDay: DAY,
});

/**
 * The default amount equals the total of a default `invoice`, 50,000 paise, so one default payment
 * covers it exactly.
 */
export const payment = (
  id: string,
  patientInvoiceId: string,
  details: Partial<PatientPaymentRecord> = {},
): PatientPaymentRecord => ({
  ...money(id, patientInvoiceId),
  type: 'PatientPaymentTaken',
  amountPaise: 50_000,
  modeCode: 'cash',
  ...details,
});

/**
 * The amount is positive, as in a payment. Only `type` tells that the money went the other way.
 */
export const refund = (
  id: string,
  patientInvoiceId: string,
  details: Partial<PatientRefundRecord> = {},
): PatientRefundRecord => ({
  ...money(id, patientInvoiceId),
  type: 'PatientRefundGiven',
  amountPaise: 50_000,
  modeCode: 'cash',
  reason: 'Not needed',
  ...details,
});

export const cancellation = (
  id: string,
  patientInvoiceId: string,
  details: Partial<CancellationRecord> = {},
): CancellationRecord => ({
  ...money(id, patientInvoiceId),
  type: 'PatientInvoiceCancelled',
  reason: 'Placed twice',
  ...details,
});

/**
 * The `testId`, short code, name and `sloMinutes` agree with the item in `invoice`; keep them in
 * step. Orders made here hold this same object, not a copy, so changing it in one test would
 * affect the others.
 */
export const copiedTest: CopiedTest = {
  testId: 'sugar',
  name: 'Blood sugar',
  departmentCode: 'BIO',
  departmentName: 'Biochemistry',
  departmentOrder: 0,
  shortCode: 'GLU',
  sampleType: 'Serum',
  sloMinutes: 60,
  entryOrder: null,
  parameters: [],
};

/**
 * The ids are built to fit those of `invoice`: `order('o1', 'i1')` has the test `o1-test`, which
 * points to the item `i1-item`. The link breaks if the invoice is given items with other ids.
 */
export const order = (id: string, patientInvoiceId: string, details: Partial<LabOrder> = {}): LabOrder => ({
  ...made,
  id,
  openedAt: AT,
  patientInvoiceId,
  labBusinessDay: DAY,
  tests: [
    {
      id: `${id}-test`,
      patientInvoiceItemId: `${patientInvoiceId}-item`,
      priority: 'routine',
      content: copiedTest,
      sourceId: 'here',
    },
  ],
  ...details,
});

/**
 * The conditional type applies `Omit` to each kind of record separately. A plain `Omit` on the
 * union would keep only the fields common to all kinds and lose ones such as `mode`.
 */
type Step<Payload> = Payload extends LabTestRecord
  ? Omit<Payload, 'id' | 'labTestId' | 'staffId' | 'occurredAt' | 'labBusinessDay'>
  : never;

const report = (value: string) => ({
  results: [{ code: 'GLU', value, calculatedOverride: false, markOverride: null }],
  remark: '',
  patientInvoiceReportSignatories: [],
});

/** The steps of a test. `after` is the id of the record before the step. */
export const collect = {
  type: 'LabTestSampleCollected',
  after: null,
  collectedAt: AT,
  collectedBy: 'binu',
} satisfies Step<LabTestRecord>;
export const submit = (after: string) => ({ type: 'LabTestSubmitted', after }) satisfies Step<LabTestRecord>;
export const release = (after: string, value: string, mode: 'auto' | 'approved' = 'auto') =>
  ({ type: 'LabTestReleased', after, mode, ...report(value) }) satisfies Step<LabTestRecord>;
export const revise = (after: string, value: string) =>
  ({ type: 'LabTestRevised', after, reason: 'Typing slip', ...report(value) }) satisfies Step<LabTestRecord>;

/**
 * Adds to a step the fields that `Step` leaves out. Records made without `occurredAt` share one
 * moment, so pass times if a test depends on their order.
 */
export const record = (id: string, labTestId: string, step: Step<LabTestRecord>, occurredAt = AT): LabTestRecord => ({
  id,
  labTestId,
  staffId: 'binu',
  occurredAt,
  labBusinessDay: DAY,
  ...step,
});

/** A record that a report with these tests was handed over, each test at its first version. */
export const handover = (
  id: string,
  patientInvoiceId: string,
  labTestIds: string[],
  details: Partial<StoredPatientInvoiceHandover> = {},
): StoredPatientInvoiceHandover => ({
  id,
  patientInvoiceId,
  staffId: 'asha',
  occurredAt: AT,
  labBusinessDay: DAY,
  document: 'patient-invoice-report',
  how: 'printed',
  tests: labTestIds.map(labTestId => ({ labTestId, version: 1 })),
  phone: null,
  balanceDuePaise: 0,
  goAheadReason: null,
  ...details,
});

/** A change of a record that is waiting to be sent to the server. */
export const change = (
  id: string,
  aggregateType: ChangeEntry['aggregateType'],
  aggregateId: string,
  payload = {},
): ChangeEntry => ({
  id,
  labId: 'lab',
  labComputerId: 'counter-1',
  actorId: 'asha',
  aggregateType,
  aggregateId,
  type: 'Changed',
  schemaVersion: 1,
  baseVersion: 0,
  payload,
  occurredAt: AT,
});
