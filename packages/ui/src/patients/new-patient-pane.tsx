/*
 * Shows the form for a new patient and registers what was typed. The typed values belong to the
 * screen: each change goes up through `onChange` and comes back as `form`. Submitting checks them,
 * registers the patient, then hands the new id and the checked entry to `onRegistered`.
 */
import { DetailPane, SaveBar } from '@orvane/ui-kit';
import type { Bridge, TypedPatient } from '../../../../src/shared/index.ts';
import { useOneAtATime } from '../saving/use-one-at-a-time.ts';
import { NOT_SAVED } from './details-form.tsx';
import { PatientFields } from './patient-fields.tsx';
import { type PatientForm, validatePatientForm } from './patient-form.ts';

type NewPatientPaneProps = {
  api: Pick<Bridge, 'registerPatient'>;
  /** Kept by the screen: other patients can be looked at half-way. */
  form: PatientForm;
  /**
   * The pane keeps no copy, so typing only appears once the screen passes the changed form back.
   */
  onChange: (form: PatientForm) => void;
  /** Opens whoever was registered. */
  onRegistered: (patientId: string, entry: TypedPatient) => Promise<void>;
  onCancel: () => void;
};

/** Registers someone new in the place of the open patient. */
export function NewPatientPane({ api, form, onChange, onRegistered, onCancel }: NewPatientPaneProps) {
  const { busy, problem, setProblem, run } = useOneAtATime(() => NOT_SAVED);

  async function register() {
    const checked = validatePatientForm(form);
    // Stops before any request is sent, and the typed text stays in the form.
    if (checked.problem !== null) return setProblem(checked.problem);
    const { patientId } = await api.registerPatient(checked.entry);
    // Only reached once registration has succeeded, since the id comes from its answer.
    await onRegistered(patientId, checked.entry);
  }

  // Typing is ignored while busy, so the form can't drift from the entry being registered.
  return (
    <DetailPane title="New patient" facts="Not saved yet">
      <form aria-label="New patient" className="flex flex-1 flex-col gap-4" onSubmit={event => run(event, register)}>
        <div className="max-w-160">
          <PatientFields form={form} onChange={next => !busy && onChange(next)} autoFocus />
        </div>
        <SaveBar isNew dirty busy={busy} problem={problem} onCancel={onCancel} />
      </form>
    </DetailPane>
  );
}
