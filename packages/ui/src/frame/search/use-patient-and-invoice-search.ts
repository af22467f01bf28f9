import type { ListedPatient, PatientInvoiceLine } from '@orvane/application';
import type { Bridge, CounterLimits } from '@orvane/requests';
import { useEffect, useState } from 'react';
import { LIMIT, MIN_CHARACTERS, WAIT_MS } from './top-search-words.ts';

export type PeopleSearch = {
  api: Pick<Bridge, 'listPatients' | 'listPatientInvoices' | 'counterLimits'>;
  canPatients: boolean;
  canPatientInvoices: boolean;
};

/** The patients and invoices found. `limits` is null if it can't be loaded, or if the user can't search for invoices. */
export type Found = { patients: ListedPatient[]; invoices: PatientInvoiceLine[]; limits: CounterLimits | null };

/**
 * Starts the search when the user pauses typing. Returns the result for the current text, "waiting" while it loads, or null if
 * nothing is searched.
 */
export function usePatientAndInvoiceSearch(query: string, { api, canPatients, canPatientInvoices }: PeopleSearch) {
  const [answer, setAnswer] = useState<{ query: string; found: Found | 'failed' }>();
  const isDue = (canPatients || canPatientInvoices) && query.length >= MIN_CHARACTERS;

  useEffect(() => {
    if (!isDue) return setAnswer(undefined);
    let isNewest = true;
    async function read(): Promise<Found> {
      const search = { search: query, limit: LIMIT };
      const [patients, invoices, limits] = await Promise.all([
        canPatients ? api.listPatients(search) : [],
        canPatientInvoices ? api.listPatientInvoices(search) : [],
        canPatientInvoices ? api.counterLimits().catch(() => null) : null,
      ]);
      return { patients, invoices, limits };
    }
    const timer = setTimeout(async () => {
      const found = await read().catch(() => 'failed' as const);
      if (isNewest) setAnswer({ query, found });
    }, WAIT_MS);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [api, query, isDue, canPatients, canPatientInvoices]);

  if (!isDue) return null;
  return answer?.query === query ? answer.found : 'waiting';
}
