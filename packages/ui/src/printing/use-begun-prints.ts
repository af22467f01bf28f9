import { useCallback, useState } from 'react';
import type { Bridge, PrintedDocument } from '../../../../src/shared/index.ts';

/** A print of an invoice that began before the invoice was opened. */
export type BegunPrint = {
  outcome: Promise<PrintedDocument>;
  /** The person knows by now what became of it, or has said so. */
  onSettled: () => void;
};

/** Prints invoices wherever the person is by then. What there is to ask about one waits until it is open, also once it was left. */
export function useBegunPrints({ printPatientInvoice }: Pick<Bridge, 'printPatientInvoice'>) {
  const [prints, setPrints] = useState<ReadonlyMap<string, BegunPrint>>(new Map());
  const begin = useCallback(
    (patientInvoiceId: string) => {
      const outcome = printPatientInvoice(patientInvoiceId);
      // Told where the invoice is open.
      outcome.catch(() => {});
      const onSettled = () => setPrints(prints => new Map([...prints].filter(([id]) => id !== patientInvoiceId)));
      setPrints(prints => new Map([...prints, [patientInvoiceId, { outcome, onSettled }]]));
    },
    [printPatientInvoice],
  );
  return { begin, of: (patientInvoiceId: string) => prints.get(patientInvoiceId) };
}
