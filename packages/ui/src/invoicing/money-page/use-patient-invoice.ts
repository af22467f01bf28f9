import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing-problems.ts';

type Reading = {
  /** Changing this value reloads the invoice. */
  version?: unknown;
  words?: RefusalWords;
};

/** Loads an invoice with its payments and refunds from this computer. If a reload fails, the old data stays. */
export function usePatientInvoice(
  api: Pick<Bridge, 'getPatientInvoice'>,
  patientInvoiceId: string,
  { version, words = PATIENT_INVOICE_PROBLEMS }: Reading = {},
) {
  const { answer, refusal, amend } = useAnswer(patientInvoiceId, () => api.getPatientInvoice(patientInvoiceId), version);
  return {
    view: answer,
    problem: refusal === null ? null : problemOf(refusal, words),
    /** Shows a new balance at once, then reloads the invoice with its payments and refunds. `amend` does both. */
    follow: (state: PatientInvoiceMoneyState) => amend(view => ({ ...view, state })),
  };
}
