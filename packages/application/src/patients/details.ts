import {
  type Age,
  type Birth,
  calendarDate,
  DomainError,
  detailsFromEntry,
  type PatientChange,
  type PatientDetails,
  registerPatient,
  samePatientDetails,
  updatePatientDetails,
} from '@orvane/domain';
import {
  buildOutboxEntry,
  type Clock,
  type Ids,
  type TimeZoneReader,
  type UnitOfWork,
  type UnitOfWorkTx,
  type UseCaseContext,
} from '../store/index.ts';

/** A patient's details as entered at the front desk. */
export interface PatientEntry extends Omit<PatientDetails, 'birth'> {
  /** The patient's age as typed. It is ignored if a date of birth is given. */
  age: Age;
  birth?: Birth | undefined;
}

/** The patient's data as loaded before the user edited it. Used to detect changes made in the meantime. */
export interface ExpectedPatient {
  version: number;
  details: PatientDetails;
}

interface PatientDeps {
  /** Runs transactions, and starts a sync after each one that changed something. */
  uow: UnitOfWork;
  clock: Clock;
  ids: Ids;
  timeZone: TimeZoneReader;
}

export class RegisterPatient {
  readonly #deps: PatientDeps;

  constructor(deps: PatientDeps) {
    this.#deps = deps;
  }

  async execute(ctx: UseCaseContext, entry: PatientEntry): Promise<{ patientId: string }> {
    const details = detailsFromEntry(entry, await labToday(this.#deps));
    const patientId = this.#deps.ids.next();
    const change = registerPatient({ id: patientId, labId: ctx.labId }, details);
    await this.#deps.uow.run(tx => storeAndQueuePatient(tx, ctx, this.#deps, change, 0));
    return { patientId };
  }
}

export class UpdatePatientDetails {
  readonly #deps: PatientDeps;

  constructor(deps: PatientDeps) {
    this.#deps = deps;
  }

  async execute(ctx: UseCaseContext, patientId: string, expected: ExpectedPatient, entry: PatientEntry): Promise<void> {
    const today = await labToday(this.#deps);
    await this.#deps.uow.run(tx => {
      const held = tx.patients.findById(patientId);
      const keptBirth = held?.labId === ctx.labId ? held.birth : undefined;
      this.within(tx, ctx, patientId, expected, detailsFromEntry(entry, today, keptBirth));
    });
  }

  /**
   * Updates a patient in a transaction that is already open. If another step of that transaction fails, the update is undone too.
   */
  within(tx: UnitOfWorkTx, ctx: UseCaseContext, patientId: string, expected: ExpectedPatient, details: PatientDetails): void {
    const held = tx.patients.findById(patientId);
    if (held?.labId !== ctx.labId) throw new DomainError('PATIENT_NOT_FOUND', `Patient ${patientId} not found`);
    if (held.version !== expected.version || !samePatientDetails(held, expected.details)) {
      throw new DomainError('PATIENT_CHANGED', `Patient ${patientId} changed since it was loaded`);
    }
    storeAndQueuePatient(tx, ctx, this.#deps, updatePatientDetails(held, details), held.version);
  }
}

const labToday = async ({ clock, timeZone }: Pick<PatientDeps, 'clock' | 'timeZone'>): Promise<string> =>
  calendarDate(clock.now(), await timeZone());

export function storeAndQueuePatient(
  tx: UnitOfWorkTx,
  ctx: UseCaseContext,
  { clock, ids }: Pick<PatientDeps, 'clock' | 'ids'>,
  { state, event }: PatientChange,
  baseVersion: number,
): void {
  tx.patients.save(state);
  tx.changes.append(buildOutboxEntry(ctx, ids.next(), 'patient', state.id, event.type, event.payload, clock.now(), baseVersion));
}
