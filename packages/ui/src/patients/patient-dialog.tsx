import { Button, FormDialog } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { PatientFields } from './patient-fields.tsx';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm } from './patient-form.ts';

type PatientDialogProps = {
  open: boolean;
  /** True if an existing patient is edited, false for a new one. */
  editing?: boolean;
  form: PatientForm;
  onChange: (form: PatientForm) => void;
  problem: string | null;
  /** Checks and saves the details. The dialog stays open until this has finished. */
  onConfirm: () => unknown;
  onCancel: () => void;
  /** Shown below the boxes. */
  children?: ReactNode;
};

export function PatientDialog(props: PatientDialogProps) {
  const { open, editing = false, form, onChange, problem, onConfirm, onCancel } = props;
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
      {props.children}
      {!editing && !samePatientForm(form, EMPTY_PATIENT_FORM) && (
        <div role="group" aria-label="Form">
          <Button
            variant="text"
            size="xs"
            className="-ml-1"
            onClick={event => {
              onChange(EMPTY_PATIENT_FORM);
              // The clicked button disappears, so the focus moves to the first box.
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
