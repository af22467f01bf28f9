import { useState } from 'react';

export type ShowOnly = {
  /**
   * The ids of the only invoices that the list shows, in its order. Null if it shows all that match the search and the filter.
   */
  onlyIds: ReadonlySet<string> | null;
  showOnly: (ids: readonly string[]) => void;
};

/**
 * After Enter in the search, a list may show only certain invoices, even if a filter hides them. It shows the others again when
 * `view` changes: the search text, the filter or the day.
 */
export function useShowOnly(...view: unknown[]): ShowOnly {
  const key = JSON.stringify(view);
  const [meant, setMeant] = useState<{ key: string; ids: ReadonlySet<string> } | null>(null);
  if (meant && meant.key !== key) setMeant(null);
  return { onlyIds: meant?.ids ?? null, showOnly: ids => setMeant({ key, ids: new Set(ids) }) };
}

/** Returns the invoices with these ids, in the order of the ids. */
export function pickInOrder<Invoice>(
  ids: ReadonlySet<string>,
  invoices: readonly Invoice[],
  idOf: (invoice: Invoice) => string,
): Invoice[] {
  const byId = new Map(invoices.map(invoice => [idOf(invoice), invoice]));
  return [...ids].flatMap(id => byId.get(id) ?? []);
}
