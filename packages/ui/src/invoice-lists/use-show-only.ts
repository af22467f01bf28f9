import { useState } from 'react';

/**
 * After Enter in the search, a list may show only certain invoices, even if a filter hides them. It shows the others again when
 * `view` changes: the search text, the filter or the day.
 */
export function useShowOnly(...view: unknown[]) {
  const key = JSON.stringify(view);
  const [meant, setMeant] = useState<{ key: string; ids: ReadonlySet<string> } | null>(null);
  if (meant && meant.key !== key) setMeant(null);
  return {
    /** The ids of the only invoices that the list shows. Null if it shows all that match the search and the filter. */
    onlyIds: meant?.ids ?? null,
    showOnly: (ids: readonly string[]) => setMeant({ key, ids: new Set(ids) }),
  };
}
