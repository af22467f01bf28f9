import type { PatientInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useState } from 'react';

/**
 * The query for unpaid invoices, by phone or name. Without `dueOnly`, newer paid invoices could fill the limit and hide older
 * unpaid ones.
 */
export const unpaidInvoicesQuery = (search: string) => ({ search, dueOnly: true, limit: 100 });

/** The pause in typing, in ms, before unpaid amounts are loaded. Loading them after every key would delay the patient search. */
const PAUSE_MS = 200;

/**
 * What each patient owes on the invoices that match a query, in paise. Null without a query, and until the response arrives. The
 * amounts are loaded again when `round` changes.
 */
export function useAmountOwedPerPatient(api: Partial<Pick<Bridge, 'listPatientInvoices'>>, query: string | null, round: number) {
  const [owed, setOwed] = useState<{ query: string; byPatient: ReadonlyMap<string, number> } | null>(null);
  // The caller changes `round` to load the amounts again, so this effect depends on it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    if (!query) return;
    let isOpen = true;
    const timer = setTimeout(async () => {
      // A failed request is ignored, because the user can choose a patient without seeing what the patient owes.
      const lines = await api.listPatientInvoices?.(unpaidInvoicesQuery(query)).catch(() => undefined);
      if (lines && isOpen) setOwed({ query, byPatient: owedByPatient(lines) });
    }, PAUSE_MS);
    return () => {
      isOpen = false;
      clearTimeout(timer);
    };
  }, [api, query, round]);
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
