import { DetailPane, SaveBar } from '@orvane/ui-kit';
import { PatientFields } from '../../patients/patient-fields.tsx';
import { TypedEarlierNotice } from '../../patients/typed-earlier-notice.tsx';
import type { NewPatient } from './use-new-patient.ts';

type NewPatientPaneProps = {
  /** The typed details. The screen, not this pane, keeps them, so that the user can look at other patients before saving. */
  patient: NewPatient;
  onSave: () => void;
  onCancel: () => void;
};

/** The form for registering a patient. It appears where the open patient's details are usually shown. */
export function NewPatientPane({ patient, onSave, onCancel }: NewPatientPaneProps) {
  const { form, type, isSaving, problem, isContinued } = patient;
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
          <PatientFields form={form} onChange={type} autoFocus />
        </div>
        <SaveBar isNew dirty busy={isSaving} problem={problem} onCancel={onCancel} />
      </form>
    </DetailPane>
  );
}
