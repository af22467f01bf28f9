import { DetailPane, SaveBar } from '@orvane/ui-kit';
import { PatientFields } from '../../patients/patient-fields.tsx';
import type { PatientForm } from '../../patients/patient-form.ts';
import { TypedEarlierNotice } from '../../patients/typed-earlier-notice.tsx';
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
        {isContinued && <TypedEarlierNotice emptiedBy="Cancel" />}
        <div className="max-w-160">
          <PatientFields form={form} onChange={next => !isSaving && onChange(next)} autoFocus />
        </div>
        <SaveBar isNew dirty busy={isSaving} problem={problem} onCancel={onCancel} />
      </form>
    </DetailPane>
  );
}
