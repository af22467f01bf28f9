import type { ListedPatient, PatientInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useEffect, useState } from 'react';
import { COMPARED_PATIENTS, LIMIT, MIN_CHARACTERS, WAIT_MS } from './top-search-words.ts';

export type PeopleSearch = {
  api: Pick<Bridge, 'listPatients' | 'listPatientInvoices' | 'counterLimits' | 'completeFrom'>;
  canPatients: boolean;
  canPatientInvoices: boolean;
};

/** The patients and invoices found. */
export type Found = {
  patients: ListedPatient[];
  invoices: PatientInvoiceLine[];
  /**
   * Further patients who match. The results don't show them, but Enter must not choose a patient who has the name of one of them.
   */
  otherPatients: ListedPatient[];
  /** Whether the results leave out older invoices. */
  hasMoreInvoices: boolean;
  /** The lab's time zone. Null if it can't be loaded, or if the user can't search for invoices. */
  timeZone: string | null;
  /** The day since which this computer has all finished invoices. Null if none are missing, or if this isn't known. */
  completeFrom: string | null;
};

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
      const [patients, invoices, limits, completeFrom] = await Promise.all([
        canPatients ? api.listPatients({ search: query, limit: LIMIT, extra: COMPARED_PATIENTS - LIMIT }) : [],
        canPatientInvoices ? api.listPatientInvoices({ search: query, limit: LIMIT + 1 }) : [],
        canPatientInvoices ? api.counterLimits().catch(() => null) : null,
        canPatientInvoices ? api.completeFrom().catch(() => null) : null,
      ]);
      return {
        patients: patients.slice(0, LIMIT),
        invoices: invoices.slice(0, LIMIT),
        otherPatients: patients.slice(LIMIT),
        hasMoreInvoices: invoices.length > LIMIT,
        timeZone: limits?.timeZone ?? null,
        completeFrom,
      };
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
