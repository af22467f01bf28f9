import type { PatientEntry } from '../src/index.ts';

const USUAL: Omit<PatientEntry, 'birth'> = {
  name: 'Asha Nambiar',
  sex: 'female',
  age: { value: 34, unit: 'years' },
  phone: null,
  address: null,
};

/** Creates a patient as entered at the front desk. Pass only the fields that matter; the others get usual values. */
export const aPatient = <Typed extends Partial<PatientEntry>>(typed: Typed) => ({ ...USUAL, ...typed });

/** Returns the details of a made-up patient for automated tests, in the format in which patients are stored and sent. */
export const patientDetails = (name: string) => ({
  name,
  sex: 'female',
  birth: { year: 1990, month: null, day: null },
  phone: null,
  address: null,
});
