/*
 * Shows the patient form as bare fields, as a register dialog and as an edit started from a
 * button. The first two keep the form in their own state and pass it back in on each change, while
 * the edit leaves its state to `usePatientEdit`. Results are reported through `note`.
 */
import { Button, Notice } from '@orvane/ui-kit';
import { useState } from 'react';
import { PatientDialog } from '../../../src/patients/patient-dialog.tsx';
import { PatientFields } from '../../../src/patients/patient-fields.tsx';
import { EMPTY_PATIENT_FORM, validatePatientForm } from '../../../src/patients/patient-form.ts';
import { usePatientEdit } from '../../../src/patients/use-patient-edit.tsx';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

export const Fields: Scene = {
  shows() {
    const [form, setForm] = useState({ ...EMPTY_PATIENT_FORM, name: 'Asha Pillai' });
    return <PatientFields form={form} onChange={setForm} autoFocus />;
  },
};

export const Register: Scene = {
  shows({ note }) {
    const [form, setForm] = useState(EMPTY_PATIENT_FORM);
    const [problem, setProblem] = useState<string | null>(null);
    // Sets the problem on every attempt, so a message from an earlier attempt disappears once the
    // form passes. The entry is reported only when there is no problem. The dialog stays open
    // either way.
    function confirm() {
      const checked = validatePatientForm(form);
      setProblem(checked.problem);
      if (checked.problem === null) note('entry', checked.entry);
    }
    return (
      <PatientDialog
        open
        form={form}
        onChange={setForm}
        problem={problem}
        onConfirm={confirm}
        onCancel={() => note('cancelled')}
      />
    );
  },
};

const SHOWN = { id: idOf(61), name: 'Asha Pillai', phone: '98470 12345' };

export const Edit: Scene = {
  answers: {
    // The first patient takes whatever was searched for as the phone number, so a search by any
    // number finds someone else who has it. The second is the patient being edited, with the
    // version that `SHOWN` lacks.
    listPatients: ({ search }) => [
      listedPatient(60, 'Asha P', { phone: search ?? null }),
      listedPatient(61, SHOWN.name, { phone: SHOWN.phone, version: 4, lastVisitDay: '2026-11-08' }),
    ],
    updatePatient: undefined,
  },
  shows({ api, note }) {
    const { start, dialog, notice } = usePatientEdit(api, () => note('saved'));
    return (
      <>
        <div>
          <Button onClick={() => start(SHOWN)}>Edit patient</Button>
        </div>
        {notice ?? <Notice>{SHOWN.name}</Notice>}
        {dialog}
      </>
    );
  },
};
