import type { ChainChoice, LabTestRecord, PreviousResult } from './lab-records.ts';
import type { LabOrder, StoredPatientInvoiceHandover } from './records.ts';

/**
 * Stores lab orders, the logs of their tests, and when reports and invoices were given to patients. Records are only added, never
 * changed. A test's state isn't stored but calculated from its log.
 */
export interface LabStore {
  saveOrder(order: LabOrder): void;
  /** The lab orders of an invoice, sorted by the time at which they were created, then by id. */
  ordersOfPatientInvoice(patientInvoiceId: string): LabOrder[];
  orderOfTest(labTestId: string): LabOrder | null;
  holdsOrder(id: string): boolean;
  addRecord(record: LabTestRecord): void;
  /**
   * All records of the test on this computer, in the order stored. If two computers changed the test independently, a user
   * chooses whose changes to keep. The discarded records are included too.
   */
  records(labTestId: string): LabTestRecord[];
  addChainChoice(choice: ChainChoice): void;
  /**
   * If several computers have recorded work on the same test, a user chooses whose work counts. Returns these choices in the
   * order stored, which may differ from the order in which they were made.
   */
  chainChoices(labTestId: string): ChainChoice[];
  addPatientInvoiceHandover(handover: StoredPatientInvoiceHandover): void;
  /** The records of when reports and invoices were given to the patient, in the order stored. */
  patientInvoiceHandovers(patientInvoiceId: string): StoredPatientInvoiceHandover[];
  /**
   * The latest released value of a parameter from the patient's earlier invoices, which were placed before `placedAt`. Their
   * results count even if they were released later. `testId` is the test's id in the catalog.
   */
  previousResult(patientId: string, testId: string, code: string, placedAt: string): PreviousResult | null;
}
