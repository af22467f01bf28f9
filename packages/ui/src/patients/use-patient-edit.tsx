/*
 * Reads a patient again, opens their details in a dialog, and saves the typed form against that
 * reading. One state value holds both the patient as read and the form, and the dialog is shown
 * while it is set. Typing replaces only the form; cancelling or a successful save clears the
 * value, and only the save calls `onSaved`.
 */
import type { ListedPatient } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Notice } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { saveProblem } from './details-form.tsx';
import { PatientDialog } from './patient-dialog.tsx';
import { PATIENT_CHANGED_MESSAGE, type PatientForm, toExpected, toForm, validatePatientForm } from './patient-form.ts';
import { type KnownPatient, readPatientAgain } from './reload-patient.ts';
import { RenameWarning } from './rename-warning.tsx';

export const NOT_LOADED = 'This patient could not be loaded to edit. Try again in a moment.';

type Edit = { patient: ListedPatient; form: PatientForm };

type PatientEdit = {
  start: (patient: KnownPatient) => void;
  /** The dialog and the error notice. The calling screen renders both. */
  dialog: ReactNode;
  notice: ReactNode;
};

/** Edits a patient in a dialog. The patient is read again first, so that no change from another computer is overwritten. */
export function usePatientEdit(api: Pick<Bridge, 'listPatients' | 'updatePatient'>, onSaved: () => void): PatientEdit {
  const [edit, setEdit] = useState<Edit | null>(null);
  const { run, problem, setProblem } = useAttempt(error => saveProblem(error, { PATIENT_CHANGED: PATIENT_CHANGED_MESSAGE }));
  const [failed, setFailed] = useState(false);
  const begin = useNewestRequest();

  async function start(patient: KnownPatient) {
    const isNewest = begin();
    setFailed(false);
    // A failed reading becomes null, so it ends in the same notice as a patient who isn't found.
    const found = await readPatientAgain(api, patient).catch(() => null);
    // Checked before either outcome is used, so that an overtaken request neither opens a dialog
    // nor shows the notice.
    if (!isNewest()) return;
    if (!found) return setFailed(true);
    // Cancelling leaves the last problem in place, so it is cleared here before another dialog
    // opens.
    setProblem(null);
    setEdit({ patient: found, form: toForm(found) });
  }

  async function save({ patient, form }: Edit) {
    const checked = validatePatientForm(form, toForm(patient));
    setProblem(checked.problem);
    if (checked.problem !== null) return;
    await run(async () => {
      // If this rejects, the next two lines are skipped: the dialog stays open with the typed
      // text, and Enter can try again.
      await api.updatePatient(patient.id, toExpected(patient), checked.entry);
      setEdit(null);
      onSaved();
    });
  }

  return {
    start,
    dialog: edit && (
      <PatientDialog
        open
        editing
        form={edit.form}
        onChange={form => setEdit({ ...edit, form })}
        problem={problem}
        onConfirm={() => save(edit)}
        onCancel={() => setEdit(null)}
      >
        <RenameWarning patient={edit.patient} name={edit.form.name} />
      </PatientDialog>
    ),
    notice: failed && <Notice tone="problem">{NOT_LOADED}</Notice>,
  };
}
