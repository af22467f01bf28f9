import { type PatientInvoiceMoneyState, REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FormDialog, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { ConfirmDialog } from '../../access/confirm-dialog.tsx';
import { useAttempt } from '../../saving/use-attempt.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing-problems.ts';
import type { MoneyDialogProps } from './typed-money.tsx';

type CancelPatientInvoiceProps = MoneyDialogProps & {
  api: Pick<Bridge, 'cancelPatientInvoice' | 'confirmSensitive'>;
  state: Pick<PatientInvoiceMoneyState, 'clientPays'>;
  number: string;
  hasResults: boolean;
  /**
   * Called with true before the cancellation is sent, and with false afterwards. No dialog is open meanwhile, so the page must
   * show that the invoice is being cancelled.
   */
  onSaving: (saving: boolean) => void;
};

type Step = 'reason' | 'pin' | 'saving';

/** Cancels an invoice. The user first gives a reason, and then confirms with a PIN. */
export function CancelPatientInvoice(props: CancelPatientInvoiceProps) {
  const { api, patientInvoiceId, number, state, hasResults, onDraft, onSaving, onSaved, onClose } = props;
  const [step, setStep] = useState<Step>('reason');
  const [reason, setReason] = useState('');
  const { problem, setProblem, run } = useAttempt(PATIENT_INVOICE_PROBLEMS);
  const given = reason.trim();
  useDraft(onDraft, given !== '');

  /**
   * Closes the old dialog before the new one opens. Otherwise, when the new dialog closes, the focus would go back to the old
   * dialog, which no longer exists.
   */
  function goTo(next: Step) {
    flushSync(() => setStep('saving'));
    setStep(next);
  }

  function askWhoIsThere() {
    if (given === '') return setProblem('Give the reason for cancelling.');
    setProblem(null);
    goTo('pin');
  }

  async function cancel(confirmed: boolean) {
    if (!confirmed) return goTo('reason');
    setStep('saving');
    onSaving(true);
    // If the request fails, the user returns to the dialog that asks for the reason. `onSaved` is called outside of `run`, so
    // that its errors don't count as errors of the request.
    let goOn = () => setStep('reason');
    await run(async () => {
      const { state } = await api.cancelPatientInvoice(patientInvoiceId, given);
      goOn = () => onSaved(state);
    });
    goOn();
    onSaving(false);
  }

  return (
    <>
      <FormDialog
        open={step === 'reason'}
        title="Cancel invoice"
        confirmLabel="Cancel this invoice"
        problem={problem}
        onConfirm={askWhoIsThere}
        onCancel={onClose}
      >
        <div className="grid gap-1.5">
          <TextField
            label="Why is it cancelled?"
            value={reason}
            maxLength={REASON_MAX}
            data-autofocus=""
            onChange={event => setReason(event.target.value)}
          />
          {state.clientPays && <p className="text-small text-muted">Printed on the client’s statement</p>}
        </div>
        <p className="text-small text-muted">Nothing will be owed on it. Anything already paid shows as a refund due.</p>
        {hasResults && <p className="font-semibold text-warn">Its results don’t move to a new invoice.</p>}
      </FormDialog>
      <ConfirmDialog
        open={step === 'pin'}
        api={api}
        title={`Cancel invoice ${number}`}
        message="Enter your password or PIN to cancel this invoice."
        onResult={cancel}
      />
    </>
  );
}
