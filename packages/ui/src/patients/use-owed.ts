import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';

const OWED_LIMIT = 100;

/** What each patient owes on invoices that match a query, in paise; null while that is not known. Without a query nothing is read. */
export function useOwed(api: Partial<Pick<Bridge, 'listPatientInvoices'>>, query: string | null) {
  const [owed, setOwed] = useState<{ query: string; byPatient: ReadonlyMap<string, number> } | null>(null);
  useEffect(() => {
    if (!query) return;
    let isOpen = true;
    api.listPatientInvoices?.({ search: query, dueOnly: true, limit: OWED_LIMIT }).then(
      lines => {
        if (!isOpen) return;
        const byPatient = new Map<string, number>();
        for (const { patientInvoice, state } of lines) {
          if (state.cancelled) continue;
          const { patientId } = patientInvoice;
          byPatient.set(patientId, (byPatient.get(patientId) ?? 0) + state.balanceDuePaise);
        }
        setOwed({ query, byPatient });
      },
      // Picking somebody doesn't depend on it.
      () => {},
    );
    return () => {
      isOpen = false;
    };
  }, [api, query]);
  return owed?.query === query ? owed.byPatient : null;
}
