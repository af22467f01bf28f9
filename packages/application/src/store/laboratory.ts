import type { ChainChoice, LabTestRecord, PreviousResult } from './lab-records.ts';
import type { LabOrder, StoredPatientInvoiceHandover } from './records.ts';

/** Lab orders, the logs of their tests and the handovers of reports, add-only; a test's state is folded, never stored. */
export interface LabStore {
  saveOrder(order: LabOrder): void;
  /** The first opened first, ties by id. */
  ordersOfPatientInvoice(patientInvoiceId: string): LabOrder[];
  orderOfTest(labTestId: string): LabOrder | null;
  holdsOrder(id: string): boolean;
  addRecord(record: LabTestRecord): void;
  /** Every record held, of every chain, in the order stored. */
  records(labTestId: string): LabTestRecord[];
  addChainChoice(choice: ChainChoice): void;
  /** In the order stored, which need not be the order chosen. */
  chainChoices(labTestId: string): ChainChoice[];
  addPatientInvoiceHandover(handover: StoredPatientInvoiceHandover): void;
  /** In the order stored. */
  patientInvoiceHandovers(patientInvoiceId: string): StoredPatientInvoiceHandover[];
  /** The latest value of a parameter that stood released before the instant, never a blank one; `testId` is the catalog test's. */
  previousResult(patientId: string, testId: string, code: string, before: string): PreviousResult | null;
}
