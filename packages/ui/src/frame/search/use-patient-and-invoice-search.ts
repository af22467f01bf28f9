import type { ListedPatient, PatientInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useRef, useState } from 'react';
import { LIMIT, MIN_CHARACTERS, WAIT_MS } from './top-search-words.ts';

export type PeopleSearch = {
  api: Pick<Bridge, 'listPatients' | 'listPatientInvoices' | 'counterLimits'>;
  canPatients: boolean;
  canPatientInvoices: boolean;
};

/** The patients and invoices found. `timeZone` is the lab's, or null if it can't be loaded. */
export type Found = { patients: ListedPatient[]; invoices: PatientInvoiceLine[]; timeZone: string | null };

/**
 * Starts the search when the user pauses typing. Returns the result for the current text, "waiting" while it loads, or null if
 * nothing is searched.
 */
export function usePatientAndInvoiceSearch(query: string, { api, canPatients, canPatientInvoices }: PeopleSearch) {
  const [answer, setAnswer] = useState<{ query: string; found: Found | 'failed' }>();
  const timeZone = useRef<Promise<string | null>>(undefined);
  const isDue = (canPatients || canPatientInvoices) && query.length >= MIN_CHARACTERS;

  useEffect(() => {
    if (!isDue) return setAnswer(undefined);
    let isNewest = true;
    async function read(): Promise<Found> {
      const search = { search: query, limit: LIMIT };
      if (canPatientInvoices) {
        timeZone.current ??= api.counterLimits().then(
          limits => limits.timeZone,
          () => null,
        );
      }
      const [patients, invoices, zone = null] = await Promise.all([
        canPatients ? api.listPatients(search) : [],
        canPatientInvoices ? api.listPatientInvoices(search) : [],
        timeZone.current,
      ]);
      return { patients, invoices, timeZone: zone };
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
