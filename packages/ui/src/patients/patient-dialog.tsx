import { Button, FormDialog } from '@orvane/ui-kit';
import { useLayoutEffect } from 'react';
import { PatientFields } from './patient-fields.tsx';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm } from './patient-form.ts';

type PatientDialogProps = {
  open: boolean;
  /** Someone stored is edited, not registered. */
  editing?: boolean;
  form: PatientForm;
  onChange: (form: PatientForm) => void;
  problem: string | null;
  /** It came up by itself, and may find hands that went on. */
  isUnasked?: boolean;
  /** Checks and saves; the dialog waits for it. */
  onConfirm: () => unknown;
  onCancel: () => void;
};

export function PatientDialog(props: PatientDialogProps) {
  const { open, editing = false, form, onChange, problem, isUnasked = false, onConfirm, onCancel } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: The focus is set once, when the dialog opens.
  useLayoutEffect(() => {
    // In a field, what is typed on would become the patient's.
    if (isUnasked) document.querySelector<HTMLElement>('dialog:modal [type=submit]')?.focus();
  }, []);
  return (
    <FormDialog
      open={open}
      title={editing ? 'Edit patient' : 'Register a patient'}
      confirmLabel={editing ? 'Save changes' : 'Register patient'}
      problem={problem}
      onConfirm={onConfirm}
      onCancel={onCancel}
    >
      <PatientFields form={form} onChange={onChange} autoFocus />
      {!editing && !samePatientForm(form, EMPTY_PATIENT_FORM) && (
        <div role="group" aria-label="Form">
          <Button
            variant="text"
            size="xs"
            className="-ml-1"
            onClick={event => {
              onChange(EMPTY_PATIENT_FORM);
              // The button goes, and typing begins again at the first box.
              event.currentTarget.form?.querySelector('input')?.focus();
            }}
          >
            Clear form
          </Button>
        </div>
      )}
    </FormDialog>
  );
}
