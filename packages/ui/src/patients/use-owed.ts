import type { PatientInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useState } from 'react';

/** Finds by phone or name what is owed also on invoices that are older than those a plain search gives. */
export const dueOf = (search: string) => ({ search, dueOnly: true, limit: 100 });

/** The read takes longer than the search itself, and the next key's search would stand behind it. */
const PAUSE_MS = 200;

/** What each patient owes on invoices that match a query, in paise, once typing pauses; null until then, and without a query. */
export function useOwed(api: Partial<Pick<Bridge, 'listPatientInvoices'>>, query: string | null) {
  const [owed, setOwed] = useState<{ query: string; byPatient: ReadonlyMap<string, number> } | null>(null);
  useEffect(() => {
    if (!query) return;
    let isOpen = true;
    const timer = setTimeout(async () => {
      // Picking somebody doesn't depend on it.
      const lines = await api.listPatientInvoices?.(dueOf(query)).catch(() => undefined);
      if (lines && isOpen) setOwed({ query, byPatient: owedByPatient(lines) });
    }, PAUSE_MS);
    return () => {
      isOpen = false;
      clearTimeout(timer);
    };
  }, [api, query]);
  return owed?.query === query ? owed.byPatient : null;
}

function owedByPatient(lines: readonly PatientInvoiceLine[]): ReadonlyMap<string, number> {
  const owed = new Map<string, number>();
  for (const { patientInvoice, state } of lines) {
    if (state.cancelled) continue;
    const { patientId } = patientInvoice;
    owed.set(patientId, (owed.get(patientId) ?? 0) + state.balanceDuePaise);
  }
  return owed;
}
