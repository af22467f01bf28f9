import type { Bridge, TypedPatient } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { saveProblem } from '../../patients/details-form.tsx';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from '../../patients/patient-form.ts';
import { useRegisterSaves } from '../../saving/running-saves.ts';

export type NewPatient = {
  formId: string;
  form: PatientForm;
  isSaving: boolean;
  problem: string | null;
  /** Whether the user has chosen “New patient” again, although this form already contained text. */
  isContinued: boolean;
};

const blank = (): NewPatient => ({
  formId: crypto.randomUUID(),
  form: EMPTY_PATIENT_FORM,
  isSaving: false,
  problem: null,
  isContinued: false,
});

const isEmpty = ({ form }: NewPatient) => samePatientForm(form, EMPTY_PATIENT_FORM);

/**
 * Manages the forms for new patients. The user types in the newest form, while earlier forms are still being saved or show an
 * error.
 */
export function useNewPatients(api: Pick<Bridge, 'registerPatient'>, startsNew: boolean) {
  const [all, setAll] = useState<readonly NewPatient[]>(startsNew ? [blank()] : []);
  const latest = useLatest(all);
  const follow = useRegisterSaves({ belongsTo: 'screen', isRefused: all.some(({ problem }) => problem !== null) });
  const amend = (formId: string, change: Partial<NewPatient>) =>
    setAll(held => held.map(one => (one.formId === formId ? { ...one, ...change } : one)));

  async function register(
    { formId, form, isSaving }: NewPatient,
    onRegistered: (id: string, entry: TypedPatient) => Promise<void>,
  ) {
    if (isSaving) return;
    const checked = validatePatientForm(form);
    amend(formId, { problem: checked.problem, isSaving: checked.problem === null });
    if (checked.problem !== null) return;
    try {
      const { patientId } = await api.registerPatient(checked.entry);
      await onRegistered(patientId, checked.entry);
    } catch (error) {
      amend(formId, { problem: saveProblem(error), isSaving: false });
    }
  }

  return {
    newest: all.at(-1) ?? null,
    hasTyping: !all.every(isEmpty),
    /**
     * Continues the last form. Adds a new one if the last form is being saved, or if it contains text and is on the screen with
     * an error.
     */
    begin: (isShown: boolean) =>
      setAll(held => {
        const last = held.at(-1);
        const isRefused = isShown && last?.problem !== null;
        if (!last || last.isSaving || (isRefused && !isEmpty(last))) return [...held, blank()];
        return held.with(-1, { ...last, isContinued: !isEmpty(last) });
      }),
    type: (formId: string, form: PatientForm) => amend(formId, { form }),
    register: (...input: Parameters<typeof register>) => follow(register(...input)),
    hasOthers: (formId: string) => latest.current.some(one => one.formId !== formId),
    drop: (formId: string) => setAll(held => held.filter(one => one.formId !== formId)),
  };
}
