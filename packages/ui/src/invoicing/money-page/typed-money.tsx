// The boxes in which money is taken or given back on a placed invoice.
import { CASH_MODE, type PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge, HeldInvoicingSetup } from '@orvane/requests';
import { Notice, SelectField, UNSEEN_MS, useSeen } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { standing } from '../../words/money-text.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing-problems.ts';
import { visibleModes } from '../payment-modes.ts';

/** What every dialog that changes an invoice's money is handed. */
export type MoneyDialogProps = {
  patientInvoiceId: string;
  onDraft: ReportDraft;
  /** With the invoice's money as it is now: a slow or failed reading must not offer the same step again. */
  onSaved: (state: PatientInvoiceMoneyState) => void;
  onClose: () => void;
};

/** What a dialog is handed that takes money or gives it back. */
export type TypedMoneyProps = MoneyDialogProps & {
  api: Pick<Bridge, 'getPatientInvoice'>;
  setup: HeldInvoicingSetup;
  /** How the invoice's money stands, as far as the person can see. */
  state: PatientInvoiceMoneyState;
  /** It turned out to stand otherwise. */
  onChanged: (state: PatientInvoiceMoneyState) => void;
};

export const AMOUNT_PROBLEM = 'Enter the amount in rupees above zero, such as 350 or 420.50.';

const FIGURES = ['paidPaise', 'refundedPaise', 'balanceDuePaise', 'refundDuePaise'] as const;

/**
 * What a dialog for money that changes hands is decided on, and its save. Another counter may have taken or given some since it
 * opened, so the invoice is read once more first; where its money has changed, that is told and nothing is sent.
 */
export function useTypedMoney({ api, patientInvoiceId, state: opened, onChanged, onSaved }: TypedMoneyProps) {
  // Not what the page knows by now: an amount must not change under the eyes of whoever is counting it out.
  const [state, setState] = useState(opened);
  const { problem, setProblem, run } = useAttempt(PATIENT_INVOICE_PROBLEMS, 'Still recording the money.');
  const seenFor = useSeen(state);

  /** Reads the invoice once more. Where its money has changed that is told, and the dialog goes by it from now on. */
  async function tellOfChange(): Promise<boolean> {
    const { state: now } = await api.getPatientInvoice(patientInvoiceId);
    if (FIGURES.every(figure => now[figure] === state[figure])) return false;
    setState(now);
    onChanged(now);
    setProblem(
      `The money on this invoice has changed meanwhile, so nothing was recorded. It stands at: ${standing({ state: now })}.`,
    );
    return true;
  }

  async function send(request: () => Promise<{ state: PatientInvoiceMoneyState }>): Promise<void> {
    if (seenFor() < UNSEEN_MS) return;
    // Only the request itself can be refused, not what follows from its answer.
    let goOn = () => {};
    await run(undefined, async () => {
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
        <Notice tone="problem">This computer has no cash drawer, so no count will look for this cash.</Notice>
      )}
    </>
  );
}
