import { useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { PickedPatient } from '../frame/shell-link.ts';
import { problemOf } from '../words/problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from './patient-form.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to add patients. Ask your administrator.' };

const FOUND_LIMIT = 20;

export type Registration = ReturnType<typeof useRegistration>;

/** Someone new, registered from a search: a form given up half-typed is kept for the next opening. */
export function useRegistration(
  api: Pick<Bridge, 'registerPatient' | 'listPatients'>,
  onRegistered: (patient: PickedPatient) => void,
) {
  const [form, setForm] = useState<PatientForm | null>(null);
  const [kept, setKept] = useState(EMPTY_PATIENT_FORM);
  const [problem, setProblem] = useState<string | null>(null);
  const keepsSomething = !samePatientForm(kept, EMPTY_PATIENT_FORM);

  return {
    form,
    change: setForm,
    problem,
    isDrafting: form !== null || keepsSomething,
    /** With what is known of them, unless a form was kept. */
    open(known: PatientForm) {
      setProblem(null);
      setForm(keepsSomething ? kept : known);
      setKept(EMPTY_PATIENT_FORM);
    },
    cancel() {
      setKept(form ?? EMPTY_PATIENT_FORM);
      setForm(null);
    },
    async register() {
      if (!form) return;
      const checked = validatePatientForm(form);
      setProblem(checked.problem);
      if (checked.problem !== null) return;
      const { name, sex, phone, age } = checked.entry;
      try {
        const { patientId: id } = await api.registerPatient(checked.entry);
        const stored = await storedAge(api, id, phone ?? name);
        setForm(null);
        onRegistered({ id, name, phone, sex, age: stored ?? age });
      } catch (error) {
        setProblem(problemOf(error, PROBLEMS));
      }
    },
  };
}

/** Stored is a birth, which can give the age in another unit: 40 days are read back as 1 month. */
async function storedAge(api: Pick<Bridge, 'listPatients'>, id: string, search: string) {
  const listed = await api.listPatients({ search, limit: FOUND_LIMIT }).catch(() => []);
  return listed.find(patient => patient.id === id)?.age;
}
