import { DetailPane, ignoreTypingAfterNothingOpened, Notice, READS_MS, SaveBar } from '@orvane/ui-kit';
import { useEffect } from 'react';
import { PatientFields } from '../../patients/patient-fields.tsx';
import type { PatientForm } from '../../patients/patient-form.ts';
import type { NewPatient } from './use-new-patients.ts';

type NewPatientPaneProps = {
  /** The typed details. The screen, not this pane, keeps them, so that the user can look at other patients before saving. */
  patient: NewPatient;
  onChange: (form: PatientForm) => void;
  onSave: () => void;
  onCancel: () => void;
};

/** The form for registering a patient. It appears where the open patient's details are usually shown. */
export function NewPatientPane({ patient, onChange, onSave, onCancel }: NewPatientPaneProps) {
  const { form, isSaving, problem, isContinued } = patient;
  useEffect(() => {
    if (!isContinued) return;
    // The user may expect an empty form and already be typing somebody else's name. The timeout is needed because a shortcut that
    // opens a text box, such as Ctrl+N, allows typing at the end of its event.
    const timer = setTimeout(() => ignoreTypingAfterNothingOpened(READS_MS));
    return () => clearTimeout(timer);
  }, [isContinued]);
  return (
    <DetailPane title="New patient" facts="Not saved yet">
      <form
        aria-label="New patient"
        noValidate
        className="flex flex-1 flex-col gap-4"
        onSubmit={event => {
          event.preventDefault();
          onSave();
        }}
      >
        {isContinued && <Notice>This patient was typed earlier. To add someone else, press Cancel first.</Notice>}
        <div className="max-w-160">
          <PatientFields form={form} onChange={next => !isSaving && onChange(next)} autoFocus />
        </div>
        <SaveBar isNew dirty busy={isSaving} problem={problem} onCancel={onCancel} />
      </form>
    </DetailPane>
  );
}
