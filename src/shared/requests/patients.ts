/*
 * Declares the patient requests, each on its own `patients:` channel; the update gathers three
 * arguments into one object, in which the entry travels as `details`.
 */
import type { ExpectedPatient, ListedPatient, ListQuery, PatientEntry } from '@orvane/application';
import { itself, request } from './request.ts';

export const patients = {
  registerPatient: request('patients:registerPatient', itself<PatientEntry>).answers<{ patientId: string }>(),
  updatePatient: request('patients:updatePatient', (patientId: string, expected: ExpectedPatient, entry: PatientEntry) => ({
    patientId,
    expected,
    details: entry,
  })),
  listPatients: request('patients:listPatients', itself<ListQuery>).answers<ListedPatient[]>(),
};
