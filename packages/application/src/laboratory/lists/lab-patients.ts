// Patients as the lab's lists and documents show them, never with the address.
import { ageInDays, ageOn, billedPatient, type PatientState } from '@orvane/domain';
import type { HeldPatient, LabOrder, LabPatient } from '../../store/index.ts';

export const PATIENT_NOT_HELD = 'Patient not on this computer';

/** Converts a patient's stored record for lists and documents. The age is calculated for the given day. */
export const heldPatient = ({ id, name, sex, birth, phone }: PatientState, day: string): HeldPatient => ({
  id,
  name,
  sex,
  age: ageOn(birth, day),
  phone,
  held: true,
});

/** A placeholder for a patient who isn't on this computer, so that lists can still show the patient's invoices. */
export const patientNotHeld = (id: string): HeldPatient => ({
  id,
  name: PATIENT_NOT_HELD,
  sex: 'other',
  age: { value: 0, unit: 'years' },
  phone: null,
  held: false,
});

export const firstOrder = ({ orders }: { orders: readonly LabOrder[] }): LabOrder | undefined => orders[0];

/** The patient with the sex and age recorded at billing. Name and phone are the current ones. */
export const asBilled = (patient: HeldPatient, order: LabOrder | undefined): HeldPatient =>
  patient.held ? { ...patient, ...billedPatient(order?.patient, patient) } : patient;

export const workInvoiceListPatient = ({ id, name, sex, age, phone, held }: HeldPatient): HeldPatient => ({
  id,
  name,
  sex,
  age,
  phone,
  held,
});

export const labPatient = (patient: HeldPatient): LabPatient => ({
  ...workInvoiceListPatient(patient),
  ageDays: ageInDays(patient.age),
});
