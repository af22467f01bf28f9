import type { ExpectedPatient, ListedPatient, PatientEntry, PatientListQuery } from '@orvane/application';
import { request, singleArgument } from './request.ts';

export type TypedPatient = Omit<PatientEntry, 'birth'> & { birth?: { year: number; month: number; day: number } };

export const patients = {
  registerPatient: request('patients:registerPatient', singleArgument<TypedPatient>).answers<{ patientId: string }>(),
  updatePatient: request('patients:updatePatient', (patientId: string, expected: ExpectedPatient, entry: TypedPatient) => ({
    patientId,
    expected,
    details: entry,
  })),
  listPatients: request('patients:listPatients', singleArgument<PatientListQuery>).answers<ListedPatient[]>(),
};
