import { type SetStateAction, useCallback, useState } from 'react';

/**
 * Stores the filter of a list of invoices. If the user opens an invoice by typing its number, another filter may be needed to show
 * that invoice. The user's own filter returns when the search text `query` changes.
 */
export function useListFilter<Filter>(initial: Filter, query: string) {
  const [ownFilter, setOwnFilter] = useState(initial);
  const [forNumber, setForNumber] = useState<{ query: string; filter: Filter; onlyIds: readonly string[] | null } | null>(null);
  if (forNumber && forNumber.query !== query) setForNumber(null);

  const setFilter = useCallback((filter: SetStateAction<Filter>) => {
    setOwnFilter(filter);
    setForNumber(null);
  }, []);
  return {
    /** The filter that applies now. */
    filter: forNumber ? forNumber.filter : ownFilter,
    /** The filter that the user has chosen. */
    ownFilter,
    /** Takes the new filter, or a function that returns it. Several calls in a row need a function, to build on each other. */
    setFilter,
    /**
     * If several invoices have the typed number, the ids of these invoices. The list then shows only them, so that the user finds
     * them quickly. Otherwise null.
     */
    onlyIds: forNumber?.onlyIds ?? null,
    /** Applies a filter only until the search text changes. */
    setFilterForNumber: (filter: Filter, onlyIds: readonly string[] | null = null) => setForNumber({ query, filter, onlyIds }),
  };
}
