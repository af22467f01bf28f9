// Creates the visits of a made-up busy lab for benchmarks, one day at a time.
import type { OrderTest, UnitOfWorkTx } from '@orvane/application';
import { copyTest } from '@orvane/application';
import type { CatalogTest } from '@orvane/contracts';
import type { PatientState } from '@orvane/domain';
import { CHANNEL, COUNTER, catalog, id, LAB, SLO_MINUTES, SOURCE, staff } from './setup.ts';

/**
 * The days run from 2025-01-01 to 2026-05-15 and hold 200,000 visits. `openBusyLab` makes the data
 * only if its folder is missing, so a change to these numbers doesn't reach a lab that is already
 * on the disk.
 */
export const DAYS = 500;
export const PATIENTS = 100_000;
const VISITS_A_DAY = 400;
/**
 * Must stay at 10 or less, because the ids of items and lab tests are made from `n * 10 +
 * position`. With more, one visit's ids would run into those of the next.
 */
const TESTS_A_VISIT = 4;
/** The number of made-up patients who come often. Every fifth visit is by one of them. The other patients come twice or never. */
const REGULARS = 2000;

const NAMES = ['Meera', 'Ravi', 'Fathima', 'Joseph', 'Lakshmi', 'Arun', 'Devi', 'Thomas', 'Anjali', 'Mohammed'];
const SURNAMES = ['Nair', 'Menon', 'Pillai', 'Varghese', 'Rahman', 'Das', 'Iyer', 'Kurian', 'Joy', 'Babu', 'Shetty'];

/**
 * `Date.UTC` carries days beyond the end of a month over, so day 31 becomes 2025-02-01.
 */
export const dayOf = (day: number) => new Date(Date.UTC(2025, 0, 1 + day)).toISOString().slice(0, 10);

export const patientId = (n: number) => id(10, n);

/**
 * Everything follows from `n`, so the same patient can be made again anywhere without reading the
 * database. The phone numbers differ for all patients, as the largest product, 99,999 × 7919, is
 * still below the modulus.
 */
export const patientOf = (n: number): PatientState => ({
  id: patientId(n),
  labId: LAB,
  version: 1,
  name: `${NAMES[n % NAMES.length]} ${SURNAMES[n % SURNAMES.length]} ${n}`,
  sex: n % 2 ? 'male' : 'female',
  birth: { year: 1940 + (n % 80), month: null, day: null },
  phone: `+91 9${String((n * 7919) % 1_000_000_000).padStart(9, '0')}`,
  address: null,
});

interface Visit {
  /** The number of this visit, counted from 0 over all days. */
  n: number;
  patientInvoiceId: string;
  tests: CatalogTest[];
  totalPaise: number;
  paidPaise: number;
  at: string;
  readyAt: string;
  labBusinessDay: string;
  /**
   * Spread as it is into the invoice and the order, so its keys must match the names of their
   * fields.
   */
  made: { labId: string; labComputerId: string; staffId: string };
}

/**
 * Writes the invoice first, then the order, then what happened to it, as later records carry the
 * ids of earlier ones. A cancelled visit gets no work in the lab. On the last day, visits 0, 4, 8
 * and so on have no samples yet, and the others have samples but no results. On the day before,
 * visits with an even `ofDay` are finished and the odd ones only have their samples.
 */
export function addDayOfWork(tx: UnitOfWorkTx, day: number): void {
  for (let ofDay = 0; ofDay < VISITS_A_DAY; ofDay++) {
    const visit = visitOf(day, ofDay);
    bill(tx, visit, ofDay + 1);
    const tests = order(tx, visit);
    if (visit.n % 250 === 3) cancel(tx, visit);
    // Only the last two days have unfinished visits. These visits wait for samples or for results.
    else if (day < DAYS - 1 || ofDay % 4 > 0) work(tx, visit, tests, day < DAYS - 2 || (day === DAYS - 2 && ofDay % 2 === 0));
  }
}

function visitOf(day: number, ofDay: number): Visit {
  const n = day * VISITS_A_DAY + ofDay;
  // Takes four neighbouring tests and starts seven further on at each visit. Visit 805 starts at
  // 5635 % 400 = 35 and gets tests 35 to 38. The remainder wraps round at the end of the catalog,
  // so the filter below drops nothing and only narrows the type.
  const tests = Array.from({ length: TESTS_A_VISIT }, (_, position) => catalog.tests[(n * 7 + position) % catalog.tests.length]);
  const known = tests.filter(test => test !== undefined);
  // Prices are multiples of 500 paise, so half of a total, as used for `paidPaise`, is a whole
  // number.
  const totalPaise = known.reduce((sum, test) => sum + test.pricePaise, 0);
  // Visits come one minute apart from 02:00 UTC. The last of the 400 is at 08:39, on the same date
  // and before the noon at which the lists are read.
  const at = Date.UTC(2025, 0, 1 + day, 2, ofDay);
  return {
    n,
    patientInvoiceId: id(11, n),
    tests: known,
    totalPaise,
    paidPaise: n % 150 === 1 ? totalPaise / 2 : totalPaise, // a few patients pay the rest later, or never
    at: new Date(at).toISOString(),
    readyAt: new Date(at + SLO_MINUTES * 60_000).toISOString(),
    labBusinessDay: dayOf(day),
    made: { labId: LAB, labComputerId: COUNTER, staffId: staff(n % 5) },
  };
}

function bill(tx: UnitOfWorkTx, visit: Visit, ofDay: number): void {
  const { n, patientInvoiceId, tests, totalPaise, at, labBusinessDay, made } = visit;
  // The day 2026-05-15 gives the first visit the number `R1-150526-0200-001`.
  const [year = '', month, day] = labBusinessDay.split('-');
  tx.patientInvoices.savePatientInvoice({
    ...made,
    id: patientInvoiceId,
    placedAt: at,
    number: `R1-${day}${month}${year.slice(2)}-${at.slice(11, 13)}${at.slice(14, 16)}-${String(ofDay).padStart(3, '0')}`,
    patientId: patientId(n % 5 === 0 ? (n / 5) % REGULARS : (n * 31) % PATIENTS),
    patientInvoiceChannelId: CHANNEL,
    clientId: null,
    clientPays: false,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: null,
    tags: [],
    items: tests.map(({ id: itemId, content, pricePaise }, position) => ({
      id: id(12, n * 10 + position),
      kind: 'test',
      itemId,
      shortCode: content.shortCode,
      name: content.name,
      pricePaise,
      priority: 'routine',
      tags: [],
      sloMinutes: content.sloMinutes,
    })),
    discount: null,
    discountStatus: 'none',
    serviceChargePaise: 0,
    taxRateBp: 0,
    grossPaise: totalPaise,
    discountPaise: 0,
    taxPaise: 0,
    totalPaise,
    readyAt: visit.readyAt,
    labBusinessDay,
  });
  tx.patientInvoices.addPatientInvoiceEvent({
    id: id(13, n),
    patientInvoiceId,
    type: 'PatientPaymentTaken',
    modeCode: 'cash',
    amountPaise: visit.paidPaise,
    staffId: made.staffId,
    labComputerId: COUNTER,
    occurredAt: at,
    labBusinessDay,
  });
}

/**
 * The refund is the full price, because no visit is both cancelled and half paid: numbers of the
 * first kind leave 3 when divided by 50, those of the second leave 1. Payment, cancellation and
 * refund use different `kind`s in their ids, so that these events of one visit don't clash.
 */
function cancel(tx: UnitOfWorkTx, { n, patientInvoiceId, paidPaise, at, labBusinessDay, made }: Visit): void {
  const record = { patientInvoiceId, staffId: made.staffId, labComputerId: COUNTER, occurredAt: at, labBusinessDay };
  const reason = 'Came to the wrong lab';
  tx.patientInvoices.addPatientInvoiceEvent({ ...record, id: id(19, n), type: 'PatientInvoiceCancelled', reason });
  const refund = { type: 'PatientRefundGiven', modeCode: 'cash', amountPaise: paidPaise, reason } as const;
  tx.patientInvoices.addPatientInvoiceEvent({ ...record, id: id(20, n), ...refund });
}

/**
 * Builds the item ids with the same formula as `bill`, which ties each lab test to its line on the
 * invoice. The list is returned because `work` needs the ids and the copied parameters.
 */
function order(tx: UnitOfWorkTx, { n, patientInvoiceId, tests, at, labBusinessDay, made }: Visit): OrderTest[] {
  const ordered = tests.map(
    (test, position): OrderTest => ({
      id: id(15, n * 10 + position),
      patientInvoiceItemId: id(12, n * 10 + position),
      priority: 'routine',
      content: copyTest(test, catalog.departments),
      sourceId: SOURCE,
      listPricePaise: test.pricePaise,
    }),
  );
  const patient = { sex: 'male', age: { value: 40, unit: 'years' } } as const;
  tx.lab.saveOrder({ ...made, id: id(14, n), openedAt: at, patientInvoiceId, labBusinessDay, patient, tests: ordered });
  return ordered;
}

function work(tx: UnitOfWorkTx, visit: Visit, tests: OrderTest[], finished: boolean): void {
  const { n, patientInvoiceId, at, labBusinessDay, made } = visit;
  const done = { staffId: made.staffId, occurredAt: at, labBusinessDay };
  for (const [position, { id: labTestId, content }] of tests.entries()) {
    const key = n * 10 + position;
    const collection = { type: 'LabTestSampleCollected', after: null, collectedBy: staff(1), collectedAt: at } as const;
    tx.lab.addRecord({ ...done, id: id(16, key), labTestId, ...collection });
    if (!finished) continue;
    const results = content.parameters.map(({ code }) => ({
      code,
      value: '13.4',
      calculatedOverride: false,
      markOverride: null,
    }));
    // `after` names the record that this one follows. The collection is the first record of its
    // test and has null there, and the release points to the collection.
    const release = { type: 'LabTestReleased', after: id(16, key), mode: 'auto', results, remark: '' } as const;
    tx.lab.addRecord({ ...done, id: id(17, key), labTestId, ...release, patientInvoiceReportSignatories: [] });
  }
  if (!finished) return;
  // Visit 1 costs 57,000 paise and has paid 28,500, so its handover records 28,500 as due, with a
  // reason for going ahead. A fully paid visit has 0 and no reason.
  const balanceDuePaise = visit.totalPaise - visit.paidPaise;
  tx.lab.addPatientInvoiceHandover({
    ...done,
    id: id(18, n),
    patientInvoiceId,
    document: 'patient-invoice-report',
    how: 'printed',
    tests: tests.map(({ id: labTestId }) => ({ labTestId, version: 1 })),
    phone: null,
    balanceDuePaise,
    goAheadReason: balanceDuePaise > 0 ? 'Comes back tomorrow' : null,
  });
}
