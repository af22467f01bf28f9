/*
 * Shows one signatory in a dialog: a card with their state, signature and departments, and below
 * it the form for changing them. For a new signatory, `signatory` is null and just the form
 * appears. The form saves by itself, while retiring and bringing back are passed to the caller,
 * which also closes the dialog.
 */
import type { ReportSetup } from '@orvane/contracts';
import { Button, Dialog, RecordCard } from '@orvane/ui-kit';
import { PatientInvoiceReportSignatoryForm, type PatientInvoiceReportSignatoryFormProps } from './signatory-form.tsx';
import { signedDepartmentsText, stateOf, type UsedDepartment } from './signing.ts';

type SignatoryDialogProps = PatientInvoiceReportSignatoryFormProps & {
  setup: ReportSetup;
  departments: readonly UsedDepartment[];
  canChange: boolean;
  /** True while "Retire" or "Bring back" is being saved. The form keeps track of its own saves. */
  busy: boolean;
  onRetire: () => void;
  /**
   * The dialog stays open meanwhile, so `busy` disables the button until the change is done.
   */
  onBringBack: () => void;
};

export function SignatoryDialog(props: SignatoryDialogProps) {
  // Props that aren't named here go to the form as they are. `signatory` is needed in both places
  // and is therefore handed to the form separately.
  const { signatory, setup, departments, canChange, busy, onRetire, onBringBack, ...form } = props;
  return (
    <Dialog open title={signatory?.name ?? 'New signatory'} width="md" onClose={form.onCancel}>
      <div className="grid gap-4">
        {signatory && (
          <RecordCard
            label="Signatory card"
            title={signatory.name}
            aside={stateOf(signatory)}
            line={signatory.qualifications || 'No qualifications'}
            facts={[
              { label: 'Signature', value: signatory.hasSignature ? 'On file' : 'None' },
              { label: 'Signs for', value: signedDepartmentsText(setup, departments, signatory.id) },
            ]}
            actions={
              canChange &&
              (signatory.retiredAt === null ? (
                <Button size="sm" onClick={onRetire}>
                  Retire
                </Button>
              ) : (
                <Button size="sm" disabled={busy} onClick={onBringBack}>
                  Bring back
                </Button>
              ))
            }
          />
        )}
        <PatientInvoiceReportSignatoryForm signatory={signatory} {...form} />
      </div>
    </Dialog>
  );
}
