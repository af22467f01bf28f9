import type { PatientInvoiceHandover } from '@orvane/contracts';
import { calendarDate, DomainError } from '@orvane/domain';
import { loadPatientInvoice } from '../invoicing/index.ts';
import {
  type Clock,
  type CounterContext,
  type Ids,
  type StoredPatientInvoiceHandover,
  storeAndQueueChange,
  type UnitOfWork,
  type UnitOfWorkTx,
} from '../store/index.ts';
import { checkWhole } from './loaded-test.ts';
import { getCurrentTestState } from './standing-records.ts';

export interface HandoverInput extends Omit<PatientInvoiceHandover, 'labBusinessDay' | 'balanceDuePaise'> {
  /**
   * When the document was made. The user may confirm only much later that it was sent, and the results may have changed since.
   * Missing if the application made no document, because the user only recorded that the report was given.
   */
  madeAt?: Date;
}

/** Records that a report or an invoice was given to the patient, on paper or digitally. */
export class RecordPatientInvoiceHandover {
  readonly #deps: { uow: UnitOfWork; clock: Clock; ids: Ids };

  constructor(deps: { uow: UnitOfWork; clock: Clock; ids: Ids }) {
    this.#deps = deps;
  }

  execute(
    ctx: Pick<CounterContext, 'labId' | 'labComputerId' | 'actorId' | 'timeZone'>,
    { patientInvoiceId, document, how, tests, phone, goAheadReason: typedReason, madeAt }: HandoverInput,
  ): Promise<StoredPatientInvoiceHandover> {
    const { uow, clock, ids } = this.#deps;
    return uow.run(tx => {
      const { state } = loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId);
      const isReport = document === 'patient-invoice-report';
      if (isReport && tests.length === 0) throw new DomainError('NO_TESTS', 'A report holds at least one test.');
      checkReleased(tx, patientInvoiceId, tests);

      const balanceDuePaise = state.balanceForReleasePaise; // always 0 if a client pays
      const goAheadReason = typedReason?.trim() || null;
      if (isReport && balanceDuePaise > 0 && !goAheadReason) {
        throw new DomainError('GO_AHEAD_REASON_REQUIRED', 'A balance is due; take the payment or give a reason to go ahead.');
      }

      const at = madeAt ?? clock.now();
      const payload: PatientInvoiceHandover = {
        patientInvoiceId,
        labBusinessDay: calendarDate(at, ctx.timeZone),
        document,
        how,
        tests: tests.map(({ labTestId, version }) => ({ labTestId, version })),
        phone,
        balanceDuePaise,
        goAheadReason,
      };
      const id = ids.next();
      return storeAndQueueChange(tx.changes, { ctx, ids, now: at }, { type: 'PatientInvoiceHandedOver', id, payload }, read => {
        const handover = { id, ...read, staffId: ctx.actorId, occurredAt: at.toISOString() };
        tx.lab.addPatientInvoiceHandover(handover);
        return handover;
      });
    });
  }
}

/** Throws unless each test belongs to the invoice and was released in the given version. */
function checkReleased({ lab }: Pick<UnitOfWorkTx, 'lab'>, patientInvoiceId: string, given: HandoverInput['tests']): void {
  const own = new Set(lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(({ tests }) => tests.map(({ id }) => id)));
  for (const { labTestId, version } of given) {
    if (!own.has(labTestId)) throw new DomainError('TEST_NOT_FOUND', 'That test is not on this invoice.');
    const standing = getCurrentTestState(lab.records(labTestId), lab.chainChoices(labTestId));
    checkWhole(standing);
    if (version < 1 || version > standing.state.version) {
      throw new DomainError('NOT_RELEASED', 'That version of the test is not released.');
    }
  }
}
