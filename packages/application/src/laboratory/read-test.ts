import type { CopiedTest, Priority } from '@orvane/contracts';
import { formatDayNumber, type LabTestState } from '@orvane/domain';
import type { LabPatient, LabTestRecord, PreviousResult, UnitOfWork, UseCaseContext } from '../store/index.ts';
import { asBilled, heldPatient, labPatient } from './lists/index.ts';
import { loadTest, requireInvoicePatient } from './loaded-test.ts';
import { type ChainView, standingRecords } from './standing-records.ts';

/** The data of a test for the screens where results are entered and revised. */
export interface TestView {
  labTestId: string;
  patientInvoiceId: string;
  patientInvoiceNumber: string;
  dayNumber: string;
  placedAt: string;
  patient: LabPatient;
  priority: Priority;
  test: CopiedTest;
  state: LabTestState;
  records: LabTestRecord[];
  /**
   * If several computers changed the test independently, this lists each computer's records until a user chooses whose changes to
   * keep. Otherwise null.
   */
  chains: ChainView[] | null;
  /**
   * The ids of all records of the test, including invalid ones. If two computers changed the test, a user chooses whose work to
   * keep. The other computer's records then become invalid.
   */
  recordIds: string[];
  /** The patient's latest results from earlier invoices, by parameter code. */
  previous: Record<string, PreviousResult>;
}

export type LabTestView = TestView & {
  /**
   * The names of the staff who appear in the test's records, by staff id. Staff who aren't on this computer's list are left out.
   */
  staffNames: Record<string, string>;
  /** Whether the lab has signatories, but none of them would sign the test's report if the current user approved the test. */
  lacksSignatory: boolean;
};

export class ReadTest {
  readonly #uow: UnitOfWork;

  constructor({ uow }: { uow: UnitOfWork }) {
    this.#uow = uow;
  }

  execute(ctx: Pick<UseCaseContext, 'labId'>, labTestId: string): Promise<TestView> {
    return this.#uow.run(tx => {
      const { order, test, patientInvoice, records, choices, state } = loadTest(tx, ctx, labTestId);
      const { id, number, placedAt, labBusinessDay } = patientInvoice;
      const patient = requireInvoicePatient(tx, patientInvoice);
      const previous = test.content.parameters.flatMap(({ code }): [string, PreviousResult][] => {
        const result = tx.lab.previousResult(patient.id, test.content.testId, code, placedAt);
        return result ? [[code, result]] : [];
      });
      return {
        labTestId,
        patientInvoiceId: id,
        patientInvoiceNumber: number,
        dayNumber: formatDayNumber(number),
        placedAt,
        patient: labPatient(asBilled(heldPatient(patient, labBusinessDay), order)),
        priority: test.priority,
        test: test.content,
        state,
        ...standingRecords(records, choices),
        recordIds: records.map(record => record.id),
        previous: Object.fromEntries(previous),
      };
    });
  }
}
