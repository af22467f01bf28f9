import { type Age, ageOn, calendarDate } from '@orvane/domain';
import type { Clock, PatientListQuery, PatientStore, PatientWithLastVisit, Queued, TimeZoneReader } from '../store/index.ts';

export type ListedPatient = PatientWithLastVisit & { age: Age };

/** Lists patients in a transaction of its own, after all transactions that are waiting or running. */
export type PatientListReader = Queued<Pick<PatientStore, 'list'>>;

/** Finds patients by part of a name or phone number, and adds each patient's current age. */
export class ListPatients {
  readonly #deps: { patients: PatientListReader; clock: Clock; timeZone: TimeZoneReader };

  constructor(deps: { patients: PatientListReader; clock: Clock; timeZone: TimeZoneReader }) {
    this.#deps = deps;
  }

  async execute(query: PatientListQuery): Promise<ListedPatient[]> {
    const today = calendarDate(this.#deps.clock.now(), await this.#deps.timeZone());
    const patients = await this.#deps.patients.list(query);
    return patients.map(patient => ({ ...patient, age: ageOn(patient.birth, today) }));
  }
}
