import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing-problems.ts';

type Reading = {
  /** A change reads the invoice again. */
  version?: unknown;
  words?: RefusalWords;
};

/** One invoice with its money records, as this computer holds it. A failed reading keeps what was shown. */
export function usePatientInvoice(
  api: Pick<Bridge, 'getPatientInvoice'>,
  patientInvoiceId: string,
  { version, words = PATIENT_INVOICE_PROBLEMS }: Reading = {},
) {
  const { answer, refusal, amend } = useAnswer(patientInvoiceId, () => api.getPatientInvoice(patientInvoiceId), version);
  return {
    view: answer,
    problem: refusal === null ? null : problemOf(refusal, words),
    /** Shows the money as it is known to stand now, and reads the records behind it. */
    follow: (state: PatientInvoiceMoneyState) => amend(view => ({ ...view, state })),
  };
}
