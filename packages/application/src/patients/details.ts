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
  type Clock,
  changeEntry,
  type Ids,
  type TimeZoneReader,
  type UnitOfWork,
  type UnitOfWorkTx,
  type UseCaseContext,
} from '../store/index.ts';

/** What the counter typed for a patient. */
export interface PatientEntry extends Omit<PatientDetails, 'birth'> {
  /** Not read when a date of birth was picked. */
  age: Age;
  birth?: Birth | undefined;
}

/** The patient that an update was made on, as the screen loaded it. */
export interface ExpectedPatient {
  version: number;
  details: PatientDetails;
}

interface PatientDeps {
  /** Asks for a sync once the work has committed. */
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
    await this.#deps.uow.run(tx => keepPatient(tx, ctx, this.#deps, change, 0));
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

  /** The update inside a transaction already open, so that it stands or falls with the work around it. */
  within(tx: UnitOfWorkTx, ctx: UseCaseContext, patientId: string, expected: ExpectedPatient, details: PatientDetails): void {
    const held = tx.patients.findById(patientId);
    if (held?.labId !== ctx.labId) throw new DomainError('PATIENT_NOT_FOUND', `Patient ${patientId} not found`);
    if (held.version !== expected.version || !samePatientDetails(held, expected.details)) {
      throw new DomainError('PATIENT_CHANGED', `Patient ${patientId} changed since it was loaded`);
    }
    keepPatient(tx, ctx, this.#deps, updatePatientDetails(held, details), held.version);
  }
}

const labToday = async ({ clock, timeZone }: Pick<PatientDeps, 'clock' | 'timeZone'>): Promise<string> =>
  calendarDate(clock.now(), await timeZone());

/** Stores a patient with its change entry. */
export function keepPatient(
  tx: UnitOfWorkTx,
  ctx: UseCaseContext,
  { clock, ids }: Pick<PatientDeps, 'clock' | 'ids'>,
  { state, event }: PatientChange,
  baseVersion: number,
): void {
  tx.patients.save(state);
  tx.changes.append(changeEntry(ctx, ids.next(), 'patient', state.id, event.type, event.payload, clock.now(), baseVersion));
}
