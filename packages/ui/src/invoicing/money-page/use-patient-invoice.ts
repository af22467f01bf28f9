import type { PatientInvoiceView } from '@orvane/application';
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemOf } from '../../words/problems.ts';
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
  const [view, setView] = useState<PatientInvoiceView | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();

  const read = useCallback(async () => {
    const isNewest = begin();
    try {
      const answer = await api.getPatientInvoice(patientInvoiceId);
      if (!isNewest()) return;
      setView(answer);
      setProblem(null);
    } catch (error) {
      if (isNewest()) setProblem(problemOf(error, words));
    }
  }, [api, patientInvoiceId, words, begin]);

  useEffect(() => {
    read();
  }, [read, version]);

  return {
    view,
    problem,
    /** Shows the money as a stored record left it, and reads the record itself. */
    async follow(state: PatientInvoiceMoneyState) {
      setView(shown => shown && { ...shown, state });
      await read();
    },
  };
}
