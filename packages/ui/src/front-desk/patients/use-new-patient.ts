import type { Bridge, TypedPatient } from '@orvane/requests';
import { ignoreTypingUntilNoticeClosed } from '@orvane/ui-kit';
import { useState } from 'react';
import { saveProblem } from '../../patients/details-form.tsx';
import { EMPTY_PATIENT_FORM, samePatientForm, validatePatientForm } from '../../patients/patient-form.ts';
import { useAttempt } from '../../saving/use-attempt.ts';

export type NewPatient = ReturnType<typeof useNewPatient>;

/** The form for a new patient. Its text is kept while the user looks at other patients (`isOpen` is false). */
export function useNewPatient(api: Pick<Bridge, 'registerPatient'>, isOpen: boolean) {
  const [form, setForm] = useState(EMPTY_PATIENT_FORM);
  const [isContinued, setContinued] = useState(false);
  // A user who has left the form during a slow save can go on to other patients without waiting again.
  const { busy, problem, setProblem, run } = useAttempt(saveProblem, { belongsTo: isOpen ? 'record' : 'screen' });
  const hasTyping = !samePatientForm(form, EMPTY_PATIENT_FORM);

  return {
    form,
    isSaving: busy,
    problem,
    hasTyping,
    /** Whether the user has chosen “New patient” again, although the form already contained text. */
    isContinued,
    /** Call this when the user chooses “New patient”. */
    begin() {
      setContinued(hasTyping);
      // The user may not have seen that the last patient isn't saved. The next one's details must not be typed into this form.
      if (busy || problem !== null) ignoreTypingUntilNoticeClosed();
    },
    // Typing is ignored during a save, because the form is emptied afterwards.
    type: busy ? () => {} : setForm,
    register: (onRegistered: (id: string, entry: TypedPatient) => Promise<void>) =>
      run(async () => {
        const checked = validatePatientForm(form);
        if (checked.problem !== null) return setProblem(checked.problem);
        const { patientId } = await api.registerPatient(checked.entry);
        await onRegistered(patientId, checked.entry);
      }),
    clear() {
      setForm(EMPTY_PATIENT_FORM);
      setContinued(false);
      setProblem(null);
    },
  };
}
