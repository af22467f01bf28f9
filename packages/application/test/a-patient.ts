import type { PatientEntry } from '../src/index.ts';

const USUAL: Omit<PatientEntry, 'birth'> = {
  name: 'Asha Nambiar',
  sex: 'female',
  age: { value: 34, unit: 'years' },
  phone: null,
  address: null,
};

/** A patient as the counter types one. A test says only what it is about. */
export const aPatient = <Typed extends Partial<PatientEntry>>(typed: Typed) => ({ ...USUAL, ...typed });

/** What the record of such a patient holds, as it is stored and sent. */
export const patientDetails = (name: string) => ({
  name,
  sex: 'female',
  birth: { year: 1990, month: null, day: null },
  phone: null,
  address: null,
});
