// What the dialogs for payments and refunds have in common.
import { CASH_MODE, type PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge, HeldInvoicingSetup } from '@orvane/requests';
import { Notice, SelectField, UNSEEN_MS, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { paymentStatus } from '../../words/money-text.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing-problems.ts';
import { visibleModes } from '../payment-modes.ts';

/** The properties of every dialog that changes an invoice's money. */
export type MoneyDialogProps = {
  patientInvoiceId: string;
  onDraft: ReportDraft;
  /** Called with the new balance. The page shows it at once, so that nobody repeats the payment while the invoice is reloaded. */
  onSaved: (state: PatientInvoiceMoneyState) => void;
  onClose: () => void;
};

/** The properties of the dialogs for payments and refunds. */
export type TypedMoneyProps = MoneyDialogProps & {
  api: Pick<Bridge, 'getPatientInvoice'>;
  setup: HeldInvoicingSetup;
  /** The balance that the user saw when the dialog opened. */
  state: PatientInvoiceMoneyState;
  /**
   * Called with the new balance if it has changed since the user saw it. The dialog checks this before it sends a payment or
   * refund.
   */
  onChanged: (state: PatientInvoiceMoneyState) => void;
};

export const AMOUNT_PROBLEM = 'Enter the amount in rupees above zero, such as 350 or 420.50.';

const FIGURES = ['paidPaise', 'refundedPaise', 'balanceDuePaise', 'refundDuePaise'] as const;

/** Sends a payment or refund. If another computer has changed the balance meanwhile, the user is told and nothing is sent. */
export function useSendIfBalanceUnchanged({ api, patientInvoiceId, state: opened, onChanged, onSaved }: TypedMoneyProps) {
  // A copy of the balance, so that it doesn't change while the user is counting the money.
  const [state, setState] = useState(opened);
  const { problem, setProblem, run } = useAttempt(PATIENT_INVOICE_PROBLEMS);
  const seenFor = useMsSinceUnexpectedChange(state);

  /** Reloads the invoice. If its money has changed, this shows a message and the new balance, and returns true. */
  async function tellOfChange(): Promise<boolean> {
    const { state: now } = await api.getPatientInvoice(patientInvoiceId);
    if (FIGURES.every(figure => now[figure] === state[figure])) return false;
    setState(now);
    onChanged(now);
    setProblem(
      `The money on this invoice changed, so nothing was saved. Now: ${paymentStatus({ state: now })}. Check the amount before you continue.`,
    );
    return true;
  }

  async function send(request: () => Promise<{ state: PatientInvoiceMoneyState }>): Promise<void> {
    if (seenFor() < UNSEEN_MS) return;
    // `run` shows an error of the request in the dialog. `onSaved` is called after `run`, so that errors in `onSaved` aren't
    // shown as errors of the request.
    let goOn = () => {};
    await run(async () => {
      if (await tellOfChange()) return;
      const { state } = await request();
      goOn = () => onSaved(state);
    });
    goOn();
  }

  return { state, problem, setProblem, tellOfChange, send };
}

type ModeFieldProps = { label: string; setup: HeldInvoicingSetup; mode: string; onChange: (code: string) => void };

export function ModeField({ label, setup, mode, onChange }: ModeFieldProps) {
  const options = visibleModes(setup).map(({ code, name }) => ({ value: code, label: name }));
  return (
    <>
      <SelectField label={label} value={mode} options={options} onChange={onChange} />
      {mode === CASH_MODE && setup.invoiceCode === null && (
        <Notice tone="problem">This computer has no cash drawer. This cash will not be in any cash count.</Notice>
      )}
    </>
  );
}
