import { type Age, ageOn, calendarDate } from '@orvane/domain';
import type { Clock, ListQuery, PatientStore, PatientWithLastVisit, Queued, TimeZoneReader } from '../store/index.ts';

export type ListedPatient = PatientWithLastVisit & { age: Age };

/** Reads the list as a run of its own, behind whatever transaction is open. */
export type PatientListReader = Queued<Pick<PatientStore, 'list'>>;

/** Finds patients by part of a name or phone number, each with the age they are today. */
export class ListPatients {
  readonly #deps: { patients: PatientListReader; clock: Clock; timeZone: TimeZoneReader };

  constructor(deps: { patients: PatientListReader; clock: Clock; timeZone: TimeZoneReader }) {
    this.#deps = deps;
  }

  async execute(query: ListQuery): Promise<ListedPatient[]> {
    const today = calendarDate(this.#deps.clock.now(), await this.#deps.timeZone());
    const patients = await this.#deps.patients.list(query);
    return patients.map(patient => ({ ...patient, age: ageOn(patient.birth, today) }));
  }
}
